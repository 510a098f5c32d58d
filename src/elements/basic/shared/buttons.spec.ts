/*
 * Puts four kinds of button through the same presses by finger, mouse and key, and compares the
 * triggers they raise. `show` loads the component, opens a screen and stores it in `screen`, from
 * which `takeTriggers` and the pointers work. `takeTriggers` empties the list as it reads, so an
 * expectation sees only what was raised since the previous call. Differences between the kinds are
 * kept in a table, so one test body fits them all.
 */
import { EComparisonOperator } from '../../../core/element-json/enumerations';
import type { ConfigurationValues } from '../../../core/element-json/records';
import { asset, bindingTo, call } from '../../../testing/element-records';
import { TestScreen } from '../../../testing/test-screen';
import { EGestureEvent } from '../../../views/gestures/gesture-event';
import { GestureManager } from '../../../views/gestures/gesture-manager';
import { ComponentResolverService } from '../../component-resolver-service';
import type { TextInputModel } from '../text-input/text-input';
import type { ButtonElement } from './button-component-base';

/**
 * The tests rely on the first point lying on the button, still so after a move by 100 both ways to
 * (250, 250), and on the second lying to its right.
 */
const inside = { x: 150, y: 150 };
const outside = { x: 400, y: 150 };

/**
 * Replaced whenever a test opens a screen, so `takeTriggers` reads the latest one.
 */
let screen: TestScreen;

/** The button's own triggers since the last call. */
const takeTriggers = () =>
  screen.triggers
    .splice(0)
    .flatMap((raised) => /Pressed|Released|Checked|Unchecked/.exec(raised) ?? []);

async function show(type: string, properties?: ConfigurationValues): Promise<ButtonElement> {
  await ComponentResolverService.importComponentForType(type);
  screen = TestScreen.open();
  return screen.show<ButtonElement>({ type, properties });
}

/**
 * What follows Pressed when the pointer is lifted on the button, and when it moves off. Toggles
 * raise Released in both cases, but Checked only in the first.
 */
const kinds = [
  { type: 'Button', onRelease: ['Released'], onLeaving: [] },
  { type: 'ImageButton', onRelease: ['Released'], onLeaving: [] },
  { type: 'ToggleButton', onRelease: ['Checked', 'Released'], onLeaving: ['Released'] },
  { type: 'ImageToggleButton', onRelease: ['Checked', 'Released'], onLeaving: ['Released'] },
];

describe.each(kinds)('$type', ({ type, onRelease, onLeaving }) => {
  it.each(['finger', 'mouse'] as const)('is pressed and released once by a %s', async (kind) => {
    const button = await show(type);
    const pointer = screen.visitor[kind]();
    await pointer.press(inside);
    await pointer.moveBy({ x: 100, y: 100 });
    expect([button.isPressed, takeTriggers()]).toEqual([true, ['Pressed']]);
    await pointer.release();
    expect([button.isPressed, takeTriggers()]).toEqual([false, onRelease]);
  });

  it.each(['finger', 'mouse'] as const)('lets go when the %s moves off it', async (kind) => {
    const button = await show(type);
    const pointer = screen.visitor[kind]();
    await pointer.press(inside);
    await pointer.moveTo(outside);
    expect(button.isPressed).toBe(false);
    // Coming back with the button still down must not start a second press, so Pressed is expected
    // once.
    await pointer.moveTo(inside);
    await pointer.release();
    expect(takeTriggers()).toEqual(['Pressed', ...onLeaving]);
  });

  it('is pressed by a click without a pointer, as keys and screen readers send it', async () => {
    const button = await show(type);
    const node = screen.find('.pressable');
    // A click made by script has a `detail` of 0 and no pointer events before it, which is how the
    // view tells it from the click that ends a real press.
    node.click();
    await screen.clock.settle();
    expect([button.isPressed, takeTriggers()]).toEqual([false, ['Pressed', ...onRelease]]);
    button.enable = false;
    await screen.clock.settle();
    node.click();
    await screen.clock.settle();
    expect(takeTriggers()).toEqual([]);
  });

  it('sends the valid text that is being edited at the first press, and no other', async () => {
    // The text field is imported above only as a type, so its component has to be loaded here as
    // well.
    for (const used of ['TextInput', type]) {
      await ComponentResolverService.importComponentForType(used);
    }
    screen = TestScreen.open();
    const container = { x: 150, y: 400, width: 300, height: 100 };
    const properties = { minCharacterNumber: 2 };
    const name = await screen.show<TextInputModel>(
      asset('TextInput', 'Name', { container, properties }),
    );
    // Released empties the field only if its text was judged valid by then. An empty field
    // therefore means that the text was sent, and a text left in place that it was refused.
    const conditions = {
      leftOperand: bindingTo('Name', 'isTextValidated'),
      rightOperand: true,
      operator: EComparisonOperator.Equal,
    };
    const actions = [call('Name', 'emptyField')];
    await screen.show(
      asset(type, 'Send', { triggers: [{ trigger: 'Released', conditions, actions }] }),
    );
    const typeAndPress = async (text: string, press: () => unknown) => {
      await screen.visitor.type(text);
      await press();
      await screen.clock.settle();
      return name.text;
    };
    const tap = () => screen.visitor.tap(inside);
    // The field is tapped only once. The later typing works because the buttons leave the focus
    // where it is.
    await screen.visitor.tap(screen.find('textarea'));
    expect(await typeAndPress('Ada', tap)).toBe('');
    // One character is fewer than the required two, so the text stays. The next step adds to it,
    // and "Bo" is long enough to be sent by a click without a pointer.
    expect(await typeAndPress('B', tap)).toBe('B');
    expect(await typeAndPress('o', () => screen.find('.pressable').click())).toBe('');
    // The field is judged without being left, so no trigger for the end of editing or for an
    // entered text may appear.
    expect(
      screen.triggers.filter((raised) => /Editing|TextEntered|Validated/.test(raised)),
    ).toEqual(['Name: StartEditing']);
  });

  it('lets go silently when the touch is cancelled', async () => {
    const button = await show(type);
    const finger = screen.visitor.finger();
    await finger.press(inside);
    await finger.cancel();
    // A cancelled touch clears the pressed state, but raises no Released.
    expect([button.isPressed, takeTriggers()]).toEqual([false, ['Pressed']]);
  });

  it('is not stuck in a new view when the former went during a press', async () => {
    const button = await show(type);
    const finger = screen.visitor.finger();
    await finger.press(inside);
    // The finger is lifted while the views are being remade, so the press has to be ended by the
    // old view's clean-up. Otherwise `isPressed` would stay true and the tap below would raise no
    // Pressed.
    await screen.remakeViews(() => finger.release());
    expect([button.isPressed, takeTriggers()]).toEqual([false, ['Pressed']]);
    await screen.visitor.tap(inside);
    expect(takeTriggers()).toEqual(['Pressed', ...onRelease]);
  });

  it('ends a press during which it was disabled, then fades and passes taps on', async () => {
    const button = await show(type);
    // Listens on the page around the button, to tell whether a tap gets past it.
    const around = new GestureManager(screen.page);
    const tappedAround = vi.fn();
    around.on(EGestureEvent.SingleTap, tappedAround);
    onTestFinished(() => around.destroy());
    await screen.visitor.tap(inside);
    expect(tappedAround).not.toHaveBeenCalled();

    const mouse = screen.visitor.mouse();
    await mouse.press(inside);
    button.disableButton();
    await mouse.moveBy({ x: 50, y: 0 });
    await mouse.release();
    // Only the last trigger is compared, because the list still holds those of the first tap.
    expect(takeTriggers().at(-1)).toBe('Released');

    await screen.visitor.tap(inside);
    // The disabled button raises nothing, and its tap is the first to reach the page, hence one
    // call.
    expect([takeTriggers(), tappedAround.mock.calls.length]).toEqual([[], 1]);
    expect(getComputedStyle(screen.find('.pressable')).opacity).toBe('0.3');
  });
});

// The drag begins on the button but moves the container, so the press ends with Released and
// without Checked.
it.each([
  ['ToggleButton', ['Pressed', 'Released']],
  ['ImageToggleButton', ['Pressed', 'Released']],
])('a %s that is moved with its box is not toggled', async (type, triggers) => {
  await ComponentResolverService.importComponentForType(type);
  screen = TestScreen.open();
  await screen.show({ type, container: { type: 'Default' } });
  await screen.visitor.drag(inside, { x: 60, y: 0 });
  expect(takeTriggers()).toEqual(triggers);
});

// Leaves out the first kind, Button.
describe.each(kinds.slice(1))('$type under several fingers', ({ type, onRelease }) => {
  it('is held as long as one of them lies on it', async () => {
    await show(type);
    const [lifted, sliding, last] = [1, 2, 3].map(() => screen.visitor.finger());
    for (const finger of [lifted, sliding, last]) {
      await finger.press(inside);
    }
    await lifted.release();
    await sliding.moveTo(outside);
    // One finger is lifted and one has slid off, but the third still lies on the button, so
    // nothing more than the first Pressed is raised.
    expect(takeTriggers()).toEqual(['Pressed']);
    await last.release();
    // This finger left the button before, so its release must add nothing to the list.
    await sliding.release();
    expect(takeTriggers()).toEqual(onRelease);
  });

  it('forgets a finger whose release never came', async () => {
    await show(type);
    const lost = screen.visitor.finger();
    await lost.press(inside);
    const swallow = (event: Event) => event.stopPropagation();
    // Stopping the event in the capture phase at the page keeps it from the button inside, as if
    // the release had been lost.
    screen.page.addEventListener('pointerup', swallow, { capture: true });
    await lost.release();
    screen.page.removeEventListener('pointerup', swallow, { capture: true });
    await screen.visitor.tap(inside);
    // The second Pressed shows that the lost finger no longer counts: the new press starts afresh,
    // and its release is not held back.
    expect(takeTriggers()).toEqual(['Pressed', 'Pressed', ...onRelease]);
  });
});

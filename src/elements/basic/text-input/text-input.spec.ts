/*
 * Plays a visitor who edits a text input on a test screen, and checks the text, the focus and the
 * order of the triggers raised. `startEdit` opens the screen and taps the field, so tests that use
 * it begin within an edit. Timers and drawing follow the screen's clock, which a test has to
 * advance or settle before it looks.
 */
import { GradientPoint, LinearGradient, SolidColor } from '../../../core/values/color';
import { TestScreen } from '../../../testing/test-screen';
import type { TextInputModel } from './text-input';
import './text-input-component';

let screen: TestScreen;
const field = () => screen.find<HTMLTextAreaElement>('textarea.text');
/**
 * The part after the first ": " is the trigger's name; those that don't concern the edit are
 * dropped.
 */
const course = () =>
  screen.triggers
    .map((entry) => entry.split(': ')[1])
    .filter((name) => /Editing|Validated|Enter/.test(name));

async function startEdit(): Promise<TextInputModel> {
  screen = TestScreen.open();
  const input = await screen.show<TextInputModel>({
    type: 'TextInput',
    properties: { text: 'Old' },
    container: { width: 300, height: 80 },
  });
  await screen.visitor.tap(field());
  return input;
}

it('replaces its text, outlasts a lost focus and a new view, and ends with Escape', async () => {
  const input = await startEdit();
  await screen.visitor.type('A');
  field().blur();
  await screen.clock.settle();
  // On a lost focus the component decides in a timer, which runs only when the clock moves on.
  await screen.clock.advance(10);
  await screen.visitor.type('d');
  await screen.remakeViews();
  await screen.visitor.type('a');
  await screen.visitor.pressKey('Enter');
  await screen.visitor.pressKey('Escape');
  // The tap selects "Old", so "A" replaces it. Had the new view selected the text again, "a" would
  // have replaced "Ad".
  expect(input.text).toBe('Ada');
  // A single start and stop show that neither the blur nor the new view broke the edit.
  expect(course()).toEqual(['StartEditing', 'EnterKeyPressed', 'StopEditing', 'TextValidated']);
});

it.each([
  ['<button>Go</button>', 'button', true],
  ['<input>', 'input', false],
  ['<div contenteditable></div>', 'div', false],
])(
  'after a tap in a framed page with %s, has the focus again: %s, %s',
  async (html, tapped, isBack) => {
    await startEdit();
    const frame = document.createElement('iframe');
    // The handler is in place before the frame is appended, so its `load` event can't be missed.
    const isLoaded = new Promise((resolve) => (frame.onload = resolve));
    frame.srcdoc = html;
    screen.page.append(frame);
    onTestFinished(() => frame.remove());
    await isLoaded;
    // A button takes no text, so the field gets the focus back; the input and the editable box
    // keep it.
    frame.contentDocument!.querySelector<HTMLElement>(tapped)!.focus();
    await screen.clock.advance(10);
    await screen.clock.settle();
    expect(document.activeElement === field()).toBe(isBack);
  },
);

it('ends its edit when it is hidden', async () => {
  const input = await startEdit();
  input.container!.isShown.localValue = false;
  await screen.clock.settle();
  expect(course()).toEqual(['StartEditing', 'StopEditing', 'TextValidated']);
});

it('shows a text that an action sets while nothing around it is drawn again', async () => {
  screen = TestScreen.open();
  const input = await screen.show<TextInputModel>({ type: 'TextInput' });
  input.changeText('Ada');
  await screen.clock.settle();
  expect(field().value).toBe('Ada');
  input.emptyField();
  await screen.clock.settle();
  expect(field().value).toBe('');
});

it('writes in the first colour of a gradient, also after another colour', async () => {
  screen = TestScreen.open();
  const input = await screen.show<TextInputModel>({ type: 'TextInput' });
  // The point at 0 is the first colour, which both the text and the caret take.
  const points = [new GradientPoint(0, SolidColor.SkyBlue), new GradientPoint(1, SolidColor.Black)];
  input.fontColor = new LinearGradient(90, null, null, points);
  input.caretColor = input.fontColor;
  await screen.clock.settle();
  const { color, caretColor } = getComputedStyle(field());
  expect([color, caretColor]).toEqual(['rgb(131, 211, 246)', 'rgb(131, 211, 246)']);
});

it('is scrolled by one finger while another rests elsewhere, once its lines need it', async () => {
  screen = TestScreen.open();
  const input = await screen.show<TextInputModel>({
    type: 'TextInput',
    properties: { text: 'Dear Ada', isLineWrap: true, overflow: 'Scrollbars' },
    container: { width: 300, height: 200 },
  });
  const resting = screen.visitor.finger();
  await resting.press({ x: 400, y: 400 });
  const scroll = async () => {
    await screen.visitor.drag(field(), { x: 0, y: -60 });
    return field().scrollTop;
  };
  // A single line fits: the drag moves nothing, and the field's touch action is left alone.
  expect([await scroll(), field().style.touchAction]).toEqual([0, '']);
  input.text = 'Dear Ada\n'.repeat(30);
  await screen.clock.settle();
  expect(await scroll()).toBeGreaterThan(40);
  await resting.release();
});

/*
 * Shows elements on a simulated screen, touches them with simulated fingers and compares the
 * triggers that follow. A fresh TestScreen is opened before each test, and time passes through its
 * clock, so a test advances or settles the clock before it reads a delayed result. Where arguments
 * or the number of calls matter, a spy on the element's raise method takes the place of the
 * trigger log. The last test makes no gesture and checks how page nodes lead back to elements.
 */
import { ElementLocator } from '../../behaviors/opening/element-locator';
import { EElementState } from '../../core/declaration/element-state';
import type { ElementConfiguration } from '../../core/element-json/records';
import '../../elements/basic/text/text-component';
import type { AssetGridCollection } from '../../elements/collections/asset-grid/asset-grid-collection';
import '../../elements/collections/asset-grid/asset-grid-component';
import type { Text } from '../../elements/basic/text/text';
import { TestScreen } from '../../testing/test-screen';

const when = (...names: string[]) => names.map((trigger) => ({ trigger, actions: [] }));
/**
 * What is passed in comes last in the spread, so it can replace the empty container, as the swipe
 * test does.
 */
const label = (more: Partial<ElementConfiguration>): ElementConfiguration => ({
  type: 'Text',
  name: 'label',
  container: {},
  ...more,
});
const spot = { x: 50, y: 50 };

let screen: TestScreen;
/**
 * Log entries read "name: trigger". The pattern lets DoubleTapped through along with Tapped, and
 * drops entries about neither taps nor gestures.
 */
const gestures = () => screen.triggers.filter((entry) => /Tapped|Gesture/.test(entry));

beforeEach(() => {
  screen = TestScreen.open();
});

describe('taps', () => {
  // With both triggers a first tap is held back until a second can no longer join it: 320 ms apart
  // gives one DoubleTapped and no Tapped, 400 ms apart gives two Tapped.
  it.each([
    [['Tapped'], 1, 0, ['Tapped']],
    [['Tapped'], 2, 100, ['Tapped', 'Tapped']],
    [['DoubleTapped'], 1, 0, []],
    [['DoubleTapped'], 2, 100, ['DoubleTapped']],
    [['Tapped', 'DoubleTapped'], 1, 0, ['Tapped']],
    [['Tapped', 'DoubleTapped'], 2, 320, ['DoubleTapped']],
    [['Tapped', 'DoubleTapped'], 2, 400, ['Tapped', 'Tapped']],
    [[], 1, 0, []],
  ])('with triggers %j: %i of them, %i ms apart, raise %j', async (names, count, pause, raised) => {
    await screen.show(label({ triggers: when(...names) }));
    for (let tap = 0; tap < count; tap++) {
      const finger = screen.visitor.finger();
      await finger.press(spot);
      await finger.release();
      await screen.clock.advance(pause);
    }
    // Leaves a tap that still waits for a second one enough time to be raised.
    await screen.clock.advance(1000);
    expect(gestures()).toEqual(raised.map((name) => `label: ${name}`));
  });

  it('in two places are two taps', async () => {
    await screen.show(label({ triggers: when('Tapped', 'DoubleTapped') }));
    await screen.visitor.tap(spot);
    await screen.visitor.tap({ x: 70, y: 50 });
    await screen.clock.advance(1000);
    expect(gestures()).toEqual(['label: Tapped', 'label: Tapped']);
  });

  it('that an item does not use are measured anew for its collection', async () => {
    // 1 does not equal 2, so the item receives the tap without using it, and the grid gets its
    // turn.
    const never = { operator: 'Equal', leftOperand: 1, rightOperand: 2 };
    const triggers = [{ trigger: 'Tapped', actions: [], conditions: never as never }];
    const grid = await screen.show<AssetGridCollection>({
      type: 'AssetGrid',
      properties: { itemWidth: 100, itemHeight: 300, itemSpacing: 20, centerJustify: false },
      container: { x: 350, y: 150 },
      items: [label({}), label({ triggers })],
    });
    await screen.rescale(2);
    const item = grid.visibleItems[1] as Text;
    const [onItem, onGrid] = [vi.spyOn(item, 'raiseTap'), vi.spyOn(grid, 'raiseTap')];
    await screen.visitor.tap({ x: 680, y: 40 });
    // At scale 2 the point 680, 40 becomes 340, 20. The item begins 130 into the grid, so one tap
    // lies at 10 in the item and at 140 in the grid.
    expect(onItem.mock.calls.map((tap) => tap.slice(4, 8))).toEqual([[340, 20, 10, 20]]);
    expect(onGrid.mock.calls.map((tap) => tap.slice(4, 8))).toEqual([[340, 20, 140, 20]]);
  });

  it('begin when an element that waits for its bindings is loaded', async () => {
    const text = await screen.show(label({ triggers: when('Tapped') }));
    // The state changes while the views are gone. Those made next find the element waiting, and
    // are themselves replaced before it loads.
    await screen.remakeViews(() => (text.state = EElementState.WaitingForBindings));
    const raise = vi.spyOn(text as Text, 'raiseTap');
    await screen.remakeViews();
    await screen.visitor.tap(spot);
    text.state = EElementState.Loaded;
    await screen.visitor.tap(spot);
    expect(raise).toHaveBeenCalledOnce();
  });

  it('stop while the container takes no input, and come once from a view that was made again', async () => {
    const text = await screen.show(label({ triggers: when('Tapped') }));
    text.containerAsAny.parentOverrideContainerContentRelation = 'ContainerExclusive';
    await screen.clock.settle();
    await screen.visitor.tap(spot);
    expect([gestures(), document.elementFromPoint(50, 50)?.className]).toEqual([[], 'mask']);

    text.containerAsAny.parentOverrideContainerContentRelation = null;
    await screen.clock.settle();
    await screen.visitor.tap(spot);
    await screen.remakeViews(() => {
      // Runs between the old view and the new one, when the element must hold on to neither.
      expect([text.snapshotableComponent, text.bubbleTapCallback]).toEqual([null, null]);
    });
    await screen.visitor.tap(spot);
    expect(gestures()).toEqual(['label: Tapped', 'label: Tapped']);
  });
});

// Directions are told in the container's own frame: in a box turned by 90 degrees, a swipe to the
// right of the screen runs towards the box's top, hence DirectionN.
it.each([
  [{}, { x: 100, y: 0 }, ['DirectionE']],
  [{}, { x: 10, y: -100 }, ['DirectionN']],
  [{ orientation: 90 }, { x: 100, y: 0 }, ['DirectionN']],
  [{ orientation: 180 }, { x: 100, y: 0 }, ['DirectionW']],
  [{ type: 'Default' }, { x: 100, y: 0 }, []],
])('in a container %j, a swipe by %j tells of %j', async (container, by, directions) => {
  const text = await screen.show<Text>(label({ container, triggers: when('GestureDetected') }));
  const raise = vi.spyOn(text, 'raiseGestureDetected');
  await screen.visitor.swipe(screen.viewOf(text), by);
  // The same path drawn over 2000 ms is too slow for a swipe, so it must add no call.
  await screen.visitor.drag(screen.viewOf(text), by, 2000);
  expect(raise.mock.calls.flat()).toEqual(directions);
});

it('leads from a page node to the item of each collection around it', async () => {
  const outer = await screen.show<AssetGridCollection>({
    type: 'AssetGrid',
    items: [{ type: 'AssetGrid', container: {}, items: [label({})] }],
  });
  const inner = outer.visibleItems[0] as AssetGridCollection;
  const node = screen.find('.textContainer');
  expect(ElementLocator.findChildItemFromHTMLElement(node, inner)).toBe(inner.visibleItems[0]);
  expect(ElementLocator.findChildItemFromHTMLElement(node, outer)).toBe(inner);
  // A collection's own view does not lie inside one of its items, so there is nothing to find.
  expect(ElementLocator.findChildItemFromHTMLElement(screen.viewOf(inner), inner)).toBeUndefined();
  expect(ElementLocator.findKorvelElementFromHTMLElement(screen.page)).toBeUndefined();
  const box = screen.viewOf(inner).parentElement;
  expect(ElementLocator.findKorvelComponentFromHTMLElement(box)?.element).toBe(outer);
});

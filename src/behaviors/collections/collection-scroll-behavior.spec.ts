/*
 * Tests the scrolling, interactivity, layout and item size behaviours together on one collection,
 * since they share its containers and its state. Each test gets a fresh stage and an empty shelf,
 * and adds items when it needs them. Time is driven by the clock of the stage: advance moves an
 * animation partway, complete brings a pending scroll to its end, and settle lets computed members
 * catch up before they are read.
 */
import { Collection } from '../../core/declaration/asset';
import { KorvelCollection } from '../../runtime/collections/korvel-collection';
import { ElementContainer } from '../../runtime/element/element-container';
import { ElementManager } from '../../runtime/element/element-manager';
import { TestStage } from '../../testing/test-stage';
import '../../testing/types/test-actor';
import { CollectionInteractivityBehavior } from './collection-interactivity-behavior';
import { CollectionLayoutBehavior } from './collection-layout-behavior';
import { CollectionScrollBehavior } from './collection-scroll-behavior';
import { ItemSizeBehavior } from './item-size-behavior';

/** What containers of items in scrolling collections add. */
class Cell extends ElementContainer {
  static override readonly className = 'Cell';
  /**
   * Needs an initial value: the hook of the interactivity behaviour looks for this member with
   * "in" and skips containers that lack it.
   */
  isAllowScrollEnabled = true;
  allowParentScroll?: boolean;
  itemWidth?: number;
  itemHeight?: number;
}

/**
 * Merges with the class of the same name below, so that the members which the listed behaviours
 * bring are known to the type checker.
 */
interface Shelf
  extends
    CollectionScrollBehavior,
    CollectionInteractivityBehavior,
    CollectionLayoutBehavior,
    ItemSizeBehavior {}
@Collection({
  name: 'TestShelf',
  container: Cell,
  behaviors: [
    CollectionScrollBehavior,
    CollectionInteractivityBehavior,
    CollectionLayoutBehavior,
    ItemSizeBehavior,
  ],
})
class Shelf extends KorvelCollection {
  static override readonly className: string = 'Shelf';
}

let stage: TestStage;
let shelf: Shelf;

beforeEach(async () => {
  stage = TestStage.open();
  shelf = await stage.add<Shelf>({ type: 'TestShelf', container: {} });
  await shelf.requestItems(0, -1);
});

/**
 * Reads the container straight after adding, so it relies on beforeEach having requested the items
 * already.
 */
function addItem(): Cell {
  const item = ElementManager.createElement({ type: 'TestActor' });
  shelf.addSource(item);
  return item.container as Cell;
}

it('scrolls to an offset in its recenter time, gliding in and out', async () => {
  const steps: unknown[] = [];
  Object.assign(shelf, {
    beforeScrollCallback: (members: unknown) => steps.push(members),
    postScrollCallback: () => steps.push(shelf.scrollOffset),
  });
  const scrolling = shelf.scrollToOffset(500);
  await stage.clock.advance(250);
  expect(shelf.scrollOffset).toBeGreaterThan(0);
  // A quarter of the one second has passed. At an even pace the offset would be 500 × 0.25 = 125,
  // so a lower value shows the slow start.
  expect(shelf.scrollOffset).toBeLessThan(125);
  await stage.clock.complete(scrolling);
  // The first callback gets the target members before anything moves. The second runs when the
  // offset has already arrived at 500.
  expect(steps).toEqual([{ scrollOffset: 500 }, 500]);
});

it('stops where it is when a visitor takes over', async () => {
  const scrolling = shelf.scrollToOffset(500);
  await stage.clock.advance(500);
  const { scrollOffset } = shelf;
  shelf.stopPreviousAnimation();
  await stage.clock.complete(scrolling);
  // Longer than the half second that was left of the animation, so a scroll that was still alive
  // would show.
  await stage.clock.advance(1000);
  expect(shelf.scrollOffset).toBe(scrollOffset);
});

// Each change undoes the one before it or starts from a state in which scrolling works, so each
// result has a single cause. The list begins with the state before any change, which makes seven
// states for six changes.
it('can be scrolled while it may, is touched and no item is dragged', async () => {
  const { isVisibleToInteractivity } = shelf.container!;
  const states: unknown[] = [shelf.scrollEnabled];
  const change = async (apply: () => void) => {
    apply();
    await stage.clock.settle();
    states.push(shelf.scrollEnabled);
  };
  await change(() => (shelf.allowScroll = false));
  await change(() => (shelf.allowScroll = true));
  await change(() => (shelf.isItemBeingDragged = true));
  await change(() => (shelf.isItemBeingDragged = false));
  // This value is no input of the computor, so the step passes only if the listener on the
  // container works.
  await change(() => (isVisibleToInteractivity.localValue = false));
  await change(() => (isVisibleToInteractivity.localValue = true));
  expect(states).toEqual([true, false, true, false, true, false, true]);
});

it('hands its items the size and whether they scroll, those that come later too', () => {
  const first = addItem();
  expect(first).toMatchObject({ itemWidth: 150, itemHeight: 150, isAllowScrollEnabled: true });
  // A string on purpose: the container must receive the converted number 200 and not the text.
  shelf.itemWidth = '200' as never;
  shelf.itemHeight = 90;
  shelf.allowScroll = false;
  expect(first).toMatchObject({ itemWidth: 200, itemHeight: 90, allowParentScroll: false });
  // The first cell was told by the setters and the second by the container hooks, and both must
  // end up the same. The hook does not set allowParentScroll, so that member is checked on the
  // first cell alone.
  for (const cell of [first, addItem()]) {
    expect(cell).toMatchObject({ itemWidth: 200, itemHeight: 90, isAllowScrollEnabled: false });
  }
});

it('keeps visitors from its items when it does not allow interaction with them', async () => {
  const cell = addItem();
  shelf.allowInteractionWithItems = false;
  // The relation is passed on by a computor, so it is read only after the clock has settled.
  await stage.clock.settle();
  expect(cell.containerContentRelation).toBe('ContainerExclusive');
  shelf.allowInteractionWithItems = true;
  await stage.clock.settle();
  expect(cell.containerContentRelation).toBe('ContentFocused');
});

/*
 * Tests which items of a collection are in focus around the selected one, and when they tell about
 * it. A ring of ten items is built before each test, with containers that can be focused. The
 * focus helper moves the selection, lets the clock settle and returns the names of the focused
 * items, while the triggers are read from the stage.
 */
import { Collection } from '../../core/declaration/asset';
import { Inject } from '../../core/declaration/behavior-injection';
import { Factory } from '../../core/declaration/factory';
import { KorvelCollection } from '../../runtime/collections/korvel-collection';
import { ElementContainer } from '../../runtime/element/element-container';
import { ElementManager } from '../../runtime/element/element-manager';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { TestStage } from '../../testing/test-stage';
import '../../testing/types/test-actor';
import { CollectionFocusBehavior } from './collection-focus-behavior';
import { FocusableItemBehavior } from './focusable-item-behavior';

/**
 * Merges with the class below, which gives it the types of the members that the injected behavior
 * adds.
 */
interface Place extends FocusableItemBehavior {}
@Inject({ behaviors: [FocusableItemBehavior] })
class Place extends ElementContainer {
  static override readonly className = 'Place';
}

interface Ring extends CollectionFocusBehavior {}
@Collection({ name: 'TestRing', container: Place, behaviors: [CollectionFocusBehavior] })
class Ring extends KorvelCollection {
  static override readonly className = 'Ring';
}

let stage: TestStage;
let ring: Ring;

beforeEach(async () => {
  stage = TestStage.open();
  ring = await stage.add<Ring>({ type: 'TestRing' });
  for (let item = 0; item < 10; item++) {
    ring.addSource(ElementManager.createElement({ type: 'TestActor', name: `${item}` }));
  }
  await ring.requestItems(0, -1);
  await stage.clock.settle();
  // Triggers raised while the ring was being built are dropped, so the tests see those of their
  // own steps.
  stage.triggers.length = 0;
});

const placeOf = (item: KorvelElement) => item.container as Place;

async function focus(pointed: number, numberOfItemsInFocus: number): Promise<string> {
  // The index is one higher than the item meant: to point at item 4, it is set to 5.
  ring.selectedIndex = pointed + 1;
  ring.numberOfItemsInFocus = numberOfItemsInFocus;
  await stage.clock.settle();
  return ring.visibleItems
    .filter((item) => placeOf(item).isFocused)
    .map(({ name }) => name)
    .join(' ');
}

// An even count puts the extra item before the selected one: 2 at item 4 gives 3 and 4. At the
// ends the range is cut, not shifted, so 3 at item 0 leaves 0 and 1.
it.each([
  [4, 1, '4'],
  [4, 3, '3 4 5'],
  [4, 2, '3 4'],
  [4, 4, '2 3 4 5'],
  [0, 3, '0 1'],
  [9, 3, '8 9'],
])('at %s with room for %s, these are in focus: %s', async (pointed, count, items) => {
  expect(await focus(pointed, count)).toBe(items);
});

/**
 * splice empties the list while reading it, so a second call returns what was raised since the
 * first.
 */
const aboutFocus = () => stage.triggers.splice(0).filter((line) => line.includes('Focus'));

it('tells what left the focus before what came into it', async () => {
  await focus(4, 1);
  // Item 0 is in focus from the start, hence its message on the first move.
  expect(aboutFocus()).toEqual(['0: MovedOutOfFocus', '4: MovedIntoFocus']);
});

it('leaves items alone that cannot be focused', async () => {
  placeOf(ring.visibleItems[4]).isFocusable = false;
  expect(await focus(4, 1)).toBe('');
});

it('lets a hidden item tell of its focus when it is shown', async () => {
  const { isShown } = placeOf(ring.visibleItems[4]);
  isShown.inheritedValue = false;
  // The focus comes, goes and comes back while item 4 is hidden, and none of it may be told.
  await focus(4, 1);
  await focus(5, 1);
  await focus(4, 1);
  expect(aboutFocus().filter((line) => line.startsWith('4'))).toEqual([]);
  isShown.inheritedValue = true;
  isShown.inheritedValue = false;
  // Showing the item a second time, with its focus unchanged, must not repeat the message.
  isShown.inheritedValue = true;
  expect(aboutFocus()).toEqual(['4: MovedIntoFocus']);
});

it('gives a new item no focus that it does not have', async () => {
  const item = ElementManager.createElement({ type: 'TestActor', name: 'new' });
  item.container = Factory.createFromConstructor(Place);
  // The flag is set by hand before the item joins. Adding it must clear the flag, as the selection
  // is elsewhere.
  placeOf(item).isFocused = true;
  ring.addSource(item);
  expect(placeOf(item).isFocused).toBe(false);
});

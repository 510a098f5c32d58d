/*
 * Tests how an indexable collection moves, which triggers it raises and in what order, and how it
 * treats an index that its items cannot satisfy. The helper open builds a named show and fills it,
 * and heard returns the triggers of that show alone. Expected positions come in pairs, because
 * selectedIndex counts from 1 and currentPointedIndex from 0.
 */
import { Collection } from '../../core/declaration/asset';
import type { ConfigurationValues } from '../../core/element-json/records';
import { KorvelCollection } from '../../runtime/collections/korvel-collection';
import { ElementContainer } from '../../runtime/element/element-container';
import { ElementManager } from '../../runtime/element/element-manager';
import { TestStage } from '../../testing/test-stage';
import '../../testing/types/test-actor';
import { isIndexableCollection } from '../shared/collection-kinds';
import { IndexableBehavior } from './indexable-behavior';

interface Show extends IndexableBehavior {}
@Collection({ name: 'TestShow', container: ElementContainer, behaviors: [IndexableBehavior] })
class Show extends KorvelCollection {
  static override readonly className = 'Show';
}

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

/** A show of that many items, "item 1", "item 2"…, all of them visible. */
async function open(count: number, properties: ConfigurationValues = {}): Promise<Show> {
  const show = await stage.add<Show>({ type: 'TestShow', name: 'show', properties });
  await fill(show, count);
  return show;
}

async function fill(show: Show, count: number): Promise<void> {
  for (let item = 1; item <= count; item++) {
    show.addSource(ElementManager.createElement({ type: 'TestActor', name: `item ${item}` }));
  }
  // Settling lets the computor on the visible items run, which applies a selected index that was
  // waiting for them.
  await show.requestItems(0, -1);
  await stage.clock.settle();
}

/** What the show has told since the last time. */
function heard(): string[] {
  return stage.triggers
    .splice(0)
    .filter((line) => line.startsWith('show: '))
    .map((line) => line.replace('show: ', ''));
}

// The rows where nothing is told are moves past an end without looping: the index is clamped back
// to where it was, so it does not count as a change. With two items, going from 1 to 2 is a step
// forward and also a step back around the end, so both directions are reported.
it.each([
  { on: 5, of: 5, move: 'goToNext', to: 5, tells: [] },
  { on: 4, of: 5, move: 'goToNext', to: 5, tells: ['LastItemReached', 'MovedToNext'] },
  {
    on: 5,
    of: 5,
    loops: true,
    move: 'goToNext',
    to: 1,
    tells: ['FirstItemReached', 'MovedToNext'],
  },
  { on: 1, of: 5, move: 'goToPrevious', to: 1, tells: [] },
  {
    on: 1,
    of: 5,
    loops: true,
    move: 'goToPrevious',
    to: 5,
    tells: ['LastItemReached', 'MovedToPrevious'],
  },
  {
    on: 1,
    of: 2,
    move: 'goToLast',
    to: 2,
    tells: ['LastItemReached', 'MovedToPrevious', 'MovedToNext'],
  },
  { on: 4, of: 5, move: 'goToFirst', to: 1, tells: ['FirstItemReached'] },
] as const)('$move on item $on of $of', async ({ on, of, move, to, tells, ...show }) => {
  const opened = await open(of);
  // Rows without the key do not loop. The test looks for the key itself and not for its value.
  opened.isLoopingCollection = 'loops' in show;
  opened.selectedIndex = on;
  // Drops what filling the show and choosing the starting item have raised.
  heard();
  opened[move]();
  expect([opened.selectedIndex, opened.currentPointedIndex]).toEqual([to, to - 1]);
  expect(heard()).toEqual(tells.length > 0 ? ['ReachedIndex', ...tells] : []);
});

it('keeps a configured index until its items come', async () => {
  const show = await open(0, { selectedIndex: '7' });
  show.goToNext();
  show.goToPrevious();
  show.goToLast();
  // With no items the three moves return early. Otherwise they would replace the 7 that is still
  // waiting.
  expect([show.selectedIndex, show.currentPointedIndex]).toEqual([7, 0]);
  await fill(show, 10);
  expect([show.selectedIndex, show.currentPointedIndex]).toEqual([7, 6]);
  // The index was stored as 7 from the start, so applying it moves only the pointed index and
  // counts as no change.
  expect(heard()).toEqual([]);
});

it('falls back to the last item when there are fewer', async () => {
  const show = await open(0, { selectedIndex: 7 });
  await fill(show, 4);
  expect(show.selectedIndex).toBe(4);
  // MovedToNext comes from wrapping: the item after 7 is 8, and 8 - 4 = 4 is the item that was
  // reached.
  expect(heard()).toEqual(['ReachedIndex', 'LastItemReached', 'MovedToNext']);

  show.removeSource(show.sources[3]);
  await stage.clock.settle();
  expect([show.selectedIndex, show.currentPointedIndex]).toEqual([3, 2]);
});

it('finds items by name, and takes what is no number for the first', async () => {
  const show = await open(3);
  show.goToItem('item 3');
  expect(show.selectedIndex).toBe(3);
  show.goToItem('nobody');
  // An item without a name must not match a missing name, so the selection stays at 3.
  show.goToItem(undefined as never);
  expect(show.selectedIndex).toBe(3);
  show.selectedIndex = 'abc' as never;
  expect(show.selectedIndex).toBe(1);
});

it('is told from other collections', async () => {
  expect(isIndexableCollection(await open(0))).toBe(true);
  expect(isIndexableCollection(await stage.add({ type: 'TestActor' }))).toBe(false);
});

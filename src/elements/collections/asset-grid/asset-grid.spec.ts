/*
 * Runs an `AssetGrid` on a test screen and compares what it shows, raises and holds with
 * worked-out values. `showGrid` builds the usual grid of text cells and returns helpers that swap
 * the data, read the visible texts and drain the trigger log. Tests act, move the test clock on
 * and then read. Unless a test sets its own sizes, a line takes 165 and the viewport is 400 long.
 * Indexes given to the grid count from 1, the texts from 0. The bare imports matter for their side
 * effects, since elements are named only by type strings.
 */
import '../../basic/text/text-component';
import '../../basic/toggle-button/toggle-button-component';
import './asset-grid-component';
import { ObjectsDataSource } from '../../../core/binding/objects-data-source';
import type { DataFeed } from '../../../runtime/collections/data-feed';
import { expectAutoscrollRounds } from '../../../testing/autoscroll-rounds';
import { recordLog } from '../../../testing/recorded-log';
import { TestScreen } from '../../../testing/test-screen';
import type { AssetGridCollection } from './asset-grid-collection';

/**
 * Lies in the second cell of a one-row grid of 400 by 300, which the drags and the toggle test
 * rely on.
 */
const middle = { x: 200, y: 100 };
const names = (count: number, prefix = '') => Array.from({ length: count }, (_, i) => prefix + i);
const data = (texts: string[]) => new ObjectsDataSource(texts.map((name) => ({ name })));

async function showGrid(
  count: number,
  properties = {},
  { width = 400, height = 300, scale = 1 } = {},
) {
  const screen = TestScreen.open({ scale });
  // The 70 in the path is the `korvelId` of the template below; both must change together, or the
  // cells lose their texts.
  const text = { text: 'player://data/70/name' };
  const dataTemplate = { type: 'Text', korvelId: 70, container: {}, properties: text };
  const grid = await screen.show<AssetGridCollection>({
    type: 'AssetGrid',
    name: 'Grid',
    container: { width, height },
    properties,
    items: [{ dataSource: data(names(count)), dataTemplate }],
  });
  /** The texts whose middles are in view, line by line from the left. */
  const readShown = () =>
    screen
      .findAll('korvel-text')
      .map((node) => ({ text: node.textContent.trim(), box: node.getBoundingClientRect() }))
      .filter(({ box }) => box.x + box.width / 2 > 0 && box.x + box.width / 2 < width * scale)
      .sort((first, second) => first.box.x - second.box.x || first.box.y - second.box.y)
      .map((cell) => cell.text);
  // Swaps the whole source without waiting, so the clock has to settle before the new texts can be
  // read.
  const setData = (texts: string[]) => ((grid.sources[0] as DataFeed).dataSource = data(texts));
  // Empties the whole log as it reads, so each call returns only matching lines raised since the
  // previous one.
  const raised = () =>
    screen.triggers.splice(0).filter((line) => /Grid: (Moved|.*ItemR)/.test(line));
  return { screen, clock: screen.clock, grid, readShown, setData, raised };
}

it('shows the right items of 10,000 in at most 84 views', async () => {
  // On the screen this grid is 400 wide, because of the scale; `readShown` therefore compares with
  // `width * scale`.
  const size = { width: 1000, height: 700, scale: 0.4 };
  const { screen, clock, grid, readShown, setData } = await showGrid(10_000, { rows: 4 }, size);
  const expectCells = (prefix = '') => {
    const first = Math.floor((grid.scrollOffset + 82.5) / 165) * 4;
    expect(readShown().slice(0, 24)).toEqual(names(10_000, prefix).slice(first, first + 24));
    // `windowAt` counts 7 lines for a width of 1000 and keeps as many spare on each side: 3 * 7 *
    // 4 = 84.
    expect(screen.findAll('korvel-text').length).toBeLessThanOrEqual(84);
  };
  await screen.visitor.swipe({ x: 350, y: 100 }, { x: -300, y: 0 });
  expect(grid.scrollOffset).toBeGreaterThan(1200);
  expectCells();
  grid.goToLast();
  await clock.settle();
  expect([readShown().at(-1), grid.isNextDisabled]).toEqual(['9999', true]);
  expectCells();
  setData(names(10_000, 'new '));
  await clock.settle();
  expectCells('new ');
  await screen.remakeViews();
  expect(readShown().at(-1)).toBe('new 9999');
});

it('leaves its items at their places while a request is on the way, and when it fails', async () => {
  recordLog();
  const { screen, clock, grid, readShown } = await showGrid(100);
  // Index 21 is the text '20', at offset 20 * 165 = 3300.
  grid.goToIndex(21);
  await clock.settle();
  let fail = () => {};
  const source = (grid.sources[0] as DataFeed).dataSource as ObjectsDataSource;
  // Only the next request hangs, and it hands its rejection to `fail`; later requests reach the
  // real source again.
  vi.spyOn(source, 'requestItems').mockImplementationOnce(
    () => new Promise((_, reject) => (fail = () => reject(new Error('offline')))),
  );
  // At 3465 the wanted window starts at item 18 instead of 17, so the grid has to ask for items.
  grid.scrollOffset += 165;
  await clock.settle();
  expect(readShown()).toEqual(['21', '22']);
  fail();
  await clock.settle();
  expect([readShown(), grid.visibleItemsStartIndex]).toEqual([['21', '22'], 17]);
  await screen.remakeViews();
  expect(readShown()).toEqual(['21', '22']);
});

it('carries its lines over when it is made vertical, and can start at the bottom', async () => {
  const { screen, clock, grid } = await showGrid(20, { rows: 2 });
  const placeOf = (text: string) => {
    const cell = screen.findAll('korvel-text').find((node) => node.textContent.trim() === text);
    const box = cell?.getBoundingClientRect();
    return box && [Math.round(box.x / 5) * 5, Math.round(box.y / 5) * 5];
  };
  Object.assign(grid, { itemSpacing: 20, collectionOrientation: 'Vertical' });
  await clock.settle();
  expect([grid.columns, grid.scrollDirection]).toEqual([2, 'TopToBottom']);
  // With spacing 20 the pitch is 170. Item 3 is second in the second line: 200 + (200 - 150) / 2 =
  // 225 across, 170 + 10 = 180 down.
  expect(placeOf('3')).toEqual([225, 180]);
  // Without soft movement the grid rests where a drag leaves it, so the full 100 pixels count
  // below.
  Object.assign(grid, { scrollDirection: 'BottomToTop', softMoveSpeed: 0 });
  await clock.settle();
  // Ten lines make a canvas of 1700, on which item 0 starts at 1700 - 10 - 150 = 1540. The
  // viewport rests 1400 down, which leaves 140.
  expect(placeOf('0')).toEqual([25, 140]);
  await screen.visitor.drag(middle, { x: 0, y: 100 });
  expect(placeOf('0')).toEqual([25, 240]);
});

it('shows a page for the longest time that one of its cells asks for', async () => {
  const { clock, grid } = await showGrid(8, { autoscrollItemDuration: 1 });
  // The third cell starts at 330 and is cut off by the edge at 400, so its 30 seconds must not
  // hold up the page; the 12 of the second cell decide.
  [8, 12, 30].forEach((autoscrollDisplayDuration, position) =>
    Object.assign(grid.visibleItems[position].containerAsAny, {
      useCollectionAutoscrollDuration: false,
      autoscrollDisplayDuration,
    }),
  );
  Object.assign(grid, { autoscrollFirstTimeDelay: 1, autoscroll: true });
  await clock.advance(11_000);
  expect(grid.scrollOffset).toBe(0);
  await clock.advance(2500);
  // The cell that was cut off comes to the front: 2 * 165 = 330.
  expect(grid.scrollOffset).toBe(330);
});

it('goes to a stored index once, and judges a pan by where it began', async () => {
  const { screen, grid, raised } = await showGrid(20, { selectedIndex: 5, softMoveSpeed: 0 });
  expect(grid.scrollOffset).toBe(660);
  // Drops what opening the grid raised, so that the next call reports the drag alone.
  raised();
  await screen.visitor.drag(middle, { x: 100, y: 0 });
  expect(raised()).toEqual(['Grid: MovedBackward']);
  await screen.remakeViews();
  // 660 less the drag of 100. A return to 660 would mean that the new views had applied
  // `selectedIndex` a second time.
  expect(screen.find('.viewport').scrollLeft).toBe(560);
});

it('keeps its first item at the right while the list grows, and follows the wheel', async () => {
  const { screen, clock, grid, readShown, setData } = await showGrid(6, {
    scrollDirection: 'RightToLeft',
  });
  setData(names(12));
  await clock.settle();
  expect(readShown()).toEqual(['1', '0']);
  // As the list runs to the left, this button leads to higher items.
  await screen.visitor.tap(screen.find('.previous'));
  expect(readShown()).toEqual(['2', '1']);
  // The left edge is the end of a reversed list, so a native scroll position of 0 has to be read
  // as the greatest offset.
  screen.find('.viewport').scrollLeft = 0;
  await clock.until(() => grid.scrollOffset === grid.maxScrollOffset);
  await clock.settle();
  expect(readShown()).toEqual(['11', '10']);
});

it('is scrolling until the last of two scrolls has ended', async () => {
  const { clock, grid } = await showGrid(20);
  grid.goToNext();
  await clock.advance(200);
  grid.goToLast();
  await clock.advance(200);
  // The second scroll began before the first was over; the end of the first must not clear the
  // flag.
  expect(grid.isScrolling).toBe(true);
  await clock.settle();
  expect([grid.isScrolling, grid.scrollOffset]).toEqual([false, 2900]);
});

it.each([
  { autoscrollEndBehavior: 'Reverse' },
  { autoscrollEndBehavior: 'JumpToStart' },
  { autoscrollEndBehavior: 'Reverse', rows: 2, itemWidth: 400 },
])('scrolls by itself for three rounds with %o', async (properties) => {
  const { screen, readShown, setData } = await showGrid(8, {
    autoscroll: true,
    autoscrollItemDuration: 1,
    autoscrollFirstTimeDelay: 1,
    autoscrollAfterInteractionDelay: 2,
    ...properties,
  });
  await expectAutoscrollRounds(screen, {
    items: names(8),
    readShown,
    disturbances: [
      () => setData(names(8)),
      () => screen.visitor.drag(middle, { x: 30, y: 0 }),
      () => screen.remakeViews(),
    ],
  });
});

it('holds no more after a journey to its end and back, or after 50 new views', async () => {
  const { screen, clock, grid } = await showGrid(100, { rows: 2 });
  const before = screen.stage.countHoldings();
  for (const x of [-150, 150]) {
    const end = x < 0 ? grid.maxScrollOffset : 0;
    // The limit of 60 ends the loop if the grid gets stuck; the check after it then fails.
    for (let flicks = 0; flicks < 60 && grid.scrollOffset !== end; flicks++) {
      await screen.visitor.swipe(middle, { x, y: 0 });
    }
    expect(grid.scrollOffset).toBe(end);
  }
  for (let change = 0; change < 50; change++) {
    await screen.remakeViews();
  }
  // Lets timers that are still pending run out before the holdings are compared.
  await clock.advance(60_000);
  expect(screen.stage.countHoldings()).toEqual(before);
});

it('is moved only by actions when scrolling is not allowed', async () => {
  const { screen, clock, grid } = await showGrid(100, { allowScroll: false });
  const viewport = screen.find('.viewport');
  // Hidden overflow keeps the visitor from scrolling, yet script can still set the scroll
  // position.
  expect(getComputedStyle(viewport).overflow).toBe('hidden');
  grid.goToLast();
  await clock.settle();
  expect(viewport.scrollLeft).toBeGreaterThan(1000);
});

it('counts the inactivity of each record for itself', async () => {
  const screen = TestScreen.open();
  const container = {
    isInactivityTimerActive: true,
    inactivityTriggersConfiguration: [
      { korvelId: 7, inactivityTimeout: 20, repeatInactivityTimer: true },
    ],
  };
  const grid = await screen.show<AssetGridCollection>({
    type: 'AssetGrid',
    container: { width: 400, height: 300 },
    items: [
      { dataSource: data(names(40)), dataTemplate: { type: 'Text', korvelId: 70, container } },
    ],
  });
  const countRaised = () => screen.triggers.filter((line) => /HasBeenInactive/.test(line)).length;
  await screen.clock.advance(15_000);
  grid.goToLast();
  await screen.clock.advance(15_000);
  // Thirty seconds have passed, but no record was in view for more than 15 of them. A count tied
  // to a reused view would have reached 20.
  expect(countRaised()).toBe(0);
  await screen.clock.advance(10_000);
  expect(countRaised()).toBeGreaterThan(0);
});

it('shows what a visitor has done to one record on no other', async () => {
  const screen = TestScreen.open();
  const grid = await screen.show<AssetGridCollection>({
    type: 'AssetGrid',
    container: { width: 400, height: 300 },
    items: [
      {
        dataSource: data(names(40)),
        dataTemplate: { type: 'ToggleButton', korvelId: 70, container: {} },
      },
    ],
  });
  await screen.visitor.tap(middle);
  const checked = () =>
    (grid.sources[0] as DataFeed).elements.filter((item) => 'isChecked' in item && item.isChecked)
      .length;
  expect(checked()).toBe(1);
  // Clears the trigger of the tap itself; from here on, a view that changes records must raise
  // nothing about its checked state.
  screen.triggers.length = 0;
  // Each stop is far enough from the tapped second item to leave it outside the window, so no
  // element may be checked.
  for (const index of [13, 25, 39]) {
    grid.goToIndex(index);
    await screen.clock.settle();
    expect(checked()).toBe(0);
  }
  expect(screen.triggers.filter((line) => /hecked/.test(line))).toEqual([]);
});

it('goes to the index that it was sent to before its data came', async () => {
  const { clock, grid, readShown, setData } = await showGrid(0);
  // There are no items yet, so the index has to be remembered until the data arrives.
  grid.goToIndex(31);
  setData(names(100));
  await clock.settle();
  expect(readShown()).toContain('30');
});

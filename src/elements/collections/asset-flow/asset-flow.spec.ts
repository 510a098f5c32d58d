/*
 * Checks the cover flow through a rendered page: which items have views, which one stands in the
 * middle, and what is left after pans, refills and remade views. `showFlow` opens a screen and
 * returns readers that look at the texts on the page and not at the model. The tests move time
 * with the screen's clock, and let it settle before they read a final state.
 */
import '../../basic/text/text-component';
import './asset-flow-component';
import { expectAutoscrollRounds } from '../../../testing/autoscroll-rounds';
import { collectionOf, names, quickAutoscroll, refill } from '../../../testing/named-items';
import { TestScreen } from '../../../testing/test-screen';
import type { AssetFlowCollection } from './asset-flow-collection';

const middle = { x: 200, y: 150 };

async function showFlow(count: number, properties = {}) {
  const screen = TestScreen.open();
  const flow = await screen.show<AssetFlowCollection>(collectionOf('AssetFlow', count, properties));
  /** From the left, as they will stand when the page has ended its transitions. */
  const readRow = () => {
    // Transitions are finished first, as the boxes read below would otherwise be those of items on
    // their way.
    document.getAnimations().forEach((animation) => animation.finish());
    return screen
      .findAll('korvel-text')
      .map((node) => ({ text: node.textContent.trim(), box: node.getBoundingClientRect() }))
      .map(({ text, box }) => ({ text, x: box.x + box.width / 2 }))
      .sort((first, second) => first.x - second.x);
  };
  // The texts whose centre is less than 5 pixels from the middle of the flow at x = 200. A list,
  // so that none or several would show up in a comparison.
  const readMiddle = () =>
    readRow()
      .filter(({ x }) => Math.abs(x - 200) < 5)
      .map(({ text }) => text);
  return { screen, clock: screen.clock, flow, readRow, readMiddle };
}

it('has views only for the items around the focused one of 10,000', async () => {
  const { screen, clock, flow, readRow, readMiddle } = await showFlow(10_000, {
    selectedIndex: 11,
  });
  const readTexts = () => readRow().map(({ text }) => text);
  // `selectedIndex` counts from 1, so 11 is the item '10'. Nine visible items reach 4 to each
  // side: '6' to '14'.
  expect(readTexts()).toEqual(names(15).slice(6));
  flow.goToLast();
  while (flow.scrollOffset < 9999 * 200) {
    await clock.frame();
    expect(readTexts().length).toBeLessThanOrEqual(9);
  }
  await clock.settle();
  // At the last item only the 4 before it and the item itself remain in the window.
  expect([readTexts(), flow.isNextDisabled]).toEqual([names(10_000).slice(-5), true]);
  await screen.remakeViews();
  expect(readMiddle()).toEqual(['9999']);
  refill(flow, 3);
  await clock.settle();
  // The focus was on '9999', which is gone, and falls to the last item that is left.
  expect([readTexts(), readMiddle()]).toEqual([names(3), ['2']]);
});

it('keeps its items when pulled far past the first, and comes back', async () => {
  const { screen, flow, readRow, readMiddle } = await showFlow(20, { swipeSensitivity: 50 });
  const finger = screen.visitor.finger();
  await finger.press({ x: 20, y: 150 });
  await finger.moveBy({ x: 350, y: 0 });
  // The first item and the 4 after it. This rests on the clamp in `findPivot`: an offset of -350
  // at a sensitivity of 50 would otherwise give index -7 and a window without items.
  expect(readRow()).toHaveLength(5);
  await finger.release();
  await screen.clock.settle();
  expect([flow.scrollOffset, readMiddle()]).toEqual([0, ['0']]);
});

it('goes on scrolling when a finger takes over, and starts anew on its focused item', async () => {
  const { screen, clock, flow, readMiddle } = await showFlow(20, { selectedIndex: 2 });
  flow.goToPrevious();
  await clock.advance(100);
  const finger = screen.visitor.finger();
  await finger.press(middle);
  await finger.moveBy({ x: -150, y: 0 });
  expect(flow.isScrolling).toBe(true);
  await screen.remakeViews(() => finger.release());
  // The views are remade during the release. The new one starts from the index in focus, which
  // `goToPrevious` had set to 0, and not from the offset where the finger left off.
  expect([flow.isScrolling, readMiddle()]).toEqual([false, ['0']]);
});

it.each(['Reverse', 'JumpToStart'])('scrolls by itself for three rounds: %s', async (end) => {
  const { screen, flow, readMiddle } = await showFlow(6, {
    ...quickAutoscroll,
    autoscrollEndBehavior: end,
    maxVisibleItems: 3,
    recenterTime: 0.2,
  });
  // Each disturbance comes from another side: new data, a visitor's drag, and a view that is
  // missing for a while.
  await expectAutoscrollRounds(screen, {
    items: names(6),
    readShown: readMiddle,
    disturbances: [
      () => refill(flow, 6),
      () => screen.visitor.drag(middle, { x: 30, y: 0 }),
      () => screen.remakeViews(() => screen.clock.advance(5000)),
    ],
  });
});

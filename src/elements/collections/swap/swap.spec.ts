/*
 * Tests the swap on a mounted screen with real gestures and a controlled clock. `readShown`
 * returns the texts in the page, so it tells which items are drawn, while `selectedIndex` tells
 * which one is chosen; during a move the two differ. The item names count from 0 and
 * `selectedIndex` from 1. The two bare imports are needed for their side effect of registering the
 * views.
 */
import '../../basic/text/text-component';
import './swap-component';
import { expectAutoscrollRounds } from '../../../testing/autoscroll-rounds';
import { collectionOf, names, quickAutoscroll, refill } from '../../../testing/named-items';
import { TestScreen } from '../../../testing/test-screen';
import type { SwapCollection } from './swap-collection';

const middle = { x: 200, y: 150 };

async function showSwap(properties = {}) {
  const screen = TestScreen.open();
  const swap = await screen.show<SwapCollection>(collectionOf('Swap', 4, properties));
  const readShown = () => screen.findAll('korvel-text').map((node) => node.textContent.trim());
  return { screen, clock: screen.clock, swap, readShown };
}

// `by` is the swipe that goes forward and `at` a point in the next area. `Flip` with `TopToBottom`
// still expects a leftward swipe, since its direction is ignored.
it.each([
  ['Flip', 'TopToBottom', { x: -100, y: 0 }, { x: 380, y: 150 }],
  ['None', 'LeftToRight', { x: -100, y: 0 }, { x: 380, y: 150 }],
  ['Slide', 'LeftToRight', { x: 100, y: 0 }, { x: 380, y: 150 }],
  ['Slide', 'TopToBottom', { x: 0, y: 100 }, { x: 20, y: 280 }],
  ['CardStack', 'Top', { x: 0, y: -100 }, { x: 20, y: 280 }],
])('is moved by swipes and taps with %s %s', async (animationType, animationDirection, by, at) => {
  const { screen, readShown } = await showSwap({ animationType, animationDirection });
  await screen.visitor.swipe(middle, { x: -by.x, y: -by.y });
  // From '0' the backward swipe wraps round to the last item, '3'. The forward swipe returns to
  // '0', and the tap then brings '1'.
  expect(readShown()).toEqual(['3']);
  await screen.visitor.swipe(middle, by);
  await screen.visitor.tap(at);
  expect(readShown()).toEqual(['1']);
  await screen.visitor.tap(middle);
  await screen.remakeViews();
  expect(readShown()).toEqual(['1']);
});

it('keeps its stored item when it is swiped before its data has come', async () => {
  const screen = TestScreen.open();
  const swap = await screen.show<SwapCollection>(collectionOf('Swap', 0, { selectedIndex: 3 }));
  // With no items there is nowhere to go, so neither swipe may overwrite the stored index.
  await screen.visitor.swipe(middle, { x: -100, y: 0 });
  await screen.visitor.swipe(middle, { x: 100, y: 0 });
  refill(swap, 4);
  await screen.clock.settle();
  expect(swap.selectedIndex).toBe(3);
});

it('draws both items until the last of two overlapping moves is over', async () => {
  const { clock, swap, readShown } = await showSwap({ selectedIndex: 2 });
  swap.goToNext();
  await clock.advance(200);
  // The index has not changed yet in mid-move, so the second call leads from '1' to '2' again and
  // both moves share the same two items.
  expect(swap.selectedIndex).toBe(2);
  swap.goToNext();
  await clock.advance(200);
  expect(readShown()).toEqual(['1', '2']);
  await clock.settle();
  expect(readShown()).toEqual(['2']);
  // No item may be left turned after the overlap, or it would appear rotated when next shown.
  expect(swap.visibleItems.map((item) => item.containerAsAny.yRotation)).toEqual([0, 0, 0, 0]);
});

it('goes to its last item when the shown one is gone, and fills a new size', async () => {
  const { screen, clock, swap, readShown } = await showSwap({ selectedIndex: 4 });
  refill(swap, 2);
  swap.containerAsAny.width = 250;
  await clock.settle();
  // Index 4 lies beyond the two items left, so it falls back to 2, which is the item named '1'.
  expect([readShown(), swap.selectedIndex]).toEqual([['1'], 2]);
  expect(screen.find('korvel-text').offsetWidth).toBe(250);
});

it.each(['Flip', 'None'])('scrolls by itself for three rounds with %s', async (animationType) => {
  const { screen, swap, readShown } = await showSwap({ ...quickAutoscroll, animationType });
  await expectAutoscrollRounds(screen, {
    items: names(4),
    readShown,
    disturbances: [
      () => refill(swap, 4),
      () => screen.visitor.tap(middle),
      () => screen.remakeViews(),
    ],
  });
});

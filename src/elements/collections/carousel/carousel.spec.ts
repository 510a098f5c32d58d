/*
 * Drives a carousel on a test screen through its actions, drags and late data, and checks which
 * item's text lies at the middle of the screen. The texts count from 0 and the indexes from 1, so
 * index 4 shows '3'.
 */
import '../../basic/text/text-component';
import './carousel-component';
import { expectAutoscrollRounds } from '../../../testing/autoscroll-rounds';
import {
  collectionOf,
  names,
  quickAutoscroll,
  readTextAt,
  refill,
} from '../../../testing/named-items';
import { TestScreen } from '../../../testing/test-screen';
import type { CarouselCollection } from './carousel-collection';

const middle = { x: 200, y: 150 };

/** Without a recenter time the page shows each move at once, and tells of no end. */
async function showCarousel(count: number, properties = {}) {
  const screen = TestScreen.open();
  const carousel = await screen.show<CarouselCollection>(
    collectionOf('Carousel', count, { recenterTime: 0, softMoveSpeed: 0, ...properties }),
  );
  return { screen, clock: screen.clock, carousel };
}

// One turn is 400 pixels, so each of the four items takes 100. Index 4 is three steps ahead but
// one step back, hence -100. Index 3 is two steps away on both sides, and the tie goes forward to
// 200.
it.each([
  [4, -100],
  [3, 200],
  [2, 100],
])('turns the shortest way to index %i', async (index, offset) => {
  const { screen, clock, carousel } = await showCarousel(4);
  carousel.goToIndex(index);
  await clock.settle();
  expect([carousel.scrollOffset, readTextAt(middle)]).toEqual([offset, String(index - 1)]);
  await screen.remakeViews(() => carousel.goToFirst());
  expect(readTextAt(middle)).toBe('0');
});

// Both drags cover 0.3 of a turn: 120 of 400 pixels or 90 of 300. Times four items that is 1.2,
// which rounds to position 1, index 2.
it.each([
  ['Horizontal', { x: -120, y: 0 }],
  ['Vertical', { x: 0, y: -90 }],
])('snaps to the closest item after a pan, flat and %s', async (collectionOrientation, by) => {
  const { screen, carousel } = await showCarousel(4, { collectionOrientation, useFlatView: true });
  await screen.visitor.drag(middle, by);
  expect([carousel.selectedIndex, readTextAt(middle)]).toEqual([2, '1']);
  // The flat view turns each item back towards the viewer, so no text box may look narrowed.
  for (const node of screen.findAll('korvel-text')) {
    const { width, height } = node.getBoundingClientRect();
    expect(width).toBeCloseTo(height, 1);
  }
});

// Index 3 has to outlast the empty start. With two items left it has no item, so the last one
// comes to the front.
it('keeps the focused item in front while data comes late, grows and shrinks', async () => {
  const { screen, clock, carousel } = await showCarousel(0, { selectedIndex: 3 });
  await screen.rescale(1);
  for (const [count, front] of [
    [4, '2'],
    [7, '2'],
    [2, '1'],
  ] as const) {
    refill(carousel, count);
    await clock.settle();
    expect(readTextAt(middle)).toBe(front);
  }
});

it('ends a swipe that began before its data came at its stored index', async () => {
  const { screen, clock, carousel } = await showCarousel(0, { selectedIndex: 3 });
  const finger = screen.visitor.finger();
  await finger.press(middle);
  await finger.moveBy({ x: -60, y: 0 });
  refill(carousel, 4);
  await clock.settle();
  await finger.moveBy({ x: -60, y: 0 });
  await finger.release();
  await clock.settle();
  expect([carousel.selectedIndex, readTextAt(middle)]).toEqual([3, '2']);
});

// The offset starts 5000 whole turns on; one step further must give 100, not 2000100.
it('does not wind up its angle for ever', async () => {
  const { clock, carousel } = await showCarousel(4);
  carousel.scrollOffset = 400 * 5000;
  carousel.goToNext();
  await clock.advance(500);
  expect([carousel.scrollOffset, readTextAt(middle)]).toEqual([100, '1']);
});

it('scrolls by itself for three rounds', async () => {
  const { screen, carousel } = await showCarousel(5, quickAutoscroll);
  await expectAutoscrollRounds(screen, {
    items: names(5),
    readShown: () => [readTextAt(middle) ?? ''],
    disturbances: [
      () => refill(carousel, 5),
      () => screen.visitor.drag(middle, { x: 30, y: 0 }),
      () => screen.remakeViews(() => screen.clock.advance(5000)),
    ],
  });
});

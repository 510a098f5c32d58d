/*
 * Drives the scroll collection on a test screen and compares the browser's scroll position, the
 * collection's offsets and the triggers raised. showCanvas builds the common scene: a viewport of
 * 400 by 200 on a canvas that is 1200 by 600 unless a test changes it, which leaves 800 by 400
 * pixels of range. Its one item has its left edge at 750 and its top edge at 250.
 */
import '../../basic/text/text-component';
import './scroll-component';
import { TestScreen } from '../../../testing/test-screen';
import type { ScrollableGroupCollection } from './scrollable-group-collection';

async function showCanvas(properties = {}, scale = 1) {
  const screen = TestScreen.open({ scale });
  const canvas = await screen.show<ScrollableGroupCollection>({
    type: 'ScrollableGroupCollection',
    name: 'Canvas',
    container: { width: 400, height: 200 },
    properties: { softMoveSpeed: 0, ...properties },
    items: [{ type: 'Text', name: 'Far', container: { x: 800, y: 300, width: 100, height: 100 } }],
  });
  // Read from the DOM and thus in screen pixels, unlike the canvas' offsets.
  const position = () => [screen.find('.viewport').scrollLeft, screen.find('.viewport').scrollTop];
  return { screen, clock: screen.clock, canvas, position };
}

// The last two cases keep the horizontal position at 0: one scrolls vertically only, the other has
// a canvas of 100 in a viewport of 400 and so no horizontal range.
it.each([
  [{ scrollViewerHorizontalOffset: 50 }, [250, 20]],
  [{ scrollViewerHorizontalOffset: 50, scrollOffsetUnit: 'Pixels' }, [75, 20]],
  [{ scrollDirection: 'Vertical' }, [0, 20]],
  [{ extendedWidth: 100, scrollOffsetUnit: 'Pixels' }, [0, 20]],
])('follows the finger with %o, and stays there', async (properties, expected) => {
  const { screen, canvas, position } = await showCanvas(properties, 0.5);
  await screen.visitor.drag({ x: 150, y: 80 }, { x: -50, y: -20 });
  await screen.remakeViews();
  expect(position()).toEqual(expected);
  // At scale 0.5, a screen position of 250 is a canvas offset of 500 pixels.
  expect(canvas.horizontalPixelOffset).toBeCloseTo(expected[0] * 2);
  expect(screen.triggers.filter((line) => line.endsWith('IsViewportScrolled'))).toHaveLength(1);
});

it('centres an item, and tells it when it comes and goes', async () => {
  const { screen, clock, canvas, position } = await showCanvas();
  await clock.complete(canvas.scrollToAsset('Far'));
  await clock.settle();
  expect(position()).toEqual([600, 200]);
  await clock.complete(canvas.scrollToLeft());
  // The item leaves on the way, once the offset is down to 350 (350 + 400 = 750), so it is hidden
  // before the limit is reached at 0.
  expect(screen.triggers.filter((line) => /Far: Is.*Viewport|LeftLimit/.test(line))).toEqual([
    'Far: IsDisplayedInViewport',
    'Far: IsHiddenFromViewport',
    'Canvas: IsLeftLimitReached',
  ]);
});

it('takes back an offset beyond the canvas, follows the wheel and changes its unit', async () => {
  const { screen, clock, canvas } = await showCanvas();
  canvas.scrollViewerHorizontalOffset = 300;
  await clock.settle();
  // The 300 % are cut to 100. Below, 200 of 800 pixels make 25 %, and the change of unit turns
  // that 25 back into 200.
  expect(canvas.scrollViewerHorizontalOffset).toBe(100);
  screen.find('.viewport').scrollLeft = 200;
  await clock.until(() => canvas.scrollViewerHorizontalOffset === 25);
  Object.assign(canvas, { scrollOffsetUnit: 'Pixels' });
  expect(canvas.scrollViewerHorizontalOffset).toBe(200);
});

it('comes back onto a canvas that has shrunk', async () => {
  const properties = { scrollOffsetUnit: 'Pixels', scrollViewerHorizontalOffset: 700 };
  const { clock, canvas, position } = await showCanvas(properties);
  canvas.extendedWidth = 500;
  await clock.settle();
  // The shrunken canvas leaves 500 - 400 = 100 pixels of range.
  expect([canvas.scrollViewerHorizontalOffset, position()]).toEqual([100, [100, 0]]);
});

it.each([
  ['Percentage', 1000.45, 100],
  ['Pixels', 728.21, 328.21],
])(
  'is at its end where the browser stops, though its size is no whole number of pixels: in %s',
  async (scrollOffsetUnit, extendedWidth, end) => {
    const { screen, clock, canvas } = await showCanvas({
      scrollOffsetUnit,
      extendedWidth,
      extendedHeight: 200,
    });
    screen.find('.viewport').scrollLeft = 10_000;
    await clock.until(() => canvas.scrollViewerHorizontalOffset > 0);
    expect(canvas.scrollViewerHorizontalOffset).toBeCloseTo(end);
    // The canvas is just as high as the viewport, so position 0 is also the vertical end and must
    // not be taken for 100 %.
    expect(canvas.scrollViewerVerticalOffset).toBe(0);
    expect(screen.triggers.filter((line) => /Limit/.test(line))).toEqual([
      'Canvas: IsRightLimitReached',
    ]);
  },
);

it('tells nothing of an axis on which a turned canvas was moved by next to nothing', async () => {
  const { screen, canvas } = await showCanvas({ scrollOffsetUnit: 'Pixels' });
  canvas.updateScrollOffset(50, 7e-15);
  // At five decimals 7e-15 is 0, so the vertical offset is not written at all.
  expect([canvas.scrollViewerHorizontalOffset, canvas.scrollViewerVerticalOffset]).toEqual([50, 0]);
  expect(screen.triggers.filter((line) => /Vertical/.test(line))).toEqual([]);
});

it('is moved only by actions when scrolling is not allowed', async () => {
  const { screen, clock, canvas, position } = await showCanvas({ allowScroll: false });
  expect(getComputedStyle(screen.find('.viewport')).overflow).toBe('hidden');
  await clock.complete(canvas.scrollToRight());
  await clock.settle();
  // Hidden overflow keeps the visitor from scrolling, but a script can still set the position.
  expect(position()).toEqual([800, 0]);
});

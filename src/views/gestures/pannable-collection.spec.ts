/*
 * Moves simulated fingers over a test strip and checks how its pans start, glide and end, and
 * lastly how the buttons of its bar respond. Every test gets its strip from one helper, which
 * leaves a finger pressed on it. What the view was told is read from the strip's list of heard
 * calls, the rest from its offsets and its scrolling flag, once the clock has let a glide run.
 */
import { ExperienceService } from '../../core/experience/experience-service';
import { TestScreen } from '../../testing/test-screen';
import type { GestureEvent } from './gesture-event';
import { TestStrip, TestStripComponent } from '../../testing/types/test-strip';

const middle = { x: 150, y: 150 };

async function showStrip(container = {}) {
  const screen = TestScreen.open();
  const strip = await screen.show<TestStrip>({ type: TestStrip.className, container });
  const finger = screen.visitor.finger();
  // The finger stays down, so a test goes on with a move or has to lift it first.
  await finger.press(middle);
  return { screen, clock: screen.clock, strip, finger };
}

// The movements are in page pixels. In the last row the strip is turned by 90 degrees, so a finger
// going up the page moves along the strip's horizontal axis.
it.each([
  { orientation: 0, by: { x: -100, y: 0 }, glides: 'scrollOffset' },
  { orientation: 0, by: { x: 0, y: -100 }, glides: 'verticalOffset' },
  { orientation: 90, by: { x: 0, y: -100 }, glides: 'scrollOffset' },
] as const)('lets $glides glide at $orientation degrees, and ends once', async (flick) => {
  const { clock, strip, finger } = await showStrip({ orientation: flick.orientation });
  await finger.moveBy(flick.by, 100);
  await finger.release();
  // The end is not heard on release, since it waits for the glide.
  expect([strip.heard, strip.isScrolling]).toEqual([['start'], true]);
  await clock.settle();
  expect([strip.heard, strip.isScrolling]).toEqual([['start', 'end'], false]);
  // The finger travels only 100 pixels; the glide has to bring the rest.
  expect(strip[flick.glides]).toBeGreaterThan(200);
  // The sum also keeps the other axis in check.
  expect(strip.scrollOffset + strip.verticalOffset).toBeLessThan(500);
});

it('goes the way of the finger after the screen was flipped', async () => {
  const { clock, strip, finger } = await showStrip();
  const service = ExperienceService.getInstance();
  // Set while the finger is down: the orientation is read anew with each event, so the next move
  // is already turned by 180 degrees.
  service.experience = { orientation: 180, updateVirtualKeyboardScale: () => {} };
  // The service is shared, and later tests would otherwise run upside down.
  onTestFinished(() => service.reset());
  const move = vi.spyOn(TestStripComponent.prototype, 'onPanMove');
  await finger.moveBy({ x: 100, y: 0 }, 100);
  expect((move.mock.lastCall as unknown as [GestureEvent])[0].deltaX).toBeCloseTo(-100);
  await finger.release();
  await clock.settle();
  expect(strip.scrollOffset).toBeGreaterThan(200);
});

it('stands still under a finger that comes down while it glides', async () => {
  const { screen, clock, strip, finger } = await showStrip();
  await finger.moveBy({ x: -100, y: 0 }, 100);
  await finger.release();
  // The press alone stops the glide, so the offset read after it must hold.
  await screen.visitor.finger().press(middle);
  const { scrollOffset } = strip;
  await clock.advance(1000);
  expect([strip.scrollOffset, strip.isScrolling]).toEqual([scrollOffset, false]);
});

it('ends a pan when scrolling is forbidden, and ignores the rest of it', async () => {
  const { clock, strip, finger } = await showStrip();
  const move = vi.spyOn(TestStripComponent.prototype, 'onPanMove');
  await finger.moveBy({ x: -50, y: 0 });
  // This ends the pan at once and without a glide, though the finger is still down.
  strip.allowScroll = false;
  await clock.settle();
  expect([strip.heard, strip.isScrolling]).toEqual([['start', 'end'], false]);
  strip.allowScroll = true;
  // From here on only moves made after scrolling was allowed again are counted.
  move.mockClear();
  await finger.moveBy({ x: -90, y: 0 }, 100);
  await finger.release();
  expect([strip.heard, strip.scrollOffset, move.mock.calls]).toEqual([['start', 'end'], 0, []]);
});

it('stops a glide in silence when the view goes', async () => {
  const { screen, strip, finger } = await showStrip();
  await finger.moveBy({ x: -100, y: 0 }, 100);
  await finger.release();
  // Read in mid-glide: the same value afterwards shows that no further step was taken.
  const { scrollOffset } = strip;
  await screen.remakeViews();
  expect(strip).toMatchObject({ heard: ['start'], isScrolling: false, scrollOffset });
});

it('has a bar whose buttons work unless they are disabled', async () => {
  const { screen, strip, finger } = await showStrip();
  // Lifts the helper's finger before the taps; a press without movement leaves nothing in the
  // list.
  await finger.release();
  strip.isNextDisabled = false;
  await screen.rescale(1);
  await screen.visitor.tap(screen.find('.previous'));
  await screen.visitor.tap(screen.find('.next'));
  // Only one button was enabled, so the tap on the previous one is not heard.
  expect(strip.heard).toEqual(['next']);
});

/*
 * Runs the actions on the container of a test element, once with an animation and once without,
 * and expects the same end state from both. Further tests cover bound sizes, scaling from the
 * first size, the direction of a turn, shrinking below zero and a move that is interrupted. Each
 * test starts from the same place and size.
 */
import type { AnimationConfiguration } from '../../core/animation/animation-configuration';
import { VisualAssetContainer } from '../../runtime/containers/visual-asset-container';
import { linearAnimation } from '../../testing/linear-animation';
import { serve } from '../../testing/served-value';
import '../../testing/types/test-actor';
import { TestStage } from '../../testing/test-stage';

const start = { x: 10, y: 20, width: 400, height: 200, orientation: 350 };

let stage: TestStage;
let box: VisualAssetContainer;

beforeEach(async () => {
  stage = TestStage.open();
  const item = await stage.add({ type: 'TestActor', container: start }, VisualAssetContainer);
  box = item.container as VisualAssetContainer;
  // Together with the local 350 this makes a total of 35, so an action that read the total instead
  // of the local value would miss the expected numbers.
  box.orientation.inheritedValue = 45;
});

function place(): typeof start {
  const { x, y, width, height, orientation } = box;
  return { x, y, width, height, orientation: orientation.localValue };
}

describe.each([
  ['over time', linearAnimation],
  ['without a configuration', undefined],
])('%s', (_, animation) => {
  // Rows name only the members that change; the others must keep their start values. A turn by 370
  // gives 350 + 370 = 720, as the local value isn't wrapped at 360.
  it.each<[string, (animation?: AnimationConfiguration) => void, Partial<typeof start>]>([
    ['translates by', (how) => box.translateBy(5, -5, how), { x: 15, y: 15 }],
    ['translates to', (how) => box.translateTo(5, -5, how), { x: 5, y: -5 }],
    ['rotates by', (how) => box.rotateBy(370, how), { orientation: 720 }],
    ['rotates to', (how) => box.rotateTo(90, how), { orientation: 90 }],
    ['resizes by', (how) => box.resizeBy(10, -50, how), { width: 410, height: 150 }],
    ['resizes to', (how) => box.resizeTo(10, 50, how), { width: 10, height: 50 }],
    ['scales by', (how) => box.scaleBy(2, how), { width: 800, height: 400 }],
    [
      'does it all at once',
      (how) => box.translateRotateResizeTo(1, 2, 3, 4, 5, how),
      { x: 1, y: 2, width: 3, height: 4, orientation: 5 },
    ],
  ])('%s', async (_, act, changes) => {
    act(animation);
    await stage.clock.settle();
    expect(place()).toEqual({ ...start, ...changes });
  });
});

it('has the usual size again when the data that it is bound to is emptied', () => {
  box.width = serve('80');
  box.height = serve(0);
  expect(place()).toMatchObject({ width: 80, height: 0 });
  // Zero is a size of its own, but a missing value falls back to 300.
  box.width = box.height = serve(undefined);
  expect(place()).toMatchObject({ width: 300, height: 300 });
});

it('scales to a multiple of its first size, whatever came between', () => {
  box.resizeTo(600, 600);
  // Twice the first size of 400 by 200, not twice 600.
  box.scaleTo(2);
  expect([box.appliedWidth, box.appliedHeight]).toEqual([800, 400]);
});

it('turns through the numbers, from its own orientation', async () => {
  box.rotateTo(90, linearAnimation);
  await stage.clock.advance(516);
  // From 350 down to 90 the middle is 220. The short way across 360 would pass near 40 instead.
  expect(Math.abs(place().orientation - 220)).toBeLessThan(10);
});

it('stops shrinking before its size is negative', async () => {
  // Heads for 400 - 800 = -400, so zero is crossed halfway. The last step before that need not hit
  // zero exactly, hence the margin of 20.
  box.resizeBy(-800, 0, linearAnimation);
  await stage.clock.settle();
  expect(box.width).toBeGreaterThanOrEqual(0);
  expect(box.width).toBeLessThan(20);
});

it('ends a move when it is sent elsewhere at once', async () => {
  box.translateTo(1000, 1000, linearAnimation);
  await stage.clock.advance(500);
  box.translateTo(0, 0);
  // Lets the time of the first move run out, which would show if it still wrote its positions.
  await stage.clock.settle();
  expect(place()).toMatchObject({ x: 0, y: 0 });
});

/*
 * Checks the five effects of a container and the CSS filter that is made of them. The tests
 * compare the stored numbers with the sepia read back from the filter, since an animation has to
 * bring both to the same end. They also cover limits, the older text form, and effects that
 * replace a running animation.
 */
import { onTestFinished } from 'vitest';
import { ExperienceService } from '../../core/experience/experience-service';
import { BaseAssetContainer } from '../../runtime/containers/base-asset-container';
import { linearAnimation } from '../../testing/linear-animation';
import '../../testing/types/test-actor';
import { TestStage } from '../../testing/test-stage';

let stage: TestStage;
let box: BaseAssetContainer;

beforeEach(async () => {
  stage = TestStage.open();
  const item = await stage.add({ type: 'TestActor', container: { sepia: 0 } }, BaseAssetContainer);
  box = item.container as BaseAssetContainer;
});

const effects = () => [box.blur, box.sepia, box.grayscale, box.hueRotation, box.brightness];
/**
 * Gives NaN when the filter has no sepia, so comparisons with a number fail.
 */
const shownSepia = () => Number(/sepia\((.+?)%\)/.exec(box.filter)?.[1]);

it('has no filter until an effect is set, and blurs in pixels of the page', () => {
  expect(box.filter).toBe('none');
  const service = ExperienceService.getInstance();
  service.scale = 0.5;
  onTestFinished(() => {
    // The service is a shared instance, so the scale must be put back for later tests.
    service.scale = 1;
  });
  box.blur = 150;
  box.sepia = 30;
  // The blur of 150 fits a limit of 100, halved by the scale; without a limit it would be 75px.
  expect(box.filter).toBe('blur(50px) sepia(30%) grayscale(0%) hue-rotate(0deg) brightness(100%)');
});

it('reads the effects of older experiences from one text', () => {
  box.grayscale = 7;
  box.effects = '<Effects><Blur v="5.9"/><Sepia v="40"/><Grayscale v="0"/><HueRotate v="400"/>';
  // 5.9 loses its fraction, 400 is held to 360, the zero leaves the grayscale of 7 alone, and
  // brightness, which isn't named, stays at 100.
  expect(effects()).toEqual([5, 40, 7, 360, 100]);
  expect(shownSepia()).toBe(40);
});

it('takes away the effects that an action does not name', async () => {
  box.sepia = 30;
  box.brightness = 50;
  await box.applyEffects(10, null, null, 999);
  // Brightness is left out of the call and returns from 50 to 100, its value without effect; 999
  // is held to 360.
  expect(effects()).toEqual([10, 0, 0, 360, 100]);
  expect(box.filter).toContain('sepia(0%) grayscale(0%) hue-rotate(360deg) brightness(100%)');
});

it.each([
  [false, 80],
  [true, 0],
])(
  'fades in from no effect; with a reset at the end (%s) it keeps %s',
  async (resetAtEnd, kept) => {
    const fading = box.applyEffects(0, 80, 0, 0, 100, { ...linearAnimation, resetAtEnd });
    await stage.clock.advance(516);
    // Slightly past half of the way to 80, hence near 40.
    expect(Math.abs(shownSepia() - 40)).toBeLessThan(3);
    expect(box.filter).toContain('brightness(100%)');
    await stage.clock.complete(fading);
    expect([box.sepia, shownSepia()]).toEqual([kept, kept]);
  },
);

it.each([
  ['an animation', linearAnimation],
  ['none', undefined],
])('lets later effects with %s take over from a running one', async (_, animation) => {
  // Lasts longer than the effects that follow, so it would end last, at 80, if it were not
  // stopped.
  void box.applyEffects(0, 80, 0, 0, 100, { ...linearAnimation, duration: 5 });
  await stage.clock.advance(500);
  void box.applyEffects(0, 20, 0, 0, 100, animation);
  await stage.clock.settle();
  expect([box.sepia, shownSepia()]).toEqual([20, 20]);
});

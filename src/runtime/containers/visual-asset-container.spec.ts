/*
 * Shows and hides items of a layer, with and without animation, and checks both what is seen and
 * which triggers are raised. addItems builds the layer and empties the trigger list, so each test
 * reads only what it caused itself. Most tests start a change, move the stage's clock to a point
 * within or after it, and compare lookOf with the expected visibility, applied opacity and scale.
 * Several start a second change while the first is running.
 */
import { onTestFinished, vi } from 'vitest';
import type { AnimationConfiguration } from '../../core/animation/animation-configuration';
import { AnimationService } from '../../core/animation/animation-service';
import { ERepeatBehavior, VisibilityAnimationType } from '../../core/animation/enumerations';
import { recordLog } from '../../testing/recorded-log';
import { TestActor } from '../../testing/types/test-actor';
import { TestStage } from '../../testing/test-stage';
import { Layer } from './layer';
import { VisualAssetContainer } from './visual-asset-container';

const { Fade, Zoom, FadeAndZoom } = VisibilityAnimationType;
const second = { duration: 1 } as AnimationConfiguration;
/**
 * With resetAtEnd the animation is a mere effect: the item's own visibility must be the same
 * afterwards as before.
 */
const blink = { ...second, resetAtEnd: true, repeatBehavior: ERepeatBehavior.SetStartValue };

let stage: TestStage;
let layer: Layer;

beforeEach(() => {
  stage = TestStage.open();
});

/** A layer with the items "a", "b"…, each shown or not. */
async function addItems(...areShown: boolean[]): Promise<VisualAssetContainer[]> {
  const items = areShown.map((isShown, index) => ({
    type: TestActor.className,
    name: 'abcd'[index],
    container: { isShown, opacity: 0.8 },
  }));
  layer = await stage.add({ type: Layer.className, container: {}, items }, VisualAssetContainer);
  // Loading the layer may already raise triggers. Emptying the same array keeps them out of the
  // expectations.
  stage.triggers.length = 0;
  return layer.visibleItems.map(({ container }) => container as VisualAssetContainer);
}

function lookOf({ isShown, appliedOpacity, scale }: VisualAssetContainer): unknown[] {
  return [isShown.resultingValue, appliedOpacity, scale];
}

/**
 * A precision of 1 accepts a difference below 0.05, which leaves room for the clock standing
 * slightly past the middle.
 */
const about = (value: number): unknown => expect.closeTo(value, 1);
/**
 * The look of a fully shown item. Its applied opacity is 0.8 and not 1, because addItems gives
 * each item that opacity.
 */
const whole = [true, 0.8, 1];

// The values are those about halfway: a fade brings 0.8 down to 0.4, a zoom brings the scale from
// 1 to 0.5. Without a type the item fades.
it.each([
  [Fade, 0.4, 1],
  [undefined, 0.4, 1],
  [Zoom, 0.8, 0.5],
  [FadeAndZoom, 0.4, 0.5],
])('hides and shows with %s, and says so at the end', async (type, opacity, scale) => {
  const [item] = await addItems(true);
  const hiding = item.hide(false, type, second);
  await stage.clock.advance(520);
  expect(lookOf(item)).toEqual([true, about(opacity), about(scale)]);
  expect(stage.triggers).toEqual([]);
  await stage.clock.complete(hiding);
  await stage.clock.settle();
  // The applied opacity is 0 after a zoom as well, although a zoom animates only the scale. The
  // scale ends at 0 only for the types that animate it.
  expect(lookOf(item)).toEqual([false, 0, scale === 1 ? 1 : 0]);

  item.show(false, type, second);
  await stage.clock.advance(520);
  expect(lookOf(item)).toEqual([true, about(opacity), about(scale)]);
  expect(stage.triggers).toEqual(['a: Hidden']);
  await stage.clock.settle();
  expect(lookOf(item)).toEqual(whole);
  expect(stage.triggers).toEqual(['a: Hidden', 'a: Shown']);
});

it('changes at once without an animation, and only says what changed', async () => {
  const [a, b] = await addItems(true, false);
  a.show();
  // With true, hiding a also shows the other item. Both triggers are there before the promise is
  // awaited, so the change without animation is immediate.
  const hiding = a.hide(true);
  expect(stage.triggers).toEqual(['a: Hidden', 'b: Shown']);
  await hiding;
  a.showAtLocation(40, 50);
  b.toggleVisibility();
  await stage.clock.settle();

  expect(stage.triggers.slice(2)).toEqual(['a: Shown', 'b: Hidden']);
  expect([a.x, a.y, ...lookOf(a)]).toEqual([40, 50, ...whole]);
});

it('stays out of sight in a hidden parent, and toggles by its own visibility', async () => {
  const [a, b] = await addItems(false, true);
  // From here on neither item can be seen, whatever its own visibility is. The calls below change
  // only that own value, so they raise nothing.
  layer.containerAsAny.isShown = false;
  stage.triggers.length = 0;
  a.show(false, Fade, second);
  // The item b is already out of sight, but its own visibility is still true, so toggling makes it
  // false. It therefore stays hidden when the layer returns.
  b.toggleVisibility(false, Fade, second);
  await stage.clock.settle();
  expect(stage.triggers).toEqual([]);

  layer.containerAsAny.isShown = true;
  await stage.clock.settle();
  expect(lookOf(a)).toEqual(whole);
  expect(b.isShown.resultingValue).toBe(false);
});

it('returns to the former visibility after an animation that resets', async () => {
  const [a, b] = await addItems(false, true);
  a.show(false, Fade, blink);
  // The item is visible as soon as the animation starts, and this first appearance raises no
  // trigger.
  expect(a.isShown.resultingValue).toBe(true);
  await stage.clock.complete(b.hide(false, Fade, blink));
  await stage.clock.settle();

  expect([lookOf(a), lookOf(b)]).toEqual([[false, 0, 1], whole]);
  expect(stage.triggers).toEqual([]);
});

it.each([
  ['a fade', Fade, second],
  ['a zoom', Zoom, second],
  ['no animation', Fade, undefined],
])('lets a show with %s end a hide, and is seen from its start', async (_, type, animation) => {
  const [item] = await addItems(true);
  const hiding = item.hide(false, Zoom, second);
  await stage.clock.advance(500);
  // The running hide is ended first: it makes the item hidden and raises "Hidden". The show then
  // finds a hidden item, so it reveals it and raises "Shown". Neither a fade nor a plain show
  // animates the scale, yet the look must be whole again after the broken-off zoom.
  item.show(false, type, animation);
  // A hide that is cut short still has to resolve; otherwise the test would hang here.
  await hiding;
  expect(item.isShown.resultingValue).toBe(true);
  await stage.clock.settle();

  expect(lookOf(item)).toEqual(whole);
  expect(stage.triggers).toEqual(['a: Hidden', 'a: Shown']);
});

it('says "Shown" once for a show that is asked for twice', async () => {
  const [item] = await addItems(false);
  item.show(false, Zoom, second);
  await stage.clock.advance(500);
  // The first show is interrupted and raises nothing. The second remembers that the item was
  // hidden before it ended the first, so it raises the one "Shown".
  item.show(false, Fade, second);
  await stage.clock.settle();

  expect(lookOf(item)).toEqual(whole);
  expect(stage.triggers).toEqual(['a: Shown']);
});

it('has its size again when a binding brings it back from a zoom', async () => {
  const [item] = await addItems(true);
  const setShown = async () => {
    Object.assign(item, { isShown: true });
    await stage.clock.settle();
  };
  // A scale of 0 set by hand on a visible item is not a leftover of a zoom. Setting isShown to
  // true again changes nothing there and must not restore the scale.
  item.scale = 0;
  await setShown();
  expect(item.scale).toBe(0);

  await stage.clock.complete(item.hide(false, Zoom, second));
  await setShown();
  expect(lookOf(item)).toEqual(whole);
});

it('spares, for a moment, an item that hides everything else too', async () => {
  const items = await addItems(false, true, true);
  const shown = () => items.map(({ isShown }) => isShown.resultingValue);
  items[0].show(true, Fade, second);
  await stage.clock.advance(99);
  // This hides the third item but spares the first, which began its own exclusive show only 99
  // milliseconds earlier. Once the clock has settled, the first is no longer spared, as the last
  // show proves.
  items[1].show(true, Fade, second);
  await stage.clock.settle();
  expect(shown()).toEqual([true, true, false]);

  items[2].show(true, Fade, second);
  await stage.clock.settle();
  expect(shown()).toEqual([false, false, true]);
});

it('completes a hide when the item is removed meanwhile', async () => {
  const [item] = await addItems(true);
  // The duration is far longer than the test waits, so the hide can only complete because removing
  // the layer ends the animation.
  const hiding = item.hide(true, Fade, { ...second, duration: 1000 });
  await stage.remove(layer);
  await stage.clock.complete(hiding, 1);
});

it('logs a failing animation; a show still shows, a hide fails', async () => {
  const [item] = await addItems(false);
  const log = recordLog();
  const animate = vi.spyOn(AnimationService, 'animate').mockRejectedValue(new Error('No tween'));
  // The spy sits on the shared AnimationService, so it must be restored even when an expectation
  // fails.
  onTestFinished(() => {
    animate.mockRestore();
  });
  item.show(false, Fade, second);
  await stage.clock.settle();
  // The failed show counts as interrupted: the item becomes visible without its animation, and the
  // failure is only logged. The hide logs too, but passes the failure on to its caller.
  expect(lookOf(item)).toEqual(whole);
  await expect(item.hide(false, Fade, second)).rejects.toThrow('No tween');

  expect(log.map(({ args }) => args[0])).toEqual([
    'Show animation failed.',
    'Hide animation failed.',
  ]);
});

it('turns about the vertical axis only while it is flipped', async () => {
  const [item] = await addItems(true);
  item.yRotation = 90;
  expect(item.transform).toBe('scale(1) rotate(0deg) rotateY(90deg)');
  item.yRotation = 0;
  // At 0 the rotateY part is left out altogether instead of being written as rotateY(0deg).
  expect(item.transform).toBe('scale(1) rotate(0deg)');
});

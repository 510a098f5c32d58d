/*
 * Draws the random start and end pose of one slide movement. One pose is the whole item at rest,
 * the other is zoomed and shifted, and the transition mode decides which comes first. A maximum
 * below its minimum is raised to it.
 */
import { degToRad, randomBetween, randomFloatBetween } from '../../../core/utils/numbers';

export enum EKenBurnsTransitionMode {
  ZoomIn = 'FadeZoomInMode',
  ZoomOut = 'FadeZoomOutMode',
  Random = 'FadeRandomZoomMode',
}

type EffectLimits = Record<`${'min' | 'max'}${'Zoom' | 'Translation' | 'Angle'}`, number> & {
  transitionMode: EKenBurnsTransitionMode;
};

/** The offsets are pixels of the experience. */
export type SlidePose = Record<'scale' | 'left' | 'top', number>;

/** A random movement during which the item always covers its box. */
export function drawEffect(
  limits: EffectLimits,
  width: number,
  height: number,
): { start: SlidePose; end: SlidePose } {
  const { minAngle, maxAngle, minZoom, maxZoom, minTranslation, maxTranslation } = limits;
  const angle = -degToRad(randomBetween(minAngle, Math.max(minAngle, maxAngle)));
  const scale = randomFloatBetween(minZoom, Math.max(minZoom, maxZoom));
  const share = randomFloatBetween(minTranslation, Math.max(minTranslation, maxTranslation));
  // Zooming about the centre leaves (scale - 1) / 2 of the size to spare on each side, and the
  // shift uses a share of that. Zoom 1.3 with share 1 on a width of 400 gives at most 60 pixels.
  const reach = ((scale - 1) / 2) * share;
  const near = {
    scale,
    left: -Math.cos(angle) * width * reach,
    top: -Math.sin(angle) * height * reach,
  };
  const whole = { scale: 1, left: 0, top: 0 };
  const isZoomingIn =
    limits.transitionMode === EKenBurnsTransitionMode.Random
      ? Math.random() > 0.5
      : limits.transitionMode === EKenBurnsTransitionMode.ZoomIn;
  return isZoomingIn ? { start: whole, end: near } : { start: near, end: whole };
}

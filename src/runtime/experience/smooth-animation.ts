/*
 * Builds the settings for a single eased run of the given length, after which the animated value
 * isn't set back to its start.
 */
import type { AnimationConfiguration } from '../../core/animation/animation-configuration';
import { ERepeatBehavior, ETweeningTypes } from '../../core/animation/enumerations';

/** One run that begins and ends gently. */
export function smoothAnimation(seconds: number): AnimationConfiguration {
  return {
    duration: seconds,
    tweeningTypes: ETweeningTypes.EaseInOut,
    runningCount: 1,
    repeatBehavior: ERepeatBehavior.AutoReverse,
    delayBeforeRepeat: 0,
    resetAtEnd: false,
  };
}

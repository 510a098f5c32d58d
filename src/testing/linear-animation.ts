import type { AnimationConfiguration } from '../core/animation/animation-configuration';
import { ERepeatBehavior, ETweeningTypes } from '../core/animation/enumerations';

/** One second at an even pace. */
export const linearAnimation: AnimationConfiguration = {
  duration: 1,
  tweeningTypes: ETweeningTypes.Linear,
  runningCount: 1,
  repeatBehavior: ERepeatBehavior.SetStartValue,
  delayBeforeRepeat: 0,
  resetAtEnd: false,
};

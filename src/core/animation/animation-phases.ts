import type { AnimationConfiguration } from './animation-configuration';
import { ERepeatBehavior } from './enumerations';

/** A part of an animation that one tween can play. */
export interface AnimationPhase {
  /** Whether the members move to their targets, back to their start values, or stay as they are. */
  course: 'forth' | 'back' | 'wait';
  /** Milliseconds. The delays are part of every iteration, and swap places when it runs backwards. */
  duration: number;
  startDelay: number;
  endDelay: number;
  /** Infinity when endless. */
  iterations: number;
  /** Whether every second iteration runs backwards. */
  isAlternating: boolean;
}

/** An animation that reverses with pauses takes several phases: the first run has no pause before it. */
export function planPhases(configuration: AnimationConfiguration): AnimationPhase[] {
  const duration = (configuration.duration || 0) * 1000;
  const pause = (configuration.delayBeforeRepeat || 0) * 1000;
  const isInstant = duration === 0;
  const runs = isInstant ? 1 : countRuns(configuration);
  const isReset = configuration.resetAtEnd && !isInstant;
  const isReversing = configuration.repeatBehavior === ERepeatBehavior.AutoReverse;
  const plain: AnimationPhase = {
    course: 'forth',
    duration,
    startDelay: 0,
    endDelay: 0,
    iterations: 1,
    isAlternating: false,
  };

  if (!isReversing || (runs === 1 && !isReset)) {
    return [{ ...plain, endDelay: pause, iterations: runs }];
  }
  // Where iterations alternate, each delay is played twice in a row.
  const half = pause / 2;
  if (pause === 0 || runs === 1) {
    const iterations = isReset ? runs * 2 : runs * 2 - 1;
    return [{ ...plain, endDelay: half, iterations, isAlternating: true }];
  }
  const remaining: AnimationPhase = {
    ...plain,
    iterations: (runs - 1) * 2,
    isAlternating: true,
  };
  return isReset
    ? [
        { ...plain, iterations: 2, isAlternating: true },
        { ...plain, course: 'wait', duration: half },
        { ...remaining, startDelay: half },
      ]
    : [plain, { ...remaining, course: 'back', endDelay: half }];
}

function countRuns({ runningCount }: AnimationConfiguration): number {
  return runningCount > Number.MAX_SAFE_INTEGER ? Infinity : runningCount || 1;
}

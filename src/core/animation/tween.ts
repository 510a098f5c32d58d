import anime from 'animejs';
import type { AnimationPhase } from './animation-phases';
import { ETweeningTypes } from './enumerations';

/** What the tweening library can interpolate: numbers, colours and other texts that contain numbers. */
export type TweenValue = number | string;

export interface TweenedMember {
  from: TweenValue;
  to: TweenValue;
  /** Must not fail: an error in its frame loop would end every tween of the page. */
  store(value: TweenValue): void;
}

export type Tween = Pick<anime.AnimeInstance, 'play' | 'pause'>;

const curves: Partial<Record<string, string>> = {
  [ETweeningTypes.Linear]: 'linear',
  [ETweeningTypes.EaseInOut]: 'easeInOutCubic',
  [ETweeningTypes.EaseIn]: 'easeInCubic',
  [ETweeningTypes.EaseOut]: 'easeOutCubic',
  [ETweeningTypes.Bounce]: 'easeOutBounce',
};

/**
 * Plays one phase. The library moves the members of a stand-in, so that it needs to know nothing of
 * the accessors, absent values and colour objects of our models.
 */
export function startTween(
  members: ReadonlyMap<string, TweenedMember>,
  phase: AnimationPhase,
  curve: string,
  onCompleted: () => void,
): Tween {
  const standIn = {};
  const values: Record<string, TweenValue[]> = {};
  for (const [name, { from, to, store }] of members) {
    values[name] = [from, to];
    Object.defineProperty(standIn, name, {
      get: () => from,
      set: (value: TweenValue) => {
        store(isNearly(value, to) ? to : value);
      },
    });
  }
  return anime({
    ...values,
    targets: standIn,
    duration: phase.duration,
    delay: phase.startDelay,
    endDelay: phase.endDelay,
    loop: phase.iterations,
    direction: phase.isAlternating ? 'alternate' : 'normal',
    easing: curves[curve] ?? 'linear',
    complete: onCompleted,
  });
}

/** Adding up fractions misses the target by a hair, which texts and conditions would show. */
function isNearly(value: TweenValue, target: TweenValue): boolean {
  return typeof value === 'number' && typeof target === 'number' && Math.abs(value - target) < 1e-9;
}

/** Plays an animation that is described in the library's own terms, as the authoring tool's are. */
export function playDescription(target: object, description: Record<string, unknown>): void {
  anime({ ...description, targets: [target] });
}

/*
 * Plays one animation of an object's members as a chain of tweens, one for each planned phase. The
 * constructor records the start values, plans the phases and starts the first; each tween that
 * completes starts the next phase, and after the last one `onPlayed` hears of it. Stopping only
 * pauses the tween and blocks that chain: the owner still has to call `notifyRemoved` and
 * `complete`, because `completion` does not settle by itself.
 */
import { LogLevel } from '../logging/log-level';
import { LoggerService } from '../logging/logger-service';
import { PropagatingProperty } from '../observation/propagating-property';
import { RenderEngine } from '../pipeline/render-engine';
import type { AnimationConfiguration } from './animation-configuration';
import { type AnimationPhase, planPhases } from './animation-phases';
import { ERepeatBehavior } from './enumerations';
import { type Tween, type TweenValue, type TweenedMember, startTween } from './tween';

/** Target values by member name; a pair gives the start value too. */
export type AnimatedMembers = Readonly<
  Record<string, TweenValue | readonly [start: TweenValue, end: TweenValue]>
>;

/** One animation from its start to its real end, however many tweens it takes. */
export class RunningAnimation {
  readonly completion: Promise<void>;
  /**
   * Assigned while the constructor runs, since a promise calls its executor at once.
   */
  complete!: () => void;

  private readonly startValues = new Map<string, unknown>();
  private readonly phases: AnimationPhase[];
  private tween: Tween;
  private isStopped = false;

  constructor(
    readonly object: object,
    readonly members: AnimatedMembers,
    private readonly configuration: AnimationConfiguration,
    private readonly onPlayed: (animation: RunningAnimation) => void,
    private readonly onRemoved?: (isInterrupted: boolean) => void,
  ) {
    this.completion = new Promise((resolve) => {
      this.complete = resolve;
    });
    for (const [member, target] of Object.entries(members)) {
      // Kept as read, not as tween text, so that a reset puts back the same value, for example a
      // colour object.
      this.startValues.set(member, isPair(target) ? target[0] : readMember(object, member));
    }
    this.phases = planPhases(configuration);
    this.tween = this.play(this.phases[0]);
  }

  pause(): void {
    this.tween.pause();
  }

  resume(): void {
    this.tween.play();
  }

  stop(): void {
    this.isStopped = true;
    this.tween.pause();
  }

  notifyRemoved(isInterrupted: boolean): void {
    // A failing listener is only logged, so that the caller can go on to complete the animation.
    try {
      this.onRemoved?.(isInterrupted);
    } catch (failure) {
      LoggerService.error('player', 'Fail to handle the end of an animation.', failure);
    }
  }

  /** Repetitions that restart from the start value also end there. */
  resetWhenConfigured(): void {
    const { duration, repeatBehavior, resetAtEnd } = this.configuration;
    if (resetAtEnd && repeatBehavior === ERepeatBehavior.SetStartValue && duration > 0) {
      this.startValues.forEach((value, member) => {
        this.store(member, value);
      });
    }
  }

  private play(phase: AnimationPhase): Tween {
    const members = new Map<string, TweenedMember>();
    // A waiting phase moves no members; its tween only lets time pass.
    if (phase.course !== 'wait') {
      for (const member of this.startValues.keys()) {
        members.set(member, this.getTweenedMember(member, phase.course === 'back'));
      }
    }
    return startTween(members, phase, this.configuration.tweeningTypes, () => {
      // A tween also completes when a listener of its last value has stopped it.
      if (this.isStopped) {
        return;
      }
      // The first entry is the phase being played, so it goes before the next one is looked up.
      this.phases.shift();
      if (this.phases.length > 0) {
        this.tween = this.play(this.phases[0]);
      } else {
        this.onPlayed(this);
      }
    });
  }

  private getTweenedMember(member: string, isReturning: boolean): TweenedMember {
    const target = this.members[member];
    const [start, end] = isPair(target) ? target : [this.startValues.get(member), target];
    // A single target starts from where the member stands now: with a start of 10 and a target of
    // 50, it runs from 10 to 50 and returns from the current value to 10. A pair [0, 100] runs
    // from 0 to 100 and back from 100 to 0, whatever the member holds.
    const origin = isPair(target) ? (isReturning ? end : start) : readMember(this.object, member);
    return {
      from: toTweenValue(origin),
      to: toTweenValue(isReturning ? start : end),
      store: (value) => {
        this.store(member, value);
      },
    };
  }

  private store(member: string, value: unknown): void {
    // The tween's frame loop calls this, so an error of a setter must not leave it.
    try {
      (this.object as Record<string, unknown>)[member] = value;
    } catch (failure) {
      LoggerService.debug(LogLevel.Error, 'player', `Fail to animate ${member}.`, failure);
    }
    RenderEngine.askComponentUpdate(this.object);
  }
}

function isPair(target: AnimatedMembers[string]): target is readonly [TweenValue, TweenValue] {
  return Array.isArray(target);
}

function readMember(object: object, member: string): unknown {
  const value = (object as Record<string, unknown>)[member];
  return value instanceof PropagatingProperty ? (value.localValue as unknown) : value;
}

/** Colours take part in their text form; an absent value counts as 0. */
function toTweenValue(value: unknown): TweenValue {
  return typeof value === 'number' ? value : String(value ?? 0);
}

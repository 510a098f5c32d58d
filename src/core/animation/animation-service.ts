import type { AnimationConfiguration } from './animation-configuration';
import { type AnimatedMembers, RunningAnimation } from './running-animation';

/** Moves numeric and colour members of model objects to their target values over time. */
export class AnimationService {
  /** By animated object, oldest first. */
  private static readonly animations = new Map<object, readonly RunningAnimation[]>();

  /** The same under the name that published plug-ins call. */
  static readonly anime = AnimationService.animate;

  /**
   * Completes when the animation ends or is ended. Running animations of the same members give way.
   * `onRemoved` hears once whether the animation was interrupted, and nothing when its object goes.
   */
  static async animate(
    object: object,
    configuration: AnimationConfiguration,
    members: AnimatedMembers,
    onRemoved?: (isInterrupted: boolean) => void,
  ): Promise<void> {
    this.deleteConflictingAnimations(object, members);
    const animation = new RunningAnimation(
      object,
      members,
      configuration,
      (played) => {
        this.remove(played, false);
        played.resetWhenConfigured();
        played.complete();
      },
      onRemoved,
    );
    this.animations.set(object, [...this.animationsOf(object), animation]);
    return animation.completion;
  }

  static pauseAnimationsForElement(object: object): void {
    for (const animation of this.animationsOf(object)) {
      animation.pause();
    }
  }

  static resumeAnimationsForElement(object: object): void {
    for (const animation of this.animationsOf(object)) {
      animation.resume();
    }
  }

  /** Ends the object's animations where they are. */
  static stopAnimationsForElement(object: object): void {
    for (const animation of this.animationsOf(object)) {
      this.remove(animation, true);
    }
  }

  /**
   * Ends the object's animations of any of the members. Without `notify` they count as played to
   * their end, and their `animate` stays open: the caller takes over what follows.
   */
  static deleteConflictingAnimations(
    object: object,
    members: Readonly<Record<string, unknown>>,
    notify = true,
  ): void {
    const names = Object.keys(members);
    for (const animation of this.animationsOf(object)) {
      if (names.some((name) => Object.hasOwn(animation.members, name))) {
        this.remove(animation, notify);
      }
    }
  }

  /** Ends the object's animations for good; whoever waits for them goes on. */
  static deleteAnimationsForDisposedElement(object: object): void {
    const animations = this.animationsOf(object);
    this.animations.delete(object);
    for (const animation of animations) {
      animation.stop();
      animation.complete();
    }
  }

  static getAnimations(object: object, member: string): RunningAnimation[] {
    return this.animationsOf(object).filter(({ members }) => Object.hasOwn(members, member));
  }

  private static animationsOf(object: object): readonly RunningAnimation[] {
    return this.animations.get(object) ?? [];
  }

  private static remove(animation: RunningAnimation, isInterrupted: boolean): void {
    const animations = this.animationsOf(animation.object);
    if (!animations.includes(animation)) {
      // What was told of another one's end has already ended this one.
      return;
    }
    const remaining = animations.filter((other) => other !== animation);
    if (remaining.length > 0) {
      this.animations.set(animation.object, remaining);
    } else {
      this.animations.delete(animation.object);
    }
    animation.stop();
    animation.notifyRemoved(isInterrupted);
    if (isInterrupted) {
      animation.complete();
    }
  }
}

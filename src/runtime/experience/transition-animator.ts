import { AnimationService } from '../../core/animation/animation-service';
import type { TransitionConfiguration } from '../../core/animation/transition-configuration';
import { CssUnits } from '../../core/element-json/enumerations';
import { LoggerService } from '../../core/logging/logger-service';
import { randomBetween } from '../../core/utils/numbers';
import { Time } from '../../core/values/time';
import type { ElementContainer } from '../element/element-container';
import { smoothAnimation } from './smooth-animation';
import { ETransitionDirection, type Movement, planTransition } from './transition-plans';

/** A container that takes part in transitions: in several at once, when a visitor swipes quickly. */
interface Engagement {
  transitions: number;
  /** What the members were that the transitions have changed and no reset brings back. */
  formerValues: { orientation?: number; zIndex?: number; yRotation?: number };
}

const engagements = new WeakMap<ElementContainer, Engagement>();

const directions = [
  ETransitionDirection.LeftToRight,
  ETransitionDirection.RightToLeft,
  ETransitionDirection.TopToBottom,
  ETransitionDirection.BottomToTop,
];

/** Plays the animation by which some containers take the place of others. */
export class TransitionAnimator {
  /** Completes when the containers are back in their places, at once without a duration. It never fails. */
  static async animateTransition(
    outgoing: readonly ElementContainer[],
    incoming: readonly ElementContainer[],
    transition: TransitionConfiguration,
  ): Promise<void> {
    const containers = [...outgoing, ...incoming];
    containers.forEach(engage);
    try {
      if (transition.direction === ETransitionDirection.Random) {
        transition.direction = directions[randomBetween(1, 4) - 1];
      }
      const seconds = secondsOf(transition.duration);
      if (seconds > 0) {
        await play(outgoing, incoming, transition, seconds);
      }
    } catch (failure) {
      LoggerService.error('player', 'Fail to animate a transition.', failure);
    } finally {
      containers.forEach(release);
    }
  }
}

/** Actions receive a duration of 0, or one that is no time, as it is configured. */
function secondsOf(duration: unknown): number {
  return Time.canConvertFrom(duration) ? Time.convertFrom(duration).totalSeconds : 0;
}

async function play(
  outgoing: readonly ElementContainer[],
  incoming: readonly ElementContainer[],
  transition: TransitionConfiguration,
  seconds: number,
): Promise<void> {
  const plan = planTransition(transition);
  const unit = plan.isRelative ? CssUnits.Percent : CssUnits.Pixel;
  // The page may be drawn before the animations' first frame.
  outgoing.forEach((container) => prepare(container, plan.outgoing, unit));
  incoming.forEach((container) => prepare(container, plan.incoming, unit));
  if (plan.isSequential) {
    await move(outgoing, plan.outgoing, seconds / 2);
    await move(incoming, plan.incoming, seconds / 2);
  } else {
    await Promise.all([
      move(outgoing, plan.outgoing, seconds),
      move(incoming, plan.incoming, seconds),
    ]);
  }
}

function prepare(container: ElementContainer, { from }: Movement, unit: CssUnits): void {
  const { formerValues } = engagements.get(container) as Engagement;
  if ('zIndex' in from && !('zIndex' in formerValues)) {
    formerValues.zIndex = container.zIndex;
    formerValues.orientation = container.orientation?.localValue ?? 0;
  }
  if ('yRotation' in from) {
    formerValues.yRotation = 0;
  }
  Object.assign(container, { leftUnit: unit, topUnit: unit }, from);
}

async function move(
  containers: readonly ElementContainer[],
  { from, to }: Movement,
  seconds: number,
): Promise<void> {
  const courses = Object.entries(to).map(
    ([member, end]) => [member, [from[member as keyof typeof from] ?? 0, end] as const] as const,
  );
  if (courses.length > 0) {
    const members = Object.fromEntries(courses);
    await Promise.all(
      containers.map((container) =>
        AnimationService.animate(container, smoothAnimation(seconds), members),
      ),
    );
  }
}

function engage(container: ElementContainer): void {
  const engagement = engagements.get(container) ?? { transitions: 0, formerValues: {} };
  engagement.transitions++;
  engagements.set(container, engagement);
  reset(container);
}

/** A transition that a later one has interrupted leaves the container to that one. */
function release(container: ElementContainer): void {
  const engagement = engagements.get(container) as Engagement;
  if (--engagement.transitions === 0) {
    engagements.delete(container);
    reset(container);
    Object.assign(container, engagement.formerValues);
  }
}

function reset(container: ElementContainer): void {
  container.leftUnit = CssUnits.Pixel;
  container.topUnit = CssUnits.Pixel;
  container.left = 0;
  container.top = 0;
  container.opacity = 1;
  container.scale = 1;
}

/*
 * Translates the name, direction and inversion of a transition into plain numbers for both sides.
 * The animator puts the whole `from` pose on each container and then animates just the members in
 * `to`. Nothing here touches a container. Several plans share the same constant poses, so a plan
 * must be treated as read-only.
 */
import type { TransitionConfiguration } from '../../core/animation/transition-configuration';

/**
 * `CrossFade`, `Circular` and `Wipe` have no case of their own in `planTransition` and end up as
 * the same fade, like any unknown name.
 */
export enum ETransitionType {
  CrossFade = 'CrossFade',
  BlackFade = 'BlackFade',
  Circular = 'Circular',
  Slide = 'Slide',
  ZoomIn = 'ZoomIn',
  ZoomOut = 'ZoomOut',
  Wipe = 'Wipe',
  Flip = 'Flip',
  CardStack = 'CardStack',
}

/**
 * `Random` has no plan: the animator replaces it with one of the other four before it asks for
 * one.
 */
export enum ETransitionDirection {
  LeftToRight = 'LeftToRight',
  RightToLeft = 'RightToLeft',
  TopToBottom = 'TopToBottom',
  BottomToTop = 'BottomToTop',
  Random = 'Random',
}

type Member = 'left' | 'top' | 'opacity' | 'scale' | 'yRotation' | 'orientation' | 'zIndex';
type Pose = Partial<Record<Member, number>>;

/** What happens to the containers of one side. */
export interface Movement {
  from: Pose;
  /** The members that are animated; the others stay as they begin. */
  to: Pose;
}

export interface TransitionPlan {
  outgoing: Movement;
  incoming: Movement;
  /** Whether `left` and `top` count in percent. */
  isRelative?: boolean;
  /** Whether the incoming side waits for the outgoing one. */
  isSequential?: boolean;
}

/**
 * With no members to animate, a side that uses this finishes at once.
 */
const still: Movement = { from: {}, to: {} };
const fadeOut: Movement = { from: { opacity: 1 }, to: { opacity: 0 } };
const fadeIn: Movement = { from: { opacity: 0 }, to: { opacity: 1 } };

/** The member that moves, and where the outgoing side ends. */
const slides = new Map<string, [Member, number]>([
  [ETransitionDirection.LeftToRight, ['left', 100]],
  [ETransitionDirection.RightToLeft, ['left', -100]],
  [ETransitionDirection.TopToBottom, ['top', 100]],
  [ETransitionDirection.BottomToTop, ['top', -100]],
]);

const cardOnStack: Pose = { opacity: 1, orientation: 0, left: 0, top: 0 };
/**
 * Offsets count in percent, since card stack plans are relative.
 */
const cardsOffStack = new Map<string, Pose>([
  [ETransitionDirection.LeftToRight, { opacity: 0, orientation: 25, left: 75, top: 15 }],
  [ETransitionDirection.RightToLeft, { opacity: 0, orientation: -25, left: -75, top: 15 }],
  [ETransitionDirection.TopToBottom, { opacity: 0, orientation: -25, left: 15, top: 75 }],
  [ETransitionDirection.BottomToTop, { opacity: 0, orientation: 25, left: 15, top: -75 }],
]);

export function planTransition({
  name,
  direction,
  isInverted,
}: TransitionConfiguration): TransitionPlan {
  switch (name) {
    case ETransitionType.Slide:
      return planSlide(direction);
    case ETransitionType.ZoomIn:
      // The old screen grows from 1 to 2 while the new one grows from 0 to 1, hence 1.5 and 0.5
      // halfway.
      return planZoom(2, 0);
    case ETransitionType.ZoomOut:
      return planZoom(0, 2);
    case ETransitionType.Flip:
      // Every direction but `LeftToRight` turns the negative way.
      return planPassage('yRotation', direction === ETransitionDirection.LeftToRight ? 180 : -180);
    case ETransitionType.CardStack:
      return planCardStack(direction, isInverted);
    case ETransitionType.BlackFade:
      return { outgoing: fadeOut, incoming: fadeIn, isSequential: true };
    default:
      return { outgoing: fadeOut, incoming: fadeIn };
  }
}

/** The outgoing side goes from 0 to the end, and the incoming one follows it from as far behind. */
function planPassage(member: Member, end: number): TransitionPlan {
  // With an end of 100, one side runs from 0 to 100 and the other from -100 to 0, so they stay 100
  // apart throughout.
  return {
    outgoing: { from: { [member]: 0 }, to: { [member]: end } },
    incoming: { from: { [member]: -end }, to: { [member]: 0 } },
  };
}

function planSlide(direction: string): TransitionPlan {
  // An unknown direction gives a plan without movement instead of an error.
  const slide = slides.get(direction);
  return slide
    ? { ...planPassage(...slide), isRelative: true }
    : { outgoing: still, incoming: still };
}

function planZoom(outgoingEnd: number, incomingStart: number): TransitionPlan {
  return {
    outgoing: { from: { scale: 1, opacity: 1 }, to: { scale: outgoingEnd, opacity: 0 } },
    incoming: { from: { scale: incomingStart, opacity: 0 }, to: { scale: 1, opacity: 1 } },
  };
}

/** The top card leaves the stack; inverted, a card comes onto it. */
function planCardStack(direction: string, isInverted: boolean): TransitionPlan {
  const offStack = cardsOffStack.get(direction);
  if (!offStack) {
    return { outgoing: still, incoming: still };
  }
  // Inversion swaps the ends of the course, and below also the side that moves.
  const [start, end] = isInverted ? [offStack, cardOnStack] : [cardOnStack, offStack];
  // `zIndex` stands in `from` alone, so it is set once and not animated. Its presence also makes
  // the animator remember the container's own `zIndex` and orientation for later.
  const card: Movement = { from: { ...start, zIndex: 1 }, to: end };
  const stack: Movement = { from: { ...cardOnStack, zIndex: 0 }, to: {} };
  return isInverted
    ? { outgoing: stack, incoming: card, isRelative: true }
    : { outgoing: card, incoming: stack, isRelative: true };
}

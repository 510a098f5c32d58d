/*
 * Translates the animation settings of a swap into the transition that a move plays and into the
 * swipes that mean next and previous. Both functions send card stack directions through
 * `cardDirections`, so the leaving card and the finger go the same way. Nothing is kept between
 * calls; the tables are only read.
 */
import type { TransitionConfiguration } from '../../../core/animation/transition-configuration';
import { Time } from '../../../core/values/time';
import {
  ETransitionDirection,
  ETransitionType,
} from '../../../runtime/experience/transition-plans';
import { EGestureEvent } from '../../../views/gestures/gesture-event';

interface SwapStyle {
  animationType: string;
  animationDirection: string;
  animationDuration: number;
}

const { LeftToRight, RightToLeft, TopToBottom, BottomToTop } = ETransitionDirection;
const { CardStack, Flip, Slide } = ETransitionType;
const { SwipeLeft, SwipeRight, SwipeUp, SwipeDown } = EGestureEvent;

const opposites = new Map<string, string>([
  [LeftToRight, RightToLeft],
  [RightToLeft, LeftToRight],
  [TopToBottom, BottomToTop],
  [BottomToTop, TopToBottom],
]);

/** By the side to which the top card leaves. */
const cardDirections = new Map<string, string>([
  ['Left', RightToLeft],
  ['Right', LeftToRight],
  ['Top', BottomToTop],
  ['Bottom', TopToBottom],
]);

export interface Swipes {
  next: string;
  previous: string;
  isVertical: boolean;
}

/**
 * Also the fallback for `Flip`, for unknown names and for `RightToLeft`, which therefore has no
 * entry in the map.
 */
const leftwards: Swipes = { next: SwipeLeft, previous: SwipeRight, isVertical: false };
const swipes = new Map<string | undefined, Swipes>([
  [LeftToRight, { next: SwipeRight, previous: SwipeLeft, isVertical: false }],
  [TopToBottom, { next: SwipeDown, previous: SwipeUp, isVertical: true }],
  [BottomToTop, { next: SwipeUp, previous: SwipeDown, isVertical: true }],
]);

export function findTransition(swap: SwapStyle, isBackward: boolean): TransitionConfiguration {
  const { animationType: name } = swap;
  let direction = swap.animationDirection;
  if (name === Flip) {
    direction = isBackward ? LeftToRight : RightToLeft;
  } else if (name === CardStack) {
    // 'Left' becomes `RightToLeft`, forward and backward alike; going back is told by `isInverted`
    // instead.
    direction = cardDirections.get(direction) ?? direction;
  } else if (name === Slide && isBackward) {
    // Going back under `LeftToRight` plays `RightToLeft`. A direction without an opposite in the
    // table stays as it is.
    direction = opposites.get(direction) ?? direction;
  }
  const duration = Time.fromSeconds(swap.animationDuration);
  return { name, direction, duration, isInverted: name === CardStack && isBackward };
}

/** A swipe that goes the way of the leaving item brings the next one. */
export function findSwipes({ animationType, animationDirection }: SwapStyle): Swipes {
  // 'Top' becomes `BottomToTop`, whose next is `SwipeUp`.
  if (animationType === CardStack) {
    return swipes.get(cardDirections.get(animationDirection)) ?? leftwards;
  }
  // A type other than `Slide` gives false and an unlisted direction gives undefined; both end at
  // `leftwards`.
  return (animationType === Slide && swipes.get(animationDirection)) || leftwards;
}

/*
 * Gives an element two triggers, for a tap and for a double tap, that carry the same arguments,
 * and a guard that recognises such an element by its methods. The methods are empty, since the
 * decorators hold all that is declared about the triggers.
 */
import { EPropagationMode } from '../../core/declaration/tree-event';
import { Trigger } from '../../core/declaration/trigger';
import {
  ParameterList,
  numberParameter,
  relativePointerParameters,
} from '../shared/pointer-parameters';

/** Where a tap was, in four frames of reference, and the gesture event itself. */
export type TapArguments = [
  x: number,
  y: number,
  xInParent: number,
  yInParent: number,
  xInPlayer: number,
  yInPlayer: number,
  xInAsset: number,
  yInAsset: number,
  originTapEvent?: unknown,
];

/**
 * The order has to be that of TapArguments, where the relative coordinates fill places three to
 * eight.
 */
const TapParameters = ParameterList([
  numberParameter('x', 'Relative to overall display, X', 'X coordinate in the screen.'),
  numberParameter('y', 'Relative to overall display, Y', 'Y coordinate in the screen.'),
  ...relativePointerParameters,
  { name: 'originTapEvent', displayName: 'originTapEvent' },
]);

/** An element that visitors can tap. */
export class TapBehavior {
  static readonly className = 'TapBehavior';

  @Trigger({
    name: 'Tapped',
    displayName: 'Tap',
    propagationMode: EPropagationMode.UntilUsed,
  })
  @TapParameters
  raiseTap(..._tap: TapArguments): void {}

  @Trigger({
    name: 'DoubleTapped',
    displayName: 'DoubleTap',
    propagationMode: EPropagationMode.UntilUsed,
  })
  @TapParameters
  raiseDoubleTap(..._tap: TapArguments): void {}
}

export function isTapBehavior(candidate: unknown): candidate is TapBehavior {
  // Null and undefined cannot be destructured, so an empty object stands in for them and the
  // answer is false.
  const { raiseTap, raiseDoubleTap } = (candidate ?? {}) as Partial<TapBehavior>;
  return typeof raiseTap === 'function' && typeof raiseDoubleTap === 'function';
}

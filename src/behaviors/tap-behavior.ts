/*
 * Declares the two triggers of an element that can be tapped, and describes the arguments they
 * carry. Both share one table of parameter descriptions, which a decorator records on each method
 * by position. The type guard lets other code recognise such an element by its methods.
 */
import { type ParameterOptions, recordParameter } from '../core/declaration/parameters';
import { EPropagationMode } from '../core/declaration/tree-event';
import { Trigger } from '../core/declaration/trigger';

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
 * The order has to match TapArguments, because each entry is recorded under its index. The table
 * must also stand above the class, whose decorators read it while the class is being defined.
 */
const tapParameters: readonly ParameterOptions[] = [
  coordinate('x', 'Relative to overall display, X', 'X coordinate in the screen.'),
  coordinate('y', 'Relative to overall display, Y', 'Y coordinate in the screen.'),
  coordinate('xInParent', 'Indicates X In Parent', 'Relative to parent collection, X'),
  coordinate('yInParent', 'Indicates Y In Parent', 'Relative to parent collection, Y'),
  coordinate('xInPlayer', 'Indicates X In Player', 'Relative to scene, X'),
  coordinate('yInPlayer', 'Indicates Y In Player', 'Relative to scene, Y'),
  coordinate('xInAsset', 'Indicates X In Asset', 'Relative to item, X'),
  coordinate('yInAsset', 'Indicates Y In Asset', 'Relative to item, Y'),
  { name: 'originTapEvent', displayName: 'originTapEvent' },
];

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

/**
 * Looks for both methods instead of the class, so any object that has them passes. Null and
 * undefined are replaced by an empty object and answer false.
 */
export function isTapBehavior(candidate: unknown): candidate is TapBehavior {
  const { raiseTap, raiseDoubleTap } = (candidate ?? {}) as Partial<TapBehavior>;
  return typeof raiseTap === 'function' && typeof raiseDoubleTap === 'function';
}

/**
 * Has to remain a function declaration: the table above calls it while the module loads, which
 * works only because declarations are hoisted.
 */
function coordinate(name: string, displayName: string, description: string): ParameterOptions {
  return { name, displayName, description, type: Number };
}

function TapParameters(target: object, member: string): void {
  for (const [position, options] of tapParameters.entries()) {
    recordParameter(target, member, position, options);
  }
}

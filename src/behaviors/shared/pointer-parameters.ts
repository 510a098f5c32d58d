import { type ParameterOptions, recordParameter } from '../../core/declaration/parameters';
import type { ManipulationCoordinates } from '../../core/experience/experience-service';

/** Where a pointer is, in four frames of reference, as triggers report it. */
export type PointerArguments = [
  xInScreen?: number,
  yInScreen?: number,
  xInParent?: number,
  yInParent?: number,
  xInPlayer?: number,
  yInPlayer?: number,
  xInAsset?: number,
  yInAsset?: number,
];

/** The frames of reference that lie inside the experience. */
export const relativePointerParameters: readonly ParameterOptions[] = [
  numberParameter('xInParent', 'Indicates X In Parent', 'Relative to parent collection, X'),
  numberParameter('yInParent', 'Indicates Y In Parent', 'Relative to parent collection, Y'),
  numberParameter('xInPlayer', 'Indicates X In Player', 'Relative to scene, X'),
  numberParameter('yInPlayer', 'Indicates Y In Player', 'Relative to scene, Y'),
  numberParameter('xInAsset', 'Indicates X In Asset', 'Relative to item, X'),
  numberParameter('yInAsset', 'Indicates Y In Asset', 'Relative to item, Y'),
];

export const pointerParameters: readonly ParameterOptions[] = [
  numberParameter('xInScreen', 'X In Screen', 'Relative to overall display, X'),
  numberParameter('yInScreen', 'Y In Screen', 'Relative to overall display, Y'),
  ...relativePointerParameters,
];

export function toPointerArguments(at?: ManipulationCoordinates | null): PointerArguments {
  return [
    at?.screenX,
    at?.screenY,
    at?.parentX,
    at?.parentY,
    at?.playerX,
    at?.playerY,
    at?.assetX,
    at?.assetY,
  ];
}

export function numberParameter(
  name: string,
  displayName: string,
  description: string,
): ParameterOptions {
  return { name, displayName, description, type: Number };
}

/** Declares all parameters of a trigger at once. It stands below the trigger's own declaration. */
export function ParameterList(parameters: readonly ParameterOptions[]): MethodDecorator {
  return (target, member) => {
    for (const [position, options] of parameters.entries()) {
      recordParameter(target, member as string, position, options);
    }
  };
}

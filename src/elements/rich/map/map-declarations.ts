/*
 * Holds the coordinate ranges and small decorator helpers that the map and its items share, so
 * that both declare coordinates with the same names and limits.
 */
import { Parameter } from '../../../core/declaration/parameters';
import type { ValueType } from '../../../core/values/value-type';

export const latitudeRange = { minValue: -90, maxValue: 90 };
export const longitudeRange = { minValue: -180, maxValue: 180 };

/** For what is described by its display name alone. */
export function named(displayName: string, type: ValueType) {
  return { displayName, description: displayName, type };
}

export function MapParameter(
  name: string,
  displayName: string,
  type: ValueType,
  range?: { minValue: number; maxValue: number },
): ParameterDecorator {
  // Spreading an undefined range adds nothing, so a parameter without one is declared without
  // limits.
  return Parameter({ name, ...named(displayName, type), ...range });
}

export const LatitudeParameter = MapParameter('latitude', 'Latitude', Number, latitudeRange);
export const LongitudeParameter = MapParameter('longitude', 'Longitude', Number, longitudeRange);

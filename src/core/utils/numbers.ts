/*
 * Offers arithmetic for limits, random values and plane vectors; angles are computed in radians
 * and converted where degrees are asked for.
 */
import { isPresent } from './is-present';

export interface Vector {
  x: number;
  y: number;
}

type Bound = number | null | undefined;

export function isNumber(value: unknown): value is number {
  // Infinity passes; only not-a-number is refused among the numbers.
  return typeof value === 'number' && !Number.isNaN(value);
}

/** The minimum wins over a lower maximum. */
export function clamp(value: number, minimum: Bound, maximum: Bound): number {
  if (isPresent(minimum) && value < minimum) {
    return minimum;
  }
  return isPresent(maximum) && value > maximum ? maximum : value;
}

/** A whole number. */
export function randomBetween(first: number, second: number): number {
  // Rounded, not cut, so that the upper end can come up too: between 1 and 3, a draw of 2.5 or
  // more gives 3.
  return Math.round(first + Math.random() * (second - first));
}

export function randomFloatBetween(first: number, second: number, decimals = 2): number {
  return Number((first + Math.random() * (second - first)).toFixed(decimals));
}

export function degToRad(degrees: number): number {
  return (degrees * Math.PI) / 180;
}

export function radToDeg(radians: number): number {
  return (radians * 180) / Math.PI;
}

export function getVectorSquareLength(x: number, y: number): number {
  return x * x + y * y;
}

/** The turn from the first vector to the second, in degrees above -180 and up to 180. */
export function getVectorAngle(first: Vector, second: Vector): number {
  const angle = radToDeg(Math.atan2(second.y, second.x) - Math.atan2(first.y, first.x));
  // Two polar angles differ by 360 degrees at most, so one full turn is enough to correct: from
  // 170 to -170 the difference is -340, which becomes 20.
  if (angle > 180) {
    return angle - 360;
  }
  return angle <= -180 ? angle + 360 : angle;
}

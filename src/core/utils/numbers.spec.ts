/*
 * Checks that an absent bound limits nothing and that the minimum wins, then the sign and range of
 * the turn between two vectors.
 */
import { clamp, getVectorAngle } from './numbers';

it.each([
  [5, undefined, 3, 3],
  [5, 7, undefined, 7],
  [5, 7, 3, 7],
  [5, 0, 9, 5],
])('clamps %s to the bounds %s and %s', (value, minimum, maximum, result) => {
  expect(clamp(value, minimum, maximum)).toBe(result);
});

it.each([
  [{ x: 1, y: 0 }, { x: 0, y: 1 }, 90],
  [{ x: 0, y: 1 }, { x: 1, y: 0 }, -90],
  [{ x: 0, y: 1 }, { x: 0, y: -1 }, 180],
  // Across the half turn, where the sign of the polar angle changes.
  [{ x: -1, y: 0.0001 }, { x: -1, y: -0.0001 }, 0.01],
])('measures the shorter turn from %j to %j', (first, second, angle) => {
  // The last turn is really about 0.0115 degrees, which two digits accept as 0.01.
  expect(getVectorAngle(first, second)).toBeCloseTo(angle, 2);
});

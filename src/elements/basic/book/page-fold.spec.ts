/*
 * Checks the matrix that foldPage gives for the back of a sheet, from both sides of the spine, on
 * the way and on arrival.
 */
import { foldPage } from './page-fold';

const size = { width: 200, height: 300 };

it.each([
  [1, 0, -200],
  [-1, 200, 0],
] as const)(
  'from side %i, the back of a sheet follows the corner, reads the right way, and lands flat',
  (side, outerEdge, landing) => {
    const backAt = (progress: number) =>
      new DOMMatrix(foldPage(size, side, progress).backTransform);
    for (const progress of [0.1, 0.5, 0.9]) {
      const back = backAt(progress);
      const corner = back.transformPoint({ x: outerEdge, y: 0 });
      expect(corner.x).toBeCloseTo(side * 200 * (1 - 2 * progress));
      // A determinant of 1 rules out mirroring, which would make it negative.
      expect(back.a * back.d - back.b * back.c).toBeCloseTo(1);
    }
    const { a, d, e, f } = backAt(1);
    expect([a, d, e, f]).toEqual([1, 1, landing, 0].map((value): unknown => expect.closeTo(value)));
  },
);

import type { PageSize } from '../shared/pdf/pdf-pages';

// The geometry of a sheet that is turned by its top corner. The origin is the top of the spine.

/** -1 is left of the spine, 1 right of it. */
export type Side = -1 | 1;

type Point = [x: number, y: number];

/** As values of style properties, for boxes of the page's size whose top left corner is the origin. */
export interface PageFold {
  /** What is left of the front where it lay. */
  frontClip: string;
  /** The rest of that place, which the sheet has left. */
  liftedClip: string;
  /** Brings that rest to where it now lies, folded over. */
  liftedTransform: string;
  /** The same for the page on the back of the sheet, which must not be mirrored. */
  backClip: string;
  backTransform: string;
  /** A gradient over the lifted part, with stops at distances from the fold. */
  shade(stops: [color: string, distance: number][]): string;
}

/** How far the corner dips on its way, as a share of the page's shorter side. */
const dip = 0.3;

/** Where a page on that side begins. */
export function leftEdgeOf(side: Side, width: number): number {
  return side < 0 ? -width : 0;
}

/** @param progress above 0, up to 1, where the sheet lies on the other side */
export function foldPage({ width, height }: PageSize, side: Side, progress: number): PageFold {
  const corner: Point = [
    side * width * (1 - 2 * progress),
    dip * Math.min(width, height) * Math.sin(Math.PI * progress),
  ];
  // The fold lies halfway between the corner and the place that it comes from.
  const way = Math.hypot(side * width - corner[0], corner[1]);
  const [normalX, normalY] = [(side * width - corner[0]) / way, -corner[1] / way];
  const reach = normalX * corner[0] + normalY * corner[1] + way / 2;
  const beyondFold = ([x, y]: Point) => normalX * x + normalY * y - reach;

  const left = leftEdgeOf(side, width);
  const backLeft = -width - left;
  const outline: Point[] = [
    [left, 0],
    [left + width, 0],
    [left + width, height],
    [left, height],
  ];
  const lifted = cut(outline, beyondFold);
  const reflect = (mirror: Side, edge: number) => {
    const [a, b] = [mirror * (1 - 2 * normalX ** 2), mirror * -2 * normalX * normalY];
    const [c, d] = [-2 * normalX * normalY, 1 - 2 * normalY ** 2];
    const shift = [a * edge + 2 * reach * normalX, b * edge + 2 * reach * normalY];
    return `matrix(${[a, b, c, d, ...shift].join()})`;
  };
  const gradientLength = Math.abs(width * normalX) + Math.abs(height * normalY);
  const foldInGradient = gradientLength / 2 - beyondFold([left + width / 2, height / 2]);

  return {
    frontClip: toClipPath(
      cut(outline, (point) => -beyondFold(point)),
      left,
    ),
    liftedClip: toClipPath(lifted, left),
    liftedTransform: reflect(1, left),
    backClip: toClipPath(
      lifted.map(([x, y]) => [-x, y]),
      backLeft,
    ),
    backTransform: reflect(-1, backLeft),
    shade: (stops) => {
      const colors = stops.map(([color, distance]) => `${color} ${foldInGradient + distance}px`);
      return `linear-gradient(${Math.atan2(normalX, -normalY)}rad, ${colors.join()})`;
    },
  };
}

/** The part of a convex outline in which the measure is not negative. */
function cut(outline: Point[], measure: (point: Point) => number): Point[] {
  return outline.flatMap((point, index) => {
    const next = outline[(index + 1) % outline.length];
    const [here, there] = [measure(point), measure(next)];
    const kept = here >= 0 ? [point] : [];
    if (here * there < 0) {
      const share = here / (here - there);
      kept.push([point[0] + (next[0] - point[0]) * share, point[1] + (next[1] - point[1]) * share]);
    }
    return kept;
  });
}

function toClipPath(outline: Point[], left: number): string {
  return `polygon(${outline.map(([x, y]) => `${x - left}px ${y}px`).join() || '0 0'})`;
}

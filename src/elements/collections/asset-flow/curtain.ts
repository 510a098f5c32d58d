/*
 * Holds the geometry of the cover flow as functions of its current state, without writing to it.
 * The offset divided by `swipeSensitivity` is a position in items, from which the middle item, the
 * window around it and each transform follow.
 */
import { clamp } from '../../../core/utils/numbers';
import type { AssetFlowCollection } from './asset-flow-collection';

/** The item closest to the middle. */
export function findPivot(flow: AssetFlowCollection): number {
  const index = Math.round(flow.scrollOffset / flow.swipeSensitivity);
  return clamp(index, 0, Math.max(flow.totalItemsCount - 1, 0));
}

/** The items that have to exist. */
export function findWindow(flow: AssetFlowCollection): { start: number; count: number } {
  const { totalItemsCount, maxVisibleItems } = flow;
  if (totalItemsCount <= 0) {
    // The full number is asked for while the total is 0, as cutting it to the total would ask for
    // nothing.
    return { start: 0, count: maxVisibleItems };
  }
  const pivot = findPivot(flow);
  const reach = Math.floor((maxVisibleItems - 1) / 2);
  // Near an end the window shrinks and isn't shifted: with a reach of 4, pivot 1 gives start 0 and
  // count 6.
  const start = Math.max(pivot - reach, 0);
  return { start, count: Math.min(pivot + reach + 1, totalItemsCount) - start };
}

/** In page pixels. */
export function placeItem(
  flow: AssetFlowCollection,
  index: number,
  displayScale: number,
): { transform: string; zIndex: number } {
  const { curtainAperture: aperture, wingSpan, expansionFactor, itemWidth, itemHeight } = flow;
  const { appliedWidth: width = 0, appliedHeight: height = 0 } = flow.container ?? {};
  const place = index - (flow.scrollOffset - 1) / flow.swipeSensitivity;
  const distance = Math.abs(place);
  const wing = (width / 2 - aperture) * wingSpan;
  // Linear up to the first neighbour, then ever denser. Both formulas give the aperture at
  // distance 1, so nothing jumps there. With a width of 1000, an aperture of 170 and a wingspan of
  // 0.4, `wing` is 132 and distance 4 gives 302.
  const shift = distance < 1 ? distance * aperture : (Math.sqrt(distance) - 1) * wing + aperture;
  const x = ((width - itemWidth) / 2 + Math.sign(place) * shift) * displayScale;
  const y = ((height - itemHeight) / 2) * displayScale;
  const depth = 0 - Math.abs(findPivot(flow) - index);
  // The square keeps items close to the middle near full size; from distance 1 on the shrinking
  // follows the distance itself.
  const scale = 1 / (Math.min(distance ** 2, distance) * expansionFactor + 1);
  return {
    transform: `translateX(${x}px) translateY(${y}px) translateZ(${depth}px) scale(${scale})`,
    zIndex: depth,
  };
}

/*
 * Reads how far a collection's viewport is scrolled, rounded to whole pixels.
 */
import type { Locator } from 'playwright-core';

/** In page pixels. */
export function readScrollPosition(collection: Locator): Promise<[left: number, top: number]> {
  return collection
    .locator('.viewport')
    .evaluate((node) => [Math.round(node.scrollLeft), Math.round(node.scrollTop)]);
}

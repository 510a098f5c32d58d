import type { ResourceDownloadItem } from '../../core/storage/database-records';
import type { ExperienceCache } from './experience-cache';
import { hasSameDeclaration } from './resources-map';

/**
 * A copy stands in for a file that doesn't arrive, so those of an earlier attempt go unless that attempt
 * declared the same length and date.
 */
export async function removeOutdatedCopies(
  cache: ExperienceCache,
  formerItems: readonly ResourceDownloadItem[],
  items: readonly ResourceDownloadItem[],
): Promise<void> {
  const places = await cache.listPlaces();
  const formerByPlace = new Map(formerItems.map((item) => [cache.getPlace(item.url), item]));
  for (const item of items) {
    const place = cache.getPlace(item.url);
    if (places.has(place) && !hasSameDeclaration(formerByPlace.get(place), item)) {
      await cache.remove(item.url);
    }
  }
}

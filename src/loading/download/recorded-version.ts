import { EnvironmentService } from '../../core/environment/environment-service';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import type { ArrivedUpdate } from '../../core/storage/database-records';
import type { ExperiencesDatabase } from '../../core/storage/databases';
import { ExperienceCache } from './experience-cache';
import { ResourcesMap } from './resources-map';

/** The layout of the caches that this player writes. */
export const cacheVersion = 3;

/**
 * Makes a version whose files are at their places the one that plays. As an update it gives the files that
 * only earlier versions have used.
 */
export async function recordVersion(
  { record, items, arrived }: ArrivedUpdate,
  database: ExperiencesDatabase,
  isUpdate = false,
): Promise<string[]> {
  const { experienceId } = record;
  const cache = new ExperienceCache(experienceId);
  if (EnvironmentService.isCaching()) {
    await cache.record(arrived);
  }
  // A conversion prefers a response to the file, and keeps as a response what it had to fetch itself.
  for (const { url } of items.filter(({ isDescriptor }) => isDescriptor && cache.hasFiles)) {
    await cache.removeResponse(url);
  }

  LoggerService.debug(LogLevel.Verbose, 'player', 'Save XP info in DB.');
  const { resources, convertedKVX, experiences } = database;
  return database.transaction('rw', resources, convertedKVX, experiences, async () => {
    const former = await experiences.get(experienceId);
    if (isUpdate && !former) {
      throw new Error(`Experience '${experienceId}' was deleted during its update.`);
    }
    // Read again: the running experience may have saved a file while the others were arriving.
    const stored = isUpdate ? await resources.get(experienceId) : undefined;
    const { current, dropped } = new ResourcesMap(experienceId, stored).update(items, arrived);
    await resources.put({ ...current, ...dropped }, experienceId);
    await convertedKVX.delete(experienceId);
    await experiences.put({
      ...record,
      ...(former?.lastOpeningDate && { lastOpeningDate: former.lastOpeningDate }),
      missingResource: Object.keys(current).length < items.length,
      downloadDate: new Date(),
      cacheVersion,
    });
    return Object.keys(dropped);
  });
}

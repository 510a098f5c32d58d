/*
 * Removes what the device keeps of experiences: first their files in the caches, then their rows
 * in three tables of the current cloud environment's database. The order matters, as the rows make
 * an experience known, and the batch deletion finds its work through them. A single deletion
 * carries on past files that stay, while the batch keeps the rows of those that fail. Headless
 * content is found through the source addresses of its cache entries instead.
 */
import { PlayerAPIService } from '../../core/cloud/endpoints/player-api-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import { DatabaseService } from '../../core/storage/database-service';
import { CacheService } from '../cache/cache-service';
import { FetchService } from '../fetch/fetch-service';
import { ExperienceCache } from './experience-cache';

/** With what its plug-ins have cached. It is forgotten even when its files can't be deleted. */
export async function deleteExperience(experienceId: string): Promise<void> {
  await deleteCaches(experienceId, false);
  await CacheService.deleteCdkCachesForXp(experienceId);
  await deleteRows([experienceId]);
}

/** Those of the current cloud environment. One whose files can't be deleted stays known. */
export async function deleteAllExperiences(): Promise<void> {
  const { experiences } = DatabaseService.experiencesDB(EnvironmentService.environment);
  // Collected so that a failure costs only its own experience: if X1 fails and X2 doesn't, just
  // the rows of X2 go.
  const deleted: string[] = [];
  for (const experienceId of await experiences.toCollection().primaryKeys()) {
    try {
      await deleteCaches(experienceId, true);
      deleted.push(experienceId);
    } catch (error) {
      LoggerService.error('player', `Fail to delete local experience '${experienceId}'`, error);
    }
  }
  await deleteRows(deleted);
}

/** The headless content of the current cloud environment. */
export async function deleteHCMSCache(): Promise<void> {
  const host = PlayerAPIService.getHCMSUrl(EnvironmentService.environment);
  const rows = await FetchService.listCacheEntries(CachedDataType.HCMS);
  const ownRows = rows.filter(({ sourceUrl }) => sourceUrl.includes(host));
  // Several entries may share a cache, and the set has it deleted once.
  for (const name of new Set(ownRows.map(({ cacheName }) => cacheName))) {
    await FetchService.deleteCache(CachedDataType.HCMS, name).catch((error: unknown) => {
      LoggerService.error('player', `Fail to delete hcms cache '${name}'`, error);
    });
  }
}

/** With what a failed update has left. */
async function deleteCaches(experienceId: string, throwOnError: boolean): Promise<void> {
  // The flag selects the cache that an update fills beside the playing one, such as X1-tmp for X1.
  const { name } = new ExperienceCache(experienceId, true);
  await FetchService.deleteCache(CachedDataType.Experience, name, false, throwOnError);
  for (const isOldCache of [false, true]) {
    await FetchService.deleteCache(
      CachedDataType.Experience,
      experienceId,
      isOldCache,
      throwOnError,
    );
  }
}

async function deleteRows(experienceIds: string[]): Promise<void> {
  const database = DatabaseService.experiencesDB(EnvironmentService.environment);
  const tables = [database.experiences, database.resources, database.convertedKVX];
  // One transaction, so that no table keeps a row whose counterparts are gone. An empty list
  // deletes nothing.
  await database.transaction('rw', tables, () =>
    Promise.all(tables.map((table) => table.bulkDelete(experienceIds))),
  );
}

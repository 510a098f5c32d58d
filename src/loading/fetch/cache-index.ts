/*
 * Keeps the database rows that tell which addresses have a copy in which cache, while the copies
 * themselves lie in files or response caches. Writes stamp a batch with shared fields and only log
 * their failures, whereas reads and deletions pass theirs to the caller. Rows are identified by
 * cache name and address together, and both the range query and the bulk deletions rely on that
 * pair. A listing can also compare its rows with the two stores and delete those that neither
 * store backs.
 */
import { EnvironmentService } from '../../core/environment/environment-service';
import { ExperienceService } from '../../core/experience/experience-service';
import { LoggerService } from '../../core/logging/logger-service';
import { FileSystemService } from '../../core/platform/file-system-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { CacheEntry } from '../../core/storage/database-records';
import { DatabaseService } from '../../core/storage/database-service';
import { withoutQuery } from '../../core/utils/without-query';
import { getCachePath, getCacheURI } from './cache-paths';
import {
  canHaveFiles,
  type CompleteFetchOptions,
  completeOptions,
  type FetchOptions,
  getCacheKey,
} from './fetch-options';
import { listResponseCache, normalizeUrl } from './response-caches';

/** A copy is good without its row, so a failure is only logged. */
export async function putIndexRows(
  copies: readonly Pick<CacheEntry, 'sourceUrl' | 'cacheUri'>[],
  { cacheName, cachedDataType, cacheScope }: CompleteFetchOptions,
  failure: string,
): Promise<void> {
  // One date serves the whole batch. With another scope the spread of false adds no
  // associatedExperience at all.
  const shared = {
    cacheName,
    cacheType: cachedDataType,
    lastUpdate: new Date(),
    ...(cacheScope === 'experience' && {
      associatedExperience: ExperienceService.getInstance().experienceId,
    }),
  };
  try {
    // A put replaces the row with the same key, so storing an address again refreshes its row and
    // doesn't fail as a duplicate.
    await DatabaseService.cacheDB.entries.bulkPut(copies.map((copy) => ({ ...shared, ...copy })));
  } catch (error) {
    LoggerService.error('cache', failure, error);
  }
}

/** Writes, all at once, the rows of copies that were stored without. */
export function updateCacheDatabase(
  entries: readonly { request: string; uri?: string | null }[],
  given?: FetchOptions,
): Promise<void> {
  const options = completeOptions(given);
  // The row carries the computed key, not the request: for a content base, "my photo.jpg?k=1" is
  // listed as "my photo.jpg".
  const copies = entries.map(({ request, uri }) => ({
    sourceUrl: getCacheKey(request, options),
    cacheUri: uri,
  }));
  return putIndexRows(copies, options, 'Fail to put files in cache database');
}

/** Without a name, those of all caches of the type. `verify` drops the rows whose copies are gone. */
export async function listCacheEntries(
  type: CachedDataType,
  cacheName?: string | null,
  verify = false,
): Promise<CacheEntry[]> {
  const rows = await selectRows(type, cacheName).toArray();
  if (EnvironmentService.isCachingOnFileSystem() && type !== CachedDataType.Request) {
    // An update of the player can move its data folder.
    for (const row of rows.filter(({ sourceUrl }) => sourceUrl)) {
      // Changes only the objects handed to the caller, and the database keeps its old value. Rows
      // with an empty address are passed over, as their path would be that of the cache's folder.
      row.cacheUri = await getCacheURI(row.sourceUrl, type, row.cacheName);
    }
  }
  return verify ? dropRowsWithoutCopy(rows, type) : rows;
}

/** Forgets the addresses, with their queries and without. */
export function deleteIndexRows(urls: readonly string[], cacheName: string): Promise<void> {
  // For "a.jpg?k=1" this gives that address and "a.jpg". An address without a query gives one
  // entry, thanks to the set.
  const addresses = new Set(urls.flatMap((url) => [url, withoutQuery(url)]));
  return DatabaseService.cacheDB.entries.bulkDelete([...addresses].map((url) => [cacheName, url]));
}

export async function deleteIndexOfCache(type: CachedDataType, cacheName: string): Promise<void> {
  await selectRows(type, cacheName).delete();
}

function selectRows(type: CachedDataType, cacheName?: string | null) {
  const { entries } = DatabaseService.cacheDB;
  // An array sorts after every string in IndexedDB, so the range from ["B7"] to ["B7", []] holds
  // all addresses of B7 and none of B77. The type is checked apart, since it isn't in that index.
  // An empty name selects like a missing one.
  return cacheName
    ? entries
        .where('[cacheName+sourceUrl]')
        .between([cacheName], [cacheName, []])
        .and(({ cacheType }) => cacheType === type)
    : entries.where('cacheType').equals(type);
}

async function dropRowsWithoutCopy(rows: CacheEntry[], type: CachedDataType) {
  const lost = new Set<CacheEntry>();
  // Rows listed without a cache name can come from several caches, so the stores are read once for
  // each name and not once for each row.
  for (const name of new Set(rows.map(({ cacheName }) => cacheName))) {
    const path = getCachePath(null, type, name);
    const urls = await listResponseCache(path);
    const files = new Set(
      canHaveFiles(type)
        ? await FileSystemService.getInstance().lsFilesFromDirectory(path, true)
        : [],
    );
    // The size check spares computing a path for each row when there are no files. Either store is
    // enough to keep a row.
    const hasCopy = ({ sourceUrl }: CacheEntry) =>
      (files.size > 0 && files.has(getCachePath(sourceUrl, type, name))) ||
      urls.has(normalizeUrl(sourceUrl));
    rows.filter((row) => row.cacheName === name && !hasCopy(row)).forEach((row) => lost.add(row));
  }
  // Runs after all caches have been looked through, so a listing that throws leaves every row in
  // place.
  await DatabaseService.cacheDB.entries.bulkDelete(
    [...lost].map(({ cacheName, sourceUrl }) => [cacheName, sourceUrl]),
  );
  return rows.filter((row) => !lost.has(row));
}

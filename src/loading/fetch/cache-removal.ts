/*
 * Removes single copies, lists of copies or whole caches from the file system, the response caches
 * and the index. Copies go before their rows, so when a removal fails the rows are still there to
 * find what remains. The removal of a list reuses that of a single address but leaves the index
 * for one bulk deletion at the end.
 */
import { CrashReportService } from '../../core/diagnostics/crash-report-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { LoggerService } from '../../core/logging/logger-service';
import { FileSystemService } from '../../core/platform/file-system-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { CacheEntry } from '../../core/storage/database-records';
import { withoutQuery } from '../../core/utils/without-query';
import { deleteIndexOfCache, deleteIndexRows } from './cache-index';
import { getCachePath } from './cache-paths';
import { canHaveFiles } from './fetch-options';
import { getOldCacheName } from './old-caches';
import { deleteResponseCache, findResponseCache } from './response-caches';

/** The page of a shared experience has these filled by its host. */
const hostCaches = new Map([
  [CachedDataType.Experience, 'xp-resources'],
  [CachedDataType.HCMS, 'hcms-content'],
]);

/** Packaged players use both stores, and a row doesn't tell which one has the copy. */
export async function removeFromCache(
  url: string,
  type: CachedDataType,
  cacheName: string,
  skipFileSystem = false,
  updateIndex = true,
): Promise<void> {
  if (canHaveFiles(type) && !skipFileSystem) {
    const fileSystem = FileSystemService.getInstance();
    const path = getCachePath(url, type, cacheName);
    if (await fileSystem.existsFile(path)) {
      await fileSystem.deleteFile(path);
    }
  }
  const isEmbedded = EnvironmentService.applicationKind === 'embedded-experience';
  const hostCache = isEmbedded ? hostCaches.get(type) : undefined;
  // A host's cache is one for all cache names of its type, so cacheName plays no part in finding
  // it. No cache found means nothing to delete, but the row is still removed.
  const cache = await findResponseCache(hostCache ?? getCachePath(null, type, cacheName));
  for (const key of new Set([url, withoutQuery(url)])) {
    // In a host's cache any query matches, so "a.png" also removes "a.png?k=2". In the player's
    // own caches just the two exact keys go. Without ignoreVary, a copy whose response has a Vary
    // header could fail to match a bare address.
    await cache?.delete(key, { ignoreSearch: hostCache !== undefined, ignoreVary: true });
  }
  if (updateIndex) {
    await deleteIndexRows([url], cacheName);
  }
}

export async function removeFilesFromCache(
  rows: readonly Pick<CacheEntry, 'sourceUrl' | 'cacheUri'>[],
  type: CachedDataType,
  cacheName: string,
  skipFileSystem = false,
): Promise<void> {
  for (const { sourceUrl, cacheUri } of rows) {
    // A row without cacheUri isn't looked for among the files. The final false puts off the index,
    // which is updated once below.
    await removeFromCache(sourceUrl, type, cacheName, skipFileSystem || !cacheUri, false);
  }
  await deleteIndexRows(
    rows.map(({ sourceUrl }) => sourceUrl),
    cacheName,
  );
}

export async function deleteCache(
  type: CachedDataType,
  cacheName: string,
  isOldCache = false,
  throwOnError = true,
): Promise<void> {
  const target = isOldCache
    ? getOldCacheName(type, cacheName)
    : getCachePath(null, type, cacheName);
  try {
    if (canHaveFiles(type)) {
      const fileSystem = FileSystemService.getInstance();
      const folder = isOldCache ? fileSystem.getOldDataPath(target) : target;
      // An old cache may have no folder on this device, and then only its response cache and rows
      // are deleted.
      if (folder !== undefined) {
        await fileSystem.deleteDirectory(folder);
      }
    }
    await deleteResponseCache(target);
    await deleteIndexOfCache(type, cacheName);
  } catch (error) {
    // Logged in every case, since a caller that passes throwOnError as false learns of the failure
    // in no other way.
    LoggerService.error('cache', `Fail to delete cache ${target}`, error);
    if (!throwOnError) {
      return;
    }
    // A plug-in hears of its own cache's failure as it came.
    if (cacheName.startsWith('cdk')) {
      // Leaves before the crash report, so for a name such as "cdk/a" the failure is logged and
      // thrown but not reported.
      throw error;
    }
    CrashReportService.notify(error);
    throw new PlayerError(ErrorCode.CacheDeletionFailed_20407, error);
  }
}

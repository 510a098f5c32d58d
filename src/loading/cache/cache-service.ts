/*
 * Gives plug-ins caches of their own on top of `FetchService`. Fetching, listing, removing and
 * deleting first turn a cache name and a scope into a full name such as `cdk/12/images`. Options
 * that are left out come from defaults, which differ between fetching and downloading. One cache
 * can hold both requests and files, so listing, removing and deleting go through both types.
 * Clearing a whole experience instead works by the start of the path, across response caches, the
 * file system and the database.
 */
import { EnvironmentService } from '../../core/environment/environment-service';
import { ExperienceService } from '../../core/experience/experience-service';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { FileSystemService } from '../../core/platform/file-system-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { CacheEntry } from '../../core/storage/database-records';
import { DatabaseService } from '../../core/storage/database-service';
import { type FetchOptions, overlayOptions } from '../fetch/fetch-options';
import { FetchService } from '../fetch/fetch-service';
import type { FetchInit, FetchInput } from '../fetch/network';
import { deleteResponseCache, hasResponseCaches } from '../fetch/response-caches';
import type { ProgressListener } from '../fetch/watched-body';

const defaultName = 'other';

/**
 * With `NetworkOnly`, data is kept only if the caller chooses another strategy.
 */
const fetchDefaults: FetchOptions = {
  strategy: 'NetworkOnly',
  cachedDataType: CachedDataType.Request,
  cacheName: defaultName,
  cacheScope: 'experience',
  enabledForScrivel: true,
};

/**
 * `ignoreSearch` lets addresses that differ only in their query share one copy: after
 * `picture.png?size=1`, a download of `picture.png?size=2` gets the first file.
 */
const downloadDefaults: FetchOptions = {
  ...fetchDefaults,
  strategy: 'CacheFirst',
  cachedDataType: CachedDataType.File,
  ignoreSearch: true,
};

/** Requests are never kept as files; files are kept as responses where there is no file system. */
const storedTypes = [CachedDataType.Request, CachedDataType.File];

/**
 * The caches of plug-ins. They never mix with the player's own, and belong to the running experience,
 * unless their scope is "player".
 */
export class CacheService {
  /**
   * Being async, it turns the error for an invalid name into a rejection; `computeOptions` and
   * `computeCacheName` throw it directly.
   */
  static async fetch(
    input: FetchInput,
    init?: FetchInit,
    options?: FetchOptions,
    onProgress?: ProgressListener,
  ): Promise<Response | null> {
    const computed = CacheService.computeOptions(options, fetchDefaults);
    return FetchService.fetch(input, init, computed, onProgress);
  }

  static async downloadFile(
    input: FetchInput,
    init?: FetchInit,
    options?: FetchOptions,
    onProgress?: ProgressListener,
  ): Promise<string | null> {
    const computed = CacheService.computeOptions(options, downloadDefaults);
    return FetchService.downloadFile(input, init, computed, onProgress);
  }

  static async getCacheURI(url: string, cacheName?: string, cacheScope?: string): Promise<string> {
    const name = CacheService.computeCacheName(cacheName, cacheScope);
    return FetchService.getCacheURI(url, CachedDataType.File, name);
  }

  /** Only those whose copies are there. */
  static async listCacheEntries(cacheName?: string, cacheScope?: string): Promise<CacheEntry[]> {
    // Stands outside the `try`, so an invalid name rejects, while a failed reading is logged and
    // yields the rows gathered so far.
    const name = CacheService.computeCacheName(cacheName, cacheScope);
    const rows: CacheEntry[] = [];
    try {
      for (const type of storedTypes) {
        rows.push(...(await FetchService.listCacheEntries(type, name, true)));
      }
    } catch (error) {
      LoggerService.error('cache', `Fail to list entries from cache '${cacheName}'`, error);
    }
    // Callers get back the name they used, `c`, and not the full `cdk/12/c`.
    return rows.map((row) => ({ ...row, cacheName: cacheName ?? defaultName }));
  }

  static async removeFromCache(
    url: string,
    cacheName?: string,
    cacheScope?: string,
  ): Promise<void> {
    const name = CacheService.computeCacheName(cacheName, cacheScope);
    try {
      // A failure ends the loop and is only logged, so the caller can't tell from the result that
      // a copy may remain.
      for (const type of storedTypes) {
        await FetchService.removeFromCache(url, type, name);
      }
    } catch (error) {
      LoggerService.error(
        'cache',
        `Fail to remove entry '${url}' from cache '${cacheName}'`,
        error,
      );
    }
  }

  static async deleteCache(
    cacheName?: string,
    cacheScope?: string,
    throwOnError = true,
  ): Promise<void> {
    const name = CacheService.computeCacheName(cacheName, cacheScope);
    for (const type of storedTypes) {
      // Not caught here, unlike in `removeFromCache`: `throwOnError` is handed on, and
      // `FetchService` acts on it.
      await FetchService.deleteCache(type, name, false, throwOnError);
    }
  }

  static async deleteCdkCachesForXp(experienceId?: string | null): Promise<void> {
    if (!experienceId) {
      return;
    }
    const getFolder = (type: CachedDataType) =>
      FetchService.getCachePath(null, type, `cdk/${experienceId}`);
    // An experience can have many caches below its folder, so the names of all response caches are
    // compared by how they begin.
    for (const name of hasResponseCaches() ? await caches.keys() : []) {
      // With the slash, the caches of experience 123 don't go with those of experience 12.
      if (storedTypes.some((type) => `${name}/`.startsWith(`${getFolder(type)}/`))) {
        await deleteResponseCache(name);
      }
    }
    if (EnvironmentService.isFileSystemEnabled()) {
      const folder = getFolder(CachedDataType.File);
      // A folder that can't be deleted gives only a warning, so that the database rows below are
      // still removed.
      try {
        await FileSystemService.getInstance().deleteDirectory(folder);
      } catch (error) {
        LoggerService.debug(LogLevel.Warning, 'cache', `Fail to delete folder '${folder}'`, error);
      }
    }
    await DatabaseService.cacheDB.entries.where({ associatedExperience: experienceId }).delete();
  }

  static computeOptions(given: FetchOptions | undefined, defaults: FetchOptions): FetchOptions {
    const options = overlayOptions(defaults, given);
    // Needs the merged options, since the scope decides whose name the cache gets.
    options.cacheName = CacheService.computeCacheName(options.cacheName, options.cacheScope);
    return options;
  }

  static computeCacheName(cacheName?: string | null, cacheScope?: string): string {
    // A missing name and one made of spaces both become `other`.
    const name = cacheName?.trim() || defaultName;
    // Dots and inner spaces are refused, so `../X1` and `a b` both throw. Spaces at the ends were
    // trimmed before.
    if (!/^[\w/-]+$/.test(name)) {
      throw new Error(
        `Invalid cacheName '${cacheName}'. Allowed characters: numbers, letters, /, - and _`,
      );
    }
    const owner = cacheScope === 'player' ? 'shared' : ExperienceService.getInstance().experienceId;
    // One leading slash is dropped, so `/images` and `images` mean the same cache. Inner slashes
    // stay: `a/b-c_1` becomes `cdk/shared/a/b-c_1` for the player scope.
    return `cdk/${owner}/${name.replace(/^\//, '')}`;
  }
}

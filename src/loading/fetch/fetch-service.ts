import { listCacheEntries, updateCacheDatabase } from './cache-index';
import {
  CACHE_FOLDER_BY_TYPE,
  computeUrlHash,
  getCacheOptionsPath,
  getCachePath,
  getCacheURI,
} from './cache-paths';
import { deleteCache, removeFilesFromCache, removeFromCache } from './cache-removal';
import { CachedRead } from './cached-read';
import { completeOptions, type FetchOptions } from './fetch-options';
import {
  fetchFromNetwork,
  type FetchInit,
  type FetchInput,
  getUrl,
  prepareRequest,
} from './network';
import { migrateOldCache } from './old-caches';
import { fetchFromCache, getFileFromCache } from './stored-copies';
import type { ProgressListener } from './watched-body';

/** Only a read that never asks the network can end without a response. */
type NetworkOptions = FetchOptions & { strategy?: 'NetworkOnly' | 'NetworkFirst' | 'CacheFirst' };

/** Reads files and data, and keeps copies of them for the times without network. */
export class FetchService {
  static readonly CACHE_FOLDER_BY_TYPE = CACHE_FOLDER_BY_TYPE;

  static readonly prepareRequest = prepareRequest;
  static readonly fetchFromNetwork = fetchFromNetwork;
  static readonly fetchFromCache = fetchFromCache;
  static readonly getFileFromCache = getFileFromCache;

  static readonly getCachePath = getCachePath;
  static readonly getCacheURI = getCacheURI;
  static readonly getCacheOptionsPath = getCacheOptionsPath;
  static readonly computeUrlHash = computeUrlHash;

  static readonly updateCacheDatabase = updateCacheDatabase;
  static readonly listCacheEntries = listCacheEntries;
  static readonly removeFromCache = removeFromCache;
  static readonly removeFilesFromCache = removeFilesFromCache;
  static readonly deleteCache = deleteCache;
  static readonly migrateOldCache = migrateOldCache;

  /**
   * "CacheOnly" without a copy gives null in a browser, and fails on a packaged player.
   * Without `recordInIndex` the caller writes the copy's row, with `updateCacheDatabase`.
   */
  static fetch(
    input: FetchInput,
    init?: FetchInit,
    options?: NetworkOptions,
    onProgress?: ProgressListener | null,
    recordInIndex?: boolean,
  ): Promise<Response>;
  static fetch(
    input: FetchInput,
    init?: FetchInit,
    options?: FetchOptions,
    onProgress?: ProgressListener | null,
    recordInIndex?: boolean,
  ): Promise<Response | null>;
  static fetch(...read: ReadArguments): Promise<Response | null> {
    return startRead(...read).fetch();
  }

  /** Gives the address under which the page loads the file; null when the cache hasn't or refuses it. */
  static downloadFile(...read: ReadArguments): Promise<string | null> {
    return startRead(...read).downloadFile();
  }
}

type ReadArguments = Parameters<typeof startRead>;

function startRead(
  input: FetchInput,
  init?: FetchInit,
  options?: FetchOptions,
  onProgress?: ProgressListener | null,
  recordInIndex = true,
): CachedRead {
  return new CachedRead(getUrl(input), init, completeOptions(options), onProgress, recordInIndex);
}

import { ResourceService } from '../../core/resources/resource-service';
import type { CachedDataType } from '../../core/storage/cached-data-type';

export interface FetchOptions {
  strategy?: 'NetworkOnly' | 'CacheOnly' | 'NetworkFirst' | 'CacheFirst';
  cachedDataType?: CachedDataType;
  cacheName?: string;
  /** The query of an address is no part of its key. */
  ignoreSearch?: boolean;
  /** Keeps the copy in the response cache, also where there is a file system. */
  useCacheAPI?: boolean;
}

/** Reads files and data. So far only from the network: nothing is kept for offline use yet. */
export class FetchService {
  static async fetch(
    input: string,
    init?: RequestInit,
    _options?: FetchOptions,
  ): Promise<Response> {
    return fetch(ResourceService.signUrl(input), init);
  }
}

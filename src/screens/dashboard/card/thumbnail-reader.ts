import { Injectable } from '@angular/core';
import { CachedDataType } from '../../../core/storage/cached-data-type';
import { SanitizerUtils } from '../../../core/utils/sanitizer-utils';
import { FetchService } from '../../../loading/fetch/fetch-service';

/** Those of a few screenfuls. */
const mostRecentPictures = 150;

/**
 * Reads the pictures of cards, and stores them for the times without the cloud. It lives as long as the
 * dashboard: a search makes new cards for experiences that were in view a moment ago.
 */
@Injectable()
export class ThumbnailReader {
  private readonly recent = new Map<string, Blob>();

  isRecent(address: string): boolean {
    return this.recent.has(address);
  }

  async read(address: string, signal: AbortSignal): Promise<Blob> {
    const recent = this.recent.get(address);
    if (recent) {
      return recent;
    }
    const response = await FetchService.fetch(
      SanitizerUtils.sanitizeUrl(address),
      { signal },
      {
        strategy: 'NetworkFirst',
        cachedDataType: CachedDataType.File,
        cacheName: 'snapshots',
        ignoreSearch: false,
        enabledForScrivel: false,
        useCacheAPI: true,
        refuseErrorResponse: true,
      },
    );
    if (!response.ok) {
      throw new Error(`The answer has the status ${response.status}.`);
    }
    const picture = await response.blob();
    this.recent.set(address, picture);
    if (this.recent.size > mostRecentPictures) {
      const [oldest] = this.recent.keys();
      this.recent.delete(oldest);
    }
    return picture;
  }
}

import { EnvironmentService } from '../../core/environment/environment-service';
import { AbortError } from '../../core/errors/abort-error';
import { PlayerScreen } from '../../core/experience/player-screen';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { ExperienceRecord } from '../../core/storage/database-records';
import type { ExperiencesDatabase } from '../../core/storage/databases';
import { deleteIndexRows } from '../fetch/cache-index';
import { FetchService } from '../fetch/fetch-service';
import type { ResourceDownloadItem } from './download-items';
import type { DownloadProgressListener } from './download-progress';
import { ExperienceCache } from './experience-cache';
import { transferResources } from './resource-transfer';
import { ResourcesMap } from './resources-map';

/** The layout of the caches that this player writes. */
export const cacheVersion = 3;

/** A version of an experience whose stored file has been read and cached. */
interface Version {
  record: ExperienceRecord;
  jsonUrl: string;
  items: readonly ResourceDownloadItem[];
}

/**
 * Puts the files of a version on the device, and records it. An update may be cut off anywhere, so its
 * order is fixed: first the files, then what names them, and only then does anything of the old version
 * go. One complete version is left at every moment, and the next update does the rest.
 */
export class Installation {
  private readonly experienceId: string;
  private readonly cache: ExperienceCache;

  constructor(
    private readonly version: Version,
    private readonly database: ExperiencesDatabase,
    private readonly signal: AbortSignal,
    private readonly onProgress?: DownloadProgressListener,
  ) {
    this.experienceId = version.record.experienceId;
    this.cache = new ExperienceCache(this.experienceId);
  }

  async install(): Promise<void> {
    const downloaded = await this.download(this.version.items, this.cache);
    await this.commit(downloaded, false);
  }

  async update(): Promise<void> {
    const { cache } = this;
    const temporary = new ExperienceCache(this.experienceId, true);
    const downloaded = await this.download(await this.findNeededItems(), temporary);
    if (EnvironmentService.isCaching()) {
      for (const { url } of downloaded) {
        await cache.copyResource(url, temporary);
      }
      await cache.copyResponse(this.version.jsonUrl, temporary);
    }
    const dropped = await this.commit(downloaded, true);

    // Scenes that the visitor enters later still need their files.
    if (!PlayerScreen.isShowing(this.experienceId)) {
      await this.removeDroppedFiles(dropped);
    }
    await FetchService.deleteCache(CachedDataType.Experience, temporary.name, false, false);
  }

  /** The new files, then those that have changed or got lost. */
  private async findNeededItems(): Promise<ResourceDownloadItem[]> {
    const { experienceId, cache } = this;
    const map = new ResourcesMap(experienceId, await this.database.resources.get(experienceId));
    const places = await cache.listPlaces();
    const isThere = ({ url }: ResourceDownloadItem) => places.has(cache.getPlace(url));
    const { items } = this.version;
    return [
      ...items.filter((item) => !isThere(item)),
      ...items.filter((item) => isThere(item) && !map.isUnchanged(item)),
    ];
  }

  /** Its end is the last moment at which a cancel acts. */
  private async download(items: readonly ResourceDownloadItem[], cache: ExperienceCache) {
    const { experienceId, signal, onProgress } = this;
    const downloaded = await transferResources(items, { experienceId, cache, signal, onProgress });
    if (signal.aborted) {
      throw new AbortError('Cancelled');
    }
    return downloaded;
  }

  /** Makes the version the one that plays. Gives the files that only earlier ones have used. */
  private async commit(
    downloaded: ReadonlySet<ResourceDownloadItem>,
    isUpdate: boolean,
  ): Promise<string[]> {
    const { experienceId, cache, database } = this;
    const { record, items } = this.version;
    if (EnvironmentService.isCaching()) {
      await cache.record([...downloaded].map(({ url }) => url));
    }
    // A conversion prefers a response to the file, and keeps as a response what it had to fetch itself.
    for (const { url } of items.filter(({ isDescriptor }) => isDescriptor && cache.hasFiles)) {
      await cache.removeResponse(url);
    }

    LoggerService.debug(LogLevel.Verbose, 'player', 'Save XP info in DB.');
    const { resources, convertedKVX, experiences } = database;
    return database.transaction('rw', resources, convertedKVX, experiences, async () => {
      // Read again: the running experience may have saved a file while the others were arriving.
      const stored = isUpdate ? await resources.get(experienceId) : undefined;
      const { current, dropped } = new ResourcesMap(experienceId, stored).update(items, downloaded);
      await resources.put({ ...current, ...dropped }, experienceId);
      await convertedKVX.delete(experienceId);
      const { lastOpeningDate } = (await experiences.get(experienceId)) ?? {};
      await experiences.put({
        ...record,
        ...(lastOpeningDate && { lastOpeningDate }),
        missingResource: Object.keys(current).length < items.length,
        downloadDate: new Date(),
        cacheVersion,
      });
      return Object.keys(dropped);
    });
  }

  /** What can't be removed keeps its entry, so that the next update tries again. */
  private async removeDroppedFiles(urls: readonly string[]): Promise<void> {
    const { experienceId, cache } = this;
    LoggerService.log('player', 'Start removing old resources.');
    const placesInUse = new Set(this.version.items.map(({ url }) => cache.getPlace(url)));
    const removed: string[] = [];
    for (const url of urls) {
      try {
        const isInUse = placesInUse.has(cache.getPlace(url));
        await (isInUse ? deleteIndexRows([url], cache.name) : cache.remove(url));
        removed.push(url);
      } catch (error) {
        LoggerService.warn('player', `Fail to delete resource '${url}'`, error);
      }
    }
    await this.database.resources
      .where(':id')
      .equals(experienceId)
      .modify((map) => removed.forEach((url) => delete map[url]))
      .catch((error: unknown) => {
        LoggerService.warn('player', 'Fail to forget the old resources.', error);
      });
  }
}

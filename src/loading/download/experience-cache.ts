import { EnvironmentService } from '../../core/environment/environment-service';
import { FileSystemService } from '../../core/platform/file-system-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { ResourceDownloadItem } from '../../core/storage/database-records';
import { withoutQuery } from '../../core/utils/without-query';
import { putIndexRows } from '../fetch/cache-index';
import { temporarySuffix } from '../fetch/cache-paths';
import { type CompleteFetchOptions, completeOptions } from '../fetch/fetch-options';
import { FetchService } from '../fetch/fetch-service';
import { bypassServiceWorker } from '../fetch/network';
import { listResponseCache, normalizeUrl } from '../fetch/response-caches';
import { matchResponse, putResponse } from '../fetch/stored-copies';
import { isShort, watchBody } from '../fetch/watched-body';

const { Experience } = CachedDataType;

type ListedFile = Pick<ResourceDownloadItem, 'url' | 'length'>;

/**
 * The copies of one experience, or those that its update collects. A packaged player keeps the
 * resources as files; the stored file is a response everywhere.
 */
export class ExperienceCache {
  readonly hasFiles = EnvironmentService.isCachingOnFileSystem();
  readonly name: string;
  /** For the resources. */
  readonly options: CompleteFetchOptions;

  constructor(experienceId: string, isTemporary = false) {
    this.name = isTemporary ? experienceId + temporarySuffix : experienceId;
    this.options = completeOptions({
      strategy: 'NetworkFirst',
      cachedDataType: Experience,
      cacheName: this.name,
      useCacheAPI: !this.hasFiles,
    });
  }

  /** Addresses with the same place share one copy: on the disk, the host is no part of it. */
  getPlace(url: string): string {
    return this.hasFiles ? this.getPath(url) : normalizeUrl(toKey(url));
  }

  /** The places of all resources that are there. */
  async listPlaces(): Promise<Set<string>> {
    const folder = FetchService.getCachePath(null, Experience, this.name);
    return this.hasFiles
      ? new Set(await FileSystemService.getInstance().lsFilesFromDirectory(folder, true))
      : listResponseCache(folder);
  }

  findResponse(url: string): Promise<Response | undefined> {
    return matchResponse(toKey(url), this.options);
  }

  /** It looks for one after the other: an experience may be starting meanwhile. */
  async findMissing<Item extends ListedFile>(files: readonly Item[]): Promise<Item[]> {
    const missing: Item[] = [];
    for (const file of files) {
      if (!(await this.holds(file))) {
        missing.push(file);
      }
    }
    return missing;
  }

  /** Of what wasn't flushed to the disk, a power cut can leave an empty copy. */
  private async holds({ url, length }: ListedFile): Promise<boolean> {
    if (!this.hasFiles) {
      const copy = await this.findResponse(url);
      return copy !== undefined && !(length && (await copy.blob()).size === 0);
    }
    const fileSystem = FileSystemService.getInstance();
    const path = this.getPath(url);
    if (!(await fileSystem.existsFile(path))) {
      return false;
    }
    // A device that can't tell the size is no reason to fetch the file again.
    const status = await fileSystem.statFile(path).catch(() => undefined);
    return !(length && status?.size === 0);
  }

  /**
   * Moves the copy here. One that is gone from the source has been moved before. A listener makes it slower,
   * and hears that bytes have come: a film can take minutes.
   */
  async takeResource(url: string, source: ExperienceCache, onBytes?: () => void): Promise<void> {
    if (!this.hasFiles) {
      return this.takeResponse(url, source, onBytes);
    }
    const fileSystem = FileSystemService.getInstance();
    if (await fileSystem.existsFile(source.getPath(url))) {
      await fileSystem.moveFile(source.getPath(url), this.getPath(url));
    } else if (!(await fileSystem.existsFile(this.getPath(url)))) {
      throw new Error(`'${url}' is missing in cache '${source.name}'.`);
    }
  }

  private async takeResponse(
    url: string,
    source: ExperienceCache,
    onBytes?: () => void,
  ): Promise<void> {
    const response = await source.findResponse(url);
    if (response) {
      const isWatched = onBytes && !isShort(response);
      const watched = isWatched ? watchBody(response, null, true, onBytes).response : response;
      await putResponse(toKey(url), watched, this.options);
      await source.removeResponse(url);
    } else if (!(await this.findResponse(url))) {
      throw new Error(`'${url}' is missing in cache '${source.name}'.`);
    }
  }

  /** Keeps a stored file, with its index row. */
  async putJson(url: string, text: string): Promise<void> {
    const headers = { 'content-type': 'application/json' };
    await putResponse(toKey(url), new Response(text, { headers }), this.options);
    const row = { sourceUrl: toKey(url), cacheUri: null };
    await putIndexRows([row], this.options, 'Fail to put file in cache database');
  }

  /** Writes the index rows of the resources, all at once. */
  async record(urls: readonly string[]): Promise<void> {
    const entries = urls.map(async (request) => ({
      request,
      uri: this.hasFiles ? await FetchService.getCacheURI(request, Experience, this.name) : null,
    }));
    await FetchService.updateCacheDatabase(await Promise.all(entries), this.options);
  }

  remove(url: string): Promise<void> {
    return FetchService.removeFromCache(url, Experience, this.name);
  }

  /** Leaves the file, and its row. */
  removeResponse(url: string): Promise<void> {
    return FetchService.removeFromCache(toKey(url), Experience, this.name, true, false);
  }

  private getPath(url: string): string {
    return FetchService.getCachePath(toKey(url), Experience, this.name);
  }
}

/** The address as it is downloaded and kept. */
function toKey(url: string): string {
  return withoutQuery(bypassServiceWorker(url));
}

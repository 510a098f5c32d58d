import { EnvironmentService } from '../../core/environment/environment-service';
import { AbortError } from '../../core/errors/abort-error';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { arrivedFiles } from '../../core/resources/arrived-files';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { CacheEntry } from '../../core/storage/database-records';
import { DurationFormat } from '../../core/utils/duration-format';
import { type BatchPoolIdentifier, PromiseUtils } from '../../core/utils/promise-utils';
import type { FetchOptions } from '../fetch/fetch-options';
import { FetchService } from '../fetch/fetch-service';
import type { DownloadProgress } from '../fetch/watched-body';
import { getDownloadBudget, maxParallelDownloads } from './download-budget';
import { type MediaElement, createMediaFilePath, fetchLongText, isLongText } from './hcms-media';
import { MediaProgress } from './hcms-media-progress';
import type { MediaSignature } from './hcms-signature';

export interface MediaDownloadResult {
  ok: boolean;
  error: unknown;
}

interface MediaInfo {
  element: MediaElement;
  path: string;
  /** What the cache index knew of the media when the run began. */
  row?: CacheEntry;
  /** The address under which a media file loads, or the text of a long text. */
  value?: string;
  download?: Promise<unknown> | null;
}

/** Brings the media of a base into its cache once, and knows their values afterwards. */
export class MediaDownloadRun {
  /** Completes when every media has been tried; it never fails. */
  readonly result: Promise<MediaDownloadResult>;

  private readonly medias = new Map<string, MediaInfo>();
  private readonly cancellation = new AbortController();
  private readonly options: FetchOptions;
  private readonly progress: MediaProgress;
  private pool: BatchPoolIdentifier | undefined;
  private lastFileWrite: Promise<unknown> = Promise.resolve();

  constructor(
    private readonly baseId: string,
    private readonly signature: MediaSignature,
    elements: readonly MediaElement[],
    filesInCache: readonly CacheEntry[],
    onProgress: (progress: DownloadProgress) => void,
  ) {
    this.options = {
      strategy: 'CacheFirst',
      cachedDataType: CachedDataType.HCMS,
      cacheName: baseId,
      ignoreSearch: true,
      enabledForScrivel: true,
    };
    const rows = new Map(filesInCache.map((row) => [row.sourceUrl, row]));
    for (const element of elements) {
      const path = createMediaFilePath(baseId, element);
      element.media.mediaUrl = path;
      this.medias.set(element.media.mediaId, { element, path, row: rows.get(path) });
    }
    const missing = [...this.medias.values()].filter((media) => !isInCache(media));
    this.progress = new MediaProgress(
      missing.map(({ element }) => element.media),
      (progress) => {
        if (!this.isCancelled) {
          onProgress(progress);
        }
      },
    );
    this.progress.report();
    this.result = this.run(filesInCache);
  }

  /** Waits for the media's download. Nothing when it failed, or the run has no such media. */
  async waitForValue(mediaId: string): Promise<string | undefined> {
    const media = this.medias.get(mediaId);
    // The run itself reports the failure.
    await media?.download?.catch(() => undefined);
    return media?.value;
  }

  /** Keeps a value that was obtained in another way. */
  setValue(mediaId: string, value: string): void {
    const media = this.medias.get(mediaId);
    if (media) {
      media.value = value;
    }
  }

  findSize(value: string): number | undefined {
    return [...this.medias.values()].find((media) => media.value === value)?.element.media.size;
  }

  cancel(): void {
    if (this.pool !== undefined) {
      PromiseUtils.abortBatchPool(this.pool);
    }
    this.cancellation.abort();
  }

  private get isCancelled(): boolean {
    return this.cancellation.signal.aborted;
  }

  private async run(filesInCache: readonly CacheEntry[]): Promise<MediaDownloadResult> {
    const start = Date.now();
    try {
      await this.downloadAll(this.removeStaleFiles(filesInCache));
      const duration = DurationFormat.toReadableString(Date.now() - start);
      const message = `HCMS Base ${this.baseId}: media downloaded in ${duration}`;
      LoggerService.debug(LogLevel.Verbose, 'hcms', message);
      return { ok: true, error: null };
    } catch (error) {
      const canStream = EnvironmentService.applicationKind === 'embedded-experience';
      if (canStream) {
        const message = `HCMS Base ${this.baseId}: media download failed but will still be accessible and streamed while browser is online.`;
        LoggerService.debug(LogLevel.Warning, 'hcms', message);
      }
      LoggerService.error('hcms', 'Media download error', error);
      return { ok: canStream, error };
    } finally {
      this.pool = undefined;
      await this.updateCacheDatabase();
    }
  }

  private async removeStaleFiles(filesInCache: readonly CacheEntry[]): Promise<void> {
    const paths = new Set([...this.medias.values()].map(({ path }) => path));
    const isManifest = (address: string) => address.endsWith('.json');
    const stale = filesInCache.filter(
      ({ sourceUrl }) => !isManifest(sourceUrl) && !paths.has(sourceUrl),
    );
    try {
      await FetchService.removeFilesFromCache(stale, CachedDataType.HCMS, this.baseId);
    } catch (failure) {
      LoggerService.warn('hcms', 'Fail to remove files from cache.', failure);
    }
  }

  /**
   * Every media is in the pool at once, so that it can be waited for. Their downloads begin after the
   * removal: a renamed media has the same file as its stale self.
   */
  private async downloadAll(staleFilesRemoval: Promise<void>): Promise<void> {
    const budget = getDownloadBudget();
    const message = `Start downloading ${this.medias.size} medias - (limit ${maxParallelDownloads} items / ${budget} bytes)`;
    LoggerService.debug(LogLevel.Verbose, 'hcms', message);
    this.pool = PromiseUtils.createBatchPool(
      (media: MediaInfo) => staleFilesRemoval.then(() => this.downloadMedia(media)),
      maxParallelDownloads,
      budget,
      ({ element }) => element.media.size,
    );
    for (const media of this.medias.values()) {
      media.download = PromiseUtils.addItemToPool(this.pool, media);
    }
    await staleFilesRemoval;
    await PromiseUtils.waitBatchPool(this.pool);
  }

  private async downloadMedia(media: MediaInfo): Promise<void> {
    const isText = isLongText(media.element);
    try {
      media.value = await (isText ? this.obtainLongText(media) : this.obtainFile(media));
      this.progress.complete(media.element.media.mediaId);
      if (!isText) {
        arrivedFiles.deliver(media.value);
      }
    } catch (failure) {
      if (!this.isCancelled) {
        const message = isText ? 'Fail to fetch long text.' : 'Fail to download media.';
        LoggerService.error('hcms', message, failure);
      }
      throw failure;
    }
  }

  private obtainLongText({ path }: MediaInfo): Promise<string> {
    const options = { ...this.options, useCacheAPI: true };
    return fetchLongText(this.signature.sign(path), options, this.cancellation.signal);
  }

  /** A file system is written one file at a time. */
  private async obtainFile(media: MediaInfo): Promise<string> {
    if (media.row?.cacheUri) {
      return media.row.cacheUri;
    }
    if (!EnvironmentService.isFileSystemEnabled()) {
      return this.downloadFile(media);
    }
    const download = () => this.downloadFile(media);
    const write = this.lastFileWrite.then(download, download);
    this.lastFileWrite = write;
    return write;
  }

  /** Signed only now: a run can last longer than a signature. */
  private async downloadFile({ element, path }: MediaInfo): Promise<string> {
    if (this.isCancelled) {
      throw new AbortError();
    }
    const uri = await FetchService.downloadFile(
      this.signature.sign(path),
      { signal: this.cancellation.signal },
      this.options,
      (progress) => {
        this.progress.advance(element.media.mediaId, progress);
      },
      false,
    );
    if (!uri) {
      throw new Error(`The media '${path}' could not be stored.`);
    }
    return uri;
  }

  /**
   * A row tells the next run that the media is there, so only media that arrived get one. What a
   * cancelled run knows may be out of date.
   */
  private async updateCacheDatabase(): Promise<void> {
    if (this.isCancelled) {
      return;
    }
    const entries = [...this.medias.values()]
      .filter(({ value }) => value !== undefined)
      .map(({ element, path, value }) => ({
        request: path,
        uri: isLongText(element) ? undefined : value,
      }));
    await FetchService.updateCacheDatabase(entries, this.options);
  }
}

function isInCache({ element, row }: MediaInfo): boolean {
  return Boolean(isLongText(element) ? row : row?.cacheUri);
}

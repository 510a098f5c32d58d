/*
 * Answers one read from the network, from a stored copy, or from one after the other, and stores
 * what the network delivers on the way. Both entry points, fetch and downloadFile, choose by
 * strategy and may hand a network read already under way to fallBack, which looks for a copy only
 * when that read ends in a NetworkFailure. The helpers in between therefore sort errors:
 * blameNetwork marks those of a request or a body, while errors of the store stay unmarked. An
 * index row is written only after the store has taken the body.
 */
import { EnvironmentService } from '../../core/environment/environment-service';
import { AbortError } from '../../core/errors/abort-error';
import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { putIndexRows } from './cache-index';
import {
  canHaveFiles,
  type CompleteFetchOptions,
  getCacheKey,
  getPrintableUrl,
  isPublishedContent,
  isStoringAllowed,
} from './fetch-options';
import { fetchFromNetwork, type FetchInit, isCancellation, reportArrival } from './network';
import { StorageFailure } from './storage-failure';
import {
  fetchFromCache,
  getFileFromCache,
  matchResponse,
  putResponse,
  readFileBytes,
  writeFile,
} from './stored-copies';
import { isShort, type ProgressListener, receiveWhole, watchBody } from './watched-body';

/** The network didn't deliver, so a copy may stand in. */
class NetworkFailure extends Error {}

/**
 * One read of one address, by the strategy of its options. A response that is kept streams straight into
 * its store: a clone beside it would hold the whole body in memory.
 */
export class CachedRead {
  private readonly printableUrl: string;

  constructor(
    private readonly url: string,
    private readonly init: FetchInit,
    private readonly options: CompleteFetchOptions,
    private readonly onProgress: ProgressListener | null | undefined,
    private readonly recordInIndex: boolean,
  ) {
    this.printableUrl = getPrintableUrl(url, options);
  }

  async fetch(): Promise<Response | null> {
    const { url, options } = this;
    const findCopy = () => this.lookUp(fetchFromCache, 'Fail to fetch from cache');
    switch (options.strategy) {
      case 'NetworkOnly':
        return fetchFromNetwork(url, this.getNetworkInit(), this.onProgress);
      case 'CacheOnly':
        return fetchFromCache(url, options);
      default: {
        const copy = options.strategy === 'CacheFirst' ? await findCopy() : null;
        // Only an ok copy answers at once: a stored 404 sends CacheFirst on to the network.
        // fallBack doesn't look at the status, so that same 404 is still given when the network
        // fails.
        return copy?.ok ? copy : fallBack(this.fetchAndStore(), findCopy, this.init);
      }
    }
  }

  async downloadFile(): Promise<string | null> {
    const { url, options } = this;
    switch (options.strategy) {
      case 'NetworkOnly':
        throw new PlayerError(
          ErrorCode.FetchDownloadFileImpossible_20502,
          undefined,
          'NetworkOnly caching strategy is not compatible with downloadFile. Use fetch() instead.',
        );
      case 'CacheOnly':
        return getFileFromCache(url, options);
      default: {
        const findCopy = (failure: string) => this.lookUp(getFileFromCache, failure);
        const isCacheFirst = options.strategy === 'CacheFirst';
        const copy = isCacheFirst ? await findCopy('Fail to retrieve file from cache') : null;
        const findFile = () => findCopy('Fail to get file from cache');
        return copy ?? fallBack(this.download(), findFile, this.init);
      }
    }
  }

  private async fetchAndStore(): Promise<Response> {
    const { url, options } = this;
    const response = await this.requestAcceptable();
    const isKept = !url.startsWith('data:') && (response.ok || options.cacheErrorResponse);
    if (!isKept || !isStoringAllowed(options)) {
      return this.receive(response);
    }
    const rowFailure = 'Fail to put file in cache database';
    if (canHaveFiles(options.cachedDataType) && !options.useCacheAPI) {
      await this.record(url, await this.store(response, writeFile), rowFailure);
      // The write uses up the body, so the answer is read back from the file. Status and headers
      // come from the network's response, and a missing body stays missing, since statuses such as
      // 204 allow none.
      return new Response(response.body && (await readFileBytes(url, options)), response);
    }

    // When the cache refuses a body, the body is gone; and only a GET may be sent twice.
    const spare = (this.init?.method ?? 'GET').toUpperCase() === 'GET' ? null : response.clone();
    if (await this.put(response, `Fail to put response in cache for '${this.printableUrl}'`)) {
      await this.record(getCacheKey(url, options), null, rowFailure);
      const copy = spare ?? (await matchResponse(url, options));
      if (copy) {
        return copy;
      }
    }
    // A GET gets here when the cache refused the body or the copy wasn't found again: it is sent
    // once more and answered without storing. Any other method has its spare, so its request goes
    // out once.
    return spare ?? this.receive(await this.requestAcceptable());
  }

  private async download(): Promise<string | null> {
    const { url, options, printableUrl } = this;
    const answer = await this.request();
    // A failed check counts as a failure of the network, so an earlier copy can stand in for a
    // wrong answer. What the check gives back replaces the answer.
    const response = (await options.check?.(answer).catch(blameNetwork)) ?? answer;
    // This error isn't marked as a NetworkFailure, so an error status ends the download even when
    // there is a copy.
    if (!response.ok && !options.cacheErrorResponse) {
      throw new PlayerError(
        ErrorCode.FetchDownloadFileError_20503,
        undefined,
        `Fail to download file '${printableUrl}' ${response.status} (${response.statusText})`,
      );
    }
    if (!isStoringAllowed(options)) {
      // With storing off, the page loads the file from its own address, query included. The await
      // only lets a listener hear the arrival first.
      await this.receive(response);
      return url;
    }
    const key = getCacheKey(url, options);
    let uri = key;
    if (EnvironmentService.isFileSystemEnabled() && !options.useCacheAPI) {
      uri = await this.store(response, writeFile).catch((failure: unknown) => {
        // A failed file write is wrapped for the caller, but a NetworkFailure must pass as it is,
        // or fallBack wouldn't look for a copy.
        throw failure instanceof NetworkFailure ? failure : new StorageFailure(failure);
      });
    } else if (!(await this.put(response, `Fail to cache file '${key}' in Cache API`))) {
      return null;
    }
    await this.record(key, uri, `Fail to put '${uri}' in cache database`);
    return uri;
  }

  private request(): Promise<Response> {
    // No listener goes along: progress is reported later, by receive or while the body is stored,
    // and would be heard twice otherwise.
    return fetchFromNetwork(this.url, this.getNetworkInit()).catch(blameNetwork);
  }

  private async requestAcceptable(): Promise<Response> {
    const response = await this.request();
    if (!response.ok && this.options.refuseErrorResponse) {
      const message = `Request failed: ${this.printableUrl}(${response.status})`;
      blameNetwork(
        new PlayerError(ErrorCode.FetchNotCacheableResponseError_20501, undefined, message),
      );
    }
    return response;
  }

  /** The service worker holds these very copies, and lets a read pass that asks for a fresh answer. */
  private getNetworkInit(): FetchInit {
    // The caller's init is spread last, so a cache mode given there wins over "no-cache".
    return isPublishedContent(this.options.cachedDataType)
      ? { cache: 'no-cache', ...this.init }
      : this.init;
  }

  private async receive(response: Response): Promise<Response> {
    await reportArrival(response, this.onProgress).catch(blameNetwork);
    return response;
  }

  private async store<Result>(
    response: Response,
    write: (url: string, response: Response, options: CompleteFetchOptions) => Promise<Result>,
    copiesChunks = false,
  ): Promise<Result> {
    const { url, options, onProgress } = this;
    options.onBytes?.();
    // A short body is received in full before the write is called, so a connection that breaks off
    // here hasn't touched the store.
    if (isShort(response, Boolean(options.onBytes))) {
      return write(url, await receiveWhole(response, onProgress).catch(blameNetwork), options);
    }
    const body = watchBody(response, onProgress, copiesChunks, options.onBytes);
    try {
      return await write(url, body.response, options);
    } catch (error) {
      body.discard();
      // A write also fails when the body it reads breaks off, so the watched body is asked for the
      // cause: with a failure noted there the network is blamed, otherwise the store's own error
      // goes on.
      if (body.failure) {
        blameNetwork(body.failure);
      }
      throw error;
    }
  }

  /** Whether the response cache took it. */
  private async put(response: Response, failure: string): Promise<boolean> {
    try {
      // The browser copies each chunk as it comes; a file system may hold on to it.
      await this.store(response, putResponse, true);
      return true;
    } catch (error) {
      // Only a refusal by the cache becomes false. A broken body must reach fallBack, which can
      // answer with the earlier copy.
      if (error instanceof NetworkFailure) {
        throw error;
      }
      LoggerService.error('cache', failure, error);
      return false;
    }
  }

  private async record(sourceUrl: string, cacheUri: string | null, failure: string): Promise<void> {
    if (this.recordInIndex) {
      await putIndexRows([{ sourceUrl, cacheUri }], this.options, failure);
    }
  }

  /** A cache that can't be read counts as empty. */
  private async lookUp<Copy>(
    find: (url: string, options: CompleteFetchOptions) => Promise<Copy | null>,
    failure: string,
  ): Promise<Copy | null> {
    try {
      return await find(this.url, this.options);
    } catch (error) {
      LoggerService.debug(LogLevel.Error, 'fetch', `${failure} '${this.printableUrl}'`, error);
      return null;
    }
  }
}

function blameNetwork(cause: unknown): never {
  // The real error travels as the cause. fallBack throws it again when there is no copy, so its
  // callers see that one and not the wrapper.
  throw new NetworkFailure('The network did not deliver.', { cause });
}

async function fallBack<Result>(
  read: Promise<Result>,
  findCopy: () => Promise<Result | null>,
  init: FetchInit,
): Promise<Result> {
  try {
    return await read;
  } catch (error) {
    if (!(error instanceof NetworkFailure)) {
      throw error;
    }
    // Some browsers say the same of a connection that has broken, or a server that was given up.
    if (isCancellation(error.cause) && isCancellation(init?.signal?.reason)) {
      throw new AbortError('Cancelled');
    }
    const copy = await findCopy();
    if (!copy) {
      throw error.cause;
    }
    return copy;
  }
}

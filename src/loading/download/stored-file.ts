import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { LoggerService } from '../../core/logging/logger-service';
import { PromiseUtils } from '../../core/utils/promise-utils';
import type { StoredFile } from '../conversion/stored-experience';
import { isStoringAllowed } from '../fetch/fetch-options';
import { FetchService } from '../fetch/fetch-service';
import { bypassServiceWorker } from '../fetch/network';
import { StorageFailure } from '../fetch/storage-failure';
import { watchBody } from '../fetch/watched-body';
import { ExperienceCache } from './experience-cache';
import { limitSilence } from './silence-limit';

export const storedFileName = 'kvx.json';
/** Milliseconds. A cache that is being written to answers late; one of Chromium may never answer again. */
export const longestCacheSilence = 20_000;

/** The address to which a slash and a name are added. */
export function toBase(experiencePath: string): string {
  return experiencePath.replace(/\/$/, '');
}

export interface ReadFile {
  json: StoredFile;
  jsonUrl: string;
}

interface FileRequest {
  experiencePath: string;
  fileName?: string | null;
  experienceId?: string;
  isUpdate?: boolean;
  isAnew?: boolean;
  /** It fails unless the file is kept too. */
  useCache?: boolean;
  signal?: AbortSignal;
  /** Runs while the cache still has the former file. */
  beforeKeeping?: (file: ReadFile, cache: ExperienceCache) => Promise<void>;
}

/** Reads the file that describes an experience. */
export async function fetchJsonFile(request: FileRequest): Promise<ReadFile> {
  const { fileName, experienceId = '', isUpdate, isAnew, useCache, signal } = request;
  const jsonUrl = `${toBase(request.experiencePath)}/${fileName || storedFileName}`;
  const cache = new ExperienceCache(experienceId, isUpdate);
  const text = await readText(jsonUrl, cache, signal).catch(async (failure: unknown) => {
    const isLost = !(failure instanceof PlayerError) && !signal?.aborted;
    // An update would take the version of an earlier attempt for the newest.
    const mayTakeCopy = useCache && !isUpdate && !isAnew;
    const copy =
      isLost &&
      mayTakeCopy &&
      (await PromiseUtils.waitUntil(cache.findResponse(jsonUrl), longestCacheSilence, false));
    if (!copy) {
      throw failure;
    }
    return copy.text();
  });
  // First, because a portal's sign-in page must not replace a good file.
  const json = parseStoredFile(text);
  if (useCache && isStoringAllowed(cache.options)) {
    await request.beforeKeeping?.({ json, jsonUrl }, cache);
    await cache.putJson(jsonUrl, text).catch((failure: unknown) => {
      throw new StorageFailure(failure);
    });
  }
  return { json, jsonUrl };
}

/** Fails on whatever else a server answers with status 200. Element JSON has its identifier at the top. */
function parseStoredFile(text: string): StoredFile {
  const json = JSON.parse(text) as (StoredFile & { experienceId?: string }) | null;
  if (!json?.presentation && !json?.experienceId) {
    throw new Error('The stored file describes no experience.');
  }
  return json;
}

function readText(
  url: string,
  cache: ExperienceCache,
  cancellation: AbortSignal | undefined,
): Promise<string> {
  return limitSilence(cancellation, async (signal, onBytes) => {
    const options = { ...cache.options, strategy: 'NetworkOnly' } as const;
    const response = await FetchService.fetch(bypassServiceWorker(url), { signal }, options);
    if (response.status === 403) {
      throw new PlayerError(ErrorCode.ExperienceAccessDenied_20408);
    }
    if (!response.ok) {
      const { status } = response;
      LoggerService.error('player', `Fail to download experience kvx (http status: ${status})`);
      throw new PlayerError(ErrorCode.ExperienceDownloadFailed_20405);
    }
    return watchBody(response, null, false, onBytes).response.text();
  });
}

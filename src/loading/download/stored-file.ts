import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { LoggerService } from '../../core/logging/logger-service';
import type { StoredFile } from '../conversion/stored-experience';
import { isStoringAllowed } from '../fetch/fetch-options';
import { FetchService } from '../fetch/fetch-service';
import { bypassServiceWorker, type FetchInit } from '../fetch/network';
import { createStorageFailure } from '../fetch/storage-failure';
import { watchBody } from '../fetch/watched-body';
import { ExperienceCache } from './experience-cache';
import { limitSilence } from './silence-limit';

export const storedFileName = 'kvx.json';

/** The address to which a slash and a name are added. */
export function toBase(experiencePath: string): string {
  return experiencePath.replace(/\/$/, '');
}

/**
 * Reads the file that describes an experience. With `useCache` it fails unless the file is kept too.
 * @param beforeKeeping runs while the cache still has the former file
 */
export async function fetchJsonFile(
  experiencePath: string,
  fileName: string | null | undefined,
  experienceId = '',
  isUpdate = false,
  useCache = false,
  init: FetchInit = null,
  beforeKeeping?: (json: StoredFile, jsonUrl: string, cache: ExperienceCache) => Promise<void>,
): Promise<{ json: StoredFile; jsonUrl: string }> {
  const jsonUrl = `${toBase(experiencePath)}/${fileName || storedFileName}`;
  const cache = new ExperienceCache(experienceId, isUpdate);
  const text = await readText(jsonUrl, cache, init).catch(async (failure: unknown) => {
    const isLost = !(failure instanceof PlayerError) && !init?.signal?.aborted;
    // An update would take the version of an earlier attempt for the newest.
    const copy = isLost && useCache && !isUpdate && (await cache.findResponse(jsonUrl));
    if (!copy) {
      throw failure;
    }
    return copy.text();
  });
  // First, because a portal's sign-in page must not replace a good file.
  const json = JSON.parse(text) as StoredFile;
  if (useCache && isStoringAllowed(cache.options)) {
    await beforeKeeping?.(json, jsonUrl, cache);
    await cache.putJson(jsonUrl, text).catch((failure: unknown) => {
      throw createStorageFailure(failure);
    });
  }
  return { json, jsonUrl };
}

function readText(url: string, cache: ExperienceCache, init: FetchInit): Promise<string> {
  return limitSilence(init?.signal, async (signal, onBytes) => {
    const options = { ...cache.options, strategy: 'NetworkOnly' } as const;
    const response = await FetchService.fetch(
      bypassServiceWorker(url),
      { ...init, signal },
      options,
    );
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

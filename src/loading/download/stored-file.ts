import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { LoggerService } from '../../core/logging/logger-service';
import type { StoredFile } from '../conversion/stored-experience';
import { isStoringAllowed } from '../fetch/fetch-options';
import { FetchService } from '../fetch/fetch-service';
import { bypassServiceWorker, type FetchInit } from '../fetch/network';
import { ExperienceCache } from './experience-cache';

export const storedFileName = 'kvx.json';

/** Reads the file that describes an experience. With `useCache` it fails unless the file is kept too. */
export async function fetchJsonFile(
  experiencePath: string,
  fileName: string | null | undefined,
  experienceId = '',
  isUpdate = false,
  useCache = false,
  init: FetchInit = null,
): Promise<{ json: StoredFile; jsonUrl: string }> {
  const jsonUrl = `${experiencePath.replace(/\/$/, '')}/${fileName || storedFileName}`;
  const cache = new ExperienceCache(experienceId, isUpdate);
  if (useCache && isUpdate) {
    // Else one failed request would take the version of an earlier update for the newest.
    await cache.removeResponse(jsonUrl);
  }
  const response = await FetchService.fetch(bypassServiceWorker(jsonUrl), init, {
    ...cache.options,
    strategy: useCache ? 'NetworkFirst' : 'NetworkOnly',
    useCacheAPI: true,
  });
  if (response.status === 403) {
    throw new PlayerError(ErrorCode.ExperienceAccessDenied_20408);
  }
  if (!response.ok) {
    const { status } = response;
    LoggerService.error('player', `Fail to download experience kvx (http status: ${status})`);
    throw new PlayerError(ErrorCode.ExperienceDownloadFailed_20405);
  }

  const text = await response.text();
  if (useCache && isStoringAllowed(cache.options)) {
    // A full cache refuses the file, and may still hold that of another version.
    const copy = await cache.findResponse(jsonUrl);
    if ((await copy?.text()) !== text) {
      throw new Error(`Fail to store '${jsonUrl}'`);
    }
  }
  return { json: JSON.parse(text) as StoredFile, jsonUrl };
}

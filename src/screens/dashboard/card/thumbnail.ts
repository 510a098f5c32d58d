import {
  computed,
  effect,
  linkedSignal,
  type Signal,
  untracked,
  type WritableSignal,
} from '@angular/core';
import { LoggerService } from '../../../core/logging/logger-service';
import { CachedDataType } from '../../../core/storage/cached-data-type';
import type { ExperienceInfo } from '../../../core/storage/database-records';
import { SanitizerUtils } from '../../../core/utils/sanitizer-utils';
import { sizeThumbnail } from '../../../loading/download/experience-download';
import { FetchService } from '../../../loading/fetch/fetch-service';

export const noThumbnail = 'assets/dashboard/no-thumbnail.svg';

/**
 * The address of an experience's picture: first the cloud's, then that of the copy that is kept for the
 * times without it. For a component's fields; the copy is released with the component.
 */
export function watchThumbnail(experience: Signal<ExperienceInfo>): WritableSignal<string> {
  const address = computed(() => {
    const sized = { thumbnail: experience().thumbnail };
    sizeThumbnail(sized);
    return sized.thumbnail ?? '';
  });
  const thumbnail = linkedSignal(() => address() || noThumbnail);

  const showCopy = async (id: string, signal: AbortSignal) => {
    try {
      const picture = await readPicture(address(), signal);
      signal.throwIfAborted();
      const copy = URL.createObjectURL(picture);
      signal.addEventListener('abort', () => URL.revokeObjectURL(copy));
      thumbnail.set(copy);
    } catch (failure) {
      if (!signal.aborted) {
        LoggerService.error('player', `Fail to fetch thumbnail for '${id}'.`, failure);
      }
    }
  };
  effect((onCleanup) => {
    if (address()) {
      // The pictures of the cards that flew by must not hold up those in view.
      const controller = new AbortController();
      onCleanup(() => controller.abort());
      void showCopy(untracked(experience).id, controller.signal);
    }
  });
  return thumbnail;
}

async function readPicture(address: string, signal: AbortSignal): Promise<Blob> {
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
  return response.blob();
}

import {
  computed,
  effect,
  inject,
  type Signal,
  signal,
  untracked,
  type WritableSignal,
} from '@angular/core';
import { LoggerService } from '../../../core/logging/logger-service';
import type { ExperienceInfo } from '../../../core/storage/database-records';
import { sizeThumbnail } from '../../../loading/download/experience-download';
import { ThumbnailReader } from './thumbnail-reader';

export const noThumbnail = 'assets/dashboard/no-thumbnail.svg';
/** A new list is painted first, and a card that only flies by asks for nothing. */
const restMilliseconds = 100;

/**
 * The address of an experience's picture, once it has been read. The cloud's own address serves only when
 * that fails: showing it meanwhile would load and decode every picture twice. For a component's fields;
 * the copy is released with the component.
 */
export function watchThumbnail(
  experience: Signal<ExperienceInfo>,
): WritableSignal<string | undefined> {
  const reader = inject(ThumbnailReader);
  const thumbnail = signal<string | undefined>(undefined);
  const sizedAddress = computed(() => {
    const sized = { thumbnail: experience().thumbnail };
    sizeThumbnail(sized);
    return sized.thumbnail;
  });

  effect((onCleanup) => {
    const address = sizedAddress();
    if (!address) {
      thumbnail.set(noThumbnail);
      return;
    }
    const controller = new AbortController();
    let copy: string | undefined;
    const read = async () => {
      try {
        const picture = await reader.read(address, controller.signal);
        controller.signal.throwIfAborted();
        copy = URL.createObjectURL(picture);
        thumbnail.set(copy);
      } catch (failure) {
        if (!controller.signal.aborted) {
          const { id } = untracked(experience);
          LoggerService.error('player', `Fail to fetch thumbnail for '${id}'.`, failure);
          thumbnail.set(address);
        }
      }
    };
    const timer = setTimeout(() => void read(), reader.isRecent(address) ? 0 : restMilliseconds);
    onCleanup(() => {
      clearTimeout(timer);
      controller.abort();
      if (copy) {
        URL.revokeObjectURL(copy);
      }
    });
  });
  return thumbnail;
}

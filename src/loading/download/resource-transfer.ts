import { EnvironmentService } from '../../core/environment/environment-service';
import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { clamp } from '../../core/utils/numbers';
import { PlatformsUtils } from '../../core/utils/platforms-utils';
import { PromiseUtils } from '../../core/utils/promise-utils';
import { FetchService } from '../fetch/fetch-service';
import { bypassServiceWorker } from '../fetch/network';
import type { ProgressListener } from '../fetch/watched-body';
import type { ResourceDownloadItem } from './download-items';
import { type DownloadProgressListener, trackProgress } from './download-progress';
import type { ExperienceCache } from './experience-cache';

const mebibyte = 1024 * 1024;
const filesInFlight = 10;

interface Transfer {
  experienceId: string;
  cache: ExperienceCache;
  signal: AbortSignal;
  onProgress?: DownloadProgressListener;
}

/** Fetches the files into the cache, and gives those that have arrived. */
export async function transferResources(
  items: readonly ResourceDownloadItem[],
  transfer: Transfer,
): Promise<Set<ResourceDownloadItem>> {
  const { experienceId, cache, signal } = transfer;
  const arrived = new Set<ResourceDownloadItem>();
  const getListener = trackProgress(items, transfer.onProgress);
  const fetchItem = async (item: ResourceDownloadItem) => {
    if (await fetchResource(item.url, transfer, getListener(item))) {
      arrived.add(item);
    }
  };

  if (cache.hasFiles) {
    for (const item of items) {
      await fetchItem(item);
    }
    return arrived;
  }
  const pool = `batchDownload-${experienceId}`;
  const dropWaitingItems = () => PromiseUtils.abortBatchPool(pool);
  signal.addEventListener('abort', dropWaitingItems);
  try {
    const weigh = ({ length }: ResourceDownloadItem) => length ?? 0;
    await PromiseUtils.batchPool(items, fetchItem, filesInFlight, getByteBudget(), weigh, pool);
  } finally {
    signal.removeEventListener('abort', dropWaitingItems);
  }
  return arrived;
}

/** The page of a shared experience does without a file that the server refuses; a player doesn't. */
async function fetchResource(
  url: string,
  { cache, signal }: Transfer,
  onProgress: ProgressListener,
): Promise<boolean> {
  // In the browser's own cache the file would be written a second time, and could be stale.
  const init: RequestInit = { signal, cache: 'no-store' };
  const address = bypassServiceWorker(url);
  try {
    if (!(await FetchService.downloadFile(address, init, cache.options, onProgress, false))) {
      throw new Error(`Fail to store '${url}'`);
    }
    return true;
  } catch (error) {
    if (isRefusedFile(error) && EnvironmentService.applicationKind === 'embedded-experience') {
      return false;
    }
    throw error;
  }
}

export function isRefusedFile(error: unknown): boolean {
  return error instanceof PlayerError && error.code === ErrorCode.FetchDownloadFileError_20503;
}

/** How much the files in flight may weigh together: less with little memory, and on a slow line. */
function getByteBudget(): number {
  const { connection } = navigator as { connection?: { downlink?: number } };
  const most = 250 * mebibyte;
  const ceiling = most * clamp(connection?.downlink ?? 1, 0.2, 1);
  return PlatformsUtils.getAvailableMemoryLimit(0.25, most, 20 * mebibyte, ceiling);
}

/*
 * Downloads an experience's files into its cache and returns the addresses of those that arrived.
 * Items go one after another or through a weighted pool, but either way fetchItem handles them and
 * collects successes in one shared array. Each download runs inside limitSilence, so cancellation
 * and a silent server both reach it through one signal. A refused file may merely be left out of
 * the result, while other failures are thrown on.
 */
import type { ResourceDownloadItem } from '../../core/storage/database-records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { PromiseUtils } from '../../core/utils/promise-utils';
import { FetchService } from '../fetch/fetch-service';
import { bypassServiceWorker } from '../fetch/network';
import { StorageFailure } from '../fetch/storage-failure';
import type { ProgressListener } from '../fetch/watched-body';
import { getDownloadBudget, maxParallelDownloads } from './download-budget';
import { type DownloadProgressListener, trackProgress } from './download-progress';
import type { ExperienceCache } from './experience-cache';
import { limitSilence } from './silence-limit';
import { refuseSubstitute } from './substituted-file';

interface Transfer {
  experienceId: string;
  cache: ExperienceCache;
  signal: AbortSignal;
  onProgress?: DownloadProgressListener;
}

/** Fetches the files into the cache, and gives the addresses of those that have arrived. */
export async function transferResources(
  items: readonly ResourceDownloadItem[],
  transfer: Transfer,
): Promise<string[]> {
  const { experienceId, cache, signal } = transfer;
  // Filled as downloads finish, so with the pool its order can differ from that of the items.
  const arrived: string[] = [];
  const getListener = trackProgress(items, transfer.onProgress);
  const fetchItem = async (item: ResourceDownloadItem) => {
    if (await fetchResource(item, transfer, getListener(item))) {
      arrived.push(item.url);
    }
  };

  // One at a time, the first error ends the loop and later items are never requested. No abort
  // listener is needed here, because limitSilence hands the cancellation to the download that is
  // running.
  if (cache.hasFiles) {
    for (const item of items) {
      await fetchItem(item);
    }
    return arrived;
  }
  const pool = `batchDownload-${experienceId}`;
  const dropWaitingItems = () => PromiseUtils.abortBatchPool(pool);
  // Downloads under way get the signal in fetchResource, but items still waiting in the pool have
  // to be dropped by its name. The listener is removed afterwards because the signal can outlive
  // this transfer.
  signal.addEventListener('abort', dropWaitingItems);
  try {
    // An item without a declared length weighs 0, so it takes nothing from the budget.
    const weigh = ({ length }: ResourceDownloadItem) => length ?? 0;
    const budget = getDownloadBudget();
    await PromiseUtils.batchPool(items, fetchItem, maxParallelDownloads, budget, weigh, pool);
  } finally {
    signal.removeEventListener('abort', dropWaitingItems);
  }
  return arrived;
}

/** The page of a shared experience does without a file that the server refuses; a player doesn't. */
async function fetchResource(
  item: ResourceDownloadItem,
  { cache, signal: cancellation }: Transfer,
  onProgress: ProgressListener,
): Promise<boolean> {
  const address = bypassServiceWorker(item.url);
  const download = (signal: AbortSignal, onBytes: () => void) => {
    // In the browser's own cache the file would be written a second time, and could be stale.
    const init: RequestInit = { signal, cache: 'no-store' };
    // Takes onBytes along, so that reading a suspicious body to its end also restarts the silence
    // timer.
    const check = (response: Response) => refuseSubstitute(response, item, onBytes);
    const options = { ...cache.options, check, onBytes };
    return FetchService.downloadFile(address, init, options, onProgress, false);
  };
  try {
    // A falsy result becomes an error too, so an address is listed only after a download that
    // reported success.
    if (!(await limitSilence(cancellation, download))) {
      throw new StorageFailure();
    }
    return true;
  } catch (error) {
    if (isRefusedFile(error) && EnvironmentService.applicationKind === 'embedded-experience') {
      return false;
    }
    throw error;
  }
}

/** By the server or by the device, while the network does its work. */
export function isRefusedFile(error: unknown): boolean {
  return error instanceof PlayerError && error.code === ErrorCode.FetchDownloadFileError_20503;
}

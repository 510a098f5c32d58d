import { clamp } from '../../core/utils/numbers';
import { PlatformsUtils } from '../../core/utils/platforms-utils';

const mebibyte = 1024 * 1024;

export const maxParallelDownloads = 10;

/** How many bytes may be on their way at once: fewer with little memory or on a slow line. */
export function getDownloadBudget(): number {
  const { connection } = navigator as { connection?: { downlink?: number } };
  const ceiling = 250 * mebibyte * clamp(connection?.downlink ?? 1, 0.2, 1);
  return PlatformsUtils.getAvailableMemoryLimit(0.25, 250 * mebibyte, 20 * mebibyte, ceiling);
}

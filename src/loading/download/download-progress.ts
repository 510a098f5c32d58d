import type { ResourceDownloadItem } from '../../core/storage/database-records';
import type { ProgressListener } from '../fetch/watched-body';

export interface DownloadProgressReport {
  /** From 0 to 100. It stays 0 when the length of a file isn't declared. */
  totalPercentage: number;
  totalBytes: number;
  totalDownloaded: number;
}

export type DownloadProgressListener = (report: DownloadProgressReport) => void;

/** Adds the progress of the files up, by their declared lengths. Gives the listener for each file. */
export function trackProgress(
  items: readonly ResourceDownloadItem[],
  onProgress?: DownloadProgressListener,
): (item: ResourceDownloadItem) => ProgressListener {
  const totalBytes = items.reduce((sum, { length }) => sum + (length ?? 0), 0);
  const isMeasurable = totalBytes > 0 && items.every(({ length }) => typeof length === 'number');
  let totalDownloaded = 0;

  return ({ length }) => {
    let downloaded = 0;
    return ({ receivedLength, contentLength }) => {
      const before = downloaded;
      downloaded = Math.ceil((length ?? 0) * (receivedLength / contentLength));
      totalDownloaded += downloaded - before;
      const totalPercentage = isMeasurable ? (100 * totalDownloaded) / totalBytes : 0;
      onProgress?.({ totalPercentage, totalBytes, totalDownloaded });
    };
  };
}

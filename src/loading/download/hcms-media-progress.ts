import type { DownloadProgress } from '../fetch/watched-body';

/** Sums the progress of the media that a run has to download. Other media don't count. */
export class MediaProgress {
  private readonly total: DownloadProgress = { contentLength: 0, receivedLength: 0 };
  private readonly byMediaId = new Map<string, DownloadProgress>();

  constructor(
    sizes: readonly { mediaId: string; size: number }[],
    private readonly onProgress: (progress: DownloadProgress) => void,
  ) {
    for (const { mediaId, size } of sizes) {
      this.byMediaId.set(mediaId, { contentLength: size, receivedLength: 0 });
      this.total.contentLength += size;
    }
  }

  report(): void {
    if (this.byMediaId.size > 0) {
      this.onProgress({ ...this.total });
    }
  }

  /** A file of unannounced size reports once, at its end: 1 of 1. */
  advance(mediaId: string, { contentLength, receivedLength }: DownloadProgress): void {
    if (contentLength !== 1) {
      this.setReceived(mediaId, receivedLength);
    } else if (receivedLength === 1) {
      this.complete(mediaId);
    }
  }

  /** Long texts, and copies that were found in the cache, arrive without a report. */
  complete(mediaId: string): void {
    this.setReceived(mediaId, this.byMediaId.get(mediaId)?.contentLength ?? 0);
  }

  private setReceived(mediaId: string, receivedLength: number): void {
    const media = this.byMediaId.get(mediaId);
    if (media && media.receivedLength !== receivedLength) {
      this.total.receivedLength += receivedLength - media.receivedLength;
      media.receivedLength = receivedLength;
      this.report();
    }
  }
}

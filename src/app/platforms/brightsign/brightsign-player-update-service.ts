/*
 * Downloads a player package to the card and reboots the device, which then installs it.
 * `updatePlayer` requests the package, streams it through `readPackage` into `replaceFile`, and
 * keeps the download with its abort controller in `running`. `cancelUpdatePlayer` uses that field
 * to stop the download and to wait for its end before it deletes the package.
 */
import { deploymentSettings } from '../../../core/environment/deployment-settings';
import {
  CommonPlayerUpdateService,
  type UpdateProgress,
} from '../../../core/platform/player-update-service';
import { isTrustedUpdateAddress } from '../../../core/platform/update-address';
import { CardVolume } from '../disk/disk-volume';
import { readChunks } from '../shared/file-contents';
import { replaceFile } from '../shared/volume';
import { cardFolder, device } from './device-objects';

type ProgressListener = (progress: UpdateProgress) => void;

/** The device installs this file whenever it finds it at its start. */
const packageFile = `${cardFolder}/autorun.zip`;
/**
 * In milliseconds. It lets `updatePlayer` return to its caller before the device goes down.
 */
const rebootDelay = 1000;

/** A failure that has its full text already. */
class UpdateRefusal extends Error {
  constructor(reason: string) {
    super(`Update Player Failed : ${reason}`);
  }
}

export class BrightSignPlayerUpdateService extends CommonPlayerUpdateService {
  private readonly card = new CardVolume();
  /**
   * Set from the start of a download until it ends, well or not. Meanwhile a second update is
   * refused.
   */
  private running: { cancellation: AbortController; download: Promise<void> } | undefined;

  override async updatePlayer(
    url?: string,
    onStarted?: (version: string | null) => void,
    onProgress?: ProgressListener,
  ): Promise<null> {
    if (this.running) {
      throw new UpdateRefusal('Another update is running');
    }
    // The last part but one of the address counts as the version: 'player/2.4.1/autorun.zip' gives
    // '2.4.1'. Without a `url` it is null, and the configured address is used.
    const version = url?.split('/').at(-2) ?? null;
    const cancellation = new AbortController();
    const { signal } = cancellation;
    const download = requestPackage(
      url || deploymentSettings.playerUpdates.brightSign,
      signal,
    ).then((response) => {
      // Called once the answer has passed its checks and before anything is written.
      onStarted?.(version);
      return replaceFile(this.card, packageFile, (part) =>
        this.card.writeChunks(part, readPackage(response, signal, onProgress)),
      );
    });
    // No `await` lies between the check of `running` and this line, so two calls can't both get
    // through.
    this.running = { cancellation, download };
    try {
      await download;
      // A cancellation that arrives after the last byte still prevents the reboot.
      if (!signal.aborted) this.rebootDevice();
    } catch (failure) {
      // A cancelled update isn't a failure: it returns null as a finished one does.
      if (!signal.aborted) {
        // Frees the connection of an answer that wasn't read.
        cancellation.abort();
        throw failure instanceof UpdateRefusal
          ? failure
          : new Error(`Update Player Failed ${String(failure)}`, { cause: failure });
      }
    } finally {
      this.running = undefined;
    }
    return null;
  }

  /** Completes when the files are gone, so that the next update finds them free. */
  override async cancelUpdatePlayer(): Promise<void> {
    this.running?.cancellation.abort();
    // `allSettled` swallows the error of the aborted download, and completes at once when nothing
    // is running.
    await Promise.allSettled([this.running?.download]);
    await this.card.deleteFile(packageFile);
  }

  override rebootDevice(): void {
    setTimeout(() => new device.SystemClass().reboot(), rebootDelay);
  }
}

async function requestPackage(address: string, signal: AbortSignal): Promise<Response> {
  checkAddress(address);
  // `no-store` keeps the browser's cache from answering with an older package.
  const response = await fetch(address, { signal, cache: 'no-store' });
  // A redirection may have led elsewhere.
  checkAddress(response.url);
  if (!response.ok) {
    throw new UpdateRefusal(String(response.status));
  }
  if (!response.body) {
    throw new UpdateRefusal('No response or body empty');
  }
  return response;
}

/**
 * Judges an address against the configured one. It throws inside an async function, so the caller
 * sees a rejected download.
 */
function checkAddress(address: string): void {
  if (!isTrustedUpdateAddress(address, deploymentSettings.playerUpdates.brightSign)) {
    throw new UpdateRefusal('The address is not trusted');
  }
}

/** Ends well only after the whole package. */
async function* readPackage(
  response: Response,
  signal: AbortSignal,
  onProgress?: ProgressListener,
): AsyncGenerator<Uint8Array> {
  const totalBytes = parseInt(response.headers.get('content-length') ?? '0', 10);
  const hasTotal = !Number.isNaN(totalBytes);
  let totalDownloaded = 0;
  for await (const chunk of readChunks(response)) {
    yield chunk;
    // The generator goes on only when the writer asks for the next chunk, so progress counts
    // chunks that the writer has already dealt with.
    totalDownloaded += chunk.length;
    if (hasTotal) onProgress?.({ totalDownloaded, totalBytes });
  }
  // A cancelled body can look like one that has ended.
  signal.throwIfAborted();
  // Under a content encoding the header counts encoded bytes while the chunks arrive decoded, so
  // the two can't be compared. Otherwise 900 bytes of 1000 are an error, and a package that was
  // cut short isn't taken for a whole one.
  if (totalDownloaded < totalBytes && !response.headers.has('content-encoding')) {
    throw new Error(`Received ${totalDownloaded} of ${totalBytes} bytes`);
  }
  if (!hasTotal) onProgress?.({ totalDownloaded: 1, totalBytes: 1 });
}

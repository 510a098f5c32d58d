import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { CacheEntry } from '../../core/storage/database-records';
import { isPresent } from '../../core/utils/is-present';
import type { DownloadProgress } from '../fetch/watched-body';
import {
  type MediaElement,
  createMediaFilePath,
  fetchLongText,
  getContentHost,
} from './hcms-media';
import { type MediaDownloadResult, MediaDownloadRun } from './hcms-media-run';
import { MediaSignature, requestToWorker } from './hcms-signature';

/** The data protocol of a base, as far as it follows the download. */
export interface MediaProgressReceiver {
  updateDownloadProgress(progress: DownloadProgress): void;
}

interface Base {
  protocol: MediaProgressReceiver;
  signature: MediaSignature;
  /** The latest one. */
  run?: MediaDownloadRun;
}

const bases = new Map<string, Base>();
/** Long texts that are being read without a run, by their paths. */
const streamedTexts = new Map<string, Promise<string | undefined>>();

/**
 * Makes the media files and long texts of headless-content bases available. A base is served from
 * `addHcmsProtocol` to `dispose`: a synchronisation that outlives its base starts nothing.
 */
export class HCMSMediasService {
  static readonly requestToWorker = requestToWorker;
  static readonly createMediaFilePath = createMediaFilePath;

  static addHcmsProtocol(baseId: string, protocol: MediaProgressReceiver): void {
    const base = bases.get(baseId);
    if (base) {
      base.protocol = protocol;
    } else {
      bases.set(baseId, { protocol, signature: new MediaSignature(baseId) });
    }
  }

  /** Obtains the query that opens the base's media, and keeps it fresh from then on. */
  static async getSignedUrlForMedias(baseId: string): Promise<void> {
    await bases.get(baseId)?.signature.renew();
  }

  /** Starts a run in the background, in place of the former one. `filesInCache`: the base's index rows. */
  static downloadMedias(
    baseId: string,
    elements: readonly MediaElement[],
    filesInCache: readonly CacheEntry[],
    onDone: (result: MediaDownloadResult) => void,
  ): void {
    const base = bases.get(baseId);
    if (!base) {
      onDone({ ok: false, error: new Error(`HCMS Base ${baseId} is not in use.`) });
      return;
    }
    this.cleanMediaDownloads(baseId);
    base.run = new MediaDownloadRun(baseId, base.signature, elements, filesInCache, (progress) => {
      base.protocol.updateDownloadProgress(progress);
    });
    void base.run.result.then(onDone);
  }

  /** The address of the downloaded file, else the remote one, unsigned. */
  static async getMediaPath(baseId: string, element: MediaElement): Promise<string> {
    return (await waitForValue(baseId, element)) ?? createMediaFilePath(baseId, element);
  }

  /** Where nothing is cached, the text is read when it is asked for. */
  static async getLongTextValue(
    baseId: string,
    element: MediaElement,
  ): Promise<string | undefined> {
    const text = await waitForValue(baseId, element);
    const isStreaming = !EnvironmentService.isCaching() && !EnvironmentService.isScrivelPlayMode;
    return text ?? (isStreaming ? streamLongText(baseId, element) : undefined);
  }

  /** Addresses of anything but the base's own content stay as they are. */
  static signUrl(url: string | URL, baseId: string): string;
  static signUrl(url: string | URL | null | undefined, baseId: string): string | null;
  static signUrl(url: string | URL | null | undefined, baseId: string): string | null {
    if (!isPresent(url)) {
      return null;
    }
    const address = String(url);
    const isOfBase = address.startsWith(`${getContentHost()}/`) && address.includes(baseId);
    return (isOfBase ? bases.get(baseId)?.signature.sign(address) : undefined) ?? address;
  }

  /** The size in bytes of the media, of any base, that loads under this address. */
  static getMediaSizeFromUrl(value: string): number | null {
    const sizes = [...bases.values()].map(({ run }) => run?.findSize(value));
    return sizes.find(isPresent) ?? null;
  }

  /** Cancels the base's run and forgets its values. */
  static cleanMediaDownloads(baseId: string): void {
    const base = bases.get(baseId);
    if (base?.run) {
      base.run.cancel();
      base.run = undefined;
    }
  }

  static dispose(baseId: string): void {
    this.cleanMediaDownloads(baseId);
    bases.get(baseId)?.signature.dispose();
    bases.delete(baseId);
  }
}

/** When another run takes over meanwhile, its value counts. */
async function waitForValue(baseId: string, element: MediaElement): Promise<string | undefined> {
  const run = bases.get(baseId)?.run;
  const value = await run?.waitForValue(element.media.mediaId);
  return run === bases.get(baseId)?.run ? value : waitForValue(baseId, element);
}

/** Those who ask at the same time share one request. */
function streamLongText(baseId: string, element: MediaElement): Promise<string | undefined> {
  const path = createMediaFilePath(baseId, element);
  const text =
    streamedTexts.get(path) ??
    readLongText(baseId, element.media.mediaId, path).finally(() => streamedTexts.delete(path));
  streamedTexts.set(path, text);
  return text;
}

async function readLongText(
  baseId: string,
  mediaId: string,
  path: string,
): Promise<string | undefined> {
  const base = bases.get(baseId);
  if (!base) {
    return undefined;
  }
  try {
    const text = await fetchLongText(base.signature.sign(path), {
      strategy: 'NetworkOnly',
      cachedDataType: CachedDataType.HCMS,
      cacheName: baseId,
      ignoreSearch: true,
    });
    base.run?.setValue(mediaId, text);
    return text;
  } catch (failure) {
    LoggerService.error('hcms', `Fail to get long text value '${mediaId}'`, failure);
    return undefined;
  }
}

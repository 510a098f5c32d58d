import { StorageCredentials } from '../../core/cloud/storage-credentials';
import { CrashReportService } from '../../core/diagnostics/crash-report-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import { AbortError } from '../../core/errors/abort-error';
import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { LoggerService } from '../../core/logging/logger-service';
import { DeviceService } from '../../core/platform/device-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type {
  ExperienceInfo,
  ExperienceRecord,
  ResourceDownloadItem,
} from '../../core/storage/database-records';
import { DatabaseService } from '../../core/storage/database-service';
import type { EExperienceKind } from '../../core/storage/experience-kind';
import { PromiseUtils } from '../../core/utils/promise-utils';
import { runExclusively } from '../../core/utils/run-exclusively';
import { SanitizerUtils } from '../../core/utils/sanitizer-utils';
import type { StoredFile } from '../conversion/stored-experience';
import { FetchService } from '../fetch/fetch-service';
import { hasOldCache } from '../fetch/old-caches';
import { StorageFailure } from '../fetch/storage-failure';
import { clearArrivedUpdate, finishUpdates } from './arrived-updates';
import { listDownloadItems } from './download-items';
import type { DownloadProgressListener } from './download-progress';
import { ExperienceCache } from './experience-cache';
import { deleteExperience } from './experience-deletion';
import { Installation } from './installation';
import { removeOutdatedCopies } from './outdated-copies';
import { cacheVersion } from './recorded-version';
import { isRefusedFile } from './resource-transfer';
import {
  fetchJsonFile,
  longestCacheSilence,
  type ReadFile,
  storedFileName,
  toBase,
} from './stored-file';

const { Experience } = CachedDataType;
const thumbnailSize = '&w=600&vrk=1';

export interface DownloadRequest {
  /** Where the stored file lies. Without it the cloud is asked, and for credentials. */
  experiencePath?: string | null;
  /** The download completes it from the stored file. */
  experienceInfo: Partial<ExperienceInfo>;
  experienceKind: EExperienceKind;
  /** Of the stored file, when it isn't the usual one. */
  fileName?: string | null;
  /** Where the resources lie, when not in "Files" beside the stored file. */
  filesFolder?: string | null;
  /** False only reads the stored file, and keeps nothing. */
  downloadResources?: boolean;
  /** Fetches only what has changed, and leaves the old version whole until all is there. */
  isUpdate?: boolean;
  /** Uses nothing that is on the device: neither an earlier version nor what visitors have entered. */
  isAnew?: boolean;
  onProgress?: DownloadProgressListener;
}

/** Whether the experience's cache still has the layout of an earlier generation of the player. */
export function hasOldLayout(record: ExperienceRecord): boolean {
  return (record.cacheVersion ?? 0) < 2;
}

/**
 * Whether the version of that date would be an update. Any is for a copy that has lost files; none for one
 * without a date of its own.
 */
export function isBehind(record: ExperienceRecord, date?: string | Date | null): boolean {
  if (record.missingResource) {
    return true;
  }
  const storedDate = record.experienceInfo.lastModificationDate;
  if (!storedDate) {
    return false;
  }
  return hasOldLayout(record) || Boolean(date && new Date(storedDate) < new Date(date));
}

/** Makes the description name the picture in the size that this player shows. */
export function sizeThumbnail(info: Partial<ExperienceInfo>): void {
  if (info.thumbnail && !info.thumbnail.includes(thumbnailSize)) {
    info.thumbnail += thumbnailSize;
  }
}

/** One download or update of an experience, from its credentials to its record. */
export class ExperienceDownload {
  readonly controller = new AbortController();
  private readonly database = DatabaseService.experiencesDB(EnvironmentService.environment);
  private stopCredentialRefresh?: () => void;
  /** Neither a cancel nor the network can end it any more. */
  private hasArrived = false;

  constructor(private readonly request: DownloadRequest) {}

  /** Fails with a `PlayerError`, or with an `AbortError` when it is cancelled. */
  async run(): Promise<StoredFile> {
    try {
      await DeviceService.getInstance().keepAwake();
      const { downloadResources = true } = this.request;
      return await (downloadResources ? this.store() : this.download());
    } catch (error) {
      throw this.explain(error);
    } finally {
      // The credentials themselves stay: the experience may be playing with them.
      this.stopCredentialRefresh?.();
    }
  }

  /** Another page of the player may be downloading the same experience, into the same caches. */
  private store(): Promise<StoredFile> {
    const id = this.getId();
    const store = async () => {
      await finishUpdates(id);
      return this.download().catch(async (failure: unknown) => {
        if (failure instanceof StorageFailure) {
          await this.giveRoomBack();
        }
        throw failure;
      });
    };
    return runExclusively(`download ${id}`, store, this.controller.signal);
  }

  /** What has arrived would help the next attempt, but a full disk takes neither sessions nor records. */
  private async giveRoomBack(): Promise<void> {
    const { name } = await this.findExpendableCache();
    await FetchService.deleteCache(Experience, name, false, false);
  }

  /** Never that of the version that plays. */
  private async findExpendableCache(): Promise<ExperienceCache> {
    const id = this.getId();
    const isOnDevice = (await this.database.experiences.get(id)) !== undefined;
    return new ExperienceCache(id, isOnDevice);
  }

  /**
   * In Chromium, a cache may never answer again after its page was closed in the middle of a download. A new one
   * of the same name does.
   */
  private async dropSilentCache(jsonUrl: string): Promise<void> {
    const cache = await this.findExpendableCache();
    // A failure is an answer too.
    const answer = Promise.allSettled([cache.findResponse(jsonUrl)]);
    if (!(await PromiseUtils.waitUntil(answer, longestCacheSilence, false))) {
      LoggerService.warn('player', `The cache '${cache.name}' has fallen silent, and is replaced.`);
      await caches.delete(FetchService.getCachePath(null, Experience, cache.name));
    }
  }

  private async download(): Promise<StoredFile> {
    const { experienceInfo: info, fileName, isUpdate, isAnew } = this.request;
    const { downloadResources = true } = this.request;
    const { signal } = this.controller;
    const isOldCacheLeft = downloadResources && (await this.takeOverOldCache());
    const base = toBase(this.request.experiencePath ?? (await this.obtainCredentials()));
    const file = await fetchJsonFile({
      experiencePath: base,
      fileName,
      experienceId: info.id,
      isUpdate,
      isAnew,
      useCache: downloadResources,
      signal,
      beforeKeeping: (file, cache) => this.prepareCache(base, file, cache),
    });
    describe(info, file.json, fileName);

    if (downloadResources) {
      await this.install(base, file);
    } else if (info.id) {
      await this.database.convertedKVX.delete(info.id);
    }
    LoggerService.log('player', `Remove converted kvx for experience '${info.id}'.`);
    if (isOldCacheLeft) {
      LoggerService.log('player', `Delete old directory for experience '${info.id}'.`);
      await FetchService.deleteCache(Experience, this.getId(), true);
    }
    return file.json;
  }

  /** Gives whether there is an old cache. One that has outlived a download is older than the current. */
  private async takeOverOldCache(): Promise<boolean> {
    const id = this.getId();
    const name = SanitizerUtils.sanitizePath(id);
    const record = await this.database.experiences.get(id);
    if (record && !hasOldLayout(record)) {
      return hasOldCache(Experience, name);
    }
    const isFound = await FetchService.migrateOldCache(Experience, name);
    if (isFound) {
      await this.database.experiences.update(id, { cacheVersion });
    }
    return isFound;
  }

  private obtainCredentials(): Promise<string> {
    const id = this.getId();
    const credentials = StorageCredentials.getInstance();
    if (EnvironmentService.applicationKind === 'player') {
      this.stopCredentialRefresh = () => credentials.stopExperienceCredentialRefresh(id);
    }
    const { signal } = this.controller;
    // A silent server takes minutes to be given up, and a cancel must not wait for that.
    return new Promise((resolve, reject) => {
      signal.throwIfAborted();
      signal.addEventListener('abort', () => reject(new AbortError('Cancelled')));
      credentials.updateExperienceCredentials(id, true).then(resolve, reject);
    });
  }

  /** The stored file in a cache tells which versions the copies beside it are of. */
  private async prepareCache(base: string, file: ReadFile, cache: ExperienceCache): Promise<void> {
    // Only now, when the network can replace it.
    if (this.request.isAnew) {
      await deleteExperience(this.getId());
    }
    await clearArrivedUpdate(this.getId());
    await this.dropSilentCache(file.jsonUrl);
    const former = await cache.findResponse(file.jsonUrl);
    // Without one, the experience's own cache holds at most what was taken over from an old player.
    if (former || this.request.isUpdate) {
      // Of a damaged file nothing is known.
      const formerItems = await former
        ?.json()
        .then((json: StoredFile) => this.listItems(base, { ...file, json }))
        .catch(() => []);
      await removeOutdatedCopies(cache, formerItems ?? [], this.listItems(base, file));
    }
  }

  private listItems(base: string, { json, jsonUrl }: ReadFile): ResourceDownloadItem[] {
    return jsonUrl.endsWith(storedFileName)
      ? listDownloadItems(json.presentation, this.request.filesFolder ?? `${base}/Files`)
      : [];
  }

  private async install(base: string, { json, jsonUrl }: ReadFile): Promise<void> {
    const { experienceInfo, experienceKind, isUpdate = false, onProgress } = this.request;
    sizeThumbnail(experienceInfo);
    const record: ExperienceRecord = {
      experienceId: this.getId(),
      experienceInfo: experienceInfo as ExperienceInfo,
      experienceKind,
      experiencePath: base,
    };
    const version = { record, jsonUrl, json, items: this.listItems(base, { json, jsonUrl }) };
    const installation = new Installation(version, this.database, isUpdate);
    const arrived = await installation.fetchFiles(this.controller.signal, onProgress);
    this.hasArrived = true;
    await installation.complete(arrived);
  }

  private getId(): string {
    const { id } = this.request.experienceInfo;
    if (!id) {
      throw new Error('The experience has no identifier.');
    }
    return id;
  }

  private explain(failure: unknown): Error {
    if (this.controller.signal.aborted && !this.hasArrived) {
      return new AbortError('Cancelled');
    }
    if (failure instanceof PlayerError && !isRefusedFile(failure)) {
      return failure;
    }
    const { id } = this.request.experienceInfo;
    LoggerService.error('player', `Fail to download experience '${id}'.`, failure);
    CrashReportService.notify(failure);
    const networkCode = navigator.onLine
      ? ErrorCode.ExperienceDownloadNetworkIssues_20410
      : ErrorCode.ExperienceDownloadOffline_20409;
    const isNetworkInnocent = this.hasArrived || isRefusedFile(failure);
    const code = isNetworkInnocent ? ErrorCode.ExperienceDownloadFailed_20405 : networkCode;
    return new PlayerError(code, failure);
  }
}

/** The file may be element JSON too, which has its identifier and name at the top. */
function describe(
  info: Partial<ExperienceInfo>,
  file: Partial<StoredFile> & { experienceId?: string; name?: string },
  fileName: string | null | undefined,
): void {
  const { presentation } = file;
  info.id ||= presentation?.id ?? file.experienceId;
  info.name = presentation?.name ?? file.name;
  info.lastModificationDate ||= presentation?.lastModificationDate;
  info['kvx'] = fileName ?? undefined;
}

import { PlayerAPIService } from '../../core/cloud/endpoints/player-api-service';
import { CrashReportService } from '../../core/diagnostics/crash-report-service';
import type { ExperienceConfiguration } from '../../core/element-json/records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { readPageParameters, toPort } from '../../core/environment/url-parameters';
import { AbortError } from '../../core/errors/abort-error';
import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { LoggerService } from '../../core/logging/logger-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type {
  ExperienceInfo,
  ExperienceRecord,
  ResourceRecord,
} from '../../core/storage/database-records';
import { DatabaseService } from '../../core/storage/database-service';
import { EExperienceKind } from '../../core/storage/experience-kind';
import { toPathSegment } from '../../core/utils/path-segment';
import type { ConversionSettings } from '../../loading/conversion/conversion';
import { OldKVXConverterService } from '../../loading/conversion/old-kvx-converter-service';
import type { StoredFile } from '../../loading/conversion/stored-experience';
import { finishUpdates } from '../../loading/download/arrived-updates';
import type { DownloadRequest } from '../../loading/download/experience-download';
import { ExperienceDownloaderService } from '../../loading/download/experience-downloader-service';
import { FetchService } from '../../loading/fetch/fetch-service';
import { bypassServiceWorker } from '../../loading/fetch/network';
import { QuillonManager } from '../replay/quillon-manager';
import { noteMissingFiles } from './missing-files';
import { forgetReplacedFiles } from './replaced-files';

export interface ObtainedExperience {
  configuration: ExperienceConfiguration;
  /** The base address of its files. */
  experienceUrl: string;
}

/** Completes when the last download of any load has ended, well or not. */
let lastDownload = Promise.resolve();

/**
 * One attempt to obtain the experience that the page's address names now. It changes nothing that a
 * playing experience reads, so an attempt that was overtaken can end whenever it likes.
 */
export class ExperienceLoad {
  /** What the downloader was told, and has completed; absent for an experience from the cache. */
  experienceInfo?: Partial<ExperienceInfo>;
  /** Known only for an experience from the cache. */
  downloadDate?: Date;
  /** Whether a job of the remote-management agent asks for the experience. */
  readonly isJob = readPageParameters().has('job');

  /** Of an experience from the cache. */
  private storedVersion?: { record: ExperienceRecord; files?: ResourceRecord };
  private readonly parameters = EnvironmentService.getUrlParams();
  private readonly experienceId = this.parameters.experienceId ?? this.parameters.scenario;
  private readonly database = DatabaseService.experiencesDB(EnvironmentService.environment);

  /** The signal gives the attempt up. */
  constructor(readonly signal: AbortSignal) {}

  /** What messages call the experience. */
  get experienceName(): string | undefined {
    return this.experienceInfo?.name ?? this.parameters.experienceId;
  }

  /** Gives nothing when the address names no experience. */
  async obtain(): Promise<ObtainedExperience | undefined> {
    performance.mark?.('ExperienceFetching_markStart');
    const { experienceId, parameters } = this;
    if (parameters.isScrivel) {
      return this.readFromAuthoringTool();
    }
    if (!experienceId) {
      return undefined;
    }
    if (parameters.isQuillon) {
      return this.downloadFromTestTool(experienceId);
    }
    return parameters.isLocal
      ? this.downloadFromAccount(experienceId)
      : this.readFromCache(experienceId);
  }

  /** For when the experience plays or has failed: to look for each file would hold up a slow device's start. */
  async noteMissingFiles(): Promise<void> {
    if (this.storedVersion) {
      const { record, files } = this.storedVersion;
      const openStoredFile = () => openCachedFile(record);
      await noteMissingFiles(record, { openStoredFile, files, folder: getFolder(record) });
    }
  }

  private async readFromAuthoringTool(): Promise<ObtainedExperience> {
    const tool = `http://localhost:${toPort(this.parameters.port)}/korvel`;
    const folder = `${tool}/player/data/`;
    this.experienceInfo = { name: this.parameters.scenario };
    const file = await ExperienceDownloaderService.downloadExperience({
      experiencePath: `${tool}/experience/`,
      experienceInfo: this.experienceInfo,
      experienceKind: EExperienceKind.MINE,
      fileName: 'kvx.json',
      filesFolder: folder,
      downloadResources: false,
    });
    const settings = { folder, enableResourceUriEncode: false };
    return { configuration: await this.convert(file, settings), experienceUrl: folder };
  }

  private async downloadFromTestTool(id: string): Promise<ObtainedExperience> {
    const name = encodeURI(this.parameters.scenario ?? id);
    const segment = toPathSegment(id);
    if (segment === undefined) {
      throw new Error(`"${id}" names no experience.`);
    }
    const experienceUrl = `${PlayerAPIService.QUILLON_URL}/${segment}`;
    const file = await this.download({ id, name }, experienceUrl, `${name}.kvx.json`);
    if ((await ExperienceDownloaderService.isDownloaded(id)) && !this.signal.aborted) {
      QuillonManager.startScenarioReplay();
    }
    return this.convertAndKeep(file, await this.readRecord(id));
  }

  private async downloadFromAccount(id: string): Promise<ObtainedExperience> {
    const file = await this.download({ id, name: this.parameters.scenario });
    return this.convertAndKeep(file, await this.readRecord(id));
  }

  /** An experience is downloaded only once at a time: an overtaken download is cancelled, and waited for. */
  private download(
    experienceInfo: { id: string; name?: string },
    experiencePath?: string,
    fileName?: string,
  ): Promise<StoredFile> {
    this.experienceInfo = experienceInfo;
    const cancel = () => ExperienceDownloaderService.cancelDownloadExperience(experienceInfo.id);
    const download = lastDownload.then(() => {
      if (this.signal.aborted) {
        throw new AbortError('Cancelled');
      }
      this.signal.addEventListener('abort', cancel);
      return this.downloadOrUpdate({
        experiencePath,
        experienceInfo,
        experienceKind: EExperienceKind.MINE,
        fileName,
      }).finally(() => this.signal.removeEventListener('abort', cancel));
    });
    lastDownload = download.then(
      () => undefined,
      () => undefined,
    );
    return download;
  }

  /**
   * An account's version on the device stays whole, and plays when the network has no other. A replay would
   * prove nothing with the files of an earlier one, or with what that has written into them.
   */
  private async downloadOrUpdate(request: DownloadRequest): Promise<StoredFile> {
    if (this.parameters.isQuillon) {
      return ExperienceDownloaderService.downloadExperience({ ...request, isAnew: true });
    }
    const former = await this.database.experiences.get(request.experienceInfo.id ?? '');
    const isUpdate = former !== undefined;
    try {
      return await ExperienceDownloaderService.downloadExperience({ ...request, isUpdate });
    } catch (failure) {
      if (former && isNetworkFailure(failure)) {
        return readCachedFile(former);
      }
      throw failure;
    }
  }

  private async readFromCache(id: string): Promise<ObtainedExperience> {
    await finishUpdates(id);
    const [record, converted, files] = await Promise.all([
      this.readRecord(id),
      this.database.convertedKVX.get(id),
      this.database.resources.get(id),
    ]);
    await forgetReplacedFiles(id, files);
    const experienceUrl = getExperienceUrl(record);
    this.downloadDate = record.downloadDate;
    this.storedVersion = { record, files };

    const { ConverterVersion } = OldKVXConverterService;
    if (converted?.convertedVersion === ConverterVersion) {
      return { configuration: converted as unknown as ExperienceConfiguration, experienceUrl };
    }
    if (converted) {
      LoggerService.info(
        'player',
        `Converted version mismatch between kvx (${converted.convertedVersion}) and converter (${ConverterVersion}).\nExperience will be re-converted.`,
      );
    }
    // The files of an experience from the time of version 1 are kept under unencoded addresses.
    const enableResourceUriEncode = converted?.convertedVersion !== 1;
    const file = await readCachedFile(record);
    return this.convertAndKeep(file, record, enableResourceUriEncode);
  }

  private async readRecord(id: string): Promise<ExperienceRecord> {
    const record = await this.database.experiences.get(id);
    if (!record) {
      throw new Error(`Experience '${id}' is not on this device.`);
    }
    return record;
  }

  private async convertAndKeep(
    file: StoredFile,
    record: ExperienceRecord,
    enableResourceUriEncode = true,
  ): Promise<ObtainedExperience> {
    const experienceUrl = getExperienceUrl(record);
    const settings = { folder: getFolder(record), enableResourceUriEncode };
    // Kept before anybody sees it: on packaged players the view rewrites the addresses in it.
    const configuration = await this.convert(file, settings, (converted) =>
      this.keep(converted, record),
    );
    return { configuration, experienceUrl };
  }

  /**
   * An update may have replaced the version while it was being converted. It never fails: with a full disk
   * the next start converts again.
   */
  private async keep(converted: ExperienceConfiguration, source: ExperienceRecord): Promise<void> {
    const { experiences, convertedKVX } = this.database;
    const { experienceId, downloadDate } = source;
    const storing = this.database.transaction('rw', experiences, convertedKVX, async () => {
      const record = await experiences.get(experienceId);
      if (record && record.downloadDate?.valueOf() === downloadDate?.valueOf()) {
        const convertedVersion = OldKVXConverterService.ConverterVersion;
        await convertedKVX.put({ ...converted, experienceId, convertedVersion });
      }
    });
    await storing.catch((failure: unknown) => {
      LoggerService.error('player', 'Fail to keep the converted experience.', failure);
    });
  }

  private async convert(
    file: StoredFile,
    settings: ConversionSettings,
    keep?: (configuration: ExperienceConfiguration) => Promise<unknown>,
  ): Promise<ExperienceConfiguration> {
    const { signal } = this;
    try {
      const converted = await OldKVXConverterService.convertExperience(file, {
        ...settings,
        signal,
      });
      await keep?.(converted);
      return converted;
    } catch (failure) {
      if (!signal.aborted) {
        const id = this.experienceId ?? this.experienceInfo?.id;
        LoggerService.error('player', `Fail to convert kvx for XP '${id}'.`, failure);
        CrashReportService.notify(failure);
      }
      throw new PlayerError(ErrorCode.ExperienceConversionFailed_20402, failure);
    }
  }
}

function isNetworkFailure(failure: unknown): boolean {
  return (
    failure instanceof PlayerError &&
    failure.code === ErrorCode.ExperienceDownloadNetworkIssues_20410
  );
}

function getExperienceUrl({ experiencePath, experienceId }: ExperienceRecord): string {
  const { environment } = EnvironmentService;
  return (
    experiencePath ??
    PlayerAPIService.getPlayerAPIEndpoint(`/experience/${experienceId}`, environment)
  );
}

function getFolder(record: ExperienceRecord): string {
  return `${getExperienceUrl(record)}/Files`;
}

async function readCachedFile(record: ExperienceRecord): Promise<StoredFile> {
  try {
    return (await (await openCachedFile(record)).json()) as StoredFile;
  } catch (failure) {
    throw new PlayerError(ErrorCode.ExperienceCacheCorrupted_20406, failure);
  }
}

async function openCachedFile(record: ExperienceRecord): Promise<Response> {
  const fileName = record.experienceKvx ?? record.experienceInfo.kvx ?? 'kvx.json';
  const url = `${getExperienceUrl(record)}/${fileName}`;
  const response = await FetchService.fetch(bypassServiceWorker(url), undefined, {
    strategy: 'CacheOnly',
    cachedDataType: CachedDataType.Experience,
    cacheName: record.experienceId,
    ignoreSearch: true,
    useCacheAPI: true,
  });
  if (!response) {
    throw new Error(`'${url}' is not in the cache.`);
  }
  return response;
}

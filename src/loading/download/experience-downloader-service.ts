/*
 * Stores experiences on the device, answers questions about the stored ones, and leads to the
 * functions that delete them. A storing run is entered in a shared map for as long as it lasts,
 * and cancelling, discarding and the refusal of a second run under the same identifier all work
 * through that map. Runs that only read the stored file are not entered there. The questions are
 * answered from the database of the current environment, and the map plays no part in them.
 */
import { StorageCredentials } from '../../core/cloud/storage-credentials';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { PlayerScreen } from '../../core/experience/player-screen';
import { LoggerService } from '../../core/logging/logger-service';
import { DeviceService } from '../../core/platform/device-service';
import type { ExperienceRecord } from '../../core/storage/database-records';
import { DatabaseService } from '../../core/storage/database-service';
import type { StoredFile } from '../conversion/stored-experience';
import { deleteAllExperiences, deleteExperience, deleteHCMSCache } from './experience-deletion';
import {
  type DownloadRequest,
  ExperienceDownload,
  hasOldLayout,
  isBehind,
} from './experience-download';
import { fetchJsonFile } from './stored-file';

/** Those that store an experience, by its identifier. */
const downloads = new Map<
  string | undefined,
  { controller: AbortController; end: Promise<unknown> }
>();

/** Brings experiences onto the device, keeps them current, and takes them off again. */
export class ExperienceDownloaderService {
  static readonly fetchJsonFile = fetchJsonFile;
  static readonly deleteExperience = deleteExperience;
  static readonly deleteAllExperiences = deleteAllExperiences;
  static readonly deleteHCMSCache = deleteHCMSCache;

  /** Gives the stored file. */
  static async downloadExperience(request: DownloadRequest): Promise<StoredFile> {
    const { applicationKind, isScrivelPlayMode } = EnvironmentService;
    // Refused before the try block, so an offline request doesn't touch the sleep state either.
    if (applicationKind === 'player' && !isScrivelPlayMode && !navigator.onLine) {
      throw new PlayerError(ErrorCode.ExperienceDownloadOffline_20409);
    }
    const { experienceInfo, downloadResources = true } = request;
    const readOnly = () => new ExperienceDownload({ ...request, downloadResources: false }).run();
    try {
      if (!downloadResources) {
        // Awaited here, because otherwise the finally block would run while the reading is still
        // going on.
        return await readOnly();
      }
      if (!experienceInfo.id) {
        // The caches are named after the identifier, which only the stored file tells.
        await readOnly();
      }
      // The identifier is read only now: the reading above got the same `experienceInfo` object,
      // so an identifier set there is seen here.
      return await runAlone(new ExperienceDownload(request), experienceInfo.id);
    } finally {
      await allowSleepWhenIdle();
    }
  }

  /** An update that has begun to replace the old version goes on to its end. */
  static cancelDownloadExperience(experienceId: string): void {
    // The entry stays until the run has ended, so a new download of the same experience is refused
    // until then.
    downloads.get(experienceId)?.controller.abort();
  }

  /** Cancels every running download, waits for its end, and deletes its experience. */
  static async discardDownloads(): Promise<void> {
    // Every callback runs at once up to its first await, so all runs are told to stop before one
    // is waited for.
    const discards = [...downloads].map(async ([experienceId, { controller, end }]) => {
      controller.abort();
      // Settled rather than awaited directly: a cancelled run may reject, and its experience must
      // still be deleted, but not before the run has ended.
      await Promise.allSettled([end]);
      if (experienceId) {
        await deleteExperience(experienceId);
      }
    });
    await Promise.all(discards);
  }

  static async isDownloaded(experienceId?: string | null): Promise<boolean> {
    return (await findRecord(experienceId)) !== undefined;
  }

  /** Never fails. */
  static async hasExperiences(): Promise<boolean> {
    const { experiences } = DatabaseService.experiencesDB(EnvironmentService.environment);
    const count = await experiences.count().catch((failure: unknown) => {
      LoggerService.error('player', 'Fail to count the experiences.', failure);
    });
    return Boolean(count);
  }

  static async isMigrationRequired(experienceId?: string | null): Promise<boolean> {
    const record = await findRecord(experienceId);
    return record !== undefined && hasOldLayout(record);
  }

  /** Given a file name in place of the date, it asks the server for that. */
  static async isOutDated(
    experienceId: string,
    lastModificationDate?: string | Date | null,
    fileName?: string,
  ): Promise<boolean> {
    const record = await findRecord(experienceId);
    if (!record) {
      return false;
    }
    // Asked without a date first: when the record alone gives the answer, the server is spared.
    if (isBehind(record)) {
      return true;
    }
    let date = lastModificationDate;
    if (!date && fileName && record.experienceInfo.lastModificationDate) {
      const base = await StorageCredentials.getInstance().updateExperienceCredentials(experienceId);
      const { json } = await fetchJsonFile({ experiencePath: base, fileName, experienceId });
      date = json.presentation?.lastModificationDate;
    }
    return isBehind(record, date);
  }
}

async function runAlone(download: ExperienceDownload, experienceId?: string): Promise<StoredFile> {
  if (downloads.has(experienceId)) {
    const reason = new Error(`Experience '${experienceId}' is already being downloaded.`);
    throw new PlayerError(ErrorCode.ExperienceDownloadNetworkIssues_20410, reason);
  }
  const end = download.run();
  // No await stands between the check and this entry, so two calls in a row can't both pass.
  downloads.set(experienceId, { controller: download.controller, end });
  try {
    return await end;
  } finally {
    downloads.delete(experienceId);
  }
}

async function allowSleepWhenIdle(): Promise<void> {
  // With two runs, the first to end still finds the other in the map and does nothing; the second
  // finds it empty and allows sleep, unless the player screen is open.
  if (downloads.size === 0 && !PlayerScreen.isOpen) {
    await DeviceService.getInstance()
      .allowSleep()
      .catch((error: unknown) => LoggerService.warn('player', 'Fail to allow sleep.', error));
  }
}

async function findRecord(experienceId?: string | null): Promise<ExperienceRecord | undefined> {
  const { experiences } = DatabaseService.experiencesDB(EnvironmentService.environment);
  return experienceId ? experiences.get(experienceId) : undefined;
}

import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import type {
  ExperienceRecord,
  ResourceDownloadItem,
  ResourceRecord,
} from '../../core/storage/database-records';
import { DatabaseService } from '../../core/storage/database-service';
import { PromiseUtils } from '../../core/utils/promise-utils';
import type { StoredFile } from '../../loading/conversion/stored-experience';
import { listDownloadItems } from '../../loading/download/download-items';
import { ExperienceCache } from '../../loading/download/experience-cache';

/** Milliseconds before each file: a slow display would drop frames while it looks for hundreds. */
const pause = 50;

type ListedFile = Pick<ResourceDownloadItem, 'url' | 'length'>;

interface StoredVersion {
  openStoredFile: () => Promise<Response>;
  /** What is known of its files. */
  files?: ResourceRecord;
  /** Where they lie. */
  folder: string;
}

/**
 * Browsers don't flush their caches: power that goes soon after a download takes files with it. The next start
 * notes that in the record, and an update then brings them back, whatever its date. It never fails.
 */
export async function noteMissingFiles(
  { experienceId, downloadDate, missingResource = false }: ExperienceRecord,
  version: StoredVersion,
): Promise<void> {
  try {
    const isMissing = await isAnyMissing(new ExperienceCache(experienceId), version);
    if (isMissing === missingResource) {
      return;
    }
    const { experiences } = DatabaseService.experiencesDB(EnvironmentService.environment);
    await experiences.update(experienceId, (record) => {
      // An update may have come meanwhile, or wait to be finished.
      if (!record.arrivedUpdate && record.downloadDate?.valueOf() === downloadDate?.valueOf()) {
        record.missingResource = isMissing;
      }
    });
  } catch (failure) {
    LoggerService.warn('player', 'Fail to look for missing files.', failure);
  }
}

async function isAnyMissing(
  cache: ExperienceCache,
  { openStoredFile, files = {}, folder }: StoredVersion,
): Promise<boolean> {
  const storedFile = await openStoredFile().then(
    (response) => response.blob(),
    () => undefined,
  );
  if (!storedFile?.size) {
    return true;
  }
  const knownFiles = Object.entries(files).map(([url, { length }]) => ({ url, length }));
  if (!(await lacksAny(cache, knownFiles))) {
    return false;
  }
  // Some may be of an earlier version, or never have been downloaded. What an update would look for stands in
  // the stored file, which takes too long to read at every start.
  const { presentation } = JSON.parse(await storedFile.text()) as StoredFile;
  return lacksAny(cache, listDownloadItems(presentation, folder));
}

async function lacksAny(cache: ExperienceCache, files: readonly ListedFile[]): Promise<boolean> {
  for (const file of files) {
    await PromiseUtils.timeout(pause);
    if ((await cache.findMissing([file])).length > 0) {
      return true;
    }
  }
  return false;
}

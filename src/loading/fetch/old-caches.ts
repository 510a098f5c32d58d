/*
 * Takes over a cache that an earlier player left behind, as files or as stored responses,
 * depending on where the platform caches. migrateOldCache asks hasOldCache first and then runs one
 * of two workers. Both find the old data through getOldCacheName and remove it last, and only in
 * "move" mode, so a failure while copying leaves it in place for another try.
 */
import { CrashReportService } from '../../core/diagnostics/crash-report-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ErrorCode } from '../../core/errors/error-code';
import { PlayerError } from '../../core/errors/player-error';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { FileSystemService } from '../../core/platform/file-system-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import { getCachePath } from './cache-paths';
import { completeOptions } from './fetch-options';
import { findResponseCache } from './response-caches';
import { putResponse } from './stored-copies';

type MigrationMode = 'copy' | 'move';

/** What an earlier generation of the player called the cache. */
export function getOldCacheName(type: CachedDataType, cacheName: string): string {
  // The experience cache X1 was called "experience-X1"; for other types the name is used as it is.
  return type === CachedDataType.Experience ? `experience-${cacheName}` : cacheName;
}

export async function hasOldCache(type: CachedDataType, cacheName: string): Promise<boolean> {
  if (EnvironmentService.applicationKind === 'embedded-experience') {
    return false;
  }
  if (!EnvironmentService.isCachingOnFileSystem()) {
    return (await findResponseCache(getOldCacheName(type, cacheName))) !== undefined;
  }
  const folder = getOldFolder(type, cacheName);
  if (folder === undefined || !(await FileSystemService.getInstance().existsFile(folder))) {
    return false;
  }
  return type !== CachedDataType.HCMS || holdsContentBase(folder);
}

/** Such a cache has the bare name of its base, and so may any other folder: that of the player itself. */
async function holdsContentBase(folder: string): Promise<boolean> {
  const files = await FileSystemService.getInstance().lsFilesFromDirectory(folder, true);
  const name = folder.slice(folder.lastIndexOf('/') + 1);
  // The slash in front lets a path match that begins with the folder's own name: X1/media/a.png is
  // compared as /X1/media/a.png.
  const isMedium = (file: string) => `/${file}`.includes(`/${name}/media/`);
  // An empty folder doesn't qualify, since at least one medium is needed. A single file that is
  // neither a medium nor JSON rules the folder out.
  return files.some(isMedium) && files.every((file) => isMedium(file) || file.endsWith('.json'));
}

/** Takes over what an earlier generation of the player has cached. Gives whether there was anything. */
export async function migrateOldCache(
  type: CachedDataType,
  cacheName: string,
  mode: MigrationMode = 'copy',
): Promise<boolean> {
  LoggerService.debug(LogLevel.Verbose, 'cache', `Start migrating old cache for '${cacheName}'`);
  try {
    // The search is inside the try, so an error in it is logged and wrapped like one of the
    // migration itself.
    if (!(await hasOldCache(type, cacheName))) {
      return false;
    }
    const migrate = EnvironmentService.isCachingOnFileSystem() ? migrateFiles : migrateResponses;
    await migrate(type, cacheName, mode);
    return true;
  } catch (error) {
    LoggerService.error('cache', `Fail to migrate cache ${cacheName} (type=${type}).`, error);
    CrashReportService.notify(error);
    throw new PlayerError(ErrorCode.CacheMigrationFailed_20401, error);
  }
}

async function migrateFiles(type: CachedDataType, cacheName: string, mode: MigrationMode) {
  const fileSystem = FileSystemService.getInstance();
  // hasOldCache has already answered false for an undefined folder, so there is one here.
  const oldFolder = getOldFolder(type, cacheName)!;
  const folder = getCachePath(null, type, cacheName);
  // A folder already at the new place is deleted with all it holds, so that files from before
  // don't mix with those taken over.
  if (await fileSystem.existsFile(folder)) {
    await fileSystem.deleteDirectory(folder);
  }
  if (type === CachedDataType.Experience) {
    await fileSystem.copyDirectory(oldFolder, folder);
  } else if (type === CachedDataType.HCMS) {
    for (const file of await fileSystem.lsFilesFromDirectory(oldFolder, true)) {
      const path = getCachePath(file, type, cacheName);
      // When two old files lead to the same new path, the one listed first stays.
      if (!(await fileSystem.existsFile(path))) {
        await fileSystem.copyFile(file, path);
      }
    }
  }
  if (mode === 'move') {
    await fileSystem.deleteDirectory(oldFolder);
  }
}

async function migrateResponses(type: CachedDataType, cacheName: string, mode: MigrationMode) {
  const oldName = getOldCacheName(type, cacheName);
  const oldCache = await caches.open(oldName);
  // Completed as for a read, with ignoreSearch on for experiences and headless content, so that
  // the copies are stored by the same options that reads use to find them.
  const options = completeOptions({ cachedDataType: type, cacheName });
  for (const request of await oldCache.keys()) {
    const response = await oldCache.match(request);
    // An entry can be gone between the listing and the match; it is then skipped.
    if (response) {
      await putResponse(request.url, response, options);
    }
  }
  if (mode === 'move') {
    await caches.delete(oldName);
  }
}

function getOldFolder(type: CachedDataType, cacheName: string): string | undefined {
  return FileSystemService.getInstance().getOldDataPath(getOldCacheName(type, cacheName));
}

import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { ResourceService } from '../../core/resources/resource-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { ResourceRecord } from '../../core/storage/database-records';
import { hasSameDeclaration } from '../../loading/download/resources-map';
import { FetchService } from '../../loading/fetch/fetch-service';

/** The files of the experiences that this page has played, as they were then. */
const playedFiles = new Map<string, ResourceRecord>();

/**
 * A page holds the pictures that it has shown in memory, and would show them again after an update. It lets
 * go of those whose addresses it is made to read anew.
 */
export async function forgetReplacedFiles(
  experienceId: string,
  files: ResourceRecord = {},
): Promise<void> {
  const former = playedFiles.get(experienceId) ?? {};
  playedFiles.set(experienceId, files);
  const isReplaced = (url: string) =>
    Object.hasOwn(former, url) && !hasSameDeclaration(former[url], files[url]);
  const readings = Object.keys(files)
    .filter(isReplaced)
    .map(async (url) => {
      const address = EnvironmentService.isCachingOnFileSystem()
        ? await FetchService.getCacheURI(url, CachedDataType.Experience, experienceId)
        : ResourceService.signUrl(url);
      await (await fetch(address, { cache: 'reload' })).body?.cancel();
    });
  for (const reading of await Promise.allSettled(readings)) {
    if (reading.status === 'rejected') {
      LoggerService.warn('player', 'Fail to read a replaced file anew.', reading.reason);
    }
  }
}

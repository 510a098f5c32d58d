import { EnvironmentService } from '../../core/environment/environment-service';
import { LoggerService } from '../../core/logging/logger-service';
import { ResourceService } from '../../core/resources/resource-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { ResourceRecord } from '../../core/storage/database-records';
import { PromiseUtils } from '../../core/utils/promise-utils';
import { hasSameDeclaration } from '../../loading/download/resources-map';
import { FetchService } from '../../loading/fetch/fetch-service';
import { getMediaType } from '../platforms/local-files/media-types';

/** A page never holds these, and some devices read a file whole: a film could exceed their memory. */
const unheldTypes = /^(video|audio|model|application)\//;
const maxParallelReadings = 6;
/** A copy may be lost, and its server silent. */
const patience = 30_000;

/** The files of the experiences that this page has played, as they were last. */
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
  // A version may leave out what a later one brings back.
  playedFiles.set(experienceId, { ...former, ...files });
  const isReplaced = (url: string) =>
    Object.hasOwn(former, url) && !hasSameDeclaration(former[url], files[url]);
  const urls = Object.keys(files).filter(
    (url) => isReplaced(url) && !unheldTypes.test(getMediaType(url) ?? ''),
  );
  const read = (url: string) => readAnew(url, experienceId);
  const readings = PromiseUtils.batchPool(urls, read, maxParallelReadings);
  await PromiseUtils.waitUntil(readings, patience).catch((failure: unknown) => {
    LoggerService.warn('player', 'Fail to read a replaced file anew.', failure);
  });
}

async function readAnew(url: string, experienceId: string): Promise<void> {
  const address = EnvironmentService.isCachingOnFileSystem()
    ? await FetchService.getCacheURI(url, CachedDataType.Experience, experienceId)
    : ResourceService.signUrl(url);
  const { body } = await fetch(address, { cache: 'reload' });
  // That of a device's own file is no stream.
  if (body instanceof ReadableStream) {
    await body.cancel();
  }
}

import { EnvironmentService } from '../../core/environment/environment-service';
import { FileSystemService } from '../../core/platform/file-system-service';
import { getCachePath } from './cache-paths';
import {
  canHaveFiles,
  type CompleteFetchOptions,
  completeOptions,
  type FetchOptions,
  getCacheKey,
  isPublishedContent,
  isStoringAllowed,
} from './fetch-options';
import { type FetchInput, getUrl } from './network';
import { findResponseCache } from './response-caches';

/** Without a copy it gives null in a browser, and fails where the copy could have been a file. */
export async function fetchFromCache(
  input: FetchInput,
  given?: FetchOptions,
): Promise<Response | null> {
  const url = getUrl(input);
  const options = completeOptions(given);
  const mayBeFile = canHaveFiles(options.cachedDataType);
  const match = !mayBeFile || options.useCacheAPI ? await matchResponse(url, options) : undefined;
  if (match || !mayBeFile) {
    return match ?? null;
  }
  const path = getFilePath(url, options);
  return new Response(await FileSystemService.getInstance().readFile(path, options.encoding));
}

/** The address under which the page loads the copy. */
export async function getFileFromCache(
  input: FetchInput,
  given?: FetchOptions,
): Promise<string | null> {
  const url = getUrl(input);
  const options = completeOptions(given);
  if (!isStoringAllowed(options)) {
    return null;
  }
  if (!EnvironmentService.isFileSystemEnabled()) {
    return (await matchResponse(url, options)) ? url : null;
  }
  const fileSystem = FileSystemService.getInstance();
  const path = getFilePath(url, options);
  return (await fileSystem.existsFile(path)) ? fileSystem.convertFileSource(path) : null;
}

export async function matchResponse(
  url: string,
  options: CompleteFetchOptions,
): Promise<Response | undefined> {
  // Asked by "caches.match", one that has fallen silent would keep all others from answering.
  const cache = await findResponseCache(getResponseCacheName(options));
  const match = await cache?.match(getCacheKey(url, options), { ignoreVary: true });
  // To ignore queries the browser opens every entry. Published content is never stored with one.
  return !match && options.ignoreSearch && !isPublishedContent(options.cachedDataType)
    ? cache?.match(url, { ignoreVary: true, ignoreSearch: true })
    : match;
}

export async function putResponse(
  url: string,
  response: Response,
  options: CompleteFetchOptions,
): Promise<void> {
  const cache = await caches.open(getResponseCacheName(options));
  await cache.put(getCacheKey(url, options), response);
}

/** Gives the address under which the page loads the file. */
export function writeFile(
  url: string,
  response: Response,
  options: CompleteFetchOptions,
): Promise<string> {
  return FileSystemService.getInstance().writeFile(getFilePath(url, options), response);
}

export function readFileBytes(url: string, options: CompleteFetchOptions): Promise<Blob> {
  return FileSystemService.getInstance().readFile(getFilePath(url, options), 'blob');
}

function getFilePath(url: string, options: CompleteFetchOptions): string {
  return getCachePath(getCacheKey(url, options), options.cachedDataType, options.cacheName);
}

function getResponseCacheName({ cachedDataType, cacheName }: CompleteFetchOptions): string {
  return getCachePath(null, cachedDataType, cacheName);
}

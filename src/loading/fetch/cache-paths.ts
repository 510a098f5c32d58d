import { deploymentSettings } from '../../core/environment/deployment-settings';
import { FileSystemService } from '../../core/platform/file-system-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import { decodeText } from '../../core/utils/decode-text';
import { md5 } from '../../core/utils/md5';
import { SanitizerUtils } from '../../core/utils/sanitizer-utils';
import { withoutQuery } from '../../core/utils/without-query';
import type { FetchOptions } from './fetch-options';

// Copies are found again by computing their paths: what changes here loses those on the devices.

export const CACHE_FOLDER_BY_TYPE: Readonly<Record<CachedDataType, string>> = {
  [CachedDataType.Experience]: 'experiences',
  [CachedDataType.HCMS]: 'hcms',
  [CachedDataType.File]: 'binaries',
  [CachedDataType.Request]: 'data',
};

/** Follows the name of an experience's cache in that of the cache which its update fills. */
export const temporarySuffix = '-tmp';

/** Where the file of an address lies. Without address: the cache's folder, or its response cache's name. */
export function getCachePath(
  url: string | null | undefined,
  type: CachedDataType,
  cacheName?: string | null,
): string {
  const name = cacheName ?? '';
  const rest = url ? getPathInCache(url, type, name) : '';
  // The two are resolved apart, so that no ".." of an address leads out of its cache.
  const start = rest.search(/[/\\]|%2f|%5c|$/i);
  return (
    CACHE_FOLDER_BY_TYPE[type] + resolve(name + rest.slice(0, start)) + resolve(rest.slice(start))
  );
}

export async function getCacheURI(
  url: string | null | undefined,
  type: CachedDataType,
  cacheName?: string | null,
): Promise<string> {
  return FileSystemService.getInstance().convertFileSource(getCachePath(url, type, cacheName));
}

export function computeUrlHash(text: string): string {
  return md5(text);
}

/** The options that find a copy again, from its path or from its address on the web. */
export function getCacheOptionsPath(pathOrUrl: string): FetchOptions {
  const strategy = 'CacheFirst';
  const segments = pathOrUrl.split('/');
  for (const [folder, cachedDataType] of [
    ['experiences', CachedDataType.Experience],
    ['experience', CachedDataType.Experience],
    ['hcms', CachedDataType.HCMS],
  ] as const) {
    const index = segments.slice(0, -1).indexOf(folder);
    if (index >= 0) {
      return { strategy, cachedDataType, cacheName: segments[index + 1] };
    }
  }
  const hosts = Object.values(deploymentSettings.headlessContentFiles);
  return hosts.some((host) => pathOrUrl.includes(host))
    ? { strategy, cachedDataType: CachedDataType.HCMS, cacheName: segments[4] }
    : { strategy, cachedDataType: CachedDataType.File };
}

function getPathInCache(url: string, type: CachedDataType, cacheName: string): string {
  switch (type) {
    case CachedDataType.Experience:
      return takeAfter(decodeText(withoutQuery(url)), cacheName.replace(temporarySuffix, ''));
    case CachedDataType.HCMS:
      return getContentPath(takeAfter(withoutQuery(url), cacheName));
    case CachedDataType.File: {
      const { pathname } = new URL(url);
      return `/${computeUrlHash(pathname)}${/(\.[^./]*)\/*$/.exec(pathname)?.[1] ?? ''}`;
    }
    case CachedDataType.Request:
      return `/${computeUrlHash(url)}`;
  }
}

/** A medium is named by its identifier. Its own name may hold an encoded "/", so decoding comes last. */
function getContentPath(path: string): string {
  if (!path.startsWith('/media')) {
    return decodeText(path);
  }
  const [mediaId, fileName] = path
    .split('/')
    .slice(-2)
    .map((segment) => decodeText(segment));
  return `/${mediaId}${fileName.slice(Math.max(fileName.lastIndexOf('.'), 0))}`;
}

/** All of the text when the part isn't in it. */
function takeAfter(text: string, part: string): string {
  const start = text.indexOf(part);
  return start < 0 ? text : text.slice(start + part.length);
}

/** Empty, or beginning with "/". Cleaning can uncover a dot segment that the file system would follow. */
function resolve(path: string): string {
  const resolved = SanitizerUtils.sanitizePath(`/${path}`);
  return resolved === path ? path : resolve(resolved);
}

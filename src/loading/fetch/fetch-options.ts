import { EnvironmentService } from '../../core/environment/environment-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import { withoutQuery } from '../../core/utils/without-query';

export interface FetchOptions {
  strategy?: 'NetworkOnly' | 'CacheOnly' | 'NetworkFirst' | 'CacheFirst';
  /** Decides the folder of the copies, and their names. */
  cachedDataType?: CachedDataType;
  /** The cache inside that folder. */
  cacheName?: string;
  /** With "experience", the index remembers which experience the copy belongs to. */
  cacheScope?: string;
  /** The query of an address is no part of its key. Always so for experiences and headless content. */
  ignoreSearch?: boolean;
  /** Stores a response that isn't ok, too. */
  cacheErrorResponse?: boolean;
  /** "NetworkFirst" takes a response that isn't ok for a failure of the network. */
  refuseErrorResponse?: boolean;
  /** Stores in the page of a shared experience, too. */
  enabledForXPWeb?: boolean;
  /** Stores while the authoring tool plays the experience, too. */
  enabledForScrivel?: boolean;
  /** Keeps the copy in the response cache, also where there is a file system. */
  useCacheAPI?: boolean;
  /** How a file is read back. What comes from the network is always raw bytes. */
  encoding?: string;
  /** Sees the server's answer before a download keeps it, and fails when it isn't what was asked for. */
  check?: (response: Response) => Promise<Response>;
  /** Hears that bytes of a response to be kept have come, whether its length is known or not. */
  onBytes?: () => void;
}

export type CompleteFetchOptions = FetchOptions &
  Required<Pick<FetchOptions, 'strategy' | 'cachedDataType' | 'cacheName' | 'ignoreSearch'>>;

/** All switches are off. */
const defaults: CompleteFetchOptions = {
  strategy: 'NetworkOnly',
  cachedDataType: CachedDataType.File,
  cacheName: 'korvel-cache',
  cacheScope: 'player',
  ignoreSearch: false,
};

export function completeOptions(given?: FetchOptions | null): CompleteFetchOptions {
  const options = overlayOptions(defaults, given);
  options.ignoreSearch ||= isPublishedContent(options.cachedDataType);
  return options;
}

/** An option that is there but undefined isn't given. */
export function overlayOptions<Base extends FetchOptions>(
  base: Base,
  given?: FetchOptions | null,
): Base {
  const entries = Object.entries(given ?? {}).filter(([, value]) => value !== undefined);
  return { ...base, ...Object.fromEntries(entries) };
}

/** Such files come from the cloud's storage, where a query holds nothing but signatures. */
export function isPublishedContent(type: CachedDataType): boolean {
  return type === CachedDataType.Experience || type === CachedDataType.HCMS;
}

export function isStoringAllowed({ enabledForXPWeb, enabledForScrivel }: FetchOptions): boolean {
  return Boolean(
    EnvironmentService.isCaching() ||
    (enabledForXPWeb && EnvironmentService.applicationKind === 'embedded-experience') ||
    (enabledForScrivel && EnvironmentService.isScrivelPlayMode),
  );
}

/** Whether this device can have copies of the type as files. */
export function canHaveFiles(type: CachedDataType): boolean {
  return EnvironmentService.isFileSystemEnabled() && type !== CachedDataType.Request;
}

export function getCacheKey(url: string, { ignoreSearch }: FetchOptions): string {
  return ignoreSearch ? withoutQuery(url) : url;
}

/** For messages, which end up in the log: addresses of headless content arrive signed. */
export function getPrintableUrl(url: string, { cachedDataType }: FetchOptions): string {
  return cachedDataType === CachedDataType.HCMS ? withoutQuery(url) : url;
}

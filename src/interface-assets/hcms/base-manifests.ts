/*
 * Fetches the JSON manifests of one base and holds their parsed lists by kind. The cache is listed
 * first, then a worker is asked for the published addresses, and the kinds are then read side by
 * side, each from its published address or, failing that, from a cached copy. A manifest that
 * can't be had is logged and doesn't stop the others. Results go into one shared object that is
 * filled in place, so a reader should wait for the download to end before using it.
 */
import { AgentActionType } from '../../core/cloud/agent-action-type';
import { EnvironmentService } from '../../core/environment/environment-service';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { CacheEntry } from '../../core/storage/database-records';
import { SanitizerUtils } from '../../core/utils/sanitizer-utils';
import { withoutQuery } from '../../core/utils/without-query';
import { HCMSMediasService } from '../../loading/download/hcms-medias-service';
import type { FetchOptions } from '../../loading/fetch/fetch-options';
import { FetchService } from '../../loading/fetch/fetch-service';
import { listResponseCache } from '../../loading/fetch/response-caches';
import type {
  ComponentRecord,
  ElementRecord,
  ItemRecord,
  VariantRecord,
} from '../../runtime/interface-assets/hcms-records';

export interface Manifests {
  Element?: ElementRecord[];
  Component?: ComponentRecord[];
  Variant?: VariantRecord[];
  Item?: ItemRecord[];
}

type Kind = keyof Manifests;
/**
 * A kind without an address is missing here, so each lookup can give undefined.
 */
type Addresses = Partial<Record<Kind, string>>;

/**
 * The compiler doesn't check that this list is complete: a kind added to the interface must be
 * added here too, or it is never requested.
 */
const kinds: readonly Kind[] = ['Element', 'Component', 'Variant', 'Item'];
const { HCMS } = CachedDataType;

export function logSync(baseId: string, text: string): void {
  LoggerService.log('hcms', `Base ${baseId}: ${text}`);
}

/** The four documents that describe a base: the published ones, or else their copies. */
export class BaseManifests {
  /** One that can't be had keeps the one before it. */
  readonly held: Manifests = {};

  constructor(private readonly baseId: string) {}

  /** Gives what the base's cache held before. */
  async downloadManifests(): Promise<CacheEntry[]> {
    const { baseId } = this;
    // Listed before any download, so that the returned entries describe the cache as it was found.
    const entries = await this.listCache();
    if (entries.length > 0) {
      this.debug(`found ${entries.length} files in cache.`);
    }
    const published = await this.askForAddresses();
    // If the cache holds several manifests of one kind, the last one listed wins.
    const cached = new Map(
      entries.filter(isManifest).map(({ sourceUrl }) => [findKind(sourceUrl), sourceUrl]),
    );
    this.debug(
      cached.size > 0 ? `found ${cached.size} manifests in cache.` : 'no manifest found in cache.',
    );
    logSync(baseId, 'start downloading manifests');
    // As soon as one address is published, kinds without an address are left out, even if a copy
    // is cached. Without any address, all four are tried from the cache.
    const listed = kinds.filter((kind) => published[kind]);
    // Each download logs its own failures and doesn't reject, so this waits for all of them.
    await Promise.all(
      (listed.length > 0 ? listed : kinds).map((kind) =>
        this.downloadManifest(kind, published[kind], cached.get(kind)),
      ),
    );
    logSync(baseId, 'manifests downloaded.');
    return entries;
  }

  private async listCache(): Promise<CacheEntry[]> {
    const { baseId } = this;
    if (isEmbedded()) {
      // The second part of the path is compared with the base: "/a/b/x.json" splits into "", "a",
      // "b" and "x.json", and index 2 is "b". The entries made here carry an address and nothing
      // else, so other fields of them must not be relied on.
      return [...(await listResponseCache('hcms-content'))]
        .filter((address) => new URL(address).pathname.split('/')[2] === baseId)
        .map((address) => ({ sourceUrl: withoutQuery(address) }) as CacheEntry);
    }
    const { isScrivelPlayMode } = EnvironmentService;
    const mayHaveLostFiles = isScrivelPlayMode || !EnvironmentService.isClosedFileSystem();
    const entries = await FetchService.listCacheEntries(HCMS, baseId, mayHaveLostFiles);
    // In play mode the manifests are taken out of the list. No cached copy is then known, and a
    // failed download leaves what was held before.
    return isScrivelPlayMode ? entries.filter((entry) => !isManifest(entry)) : entries;
  }

  /** The worker fails the request after a start without network. */
  private async askForAddresses(): Promise<Addresses> {
    try {
      const action = AgentActionType.GetHCMSManifests;
      // A null answer counts like a failure: no addresses, which sends every kind to its cached
      // copy.
      return (await HCMSMediasService.requestToWorker<Addresses | null>(this.baseId, action)) ?? {};
    } catch (failure) {
      LoggerService.warn('hcms', `Base ${this.baseId}: no manifest addresses.`, failure);
      return {};
    }
  }

  /**
   * Tries the published address and then the copy. With neither, it ends quietly and the held list
   * stays.
   */
  private async downloadManifest(kind: Kind, address?: string, cached?: string): Promise<void> {
    const { baseId } = this;
    if (address) {
      try {
        // An author wants to see the base as it is now.
        const strategy = EnvironmentService.isScrivelPlayMode ? 'NetworkFirst' : 'CacheFirst';
        // The new manifest must be read and parsed before the former copy goes; a failure up to
        // here still finds that copy below.
        await this.read(kind, address, strategy);
        const toPath = (url: string) => FetchService.getCachePath(url, HCMS, baseId);
        // Cache paths are compared, not addresses: if both lead to one path, the removal would
        // delete the copy just stored.
        if (cached && !isEmbedded() && toPath(cached) !== toPath(address)) {
          const former = cached;
          // Should the removal fail, the former one must not be read over the new one.
          cached = undefined;
          await FetchService.removeFromCache(former, HCMS, baseId);
        }
        // Without this return, a copy with the same cache path would be read once more.
        return;
      } catch (failure) {
        LoggerService.error('hcms', `Fail to refresh manifest ${kind} for base ${baseId}`, failure);
      }
    }
    if (cached) {
      // In the page of a shared experience, the host's service worker answers.
      await this.read(kind, cached, isEmbedded() ? 'NetworkOnly' : 'CacheOnly').catch(
        (failure: unknown) => {
          const message = `Fail to get manifest ${kind} from cache for base ${baseId}`;
          LoggerService.error('hcms', message, failure);
        },
      );
    }
  }

  /**
   * Throws on a missing or failed response and on unreadable content; the caller decides whether a
   * copy is tried next.
   */
  private async read(kind: Kind, given: string, strategy: FetchOptions['strategy']): Promise<void> {
    const address = SanitizerUtils.sanitizeUrl(given);
    const response = await FetchService.fetch(address, undefined, {
      strategy,
      cachedDataType: HCMS,
      cacheName: this.baseId,
      ignoreSearch: true,
      enabledForScrivel: true,
      useCacheAPI: true,
    });
    if (!response?.ok) {
      throw new Error(`Request failed: ${withoutQuery(address)}(${response?.status})`);
    }
    // Taken as text so that parsing happens inside the try below. A broken transfer here rejects
    // without removing anything, while content that doesn't parse is removed from the cache.
    const text = await response.text();
    try {
      // Parsing comes before the assignment, so a failure leaves the former list of this kind in
      // place.
      Object.assign(this.held, { [kind]: parseRecords(kind, text) });
    } catch (failure) {
      // The sign-in page of a public network, say. Its copy would stay until the next publication.
      await FetchService.removeFromCache(address, HCMS, this.baseId);
      throw failure;
    }
  }

  private debug(text: string): void {
    LoggerService.debug(LogLevel.Verbose, 'hcms', `Base ${this.baseId}: ${text}`);
  }
}

/**
 * The components are wrapped, as in {"components": [...]}, and the other kinds are bare lists. The
 * JSON text "null" and any other shape end in the error. The records themselves aren't checked.
 */
function parseRecords(kind: Kind, text: string): unknown[] {
  const manifest = JSON.parse(text) as { components?: unknown } | null;
  const records = kind === 'Component' ? manifest?.components : manifest;
  if (!Array.isArray(records)) {
    throw new Error('The manifest holds no list.');
  }
  return records;
}

function isEmbedded(): boolean {
  return EnvironmentService.applicationKind === 'embedded-experience';
}

/**
 * Expects an address without a query: "x-Item.json?v=1" doesn't end in ".json" and would not
 * count.
 */
function isManifest({ sourceUrl }: CacheEntry): boolean {
  return sourceUrl.endsWith('.json') && !sourceUrl.includes('/media/');
}

/** "x-Element.json" and "x-Element-2.json" are of the kind "Element". */
function findKind(address: string): string | undefined {
  return address.slice(address.lastIndexOf('/') + 1, -'.json'.length).split('-')[1];
}

/*
 * Fetches the descriptor files of an experience's interface assets and returns them by their
 * stored addresses. Each distinct address is read once, all of them in parallel, and one failure
 * fails the whole reading. Copies are kept in the cache under the identifier of the experience,
 * and one that can't be parsed is removed again.
 */
import { AbortError } from '../../core/errors/abort-error';
import { CachedDataType } from '../../core/storage/cached-data-type';
import { limitSilence } from '../download/silence-limit';
import { FetchService } from '../fetch/fetch-service';
import { bypassServiceWorker } from '../fetch/network';
import { type ConversionSettings, tellPlace } from './conversion';
import type { InterfaceAssetDescriptor, StoredExperience } from './stored-experience';
import { isRecord, parseResource } from './stored-values';

/** The stored addresses of the interface assets' descriptors, each once. */
export function listDescriptors({ externalAssets }: StoredExperience): string[] {
  // The empty array makes flatMap skip assets whose descriptor address is missing or empty.
  const addresses = tellPlace('externalAssets', () =>
    externalAssets?.flatMap((asset) => asset.descriptorPath?.defaultValue || []),
  );
  return [...new Set(addresses)];
}

/** Reads the descriptors of all interface assets that have one, by their stored addresses. */
export async function readDescriptors(
  presentation: StoredExperience,
  settings: ConversionSettings,
): Promise<Map<string, InterfaceAssetDescriptor>> {
  const entries = await Promise.all(
    listDescriptors(presentation).map(
      async (address) =>
        [address, await readDescriptor(address, presentation.id, settings)] as const,
    ),
  ).finally(() => {
    // An error thrown in finally replaces the outcome before it, so after a cancellation callers
    // get an AbortError whichever error the aborted requests raised, and even when all reads had
    // succeeded.
    if (settings.signal?.aborted) {
      throw new AbortError('Cancelled');
    }
  });
  return new Map(entries);
}

async function readDescriptor(
  address: string,
  experienceId: string,
  settings: ConversionSettings,
): Promise<InterfaceAssetDescriptor> {
  const url = tellPlace('externalAssets', () =>
    bypassServiceWorker(parseResource(address, settings)),
  );
  const options = {
    strategy: 'CacheFirst',
    cachedDataType: CachedDataType.Experience,
    cacheName: experienceId,
    ignoreSearch: true,
    useCacheAPI: true,
  } as const;
  const response = await limitSilence(settings.signal, (signal) =>
    FetchService.fetch(url, { signal }, options),
  );
  // A response with an error status is refused before its body is read as a descriptor.
  if (!response.ok) {
    throw new Error(`Fail to read '${address}': ${response.status} ${response.statusText}`);
  }
  const text = await response.text();
  try {
    const descriptor: unknown = JSON.parse(text);
    // Valid JSON that is no record counts as an empty descriptor instead of failing the
    // conversion.
    return isRecord(descriptor) ? descriptor : {};
  } catch (cause) {
    // The sign-in page of a public network, say. Its copy would fail every later conversion too.
    await FetchService.removeFromCache(url, CachedDataType.Experience, experienceId);
    throw new Error(`Fail to read '${address}': ${String(cause)}`, { cause });
  }
}

import { AbortError } from '../../core/errors/abort-error';
import { CachedDataType } from '../../core/storage/cached-data-type';
import { FetchService } from '../fetch/fetch-service';
import { bypassServiceWorker } from '../fetch/network';
import type { ConversionSettings } from './conversion';
import type { InterfaceAssetDescriptor, StoredExperience } from './stored-experience';
import { parseResource } from './stored-values';

/** The stored addresses of the interface assets' descriptors, each once. */
export function listDescriptors({ externalAssets }: StoredExperience): string[] {
  const addresses = externalAssets?.flatMap((asset) => asset.descriptorPath?.defaultValue || []);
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
  const response = await FetchService.fetch(
    bypassServiceWorker(parseResource(address, settings)),
    { signal: settings.signal },
    {
      strategy: 'CacheFirst',
      cachedDataType: CachedDataType.Experience,
      cacheName: experienceId,
      ignoreSearch: true,
      useCacheAPI: true,
    },
  );
  if (!response.ok) {
    throw new Error(`Fail to read '${address}': ${response.status} ${response.statusText}`);
  }
  return (await response.json()) as InterfaceAssetDescriptor;
}

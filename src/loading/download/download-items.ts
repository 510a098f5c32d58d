/*
 * Collects the files to download for a stored experience. Resources are converted and opened up
 * into their files, then the descriptors are added, with a map by address to merge repeats. The
 * resources must come first, because a descriptor takes over the length and date of an entry that
 * is already there.
 */
import type { FileConfiguration, ResourceConfiguration } from '../../core/element-json/records';
import type { ResourceDownloadItem } from '../../core/storage/database-records';
import { listDescriptors } from '../conversion/descriptors';
import { OldKVXConverterService } from '../conversion/old-kvx-converter-service';
import type { StoredExperience } from '../conversion/stored-experience';
import { parseResource } from '../conversion/stored-values';

const typesWithFiles = new Set(['font', 'media', 'custom-asset', 'interface-asset', 'uri']);

/** The files that the experience needs, each once. `folder` is where they lie. */
export function listDownloadItems(
  presentation: StoredExperience,
  folder: string,
): ResourceDownloadItem[] {
  const items = new Map<string, ResourceDownloadItem>();
  const files = OldKVXConverterService.convertResources(presentation, { folder })
    .filter(({ type = '' }) => typesWithFiles.has(type))
    .flatMap(listFiles);
  for (const { uri: url, length, lastModificationDate } of files) {
    // The first entry for an address wins, and files without an address are skipped.
    if (url && !items.has(url)) {
      items.set(url, { url, length, lastModificationDate });
    }
  }
  // A descriptor already listed with a length of 500 keeps it and gains only the mark; the 0 is
  // for new ones.
  for (const address of listDescriptors(presentation)) {
    const url = parseResource(address, { folder });
    // One that isn't listed has no date, so every update fetches it.
    items.set(url, { url, length: 0, ...items.get(url), isDescriptor: true });
  }
  return [...items.values()];
}

function listFiles(resource: ResourceConfiguration): FileConfiguration[] {
  const { type, uri, properties, dependencies, alternates } = resource;
  // The resource's own address goes last, so nothing in its properties can replace it.
  // Dependencies without a date take the resource's; alternates stay as they are.
  return [
    // A font's own address is its family name.
    ...(type === 'font' ? [] : [{ ...properties, uri }]),
    ...(dependencies ?? []).map((file) => ({
      ...file,
      lastModificationDate: file.lastModificationDate ?? properties?.lastModificationDate,
    })),
    ...(alternates ?? []),
  ];
}

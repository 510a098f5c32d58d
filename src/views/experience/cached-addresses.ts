import type { ExperienceConfiguration, FileConfiguration } from '../../core/element-json/records';
import { CachedDataType } from '../../core/storage/cached-data-type';
import { toCssUrl } from '../../core/utils/css-url';
import { FetchService } from '../../loading/fetch/fetch-service';

/** Makes the configuration name the copies of its files in the device's file system. */
export async function useCachedAddresses(configuration: ExperienceConfiguration): Promise<void> {
  const { experienceId, resources, style } = configuration;
  const findCopy = (address: string) =>
    FetchService.getCacheURI(address, CachedDataType.Experience, experienceId ?? '');

  for (const resource of resources ?? []) {
    // What a font has for an address is its family name.
    const files: FileConfiguration[] = resource.type === 'font' ? [] : [resource];
    for (const file of files.concat(resource.dependencies ?? [], resource.alternates ?? [])) {
      file.uri &&= await findCopy(file.uri);
    }
  }

  const properties = style?.properties ?? {};
  for (const [name, value] of Object.entries(properties)) {
    const address = typeof value === 'string' ? /url\((.*)\)/s.exec(value)?.[1] : undefined;
    if (address !== undefined) {
      properties[name] = toCssUrl(await findCopy(address));
    }
  }
}

import type { ElementConfiguration, ExperienceConfiguration } from '../core/element-json/records';
import type { ConversionSettings } from '../loading/conversion/conversion';
import { OldKVXConverterService } from '../loading/conversion/old-kvx-converter-service';
import type { StoredElement, StoredExperience } from '../loading/conversion/stored-experience';

export const filesFolder = 'https://files.test/xp1/Files';

/** Converts an experience "XP", whose other parts are empty unless they are given. */
export function convertStored(
  parts: Partial<StoredExperience>,
  settings: Partial<ConversionSettings> = {},
): Promise<ExperienceConfiguration> {
  const presentation = { id: 'xp1', name: 'XP', width: 1920, height: 1080, ...parts };
  return OldKVXConverterService.convertExperience(
    // As it comes from the file: each conversion gets records of its own.
    { presentation: JSON.parse(JSON.stringify(presentation)) as StoredExperience },
    { folder: filesFolder, ...settings },
  );
}

/** Converts an experience "XP" with one scene "Home", on whose layer "Layer" the elements lie. */
export function convertElements(
  elements: StoredElement[],
  parts: Partial<StoredExperience> = {},
  settings: Partial<ConversionSettings> = {},
): Promise<ExperienceConfiguration> {
  const layer = { name: 'Layer', visual: 'DefaultPinboard', itemList: elements };
  return convertStored({ spaces: [{ name: 'Home', layers: [layer] }], ...parts }, settings);
}

/** The first record of this name, wherever it stands in the experience. */
export function findByName(
  json: unknown,
  name: string,
): ElementConfiguration & { korvelId: number } {
  const found = search(json, name);
  if (!found) {
    throw new Error(`The experience has no "${name}".`);
  }
  return found;
}

/** Replaces "{Photo}" by the identifier of the element called "Photo". */
export function fillIn<Json>(json: Json, experience: ExperienceConfiguration): Json {
  const text = JSON.stringify(json).replace(/{([^{}":]+)}/g, (_, name: string) =>
    String(findByName(experience, name).korvelId),
  );
  return JSON.parse(text) as Json;
}

function search(
  json: unknown,
  name: string,
): (ElementConfiguration & { korvelId: number }) | undefined {
  if (typeof json !== 'object' || json === null) {
    return undefined;
  }
  const isFound = 'korvelId' in json && 'name' in json && json.name === name;
  return isFound
    ? (json as ElementConfiguration & { korvelId: number })
    : Object.values(json).reduce(
        (found: ReturnType<typeof search>, member) => found ?? search(member, name),
        undefined,
      );
}

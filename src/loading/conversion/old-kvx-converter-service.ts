import type {
  ExperienceConfiguration,
  ResourceConfiguration,
} from '../../core/element-json/records';
import './tables/index';
import { Conversion, type ConversionSettings, tellPlace } from './conversion';
import { readDescriptors } from './descriptors';
import { convertExperience } from './experience';
import { convertResources } from './resources';
import type { StoredExperience, StoredFile } from './stored-experience';
import { isRecord } from './stored-values';

/** Turns what the authoring tool publishes into element JSON. */
export class OldKVXConverterService {
  /** A record that another version has converted is converted again. */
  static readonly ConverterVersion = 12;

  /** The files that the experience needs. */
  static convertResources(
    presentation: StoredExperience,
    settings: ConversionSettings,
  ): ResourceConfiguration[] {
    return tellPlace('resources', () => convertResources(presentation.resources, settings));
  }

  /** The same file and settings always give the same result. Fails for a damaged file. */
  static async convertExperience(
    file: StoredFile,
    settings: ConversionSettings,
  ): Promise<ExperienceConfiguration> {
    if (!holdsExperience(file)) {
      throw new Error('The file holds no experience.');
    }
    const { presentation } = file;
    const descriptors = await readDescriptors(presentation, settings);
    return tellPlace(presentation.name, () => {
      const resources = this.convertResources(presentation, settings);
      const conversion = new Conversion(settings, resources, descriptors, presentation);
      const experience = convertExperience(presentation, conversion);
      experience.convertedVersion = this.ConverterVersion;
      return experience;
    });
  }
}

/** Every path of an element begins with the name of the experience. */
function holdsExperience(file: unknown): boolean {
  const presentation = isRecord(file) && file['presentation'];
  return isRecord(presentation) && typeof presentation['name'] === 'string';
}

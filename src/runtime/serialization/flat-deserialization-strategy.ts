import type {
  ElementConfiguration,
  ExperienceConfiguration,
  FlatLayout,
  ItemConfiguration,
  LayerConfiguration,
} from '../../core/element-json/records';
import { DeserializationStrategy } from '../collections/deserialization-strategy';
import type { Experience } from '../experience/experience';

/** The place in a list of items at which a name waits for its record. */
interface Wait {
  items: ItemConfiguration[];
  index: number;
}

/** Reads a list of records that name their children. */
export class FlatDeserializationStrategy extends DeserializationStrategy {
  /** The records are nested first: a scene is built from its record again at many a visit. */
  deserializeJSON(list: FlatLayout): Experience {
    const records = list.map((record) => ({ ...record }));
    const unnamed = nestRecords(records);
    const experience: ExperienceConfiguration | undefined = records
      .filter(({ type }) => type === 'Experience')
      .at(-1);
    if (!experience) {
      throw new TypeError('None of the records is an experience.');
    }
    const named = Array.isArray(experience.items) ? experience.items : [];
    delete experience.items;
    for (const child of [...named, ...unnamed] as ElementConfiguration[]) {
      const section = sectionOf(child);
      if (section) {
        experience[section] = [...(experience[section] ?? []), child] as never;
      }
    }
    return this.deserialize(experience) as Experience;
  }
}

/**
 * Puts each record in the place where its name stands, and answers those that nobody names. Names
 * repeat from scene to scene, so a record is taken once: the first free one before the collection, else
 * the next to come, for which the latest collection is served first.
 */
function nestRecords(records: readonly ElementConfiguration[]): ElementConfiguration[] {
  const free: ElementConfiguration[] = [];
  const waits = new Map<string | undefined, Wait[]>();
  for (const record of records) {
    const wait = record.type === 'Experience' ? undefined : waits.get(record.name)?.pop();
    if (Array.isArray(record.items)) {
      const items = (record.items = [...record.items]);
      const ownWaits: [string, Wait][] = [];
      items.forEach((item, index) => {
        if (typeof item === 'string') {
          const position = free.findIndex(({ name }) => name === item);
          if (position >= 0) {
            [items[index]] = free.splice(position, 1);
          } else {
            ownWaits.unshift([item, { items, index }]);
          }
        }
      });
      for (const [name, own] of ownWaits) {
        waits.set(name, [...(waits.get(name) ?? []), own]);
      }
    }
    if (wait) {
      wait.items[wait.index] = record;
    } else if (record.type !== 'Experience') {
      free.push(record);
    }
  }
  for (const record of records) {
    if (Array.isArray(record.items)) {
      record.items = record.items.filter((item) => typeof item !== 'string');
    }
  }
  return free;
}

/** What has a box, but is in no scene or layer, can't be shown. */
function sectionOf({ type, layerType, container }: LayerConfiguration) {
  if (type === 'Scene') {
    return 'scenes';
  }
  if (layerType === 'experienceBackground') {
    return 'backgroundLayers';
  }
  if (layerType === 'experienceForeground') {
    return 'foregroundLayers';
  }
  return container || type === 'Layer' ? undefined : 'interfaceAssets';
}

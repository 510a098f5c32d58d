/*
 * Guards the tables of stored names against gaps: each element type needs an entry in the
 * properties dictionary, and each name that its behaviours declare must be known under that type.
 * The expected names are derived from class metadata and the behaviour tables, then looked up in
 * the three dictionaries.
 */
import { Factory } from '../core/declaration/factory';
import { MetadataService } from '../core/declaration/metadata-service';
import type { PTADictionaryDeclaration } from '../core/dictionaries/pta-dictionary';
import { PTADictionaryService } from '../core/dictionaries/pta-dictionary-service';
import * as behaviorTables from '../loading/conversion/tables/behavior-tables';
import * as collectionBehaviorTables from '../loading/conversion/tables/collection-behavior-tables';
import '../loading/conversion/tables/index';
import '../runtime/index';
import { modulesByType } from './component-resolver-service';

const { PropertiesDictionary, TriggersDictionary, ActionsDictionary } = PTADictionaryService;

/** Layers take in no names of frames, and no stored experience holds the player's own keyboard. */
const exceptions = ['Layer', 'VirtualKeyboard'];
/**
 * The four names added by hand are checked along with the types that have a module in the
 * resolver.
 */
const types = [...modulesByType.keys(), 'Experience', 'Scene', 'Group', 'GlobalVariable'].filter(
  (type) => !exceptions.includes(type),
);

/**
 * Pairs each table with its export name less `PTADictionary`. The remainder has to equal the
 * `kv:origin` of the members, or the table is passed over in `namesFromBehaviors`.
 */
const tablesByBehavior = Object.entries<PTADictionaryDeclaration>({
  ...behaviorTables,
  ...collectionBehaviorTables,
}).map(([name, table]) => [name.replace('PTADictionary', ''), table] as const);

/** The stored names of all behaviours that the class of a type lists or inherits. */
function namesFromBehaviors(type: string): string[] {
  const members = MetadataService.fetchMetadatasFromClass(Factory.getConstructorByName(type)!);
  // Many members share one origin, so a set leaves each behaviour once.
  const behaviors = new Set(Object.values(members).map((member) => member['kv:origin']));
  return tablesByBehavior.flatMap(([behavior, { properties, triggers, actions }]) =>
    behaviors.has(behavior) ? Object.keys({ ...properties, ...triggers, ...actions }) : [],
  );
}

it('every type has a table of stored names, which takes in those of its behaviours', async () => {
  // All modules are loaded before any class is looked up by name, because `namesFromBehaviors`
  // relies on finding a constructor.
  await Promise.all([...modulesByType.values()].map((load) => load()));
  expect(types.filter((type) => !(type in PropertiesDictionary))).toEqual([]);
  // Collects `type: name` pairs instead of stopping at the first gap, so that a failure lists them
  // all.
  const missing = types.flatMap((type) => {
    const known = {
      ...PropertiesDictionary[type],
      ...TriggersDictionary[type],
      ...ActionsDictionary[type],
    };
    return namesFromBehaviors(type)
      .filter((name) => !(name in known))
      .map((name) => `${type}: ${name}`);
  });
  expect(missing).toEqual([]);
});

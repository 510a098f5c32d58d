import { MetadataService, type MetadataRecords } from '../../core/declaration/metadata-service';
import type { Class } from '../../core/declaration/metadata-store';
import { PropagatingProperty } from '../../core/observation/propagating-property';

/** Read for every item, hence derived once for each class's set of records. */
const namesOfRecords = new WeakMap<Readonly<MetadataRecords>, readonly string[]>();

/** Visits each member of the object whose value goes down to the items below it. */
export function forEachPropagatingMember(
  owner: object,
  visit: (name: string, property: PropagatingProperty) => void,
): void {
  for (const name of namesOf(owner)) {
    const property = (owner as Record<string, unknown>)[name];
    if (property instanceof PropagatingProperty) {
      visit(name, property);
    }
  }
}

/** Hands each of these values on, now and whenever it changes. Gives the function that ends it. */
export function followPropagatingMembers(
  owner: object,
  handOn: (name: string, value: unknown) => void,
): () => void {
  const endings: (() => void)[] = [];
  forEachPropagatingMember(owner, (name, property) => {
    const listener = (value: unknown) => {
      handOn(name, value);
    };
    property.subscribeToResultingValueChanged(listener);
    endings.push(() => {
      property.unsubscribeFromResultingValueChanged(listener);
    });
    listener(property.resultingValue);
  });
  return () => {
    endings.forEach((end) => {
      end();
    });
  };
}

function namesOf(owner: object): readonly string[] {
  const records = MetadataService.fetchMetadatasFromClass(
    owner.constructor as unknown as Class,
    'property',
    'kv:propagatingMethod',
  );
  let names = namesOfRecords.get(records);
  if (!names) {
    names = Object.keys(records);
    namesOfRecords.set(records, names);
  }
  return names;
}

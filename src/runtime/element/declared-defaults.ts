import { createDefault } from '../../core/declaration/declared-default';
import { MetadataService, type MetadataRecords } from '../../core/declaration/metadata-service';
import { isPresent } from '../../core/utils/is-present';

interface DeclaredDefault {
  member: string;
  value: unknown;
  isPropagating: boolean;
}

/** Read for every new object, hence derived once for each class's set of records. */
const defaultsOfRecords = new WeakMap<Readonly<MetadataRecords>, readonly DeclaredDefault[]>();

/**
 * Stores the declared defaults of an element, or of its container, in the members that its
 * configuration does not set. Members that combine their value with an inherited one always need one.
 * The default null stands for no value: such a member stays absent.
 */
export function storeDeclaredDefaults(
  target: object,
  element: object,
  isConfigured: (member: string) => boolean,
): void {
  for (const { member, value, isPropagating } of defaultsOf(target)) {
    if (isPropagating || !isConfigured(member)) {
      (target as Record<string, unknown>)[member] = createDefault(value, element);
    }
  }
}

function defaultsOf(target: object): readonly DeclaredDefault[] {
  const records = MetadataService.fetchMetadatasFromInstance(target, 'property');
  let defaults = defaultsOfRecords.get(records);
  if (!defaults) {
    defaults = Object.entries(records)
      .map(([member, metadata]) => ({
        member,
        value: metadata['kv:defaultValue'],
        isPropagating: 'kv:propagatingMethod' in metadata,
      }))
      .filter(({ value, isPropagating }) => isPresent(value) || isPropagating);
    defaultsOfRecords.set(records, defaults);
  }
  return defaults;
}

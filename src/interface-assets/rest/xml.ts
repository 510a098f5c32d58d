import { XMLBuilder, XMLParser, XMLValidator } from 'fast-xml-parser';
import type { DataSchema } from '../../core/binding/schema-wrapper';
import { isPlainRecord } from '../../core/utils/is-plain-record';

const parser = new XMLParser({
  ignoreDeclaration: true,
  ignorePiTags: true,
  ignoreAttributes: false,
  attributeNamePrefix: '',
  removeNSPrefix: true,
  htmlEntities: true,
  // A postcode keeps its zero.
  numberParseOptions: { leadingZeros: false, hex: false, eNotation: false },
});

export function writeXml(rootName: string, children: Record<string, unknown>): string {
  return new XMLBuilder().build({ [rootName]: children });
}

/** The content of the document element; a text that is no XML stays as it is. */
export function readXml(text: string, schema: DataSchema | undefined): unknown {
  if (XMLValidator.validate(text) !== true) {
    return text;
  }
  const document = parser.parse(text) as Record<string, unknown>;
  return restoreLists(Object.values(document).at(-1) ?? document, schema);
}

/** XML shows a list only by repeating an element: the schema tells the lists of one item, or of none. */
function restoreLists(value: unknown, schema: DataSchema | undefined): unknown {
  if (schema?.type === 'array') {
    return (value === '' ? [] : [value].flat()).map((item) => restoreLists(item, schema.items));
  }
  const members = new Map(Object.entries(schema?.properties ?? {}));
  if (members.size === 0 || (value !== '' && !isPlainRecord(value))) {
    return value;
  }
  const emptyLists = [...members]
    .filter(([name, { type }]) => type === 'array' && !holds(value, name))
    .map(([name]) => [name, []]);
  const children = Object.entries(value).map(([name, child]) => [
    name,
    members.has(name) ? restoreLists(child, members.get(name)) : restoreLevelBelow(child, members),
  ]);
  return Object.fromEntries([...emptyLists, ...children]);
}

function restoreLevelBelow(value: unknown, members: ReadonlyMap<string, DataSchema>): unknown {
  return isPlainRecord(value)
    ? Object.fromEntries(
        Object.entries(value).map(([name, child]) => [
          name,
          restoreLists(child, members.get(name)),
        ]),
      )
    : value;
}

/** Wrappers look for their members one level down too. */
function holds(value: object | string, name: string): boolean {
  return [value, ...Object.values(value)].some(
    (level) => isPlainRecord(level) && Object.hasOwn(level, name),
  );
}

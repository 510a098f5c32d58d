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

/** A declaration that can be read byte by byte is not in UTF-16, though .NET services say so. */
const declaredCharset = /^\s*<\?xml[^>]*?\sencoding\s*=\s*["'](?!utf-?16)([^"']+)/i;

/** A mark that begins the texts of two bytes a letter, whose declaration can't be read before. */
const byteOrders = new Map([
  ['\xff\xfe', 'utf-16le'],
  ['\xfe\xff', 'utf-16be'],
]);

/** By the charset of the content type, else of the XML declaration, else as UTF-8. */
export function decodeXml(bytes: Uint8Array<ArrayBuffer>, contentType: string): string {
  const start = String.fromCharCode(...bytes.subarray(0, 200));
  const charset =
    byteOrders.get(start.slice(0, 2)) ??
    /charset\s*=\s*["']?([^\s"';]+)/i.exec(contentType)?.[1] ??
    declaredCharset.exec(start)?.[1];
  try {
    return new TextDecoder(charset).decode(bytes);
  } catch {
    // The label names no charset.
    return new TextDecoder().decode(bytes);
  }
}

/** The content of the document element; a text that is no XML stays as it is. */
export function readXml(text: string, schema: DataSchema | undefined): unknown {
  if (XMLValidator.validate(text) !== true) {
    return text;
  }
  const document = parser.parse(text) as Record<string, unknown>;
  return fitToSchema(Object.values(document).at(-1) ?? document, schema);
}

/**
 * XML shows a list only by repeating an element: the schema tells the lists of one item, or of none. And
 * only the schema tells that an element with attributes stands for its text.
 */
function fitToSchema(value: unknown, schema: DataSchema | undefined): unknown {
  if (schema?.type === 'array') {
    return (value === '' ? [] : [value].flat()).map((item) => fitToSchema(item, schema.items));
  }
  if (schema && schema.type !== 'object') {
    return Array.isArray(value)
      ? value.map((item) => readLeaf(item, schema))
      : readLeaf(value, schema);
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
    members.has(name) ? fitToSchema(child, members.get(name)) : fitLevelBelow(child, members),
  ]);
  return Object.fromEntries([...emptyLists, ...children]);
}

/** Without a type, it may be meant to give the whole record. */
function readLeaf(value: unknown, { type }: DataSchema): unknown {
  return isPlainRecord(value) ? (value['#text'] ?? (type ? '' : value)) : value;
}

function fitLevelBelow(value: unknown, members: ReadonlyMap<string, DataSchema>): unknown {
  return isPlainRecord(value)
    ? Object.fromEntries(
        Object.entries(value).map(([name, child]) => [name, fitToSchema(child, members.get(name))]),
      )
    : value;
}

/** Wrappers look for their members one level down too. */
function holds(value: object | string, name: string): boolean {
  return [value, ...Object.values(value)].some(
    (level) => isPlainRecord(level) && Object.hasOwn(level, name),
  );
}

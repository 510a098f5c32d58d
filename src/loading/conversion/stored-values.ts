import { decodeText } from '../../core/utils/decode-text';
import { hyphenateStretch } from '../../core/utils/hyphenate-stretch';
import type { Conversion, ConversionSettings } from './conversion';

const folderOfFiles = 'player://data';
const folderOfDefaults = `${folderOfFiles}/DefaultAssets`;

/** The address of a file that a stored experience names. Other values come back unchanged. */
export function parseResource<Value>(value: Value, settings: ConversionSettings): Value | string {
  if (typeof value !== 'string' || !value.startsWith(folderOfFiles)) {
    return value;
  }
  const path = value.slice(folderOfFiles.length);
  if (!encodesFileNames(settings)) {
    return settings.folder + path;
  }
  // Most names are stored as plain text, some encoded.
  const steps = decodeText(path.slice(1)).split('/');
  return [settings.folder, ...steps.map(encodeURIComponent)].join('/');
}

export function encodesFileNames(settings: ConversionSettings): boolean {
  return (settings.enableResourceUriEncode ?? true) && settings.folder.startsWith('http');
}

/** A stored value without what only the stored format knows: its way to name files, lists and fonts. */
export function convertValue(value: unknown, conversion: Conversion): unknown {
  if (typeof value === 'string') {
    return convertText(value, conversion);
  }
  if (Array.isArray(value)) {
    return value.map((entry: unknown) =>
      isRecord(entry) && isRecord(entry['listItem'])
        ? convertValue(entry['listItem']['value'], conversion)
        : entry,
    );
  }
  const isFont = isRecord(value) && 'style' in value && 'weight' in value;
  return isFont && typeof value['stretch'] === 'string'
    ? { ...value, stretch: hyphenateStretch(value['stretch']) }
    : value;
}

export function isRecord(value: unknown): value is Record<string, unknown> {
  return typeof value === 'object' && value !== null;
}

/** Stores a value under a name that comes from a file. A value that isn't given leaves the default. */
export function storeValue(values: Record<string, unknown>, name: string, value: unknown): void {
  if (value !== undefined && name !== '__proto__') {
    values[name] = value;
  }
}

function convertText(text: string, conversion: Conversion): string {
  if (!text.startsWith(folderOfFiles)) {
    return text;
  }
  if (text.startsWith(folderOfDefaults)) {
    return `assets/defaultAssets${text.slice(folderOfDefaults.length)}`;
  }
  const address = parseResource(text, conversion.settings);
  const resource = conversion.findResource(address);
  return resource ? `player://resources/${resource.korvelId}` : address;
}

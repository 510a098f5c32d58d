/*
 * Converts the stored list of files, fonts and styles into numbered resource configurations. The
 * type decides the form, and for files the extension does too; dependencies and alternates have
 * their addresses resolved by the same parseResource as the main file.
 */
import type {
  FileConfiguration,
  FontFaceConfiguration,
  ResourceConfiguration,
} from '../../core/element-json/records';
import { isPresent } from '../../core/utils/is-present';
import type { ConversionSettings } from './conversion';
import type { StoredDependency, StoredResource } from './stored-experience';
import { parseResource } from './stored-values';

/** Resources are numbered as they are stored, those that name no file included. */
export function convertResources(
  stored: readonly StoredResource[] | undefined,
  settings: ConversionSettings,
): ResourceConfiguration[] {
  // Numbers are given before the empty entries are filtered out, so gaps remain: of an empty entry
  // and a photo, only the photo is left, with number 2.
  return (stored ?? [])
    .map((resource, index) => convertResource(resource, index + 1, settings))
    .filter(isPresent);
}

function convertResource(
  stored: StoredResource,
  korvelId: number,
  settings: ConversionSettings,
): ResourceConfiguration | null {
  const { type, defaultValue, length, width, height, lastModificationDate } = stored;
  const dependencies = stored.dependencies?.map((file) => convertDependency(file, settings));
  // The value of a font is its family name, so it must not be resolved as an address.
  if (type === 'font') {
    return { korvelId, type, uri: defaultValue, dependencies };
  }
  if (type !== 'uri' && type !== 'generated') {
    // Only the converter itself reads these, for the experience's style.
    return { ...stored, korvelId } as ResourceConfiguration;
  }
  if (!defaultValue) {
    return null;
  }
  const uri = parseResource(defaultValue, settings);
  // Scripts and descriptors keep their stored type, while any other file becomes "media", even one
  // stored as "generated".
  if (/\.(kvd|js)$/.test(defaultValue)) {
    return { korvelId, type, uri, properties: { length, lastModificationDate }, dependencies };
  }
  return {
    korvelId,
    type: 'media',
    uri,
    properties: { length, width, height, lastModificationDate },
    dependencies,
    alternates: stored.alternates?.map(({ value, ...size }) => ({
      uri: parseResource(value, settings),
      ...pickFileFields(size),
    })),
  };
}

/**
 * Faces that are stored ready-made win over those combined from infos.
 */
function convertDependency(
  { URI, fontFaces, infos, ...file }: StoredDependency,
  settings: ConversionSettings,
): FileConfiguration {
  return {
    uri: parseResource(URI, settings),
    ...pickFileFields(file),
    fontFaces: fontFaces ?? (infos && combineFontFaces(infos)),
  };
}

function pickFileFields({ length, width, height, lastModificationDate }: FileConfiguration) {
  return { length, width, height, lastModificationDate };
}

/** One face for every combination of the listed styles, weights and stretches. */
function combineFontFaces({
  fontStyle,
  fontWeight,
  fontStretch,
}: NonNullable<StoredDependency['infos']>): FontFaceConfiguration[] {
  // "normal, italic" with "400, 700" and "normal" gives 2 × 2 × 1 = 4 faces, the style changing
  // slowest.
  return split(fontStyle).flatMap((style) =>
    split(fontWeight).flatMap((weight) =>
      split(fontStretch).map((stretch) => ({ style, weight, stretch })),
    ),
  );
}

/**
 * A missing list counts as one undefined value. An empty list would leave no combinations at all.
 */
function split(list: string | undefined): (string | undefined)[] {
  return list?.split(', ') ?? [undefined];
}

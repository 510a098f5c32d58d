/*
 * Finds a stored style by its path and turns it into a kebab-case name with a set of CSS custom
 * properties. Values that hold a defaultValue are files and become CSS urls, the rest go through
 * convertValue.
 */
import type { StyleConfiguration } from '../../core/element-json/records';
import { toCssUrl } from '../../core/utils/css-url';
import { isPresent } from '../../core/utils/is-present';
import { toKebabCase } from '../../core/utils/kebab-case';
import type { Conversion } from './conversion';
import type { StoredResource } from './stored-experience';
import { convertValue, isRecord, parseResource, storeValue } from './stored-values';

/** The style lies among the resources; the last step of the path is its key. */
export function convertExperienceStyle(
  path: string,
  conversion: Conversion,
): StyleConfiguration | undefined {
  // Without a slash lastIndexOf gives -1, so the slice starts at 0 and the whole path is the key.
  const key = path.slice(path.lastIndexOf('/') + 1);
  const stored = conversion.resources.find((resource) => resource['key'] === key);
  if (!stored) {
    return undefined;
  }
  const { defaultValue = '', templates } = stored as StoredResource;
  const properties: StyleConfiguration['properties'] = {};
  // Just the first template counts; a style without templates ends up with no properties.
  for (const { name, value } of templates?.[0].assetTemplate.properties ?? []) {
    const isFile = isRecord(value) && isPresent(value['defaultValue']);
    storeValue(
      properties,
      `--${toKebabCase(name)}`,
      isFile
        ? toCssUrl(String(parseResource(value['defaultValue'], conversion.settings)))
        : convertValue(value, conversion),
    );
  }
  return { name: toKebabCase(defaultValue), properties };
}

import type { StyleConfiguration } from '../../core/element-json/records';
import { toCssUrl } from '../../core/utils/css-url';
import { isPresent } from '../../core/utils/is-present';
import { toKebabCase } from '../../core/utils/kebab-case';
import type { Conversion } from './conversion';
import type { StoredResource } from './stored-experience';
import { convertValue, isRecord, parseResource } from './stored-values';

/** The style lies among the resources; the last step of the path is its key. */
export function convertExperienceStyle(
  path: string,
  conversion: Conversion,
): StyleConfiguration | undefined {
  const key = path.slice(path.lastIndexOf('/') + 1);
  const stored = conversion.resources.find((resource) => resource['key'] === key) as
    StoredResource | undefined;
  if (!stored) {
    return undefined;
  }
  const properties = stored.templates?.[0].assetTemplate.properties ?? [];
  return {
    name: toKebabCase(stored.defaultValue ?? ''),
    properties: Object.fromEntries(
      properties.map(({ name, value }) => [`--${toKebabCase(name)}`, convertSetting(value)]),
    ),
  };

  function convertSetting(value: unknown) {
    return isRecord(value) && isPresent(value['defaultValue'])
      ? toCssUrl(String(parseResource(value['defaultValue'], conversion.settings)))
      : (convertValue(value, conversion) as string | number | boolean);
  }
}

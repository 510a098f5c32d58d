import { MetadataService } from '../declaration/metadata-service';
import type { PositionMap } from '../declaration/metadata-store';
import type { TriggerProperties } from '../declaration/tree-event';

/** Every trigger with arguments carries these beside the declared ones. */
const sourceNames: readonly string[] = ['originalSource', 'bubblingSource'];

/** The argument of a raised trigger by its declared name; null when the trigger has none of that name. */
export function readTriggerArgument(
  name: string,
  properties: TriggerProperties | null | undefined,
  triggerName: string | null | undefined,
): unknown {
  const source = properties?.['originalSource'];
  if (!properties || typeof source !== 'object' || source === null) {
    return null;
  }
  const triggers = MetadataService.fetchMetadatasFromInstance(source, 'trigger');
  const trigger = Object.values(triggers).find((metadata) => metadata['kv:name'] === triggerName);
  if (!trigger) {
    return null;
  }
  if (sourceNames.includes(name)) {
    return properties[name];
  }
  const declaredNames = (trigger['kv:paramName'] ?? {}) as PositionMap<string>;
  const position = Object.keys(declaredNames).find((key) => declaredNames[Number(key)] === name);
  if (position === undefined) {
    return null;
  }
  // Arguments are kept under the method's own parameter names, which members declared at run time do not record.
  const keys = (trigger['kv:params'] ?? declaredNames) as PositionMap<string>;
  return properties[keys[Number(position)]];
}

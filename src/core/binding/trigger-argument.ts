import { MetadataService } from '../declaration/metadata-service';
import type { PositionMap } from '../declaration/metadata-store';
import type { TriggerProperties } from '../declaration/tree-event';
import { splitPath } from './binding-text';

/** Every trigger with arguments carries these beside the declared ones. */
const sourceNames: readonly string[] = ['originalSource', 'bubblingSource'];

/**
 * The argument of a raised trigger by its declared name; null when the trigger has none of that name. The
 * path may hold several names: the first that the trigger knows counts, if need be in another letter case.
 */
export function readTriggerArgument(
  path: string,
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
  const declaredNames = (trigger['kv:paramName'] ?? {}) as PositionMap<string>;
  // Arguments are kept under the method's own parameter names, which members declared at run time do not record.
  const keys = (trigger['kv:params'] ?? declaredNames) as PositionMap<string>;
  const keysByName = new Map(sourceNames.map((name) => [name, name]));
  for (const [position, name] of Object.entries(declaredNames)) {
    if (!keysByName.has(name)) {
      keysByName.set(name, keys[Number(position)]);
    }
  }
  const name = findName([path, ...splitPath(path)], [...keysByName.keys()]);
  return name === undefined ? null : properties[keysByName.get(name)!];
}

function findName(wantedNames: readonly string[], names: readonly string[]): string | undefined {
  for (const wanted of wantedNames) {
    const name =
      names.find((candidate) => candidate === wanted) ??
      names.find((candidate) => candidate.toLowerCase() === wanted.toLowerCase());
    if (name !== undefined) {
      return name;
    }
  }
  return undefined;
}

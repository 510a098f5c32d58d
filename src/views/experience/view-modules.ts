import { Factory } from '../../core/declaration/factory';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { findComponentResolver } from '../../runtime/experience/component-resolver';
import { isVirtualKeyboardNeeded } from '../../runtime/experience/virtual-keyboard';

const childMembers = [
  'interfaceAssets',
  'scenes',
  'backgroundLayers',
  'foregroundLayers',
  'items',
  'dataTemplate',
  // A data feed may hold its own interface asset, in `dataSource.configuration`.
  'dataSource',
  'configuration',
];

/** Registered from the start, because plug-ins share their classes. Their modules bring the data protocol. */
const typesWithLateProtocol = new Set(['HCMSBase']);

/** Loads model and view of every type that the element JSON uses, or of what is shown in its place. */
export async function importAssetsAndCollections(json: unknown): Promise<void> {
  const resolver = findComponentResolver();
  // No element JSON names it, and the experience looks for its service as soon as it is built.
  if (isVirtualKeyboardNeeded()) {
    await resolver?.importComponentForType('VirtualKeyboard');
  }
  const types = findTypes(json);
  const loads = [...types.keys()].filter(isToLoad).map((type) => {
    LoggerService.debug(LogLevel.Verbose, 'player', `import component for ${type}.`);
    const load = resolver?.importComponentForType(type);
    // The first failure is thrown below. The browser would report the others.
    load?.catch(() => undefined);
    return { type, load };
  });
  for (const { type, load } of loads) {
    if ((await load) || Factory.getConstructorByName(type)) {
      continue;
    }
    for (const fallback of types.get(type)!) {
      if (!Factory.getConstructorByName(fallback)) {
        const message = `import component ${fallback} as fallback for ${type}.`;
        LoggerService.debug(LogLevel.Verbose, 'player', message);
        await resolver?.importComponentForType(fallback);
      }
    }
  }
}

function isToLoad(type: string): boolean {
  return !Factory.getConstructorByName(type) || typesWithLateProtocol.has(type);
}

/** Each type, children before their parent, with the types that the factory would build in its place. */
function findTypes(json: unknown, types = new Map<string, Set<string>>()) {
  if (Array.isArray(json)) {
    json.forEach((entry) => findTypes(entry, types));
  } else if (typeof json === 'object' && json !== null) {
    const node = json as Record<string, unknown>;
    childMembers.forEach((member) => findTypes(node[member], types));
    const { type, items } = node;
    if (typeof type === 'string') {
      types.set(type, (types.get(type) ?? new Set<string>()).add(items ? 'AssetGrid' : 'Text'));
    }
  }
  return types;
}

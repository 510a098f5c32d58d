import { MetadataService, type MetadataRecords } from './metadata-service';
import { type Class, defineMetadata } from './metadata-store';
import type { AnyFunction } from './parameters';

export type HookType =
  | 'element:initialize'
  | 'element:applyConfiguration'
  | 'element:containerChanged'
  | 'element:stateChanged'
  | 'element:dispose'
  | 'collection:setContainerToItem';

/** Declares a method that is called at a fixed moment of an element's life. */
export function LifeCycleHook(options: { hookType: HookType }): MethodDecorator {
  return (target, propertyKey) => {
    defineMetadata(target, propertyKey as string, 'kv:dataType', 'lifeCycleHook');
    defineMetadata(target, propertyKey as string, 'kv:hookType', options.hookType);
  };
}

/** Member names by hook name, for each set of hook records (one per class). */
const hooksOfRecords = new WeakMap<Readonly<MetadataRecords>, Map<unknown, string[]>>();

export class LifeCycleHookService {
  /** Calls the object's hooks of that name; a failing hook makes the call fail. */
  static callHooks(
    object: object | null | undefined,
    hookType: HookType,
    ...args: unknown[]
  ): void {
    if (!object) {
      return;
    }
    const members = hooksOf(object).get(hookType);
    if (members) {
      for (const member of members) {
        const hook = (object as Record<string, unknown>)[member];
        if (typeof hook === 'function') {
          (hook as AnyFunction).apply(object, args);
        }
      }
    }
  }
}

function hooksOf(object: object): Map<unknown, string[]> {
  const records = MetadataService.fetchMetadatasFromClass(
    object.constructor as unknown as Class,
    'lifeCycleHook',
    'kv:hookType',
  );
  let hooks = hooksOfRecords.get(records);
  if (!hooks) {
    hooks = new Map();
    for (const [member, metadata] of Object.entries(records)) {
      const members = hooks.get(metadata['kv:hookType']);
      if (members) {
        members.push(member);
      } else {
        hooks.set(metadata['kv:hookType'], [member]);
      }
    }
    hooksOfRecords.set(records, hooks);
  }
  return hooks;
}

/*
 * Turns decorated methods into events that the trigger engine handles. Declaring one records its
 * metadata and parameter names; calling it pairs the arguments with those names and passes them
 * on. The engine is looked up by its service name at each call, so a trigger raised before the
 * engine is registered has no effect.
 */
import { isContainer, isElement } from './brands';
import { EElementState } from './element-state';
import { defineMetadata } from './metadata-store';
import { type AnyFunction, recordParameterNames } from './parameters';
import { ServiceRegistry } from './service-registry';
import { EPropagationMode, type TriggerProperties, type TriggerReceiver } from './tree-event';

export interface TriggerOptions {
  /** The event name, such as "Tapped". */
  name: string;
  displayName?: string;
  description?: string;
  propagationMode?: EPropagationMode;
  propagationDirection?: number;
  /** Whether the trigger may be raised before its element is loaded. */
  raisedBeforeLoad?: boolean;
}

/** Declares an event. Calling the method raises it; the method's own body never runs. */
export function Trigger(options: TriggerOptions): MethodDecorator {
  return (target, propertyKey, descriptor) => {
    const member = propertyKey as string;
    // The names must be taken from the declared method before it is replaced below, since the
    // replacement has only a rest parameter.
    const names = recordParameterNames(target, member, descriptor.value as AnyFunction);
    recordTrigger(target, member, options);
    // An arrow function would not do: `this` has to be the object on which the trigger is called.
    const raise = function (this: object, ...args: unknown[]) {
      if (options.raisedBeforeLoad || isOwnerLoaded(this)) {
        raiseTrigger(this, options, names, args);
      }
    };
    descriptor.value = raise as typeof descriptor.value;
  };
}

/** The keys that declared and injected triggers have in common. */
export function recordTrigger(target: object, member: string, options: TriggerOptions): void {
  defineMetadata(target, member, 'kv:dataType', 'trigger');
  defineMetadata(target, member, 'kv:name', options.name);
  if (options.displayName) {
    defineMetadata(target, member, 'kv:displayName', options.displayName);
  }
  if (options.description) {
    defineMetadata(target, member, 'kv:description', options.description);
  }
}

export function raiseTrigger(
  owner: object,
  options: TriggerOptions,
  parameterNames: readonly string[],
  args: unknown[],
): void {
  let properties: TriggerProperties | undefined;
  if (parameterNames.length > 0) {
    properties = Object.create(null) as TriggerProperties;
    for (const [position, name] of parameterNames.entries()) {
      // Names `a` and `b` called with 5 alone give `{ a: 5, b: null }`, whereas an undefined that
      // is passed explicitly stays undefined.
      properties[name] = position < args.length ? args[position] : null;
    }
  }
  const engine = ServiceRegistry.getService('TriggerActionEngine') as TriggerReceiver | undefined;
  engine?.triggerEvent(
    owner,
    owner,
    undefined,
    options.name,
    properties,
    options.propagationMode ?? EPropagationMode.None,
    options.propagationDirection ?? 0,
  );
}

/**
 * An element answers for itself and a container through its parent, so a container without parent
 * counts as not loaded. Any other object may raise triggers at once.
 */
function isOwnerLoaded(owner: object): boolean {
  if (isElement(owner)) {
    return owner.state === EElementState.Loaded;
  }
  return !isContainer(owner) || owner.parent?.state === EElementState.Loaded;
}

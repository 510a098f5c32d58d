import { type Stored, runQuietly } from './member-storage';
import {
  type Class,
  type MemberMetadata,
  defineMetadata,
  getMemberMetadata,
} from './metadata-store';
import { classNameOf } from './metadata-service';

export interface InjectOptions {
  behaviors?: readonly Class[];
}

/** Copies behaviours into a class without registering it as an element type. */
export function Inject(options: InjectOptions): (type: Class) => void {
  return (type) => {
    injectBehaviors(type, options);
  };
}

/**
 * Copies every member of the behaviours, and of their base classes, into the class. What the class
 * declares itself wins over a behaviour; among behaviours the first wins.
 */
export function injectBehaviors(type: Class, options?: InjectOptions): void {
  const behaviors = collectBehaviors(options?.behaviors ?? []);
  const ownMembers = new Set(Object.getOwnPropertyNames(type.prototype));
  for (const behavior of behaviors) {
    injectMembers(type, behavior, ownMembers);
    injectDefaults(type, behavior);
  }
}

/** The behaviours and their base classes, breadth first, each once. */
function collectBehaviors(behaviors: readonly Class[]): Set<Class> {
  const collected = new Set<Class>();
  let level = behaviors;
  while (level.length > 0) {
    level.forEach((behavior) => collected.add(behavior));
    level = level.map(baseOf).filter((base) => base !== undefined);
  }
  return collected;
}

function baseOf(type: Class): Class | undefined {
  const base = Object.getPrototypeOf(type) as Class;
  return base === Function.prototype ? undefined : base;
}

function injectMembers(type: Class, behavior: Class, ownMembers: ReadonlySet<string>): void {
  const target = type.prototype as object;
  const source = behavior.prototype as object;
  for (const [member, descriptor] of Object.entries(Object.getOwnPropertyDescriptors(source))) {
    if (member === 'constructor') {
      continue;
    }
    if (Object.hasOwn(target, member)) {
      if (!ownMembers.has(member) && !isSilentClash(target, member, behavior)) {
        console.warn(
          `Cannot inject property "${member}" from "${classNameOf(behavior)}" in "${classNameOf(type)}" because it already exists.`,
        );
      }
      continue;
    }
    const metadata = getMemberMetadata(source, member);
    if (metadata?.['kv:doNotInject'] !== 'true') {
      Object.defineProperty(target, member, descriptor);
      copyMetadata(target, member, metadata, behavior);
    }
  }
}

function copyMetadata(
  target: object,
  member: string,
  metadata: MemberMetadata | undefined,
  behavior: Class,
): void {
  if (!metadata) {
    return;
  }
  for (const [key, value] of Object.entries(metadata)) {
    defineMetadata(target, member, key, value);
  }
  if (!('kv:origin' in metadata)) {
    defineMetadata(target, member, 'kv:origin', classNameOf(behavior));
  }
}

/** A member that came from the behaviour itself, or from one of its bases, is no clash. */
function isSilentClash(target: object, member: string, behavior: Class): boolean {
  const origin = getMemberMetadata(target, member)?.['kv:origin'];
  if (origin === 'KorvelElement') {
    return true;
  }
  for (let type: Class | undefined = behavior; type; type = baseOf(type)) {
    if (classNameOf(type) === origin) {
      return true;
    }
  }
  return false;
}

/** Fields exist on instances only, so their defaults are read from one that is thrown away. */
function injectDefaults(type: Class, behavior: Class): void {
  const target = type.prototype as object;
  const instance = runQuietly(() => new (behavior as unknown as new () => object)());
  for (const field of Object.keys(instance)) {
    if (!Object.hasOwn(target, field)) {
      defineDefault(target, field, field, (instance as Record<string, unknown>)[field]);
    }
  }
  // Declared members that the behaviour initialises keep their values in hidden fields.
  for (const key of Object.getOwnPropertySymbols(instance)) {
    if (!Object.hasOwn(target, key)) {
      defineDefault(target, key, String(key.description), (instance as Stored)[key]);
    }
  }
}

function defineDefault(target: object, key: PropertyKey, name: string, value: unknown): void {
  if (typeof value !== 'object' || value === null) {
    if (typeof value === 'function') {
      warnUnsupportedDefault(name, value);
      return;
    }
    defineField(target, key, value);
    return;
  }
  const copy = copierOf(value);
  if (!copy) {
    warnUnsupportedDefault(name, value);
    return;
  }
  Object.defineProperty(target, key, {
    get(this: object) {
      const own = copy();
      defineField(this, key, own);
      return own;
    },
    set(this: object, given: unknown) {
      defineField(this, key, given);
    },
    enumerable: true,
    configurable: true,
  });
}

/** How each instance gets its own copy of a list, a record or an empty map; other objects have none. */
function copierOf(value: object): (() => object) | undefined {
  if (Array.isArray(value)) {
    return () => [...(value as unknown[])];
  }
  if (value instanceof Map && value.size === 0) {
    return () => new Map();
  }
  const prototype = Object.getPrototypeOf(value) as unknown;
  return prototype === Object.prototype || prototype === null ? () => ({ ...value }) : undefined;
}

function defineField(object: object, key: PropertyKey, value: unknown): void {
  Object.defineProperty(object, key, {
    value,
    writable: true,
    enumerable: true,
    configurable: true,
  });
}

function warnUnsupportedDefault(field: string, value: unknown): void {
  console.warn(`Unsupported default value to inject for property '${field}': '${String(value)}`);
}

import { PropagatingProperty, type PropagatingMethod } from '../observation/propagating-property';
import { RenderEngine } from '../pipeline/render-engine';
import { isPresent } from '../utils/is-present';
import { isSameValue } from '../utils/same-value';
import { TypeConversionService } from '../values/type-conversion-service';
import type { ValueType } from '../values/value-type';
import { isContainer, isElement } from './brands';
import { createDefault } from './declared-default';
import { type Stored, isQuiet, storageKey } from './member-storage';
import { defineMetadata } from './metadata-store';

export interface PropertyMetadataOptions {
  displayName?: string;
  description?: string;
  /** The value itself, or a function of the owner that gives it. */
  defaultValue?: unknown;
  minValue?: number;
  maxValue?: number;
  readOnly?: boolean;
  type?: ValueType;
  /** The type of the entries of a list. */
  itemType?: ValueType;
}

export interface PropertyOptions extends PropertyMetadataOptions {
  /** Groups the property in the authoring tool. */
  category?: string;
  /** Gives the resulting value of (local value, inherited value). */
  propagatingMethod?: PropagatingMethod;
  /** Whether a change redraws the owner's view (default: true). */
  affectRendering?: boolean;
  /** Records the declaration only; the member stays a plain field. */
  onlyMetadatas?: boolean;
}

export interface InternalPropertyOptions {
  /** Whether listeners hear of a change at once instead of in the next frame. */
  notifyChangesSync?: boolean;
  /** Whether a change redraws the owner's view (default: false). */
  affectRendering?: boolean;
}

/** What the accessors use of their owner; plain objects offer none of it. */
interface Owner extends Stored {
  korvelId?: number;
  notifyPropertyChanged?(name: string, value: unknown, sync?: boolean): void;
}

/** Declares an observable property that authors, bindings and actions can reach. */
export function Property(options: PropertyOptions): PropertyDecorator {
  return (target, propertyKey) => {
    const member = propertyKey as string;
    recordProperty(target, member, options);
    if (isPresent(options.category) && options.category !== '') {
      defineMetadata(target, member, 'kv:category', options.category);
    }
    if (options.propagatingMethod) {
      defineMetadata(target, member, 'kv:propagatingMethod', options.propagatingMethod);
    }
    if (!options.onlyMetadatas) {
      defineObservableProperty(target, member, options);
    }
  };
}

/** Declares an observable member that is not part of what authors see. */
export function InternalProperty(options: InternalPropertyOptions = {}): PropertyDecorator {
  return (target, propertyKey) => {
    const member = propertyKey as string;
    const key = storageKey(member);
    const { notifyChangesSync = false, affectRendering = false } = options;
    defineAccessor(
      target,
      member,
      function (this: Owner) {
        return this[key];
      },
      function (this: Owner, value: unknown) {
        if (isSameValue(this[key], value)) {
          return;
        }
        this[key] = value;
        if (isQuiet()) {
          return;
        }
        this.notifyPropertyChanged?.(member, value, notifyChangesSync);
        if (affectRendering && isPresent(this.korvelId)) {
          RenderEngine.askComponentUpdate(this);
        }
      },
    );
  };
}

/** The keys that declared and injected properties have in common. */
export function recordProperty(
  target: object,
  member: string,
  options: PropertyMetadataOptions,
): void {
  defineMetadata(target, member, 'kv:dataType', 'property');
  for (const option of ['displayName', 'description'] as const) {
    if (options[option]) {
      defineMetadata(target, member, `kv:${option}`, options[option]);
    }
  }
  for (const option of [
    'defaultValue',
    'minValue',
    'maxValue',
    'readOnly',
    'type',
    'itemType',
  ] as const) {
    if (options[option] !== undefined) {
      defineMetadata(target, member, `kv:${option}`, options[option]);
    }
  }
}

/** The name under which changes of a member are announced: a backing field speaks for its property. */
export function notifiedNameOf(member: string): string {
  return member.startsWith('_') ? member.slice(1) : member;
}

export function clampNumber(value: unknown, minValue?: number, maxValue?: number): unknown {
  if (typeof value !== 'number') {
    return value;
  }
  if (isPresent(minValue) && value < minValue) {
    return minValue;
  }
  return isPresent(maxValue) && value > maxValue ? maxValue : value;
}

function defineObservableProperty(target: object, member: string, options: PropertyOptions): void {
  const key = storageKey(member);
  const notifiedName = notifiedNameOf(member);
  const { type, minValue, maxValue, propagatingMethod, affectRendering = true } = options;
  const hasDefault = isPresent(options.defaultValue);

  const createStored = (owner: Owner, value: unknown) =>
    propagatingMethod
      ? new PropagatingProperty(owner, notifiedName, value, propagatingMethod)
      : value;

  defineAccessor(
    target,
    member,
    function (this: Owner) {
      const stored = this[key];
      if (stored !== undefined || !hasDefault || !readsDefaults(this, key)) {
        return stored;
      }
      const value = createDefault(options.defaultValue, this);
      const converted = type ? TypeConversionService.convert(value, type, this) : value;
      return (this[key] = createStored(this, clampNumber(converted, minValue, maxValue)));
    },
    function (this: Owner, given: unknown) {
      let value = given;
      if (typeof given === 'object' && given instanceof PropagatingProperty) {
        // The property of another object stays that object's.
        value = type || propagatingMethod ? given.localValue : given.resultingValue;
      }
      value = clampNumber(
        type ? TypeConversionService.convert(value, type, this) : value,
        minValue,
        maxValue,
      );
      const stored = this[key];
      if (isSameValue(stored, value) && (stored !== undefined || Object.hasOwn(this, key))) {
        return;
      }

      let notified = value;
      if (stored instanceof PropagatingProperty) {
        stored.localValue = value;
      } else {
        if (propagatingMethod && !Object.hasOwn(this, key)) {
          notified = createStored(this, value);
        }
        this[key] = notified;
      }
      if (isQuiet()) {
        return;
      }
      this.notifyPropertyChanged?.(notifiedName, notified);
      if (affectRendering && isPresent(this.korvelId)) {
        RenderEngine.askComponentUpdate(this);
      }
    },
  );
}

/**
 * Elements and their containers are given their defaults when they are set up. Behaviours are built once on
 * trial, and whatever is stored then would become the value of every element.
 */
function readsDefaults(owner: Owner, key: symbol): boolean {
  return !isQuiet() && !Object.hasOwn(owner, key) && !isElement(owner) && !isContainer(owner);
}

function defineAccessor(
  target: object,
  member: string,
  get: (this: never) => unknown,
  set: (this: never, value: unknown) => void,
): void {
  Object.defineProperty(target, member, {
    get: get as () => unknown,
    set: set as (value: unknown) => void,
    enumerable: true,
    configurable: true,
  });
}

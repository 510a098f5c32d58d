import { TypeConversionService } from '../values/type-conversion-service';
import { type ActionOptions, recordAction } from './action';
import { isElement } from './brands';
import { EElementState } from './element-state';
import { getMemberMetadata } from './metadata-store';
import {
  type AnyFunction,
  type ParameterOptions,
  clampArguments,
  parameterNames,
  recordParameter,
  recordParameterNames,
} from './parameters';
import {
  type PropertyMetadataOptions,
  clampNumber,
  notifiedNameOf,
  recordProperty,
} from './property';
import { type TriggerOptions, raiseTrigger, recordTrigger } from './trigger';

interface Notifier {
  notifyPropertyChanged?(name: string, value: unknown): void;
}

/** Declares members on one object, for data whose members only a configuration names. */
export class PTAInjector {
  /**
   * A getter or setter should reach the object through `this`, not hold it: V8 keeps accessors with the
   * hidden class that similar objects share, so they outlive the object with all that they hold.
   */
  static injectProperty<Target extends object>(
    object: Target,
    member: string,
    options: PropertyMetadataOptions = {},
    getter?: (this: Target) => unknown,
    setter?: (this: Target, value: unknown) => void,
  ): void {
    recordProperty(object, member, options);
    let current = options.defaultValue;
    const store = (given: unknown) => {
      if (options.readOnly) {
        return;
      }
      const clamped = clampNumber(given, options.minValue, options.maxValue);
      current = options.type
        ? TypeConversionService.convert(clamped, options.type, object)
        : clamped;
      (object as Notifier).notifyPropertyChanged?.(notifiedNameOf(member), current);
    };
    Object.defineProperty(object, member, {
      get: getter ?? (() => current),
      set: setter ?? store,
      enumerable: true,
      configurable: true,
    });
  }

  static injectAction(
    object: object,
    member: string,
    method: AnyFunction,
    options?: ActionOptions,
    parameters: readonly ParameterOptions[] = [],
  ): void {
    parameters.forEach((parameter, position) => {
      this.injectParameter(object, member, position, parameter);
    });
    recordParameterNames(object, member, method);
    if (options) {
      recordAction(object, member, options);
    }
    defineMethod(object, member, (...args) => {
      method.apply(object, clampArguments(getMemberMetadata(object, member), args));
    });
  }

  static injectParameter(
    object: object,
    member: string,
    position: number,
    options: ParameterOptions,
  ): void {
    recordParameter(object, member, position, options);
  }

  static injectTrigger(
    object: object,
    member: string,
    method: AnyFunction,
    options: TriggerOptions,
  ): void {
    recordTrigger(object, member, options);
    defineMethod(object, member, (...args) => {
      if (options.raisedBeforeLoad || isLoaded(object)) {
        // Only now, because its parameters may be declared after the trigger.
        const names = parameterNames(getMemberMetadata(object, member), method);
        raiseTrigger(object, options, names, args);
      }
      method.apply(object, args);
    });
  }
}

/** Objects with a parent element, such as data wrappers, wait for that one. */
function isLoaded(object: object): boolean {
  const element = isElement(object) ? object : (object as { parent?: unknown }).parent;
  return !isElement(element) || element.state === EElementState.Loaded;
}

function defineMethod(object: object, member: string, method: (...args: unknown[]) => void): void {
  Object.defineProperty(object, member, {
    value: method,
    writable: true,
    enumerable: false,
    configurable: true,
  });
}

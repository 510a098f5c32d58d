import { Action, type ActionOptions } from '../../declaration/action';
import type { Class } from '../../declaration/metadata-store';
import { ConverterInfo, ConverterService } from './converter-service';

/**
 * An argument: null when its parameter has no value, absent when the binding lacks the parameter.
 * Data from outside can be of another type than the declared one: wrappers hand it over as it is.
 */
export type Given<T> = T | null | undefined;

/** Declares a static operation as a value converter and registers it under its name. */
export function Converter(options?: ActionOptions): MethodDecorator {
  return (target, propertyKey, descriptor) => {
    const name = propertyKey as string;
    if (typeof target !== 'function') {
      console.warn(`The converter ${name} is not a static method.`);
      return;
    }
    Action(options)(target, name, descriptor);
    ConverterService.registerConverter(
      new ConverterInfo(target as unknown as Class, name, descriptor),
    );
  };
}

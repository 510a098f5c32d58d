import { classNameOf } from './metadata-service';
import { type Class, defineMetadata } from './metadata-store';
import type { AnyFunction } from './parameters';

/**
 * Declares a method that runs with the current values of its inputs whenever one of them is notified.
 * An input is a member name, or a member name followed by ".resultingValue".
 */
export function Computor(options: { inputs: readonly string[] }): MethodDecorator {
  return (target, propertyKey, descriptor) => {
    const member = propertyKey as string;
    const parameterCount = (descriptor.value as AnyFunction).length;
    if (parameterCount !== 0 && parameterCount !== options.inputs.length) {
      const className = classNameOf(target.constructor as unknown as Class);
      throw new Error(
        '@Computor decorator can be used only on method without argument or exactly the same number as inputs' +
          `:\n\t${className}.${member}`,
      );
    }
    defineMetadata(target, member, 'kv:inputs', options.inputs);
    defineMetadata(target, member, 'kv:dataType', 'computor');
  };
}

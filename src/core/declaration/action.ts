import { getMemberMetadata, defineMetadata } from './metadata-store';
import { type AnyFunction, clampArguments, recordParameterNames } from './parameters';

export interface ActionOptions {
  displayName?: string;
  description?: string;
  /** Clamps the arguments to the bounds of their parameters before each call. */
  validate?: boolean;
}

/** Declares an operation that experiences can call. */
export function Action(options?: ActionOptions): MethodDecorator {
  return (target, propertyKey, descriptor) => {
    const member = propertyKey as string;
    const method = descriptor.value as AnyFunction;
    recordParameterNames(target, member, method);
    if (!options) {
      return;
    }
    recordAction(target, member, options);
    if (options.validate) {
      const metadata = getMemberMetadata(target, member);
      const validated = function (this: unknown, ...args: unknown[]) {
        return method.apply(this, clampArguments(metadata, args));
      };
      descriptor.value = validated as typeof descriptor.value;
    }
  };
}

/** The keys that declared and injected actions have in common. */
export function recordAction(target: object, member: string, options: ActionOptions): void {
  defineMetadata(target, member, 'kv:dataType', 'action');
  if (options.displayName) {
    defineMetadata(target, member, 'kv:displayName', options.displayName);
  }
  if (options.description) {
    defineMetadata(target, member, 'kv:description', options.description);
  }
  if (options.validate) {
    defineMetadata(target, member, 'kv:validate', true);
  }
}

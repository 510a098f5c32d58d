import { defineMetadata } from './metadata-store';

/** Keeps a behaviour's member out of every class that lists the behaviour. */
export const DoNotInjectMethod: MethodDecorator & PropertyDecorator = (
  target: object,
  member: string | symbol,
) => {
  defineMetadata(target, member as string, 'kv:doNotInject', 'true');
};

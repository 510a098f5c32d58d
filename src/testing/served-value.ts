import { onTestFinished } from 'vitest';
import { PropertyWrapper } from '../core/binding/property-wrapper';

/** A value as a web service brings it, for members that take their type only by a binding. */
export function serve(data: unknown): never {
  const wrapper: PropertyWrapper = new PropertyWrapper({ generateWrapper: () => wrapper }, {});
  wrapper.update(data);
  onTestFinished(() => {
    wrapper.dispose();
  });
  return wrapper as never;
}

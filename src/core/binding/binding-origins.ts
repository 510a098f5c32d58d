import type { Binding } from './binding';

const bindingsByOrigin = new Map<object, Set<Binding>>();

/**
 * Keeps live bindings by the object in which they found their source, or wait to find it, so that they
 * can look for another one when it goes.
 */
export class BindingOrigins {
  static get count(): number {
    return bindingsByOrigin.size;
  }

  static add(origin: object, binding: Binding): void {
    const bindings = bindingsByOrigin.get(origin);
    if (bindings) {
      bindings.add(binding);
    } else {
      bindingsByOrigin.set(origin, new Set([binding]));
    }
  }

  static remove(origin: object, binding: Binding): void {
    const bindings = bindingsByOrigin.get(origin);
    bindings?.delete(binding);
    if (bindings?.size === 0) {
      bindingsByOrigin.delete(origin);
    }
  }

  static bindingsOf(origin: object): Binding[] {
    return [...(bindingsByOrigin.get(origin) ?? [])];
  }
}

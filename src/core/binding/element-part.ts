import { Watchable } from '../observation/watchable';
import type { BindingContext } from './binding-context';

/** Belongs to an element, as its container or a data feed does, and reads its bindings in that element's context. */
export class ElementPart extends Watchable {
  #bindingContext: BindingContext | null = null;

  get bindingContext(): BindingContext | null {
    return this.#bindingContext;
  }

  setLocalBindingContext(): void {
    // A part has no context of its own, but whoever hands contexts down treats it like an element.
  }

  setInheritedBindingContext(context: BindingContext | null): void {
    if (context !== this.#bindingContext) {
      this.#bindingContext = context;
      this.notifyPropertyChanged('bindingContext', context);
    }
  }
}

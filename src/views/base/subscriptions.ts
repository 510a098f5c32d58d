/*
 * Pairs each registration with a function that undoes it, so that a holder needs one call to let
 * go of everything. The undo functions run in the order in which they were added.
 */
import type { PropertiesListener, Watchable } from '../../core/observation/watchable';

/** What a view listens to, so that one call gives it all back. */
export class Subscriptions {
  #ends: (() => void)[] = [];

  watch<Value>(model: Watchable, property: string, listener: (value: Value) => void): void {
    model.subscribeToPropertyChanged(property, listener);
    this.add(() => model.unsubscribeFromPropertyChanged(property, listener));
  }

  watchAll(model: Watchable, listener: PropertiesListener): void {
    model.subscribeToPropertiesChanges(listener);
    this.add(() => model.unsubscribeFromPropertiesChanges(listener));
  }

  listen<Type extends Event>(
    target: EventTarget,
    type: string,
    listener: (event: Type) => void,
    options?: AddEventListenerOptions,
  ): void {
    target.addEventListener(type, listener as EventListener, options);
    // The browser matches a listener by type, function and capture flag, so the same options go
    // back in.
    this.add(() => target.removeEventListener(type, listener as EventListener, options));
  }

  add(end: () => void): void {
    this.#ends.push(end);
  }

  /** It can be filled again afterwards. */
  end(): void {
    // The list is emptied before the functions run, so one that adds or ends again meanwhile runs
    // nothing twice.
    const ends = this.#ends;
    this.#ends = [];
    ends.forEach((end) => end());
  }
}

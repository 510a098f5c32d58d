/*
 * Counts subscriptions by putting other methods in place of those that subscribe and unsubscribe;
 * they call the original first and then note the change in a list per target. The lists live in
 * one map, made anew for each count and shared by the models, the window and the document. The
 * function that the test receives adds them up when it is called, so it leaves out targets that
 * are removed by then. When the test finishes the former methods come back.
 */
import { onTestFinished } from 'vitest';
import { IdentifiableService } from '../core/declaration/identifiable-service';
import { PropagatingProperty } from '../core/observation/propagating-property';
import { Watchable } from '../core/observation/watchable';
import { isPresent } from '../core/utils/is-present';

interface Subscription {
  listener: unknown;
  /** Absent when the listener hears of everything. */
  name?: string;
}

type Subscriptions = Map<object, Subscription[]>;

/**
 * Counts the listeners to model objects, to the document and to the window that are subscribed from now
 * until the test ends. Those to removed objects do not count: they go with them.
 */
export function startListenerCount(): () => number {
  const subscriptions: Subscriptions = new Map();
  followModels(subscriptions);
  followPage(subscriptions, window);
  followPage(subscriptions, document);
  return () =>
    [...subscriptions].reduce(
      (count, [target, ofTarget]) => count + (isRemoved(target) ? 0 : ofTarget.length),
      0,
    );
}

function add(subscriptions: Subscriptions, target: object, subscription: Subscription): void {
  const ofTarget = subscriptions.get(target);
  if (ofTarget) {
    ofTarget.push(subscription);
  } else {
    subscriptions.set(target, [subscription]);
  }
}

/**
 * Listener and name must both match, so an entry without a name stays apart from one for a single
 * property. With `isEach` the search repeats until it finds nothing: two equal entries take three
 * rounds. Otherwise at most one goes. A target without a list is passed over.
 */
function remove(
  subscriptions: Subscriptions,
  target: object,
  removed: Subscription,
  isEach: boolean,
): void {
  const ofTarget = subscriptions.get(target) ?? [];
  let index: number;
  do {
    index = ofTarget.findIndex(
      ({ listener, name }) => listener === removed.listener && name === removed.name,
    );
    if (index >= 0) {
      ofTarget.splice(index, 1);
    }
  } while (isEach && index >= 0);
}

function followModels(subscriptions: Subscriptions): void {
  const model = Watchable.prototype;
  const original = {
    subscribeToPropertyChanged: model.subscribeToPropertyChanged,
    unsubscribeFromPropertyChanged: model.unsubscribeFromPropertyChanged,
    subscribeToPropertiesChanges: model.subscribeToPropertiesChanges,
    unsubscribeFromPropertiesChanges: model.unsubscribeFromPropertiesChanges,
  };
  model.subscribeToPropertyChanged = function (name, listener) {
    // Comes before the count, so that a subscription that throws is not counted.
    original.subscribeToPropertyChanged.call(this, name, listener);
    add(subscriptions, this, { listener, name });
  };
  model.unsubscribeFromPropertyChanged = function (name, listener) {
    original.unsubscribeFromPropertyChanged.call(this, name, listener);
    remove(subscriptions, this, { listener, name }, true);
  };
  model.subscribeToPropertiesChanges = function (listener) {
    original.subscribeToPropertiesChanges.call(this, listener);
    add(subscriptions, this, { listener });
  };
  model.unsubscribeFromPropertiesChanges = function (listener) {
    original.unsubscribeFromPropertiesChanges.call(this, listener);
    remove(subscriptions, this, { listener }, false);
  };
  onTestFinished(() => {
    Object.assign(model, original);
  });
}

/**
 * The new methods become the page object's own properties and hide the inherited ones. Deleting
 * them is therefore enough to bring those back.
 */
function followPage(subscriptions: Subscriptions, page: Window | Document): void {
  const { addEventListener, removeEventListener } = EventTarget.prototype;
  page.addEventListener = (
    name: string,
    listener: EventListenerOrEventListenerObject,
    options?: boolean | AddEventListenerOptions,
  ) => {
    addEventListener.call(page, name, listener, options);
    add(subscriptions, page, { listener, name });
  };
  page.removeEventListener = (
    name: string,
    listener: EventListenerOrEventListenerObject,
    options?: boolean | EventListenerOptions,
  ) => {
    removeEventListener.call(page, name, listener, options);
    remove(subscriptions, page, { listener, name }, false);
  };
  onTestFinished(() => {
    Reflect.deleteProperty(page, 'addEventListener');
    Reflect.deleteProperty(page, 'removeEventListener');
  });
}

/**
 * A `PropagatingProperty` is as removed as the object that holds it, so the question climbs
 * `parentNode` first. Any other target is removed when its `korvelId` no longer leads to this very
 * object, even if another now has that number. Without a `korvelId`, like the window, it stays
 * counted.
 */
function isRemoved(target: object): boolean {
  if (target instanceof PropagatingProperty) {
    return isRemoved(target.parentNode);
  }
  const { korvelId } = target as { korvelId?: number };
  return isPresent(korvelId) && IdentifiableService.findIdentifiable(korvelId) !== target;
}

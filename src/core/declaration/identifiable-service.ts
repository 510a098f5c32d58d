/*
 * Keeps registries, shared by the whole module, that turn numeric identifiers into live objects.
 * Identifiables are held one per identifier, while configured objects are held as a set per
 * configuration identifier and, when a scope is given, also as one object per identifier within
 * that scope. Registering a configured object fills these maps first and then tells the listeners
 * of its identifier. The maps hold strong references, so an object stays reachable until it is
 * unregistered or everything is cleared.
 */
import { ListenerMap } from '../observation/listener-list';
import { isPresent } from '../utils/is-present';

export interface Identifiable {
  korvelId?: number;
}

/** An object built from an element configuration. */
export interface Configurable {
  configuration?: { korvelId?: number } | null;
  /** What holds the object. */
  parent?: object | null;
}

export type ConfigurableListener = (object: Configurable) => void;

/** A mark on the object: a weak set would keep the size that it had between two collections. */
const removed = Symbol('removed');

/**
 * Adding 1 still gives a safe integer, so the multiplication in generateIdentifier starts from an
 * exact bound and yields 0 up to and including this value.
 */
const maximumIdentifier = 2 ** 53 - 2;

const identifiables = new Map<number, Identifiable>();
const reservedIdentifiers = new Set<number>();
const configurables = new Map<number, Set<Configurable>>();
const scopedConfigurables = new Map<string, Map<number, Configurable>>();
const listeners = new ListenerMap<number, [Configurable]>();

/**
 * Finds live objects: by their own identifier, or by the identifier of the configuration that they
 * were built from, within a binding scope where several copies of one configuration exist.
 */
export class IdentifiableService {
  static registerIdentifiable(object: Identifiable): void {
    // An identifier that the object already has is kept; only a missing one is generated.
    object.korvelId ??= this.generateIdentifier();
    identifiables.set(object.korvelId, object);
  }

  static unregisterIdentifiable(object: Identifiable): void {
    if (isPresent(object.korvelId)) {
      identifiables.delete(object.korvelId);
    }
  }

  static findIdentifiable(identifier: number): Identifiable | undefined {
    return identifiables.get(identifier);
  }

  static countIdentifiables(): number {
    return identifiables.size;
  }

  static getAllIdentifiables(): Identifiable[] {
    return [...identifiables.values()];
  }

  static reserveIdentifier(identifier: number): void {
    reservedIdentifiers.add(identifier);
  }

  /**
   * Draws again while the number is registered or reserved. The result is not recorded here, so it
   * counts as taken only once it is registered or reserved.
   */
  static generateIdentifier(): number {
    let identifier: number;
    do {
      identifier = Math.floor(Math.random() * (maximumIdentifier + 1));
    } while (identifiables.has(identifier) || reservedIdentifiers.has(identifier));
    return identifier;
  }

  static registerConfigurable(object: Configurable, scope?: string | null): void {
    const identifier = object.configuration?.korvelId;
    if (!isPresent(identifier)) {
      return;
    }
    const isNew = addToSet(configurables, identifier, object);
    const isNewInScope = isPresent(scope) && setInScope(scope, identifier, object);
    // Registering the same object again under the same scope stays silent, but adding it to a
    // second scope delivers it once more. Both maps are filled by now, so a listener that looks
    // the object up finds it.
    if (isNew || isNewInScope) {
      listeners.deliver(identifier, object);
    }
  }

  static unregisterConfigurable(object: Configurable, scope?: string | null): void {
    const identifier = object.configuration?.korvelId;
    if (!isPresent(identifier)) {
      return;
    }
    const ofConfiguration = configurables.get(identifier);
    ofConfiguration?.delete(object);
    // Empty sets are dropped, so getConfigurables gives undefined rather than an empty array.
    if (ofConfiguration?.size === 0) {
      configurables.delete(identifier);
    }
    const ofScope = isPresent(scope) ? scopedConfigurables.get(scope) : undefined;
    ofScope?.delete(identifier);
    if (ofScope?.size === 0) {
      scopedConfigurables.delete(scope as string);
    }
  }

  /** The object, and what lies inside it, will be disposed soon and answers only where nothing else does. */
  static markAsRemoved(object: object): void {
    // Only this object gets the mark; isInPlace finds it from the objects inside by climbing their
    // parents.
    Object.assign(object, { [removed]: true });
  }

  static getConfigurables(identifier: number): Configurable[] | undefined {
    const ofConfiguration = configurables.get(identifier);
    // A copy, so that callers can loop over it while objects register or unregister.
    return ofConfiguration && [...ofConfiguration];
  }

  static getConfigurable(
    identifier: number,
    scope?: string | null,
  ): Configurable | null | undefined {
    if (isPresent(scope)) {
      const ofScope = scopedConfigurables.get(scope);
      // A given scope never falls back to the unscoped objects: an unknown scope gives null, a
      // known scope without the identifier gives undefined.
      return ofScope ? ofScope.get(identifier) : null;
    }
    const ofConfiguration = configurables.get(identifier) ?? new Set();
    // Sets keep insertion order, so this is the earliest registered object, or null if there is
    // none. With A marked as removed and B not, the loop returns B; if both are marked, A is still
    // the answer.
    const [first = null] = ofConfiguration;
    if (ofConfiguration.size > 1) {
      for (const object of ofConfiguration) {
        if (isInPlace(object)) {
          return object;
        }
      }
    }
    return first;
  }

  static listenToConfigurableRegistered(identifier: number, listener: ConfigurableListener): void {
    listeners.add(identifier, listener);
  }

  static unlistenToConfigurableRegistered(
    identifier: number,
    listener: ConfigurableListener,
  ): void {
    listeners.removeAll(identifier, listener);
  }

  static clear(): void {
    identifiables.clear();
    reservedIdentifiers.clear();
    configurables.clear();
    scopedConfigurables.clear();
    listeners.clear();
  }
}

function isInPlace(object: Configurable): boolean {
  let current: Configurable | null | undefined = object;
  while (current && !(removed in current)) {
    current = current.parent;
  }
  return !current;
}

function addToSet<T>(sets: Map<number, Set<T>>, key: number, value: T): boolean {
  let set = sets.get(key);
  if (!set) {
    set = new Set();
    sets.set(key, set);
  }
  // Must be read before the add, after which every value would seem known.
  const isNew = !set.has(value);
  set.add(value);
  return isNew;
}

function setInScope(scope: string, identifier: number, object: Configurable): boolean {
  let ofScope = scopedConfigurables.get(scope);
  if (!ofScope) {
    ofScope = new Map();
    scopedConfigurables.set(scope, ofScope);
  }
  // Another object under the same identifier counts as new and takes the place of the former one.
  const isNew = ofScope.get(identifier) !== object;
  ofScope.set(identifier, object);
  return isNew;
}

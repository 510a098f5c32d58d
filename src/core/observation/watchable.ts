import { MetadataService, type MetadataRecords } from '../declaration/metadata-service';
import type { Class } from '../declaration/metadata-store';
import type { AnyFunction } from '../declaration/parameters';
import { DataEngine } from '../pipeline/data-engine';
import { ListenerList, ListenerMap } from './listener-list';

export type PropertyListener = (value: never) => void;
export type PropertiesListener = (name: string, value: unknown) => void;

interface ComputorDefinition {
  member: string;
  inputs: readonly string[];
}

type ComputorsByInput = ReadonlyMap<string, readonly ComputorDefinition[]>;

/** The observable base of nearly every model object. */
export class Watchable {
  korvelId?: number;

  #anyListeners: ListenerList<[string, unknown]> | undefined;
  #listeners: ListenerMap<string, [unknown]> | undefined;
  /** Those of the class. A container has dozens of inputs: subscribing to each made scenes slow to build. */
  #computors: ComputorsByInput | undefined = computorsOf(this);

  /**
   * Tells the listeners of a change: at once with `sync`, otherwise in the next display frame, where
   * only the last value of the frame arrives. Objects without identifier always notify at once.
   */
  notifyPropertyChanged(name: string, value: unknown, sync = false): void {
    if (sync) {
      this.#anyListeners?.deliver(name, value);
      this.#compute(name);
      this.#listeners?.deliver(name, value);
    } else {
      DataEngine.registerDataUpdate({
        target: this,
        targetId: this.korvelId,
        targetProperty: name,
        value,
      });
    }
  }

  subscribeToPropertiesChanges(listener: PropertiesListener): void {
    this.#anyListeners ??= new ListenerList();
    this.#anyListeners.add(listener);
  }

  unsubscribeFromPropertiesChanges(listener: PropertiesListener): void {
    this.#anyListeners?.removeFirst(listener);
  }

  subscribeToPropertyChanged(name: string, listener: PropertyListener): void {
    this.#listeners ??= new ListenerMap();
    this.#listeners.add(name, listener as (value: unknown) => void);
  }

  unsubscribeFromPropertyChanged(name: string, listener: PropertyListener): void {
    this.#listeners?.removeAll(name, listener as (value: unknown) => void);
  }

  /** Ends the computed reactions; other listeners stay. */
  dispose(): void {
    this.#computors = undefined;
  }

  #compute(changed: string): void {
    const computors = this.#computors?.get(changed);
    if (!computors) {
      return;
    }
    for (const { member, inputs } of computors) {
      const method = (this as unknown as Record<string, unknown>)[member];
      if (this.#computors && typeof method === 'function') {
        (method as AnyFunction).apply(
          this,
          inputs.map((input) => readInput(this, input)),
        );
      }
    }
  }
}

const resultingValueSuffix = '.resultingValue';

function readInput(object: object, input: string): unknown {
  const members = object as Record<string, { resultingValue?: unknown } | null | undefined>;
  return input.endsWith(resultingValueSuffix)
    ? members[input.slice(0, -resultingValueSuffix.length)]?.resultingValue
    : members[input];
}

/** Read at every construction, hence kept for each class's set of records. */
const computorsOfRecords = new WeakMap<Readonly<MetadataRecords>, ComputorsByInput>();

function computorsOf(object: object): ComputorsByInput {
  const records = MetadataService.fetchMetadatasFromClass(
    object.constructor as unknown as Class,
    'computor',
  );
  let computors = computorsOfRecords.get(records);
  if (!computors) {
    computors = indexByInput(records);
    computorsOfRecords.set(records, computors);
  }
  return computors;
}

function indexByInput(records: Readonly<MetadataRecords>): ComputorsByInput {
  const computors = new Map<string, ComputorDefinition[]>();
  for (const [member, metadata] of Object.entries(records)) {
    const inputs = metadata['kv:inputs'] as readonly string[];
    for (const input of inputs) {
      computors.set(input, [...(computors.get(input) ?? []), { member, inputs }]);
    }
  }
  return computors;
}

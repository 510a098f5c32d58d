import type { ValueType } from '../values/value-type';
import { isSameValue } from '../utils/same-value';
import { TypeConversionService } from '../values/type-conversion-service';
import { Watchable } from './watchable';

/** Gives the resulting value of (local value, inherited value). */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- each property has value types of its own
export type PropagatingMethod<T = any> = (localValue: T, inheritedValue: T) => T;

/**
 * The value of a property that combines what is set on the object itself with what its parent hands
 * down, such as visibility.
 */
// eslint-disable-next-line @typescript-eslint/no-explicit-any -- the accessor of a declared member holds it untyped
export class PropagatingProperty<T = any> extends Watchable {
  readonly parentNode: object;
  readonly originalPropertyName: string;
  readonly #computingMethod: PropagatingMethod<T>;
  #localValue: T;
  #inheritedValue: T;
  #resultingValue: T;

  constructor(
    owner: object,
    propertyName: string,
    initialValue: T,
    computingMethod: PropagatingMethod<T>,
  ) {
    super();
    this.parentNode = owner;
    this.originalPropertyName = propertyName;
    this.#computingMethod = computingMethod;
    this.#localValue = initialValue;
    this.#inheritedValue = initialValue;
    this.#resultingValue = initialValue;
  }

  get localValue(): T {
    return this.#localValue;
  }

  set localValue(value: T) {
    if (isSameValue(this.#localValue, value)) {
      return;
    }
    this.#localValue = value;
    this.notifyPropertyChanged('localValue', value, true);
    this.computeResultingValue(this.#inheritedValue);
    this.#notifyOwner(this.originalPropertyName, this);
  }

  get inheritedValue(): T {
    return this.#inheritedValue;
  }

  set inheritedValue(value: T) {
    if (isSameValue(this.#inheritedValue, value)) {
      return;
    }
    this.#inheritedValue = value;
    this.notifyPropertyChanged('inheritedValue', value, true);
    this.computeResultingValue(value);
  }

  get resultingValue(): T {
    return this.#resultingValue;
  }

  set resultingValue(value: T) {
    if (isSameValue(this.#resultingValue, value)) {
      return;
    }
    this.#resultingValue = value;
    this.notifyPropertyChanged('resultingValue', value, true);
    this.#notifyOwner(`${this.originalPropertyName}.resultingValue`, value);
  }

  computeResultingValue(inheritedValue: T): void {
    this.resultingValue = this.#computingMethod(this.#localValue, inheritedValue);
  }

  canConvertTo(): boolean {
    return true;
  }

  convertTo(type: ValueType): unknown {
    return TypeConversionService.convert(this.#localValue, type);
  }

  subscribeToResultingValueChanged(listener: (value: T) => void): void {
    this.subscribeToPropertyChanged('resultingValue', listener);
  }

  unsubscribeFromResultingValueChanged(listener: (value: T) => void): void {
    this.unsubscribeFromPropertyChanged('resultingValue', listener);
  }

  #notifyOwner(name: string, value: unknown): void {
    if (this.parentNode instanceof Watchable) {
      this.parentNode.notifyPropertyChanged(name, value, true);
    }
  }
}

/*
 * Keeps a number that actions raise, lower, set or reset, and tells of it when it changes. Adding,
 * subtracting and resetting all end in `setNewCountValue`, which writes `count` and raises
 * `countChanged`. `#limit` converts a value and, while `coerceValue` is on, holds it between the
 * limits; the count and the initial value both pass through it. The actions that change a limit or
 * the switch go on to `#applyLimits`, which sets the initial value again and thereby resets the
 * count.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { isPresent } from '../../core/utils/is-present';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import { defineInitialValues } from '../../runtime/element/initial-values';
import { KorvelElement } from '../../runtime/element/korvel-element';

const initialValue = { displayName: 'Initial value', description: 'Initial value', type: Number };
const minimum = { displayName: 'Minimum value', description: 'Minimum value', type: Number };
const maximum = { displayName: 'Maximum value', description: 'Maximum value', type: Number };
const limiting = {
  displayName: 'Limit count to min and max values',
  description: 'Force value to be between min and max',
};
const amount = { name: 'value', displayName: 'value', type: Number };

/** A counter that can be kept between two limits. */
@Asset({ name: 'SimpleCounter', behaviors: [] })
export class SimpleCounter extends KorvelElement {
  static override readonly className: string = 'SimpleCounter';

  @Property({
    ...initialValue,
    description: 'The number from which counting should start',
    defaultValue: 0,
  })
  _initialValue!: number;

  @Property({ ...limiting, type: Boolean, defaultValue: false }) coerceValue!: boolean;
  @Property({ ...minimum, defaultValue: 0 }) minValue!: number;
  @Property({ ...maximum, defaultValue: 100 }) maxValue!: number;

  @Property({
    displayName: 'count',
    description: 'count',
    type: Number,
    defaultValue: 0,
    readOnly: true,
  })
  count!: number;

  get initialValue(): number {
    return this._initialValue;
  }

  /**
   * Stores the limited value, not the given one: with limiting on and a minimum of 0, -4 is kept
   * as 0, and lowering the minimum to -10 later does not bring -4 back. The count restarts even if
   * the value is the same as before.
   */
  set initialValue(value: number) {
    this._initialValue = this.#limit(value);
    this.reset();
  }

  @Trigger({ name: 'countChanged', displayName: 'Count changes' })
  countChanged(
    @Parameter({
      name: 'count',
      displayName: 'count',
      description: 'New count value',
      type: Number,
    })
    _count: number,
  ): void {}

  @Action({ displayName: 'Add One', description: 'Add 1 to the counter' })
  addOne(): void {
    this.add(1);
  }

  @Action({ displayName: 'Add', description: 'Add a specified value to the counter' })
  add(@Parameter({ ...amount, description: 'Value to add' }) value: number): void {
    // The empty text of a field arrives unconverted, and would be appended.
    this.setNewCountValue(this.count + Number(value));
  }

  @Action({ displayName: 'Subtract One', description: 'Subtract 1 from the counter' })
  subtractOne(): void {
    this.subtract(1);
  }

  @Action({ displayName: 'Subtract', description: 'Subtract a specified value from the counter' })
  subtract(@Parameter({ ...amount, description: 'Value to Subtract' }) value: number): void {
    // The minus sign turns a text into a number by itself, so no `Number` is needed here as it is
    // in `add`.
    this.setNewCountValue(this.count - value);
  }

  @Action({ displayName: 'Reset', description: 'Reset the counter' })
  reset(): void {
    this.setNewCountValue(this.initialValue);
  }

  @Action({ displayName: 'Set Value', description: 'Sets a specific value' })
  setNewCountValue(@Parameter({ ...amount, description: 'Value to set' }) value: number): void {
    const count = this.#limit(value);
    // Compares after limiting: at a maximum of 100, adding 1 to 100 gives 100 again and raises
    // nothing. The count is stored before the trigger, so whoever reacts to it reads the new one.
    if (count !== this.count) {
      this.count = count;
      this.countChanged(count);
    }
  }

  @Action({ displayName: 'Set initial value' })
  setInitialValue(@Parameter({ name: 'value', ...initialValue }) value: number): void {
    this.initialValue = value;
  }

  @Action({ displayName: 'Set minimum value' })
  setMinValue(@Parameter({ name: 'value', ...minimum }) value: number): void {
    // The same minimum again must not reach `#applyLimits`, which would throw away the count
    // reached so far.
    if (value !== this.minValue) {
      this.minValue = value;
      this.#applyLimits();
    }
  }

  @Action({ displayName: 'Set maximum value' })
  setMaxValue(@Parameter({ name: 'value', ...maximum }) value: number): void {
    if (value !== this.maxValue) {
      this.maxValue = value;
      this.#applyLimits();
    }
  }

  @Action({ displayName: 'Set limit count to min and max values' })
  setCoerceValue(@Parameter({ name: 'value', ...limiting, type: Number }) value: number): void {
    // The value is declared as a number: 0 and NaN switch limiting off, other numbers switch it
    // on. There is no test for a change here, so switching it on twice resets the count twice.
    this.coerceValue = Boolean(value);
    this.#applyLimits();
  }

  /** New limits start the count again from the initial value. */
  #applyLimits(): void {
    // With limiting off, new limits are merely stored and the count goes on; switching it off
    // likewise leaves the count where it is.
    if (this.coerceValue) {
      this.setInitialValue(this.initialValue);
    }
  }

  /** The maximum is tested first, which shows when it lies below the minimum. */
  #limit(given: unknown): number {
    // Conversion comes before the switch is looked at, so values are converted with limiting off
    // too.
    const value = TypeConversionService.convert(given, Number) as number;
    if (!this.coerceValue) {
      return value;
    }
    // A limit without value does not limit on its side. With a minimum of 10 and a maximum of 5, 7
    // gives 5, but 3 passes this test and gives 10.
    if (isPresent(this.maxValue) && value > this.maxValue) {
      return this.maxValue;
    }
    return isPresent(this.minValue) && value < this.minValue ? this.minValue : value;
  }
}

// Repeats the default values declared above, so change both together. It names `_initialValue`,
// the stored field, and not the accessor, whose setter would limit the value and reset the count.
defineInitialValues(SimpleCounter, {
  _initialValue: 0,
  coerceValue: false,
  minValue: 0,
  maxValue: 100,
  count: 0,
});

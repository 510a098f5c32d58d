/*
 * Holds three inputs and an operator, and stores whether the comparison holds for them. The
 * setting actions go through `#change`, which writes the new values and calls `evaluate` if at
 * least one of them differs. `evaluate` compares, stores a changed result and then raises
 * `outputChanged`, followed by the trigger for true or false. Values that arrive without an action
 * wait until the next evaluation.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { isSameValue } from '../../core/utils/same-value';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { compareChain } from '../shared/comparison';
import { plainValue } from '../shared/plain-value';

/**
 * The names that `#change` may write. The output is left out, because `evaluate` decides it.
 */
type Setting = 'inputA' | 'inputB' | 'inputC' | 'operator';

/** Tests that three values are equal or in order. Only its actions evaluate; bindings just store. */
@Asset({ name: 'ThreeValueComparison', behaviors: [] })
export class ThreeValueComparison extends KorvelElement {
  static override readonly className: string = 'ThreeValueComparison';

  @Property({ displayName: 'inputA', description: 'Input A.', defaultValue: '' })
  inputA: unknown;

  @Property({ displayName: 'inputB', description: 'Input B.', defaultValue: '' })
  inputB: unknown;

  @Property({ displayName: 'inputC', description: 'Input C.', defaultValue: '' })
  inputC: unknown;

  @Property({
    displayName: 'operator',
    description: 'Operator.',
    type: String,
    defaultValue: 'Equal',
  })
  operator!: string;

  /** Without value after an unknown operator. */
  @Property({ displayName: 'output', description: 'Output.', type: Boolean, defaultValue: false })
  output!: boolean | undefined;

  @Trigger({ name: 'outputChanged', displayName: 'Output Changed' })
  outputChanged(
    @Parameter({ name: 'output', displayName: 'New result', description: 'The new output result.' })
    _output: unknown,
  ): void {}

  @Trigger({ name: 'outputIsTrue', displayName: 'Result is true' })
  outputIsTrue(): void {}

  @Trigger({ name: 'outputIsFalse', displayName: 'Result is false' })
  outputIsFalse(): void {}

  @Action({ displayName: 'Set inputA' })
  setInputA(
    @Parameter({ name: 'value', displayName: 'Value', description: 'The value.' }) value: unknown,
  ): void {
    this.#change({ inputA: value });
  }

  @Action({ displayName: 'Set inputB' })
  setInputB(
    @Parameter({ name: 'value', displayName: 'Value', description: 'The value.' }) value: unknown,
  ): void {
    this.#change({ inputB: value });
  }

  @Action({ displayName: 'Set inputC' })
  setInputC(
    @Parameter({ name: 'value', displayName: 'Value', description: 'The value.' }) value: unknown,
  ): void {
    this.#change({ inputC: value });
  }

  @Action({ displayName: 'Set operator' })
  setOperator(
    @Parameter({ name: 'value', displayName: 'Value', description: 'The value.', type: String })
    value: string,
  ): void {
    this.#change({ operator: value });
  }

  @Action({ displayName: 'Set all inputs' })
  setInputs(
    @Parameter({ name: 'inputA', displayName: 'InputA', description: 'The inputA value.' })
    inputA: unknown,
    @Parameter({ name: 'inputB', displayName: 'InputB', description: 'The inputB value.' })
    inputB: unknown,
    @Parameter({ name: 'inputC', displayName: 'InputC', description: 'The inputC value.' })
    inputC: unknown,
  ): void {
    // Handing over the three together gives one evaluation. Setting them one by one could raise
    // triggers for mixtures of old and new values.
    this.#change({ inputA, inputB, inputC });
  }

  @Action({ displayName: 'Evaluate' })
  evaluate(): void {
    // The order A, B, C counts for operators that test an order: "LessThan" holds for 1, 2, 4 but
    // not for 2, 1, 4.
    const result = compareChain(
      this.operator,
      [this.inputA, this.inputB, this.inputC].map(plainValue),
    );
    // Compares with the stored output, which starts as false, so a first result of false raises no
    // trigger.
    if (result === this.output) {
      return;
    }
    this.output = result;
    this.outputChanged(result);
    // A result without value takes the branch for false, so an unknown operator raises
    // `outputIsFalse` too.
    if (result) {
      this.outputIsTrue();
    } else {
      this.outputIsFalse();
    }
  }

  #change(values: Partial<Record<Setting, unknown>>): void {
    const names = Object.keys(values) as Setting[];
    // Values equal to the stored ones do not evaluate, even if the output is out of date: with 1,
    // 2, 3 bound under "LessThan", setting `inputA` to 1 leaves the output false until "Evaluate"
    // is called.
    if (names.some((name) => !isSameValue(values[name], this[name]))) {
      // Writes the whole set before evaluating, so the comparison sees the new values together.
      Object.assign(this, values);
      this.evaluate();
    }
  }
}

import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { isSameValue } from '../../core/utils/same-value';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { ETwoValueComparisonOperator, compareTwo } from '../shared/comparison';
import { plainValue } from '../shared/plain-value';

/** Compares two values whenever one of them changes. */
@Asset({ name: 'TwoValueComparison', behaviors: [] })
export class TwoValueComparison extends KorvelElement {
  static override readonly className: string = 'TwoValueComparison';

  @Property({ displayName: 'inputA', description: 'Input A.', defaultValue: '' })
  _inputA: unknown;

  @Property({ displayName: 'inputB', description: 'Input B.', defaultValue: '' })
  _inputB: unknown;

  @Property({
    displayName: 'operator',
    description: 'Operator.',
    type: String,
    defaultValue: ETwoValueComparisonOperator.Equal,
  })
  operator!: string;

  /** Without value after an unknown operator. */
  @Property({ displayName: 'output', description: 'Output.', type: Boolean, defaultValue: false })
  output!: boolean | undefined;

  get inputA(): unknown {
    return this._inputA;
  }

  set inputA(value: unknown) {
    if (this.#store('inputA', value)) {
      this.evaluate();
    }
  }

  get inputB(): unknown {
    return this._inputB;
  }

  set inputB(value: unknown) {
    if (this.#store('inputB', value)) {
      this.evaluate();
    }
  }

  @Trigger({ name: 'inputAChanged', displayName: 'InputA Changed' })
  inputAChanged(): void {}

  @Trigger({ name: 'inputBChanged', displayName: 'InputB Changed' })
  inputBChanged(): void {}

  @Trigger({ name: 'operatorChanged', displayName: 'Operator Changed' })
  operatorChanged(): void {}

  @Trigger({ name: 'outputChanged', displayName: 'Output Changed' })
  outputChanged(): void {}

  @Trigger({ name: 'outputIsFalse', displayName: 'Output is false' })
  outputIsFalse(): void {}

  @Trigger({ name: 'outputIsTrue', displayName: 'Output is true' })
  outputIsTrue(): void {}

  @Action({ displayName: 'Set inputA' })
  setInputA(
    @Parameter({ name: 'value', displayName: 'Value', description: 'The value.' }) value: unknown,
  ): void {
    this.inputA = value;
  }

  @Action({ displayName: 'Set inputB' })
  setInputB(
    @Parameter({ name: 'value', displayName: 'Value', description: 'The value.' }) value: unknown,
  ): void {
    this.inputB = value;
  }

  @Action({ displayName: 'Set operator' })
  setOperator(
    @Parameter({ name: 'value', displayName: 'Value', description: 'The value.', type: String })
    value: string,
  ): void {
    if (value !== this.operator) {
      this.operator = value;
      this.operatorChanged();
      this.evaluate();
    }
  }

  @Action({ displayName: 'Set inputA and inputB' })
  setInputAInputB(
    @Parameter({ name: 'inputA', displayName: 'InputA', description: 'The inputA value.' })
    inputA: unknown,
    @Parameter({ name: 'inputB', displayName: 'InputB', description: 'The inputB value.' })
    inputB: unknown,
  ): void {
    const changes = [this.#store('inputA', inputA), this.#store('inputB', inputB)];
    if (changes.includes(true)) {
      this.evaluate();
    }
  }

  @Action({ displayName: 'Evaluate' })
  evaluate(): void {
    const result = compareTwo(this.operator, this.inputA, this.inputB);
    if (result !== this.output) {
      this.output = result;
      this.outputChanged();
    }
    if (result) {
      this.outputIsTrue();
    } else {
      this.outputIsFalse();
    }
  }

  /** Whether the input has changed. */
  #store(input: 'inputA' | 'inputB', given: unknown): boolean {
    const value = plainValue(given);
    if (isSameValue(value, this[input])) {
      return false;
    }
    this[`_${input}`] = value;
    this[`${input}Changed`]();
    return true;
  }
}

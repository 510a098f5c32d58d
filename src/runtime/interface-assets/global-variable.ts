import { Wrapper } from '../../core/binding/wrapper';
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { isSameRecord } from '../../core/utils/same-record';
import { isSameValue } from '../../core/utils/same-value';
import { defineInitialValues } from '../element/initial-values';
import { KorvelElement } from '../element/korvel-element';

/** A named value of any type that every part of an experience can set, read and react to. */
@Asset({ name: 'GlobalVariable', behaviors: [] })
export class GlobalVariable extends KorvelElement {
  static override readonly className: string = 'GlobalVariable';

  @Property({ displayName: 'output', description: 'Indicates the output value.', defaultValue: '' })
  _output: unknown;

  /** What the wrapper in `output` held when the change was told. */
  #data: unknown;

  get output(): unknown {
    return this._output;
  }

  /** Data from outside stays in its wrapper, where new data is a new value. */
  set output(output: unknown) {
    const data = output instanceof Wrapper ? output.wrappedData : undefined;
    const isSame =
      isSameValue(output, this._output) &&
      (isSameValue(data, this.#data) || isSameRecord(data, this.#data));
    if (!isSame) {
      this._output = output;
      this.#data = data;
      this.outputChanged(output);
    }
  }

  @Trigger({ name: 'outputChanged', displayName: 'Output Changed' })
  outputChanged(@Parameter({ name: 'output', displayName: 'Output' }) _output: unknown): void {}

  @Action({ displayName: 'Set output' })
  setOutput(
    @Parameter({ name: 'value', displayName: 'Value', description: 'The value.' }) value: unknown,
  ): void {
    this.output = value;
  }

  @Action({ displayName: 'Reset' })
  reset(): void {
    this.output = '';
  }
}

defineInitialValues(GlobalVariable, { _output: '' });

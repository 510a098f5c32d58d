import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { isSameValue } from '../../core/utils/same-value';
import { defineInitialValues } from '../element/initial-values';
import { KorvelElement } from '../element/korvel-element';

/** A named value of any type that every part of an experience can set, read and react to. */
@Asset({ name: 'GlobalVariable', behaviors: [] })
export class GlobalVariable extends KorvelElement {
  static override readonly className: string = 'GlobalVariable';

  @Property({ displayName: 'output', description: 'Indicates the output value.', defaultValue: '' })
  _output: unknown;

  get output(): unknown {
    return this._output;
  }

  set output(output: unknown) {
    if (!isSameValue(output, this._output)) {
      this._output = output;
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

import { MetadataService } from '../declaration/metadata-service';
import type { PositionMap } from '../declaration/metadata-store';
import type { AnyFunction } from '../declaration/parameters';
import { InternalProperty } from '../declaration/property';
import { PTAInjector } from '../declaration/pta-injector';
import { resultOf } from '../observation/result-of';
import { Watchable } from '../observation/watchable';
import { TypeConversionService } from '../values/type-conversion-service';
import type { ValueType } from '../values/value-type';
import { EBindingState } from './binding-state';
import type { ConverterInfo } from './converters/converter-service';

/** A value converter at work: its output follows its parameters, which bindings may write. */
export class ConvertedValue extends Watchable {
  @InternalProperty() output: unknown;
  /** Absent when no converter has the configured name; there is no output then. */
  converterInfos: ConverterInfo | undefined;
  state = EBindingState.Initializing;
  /** Gives the record of the list item that it belongs to. */
  findRecord?: () => unknown;

  readonly #parameters = new Map<string, unknown>();
  #lastConversion = 0;
  /** Whether a parameter was stored since the last conversion read them all. */
  #isOutdated = false;
  /** The record that the output was made for. */
  #record: unknown;

  readonly #onParameterChanged = () => {
    if (this.#isOutdated && this.state === EBindingState.Active) {
      void this.#convert();
    }
  };

  constructor() {
    super();
    this.subscribeToPropertiesChanges(this.#onParameterChanged);
  }

  addParameter(name: string): void {
    this.#parameters.set(name, undefined);
    const { names = [], types = {} } = this.converterInfos ? signatureOf(this.converterInfos) : {};
    PTAInjector.injectProperty(
      this,
      name,
      { type: types[names.indexOf(name)] },
      function () {
        return this.#parameters.get(name);
      },
      function (value) {
        this.setParameter(name, value);
      },
    );
  }

  setParameter(name: string, value: unknown): void {
    this.#parameters.set(name, value);
    this.#isOutdated = true;
    this.notifyPropertyChanged(name, value);
  }

  /** Converts with the parameters as they are, and from now on whenever one is stored. */
  activate(): Promise<void> {
    this.state = EBindingState.Active;
    return this.#convert();
  }

  pause(): void {
    this.state = EBindingState.Paused;
  }

  override dispose(): void {
    this.unsubscribeFromPropertiesChanges(this.#onParameterChanged);
    super.dispose();
  }

  async #convert(): Promise<void> {
    this.#isOutdated = false;
    if (!this.converterInfos) {
      return;
    }
    const conversion = ++this.#lastConversion;
    const { ctor, descriptor } = this.converterInfos;
    const operation = descriptor.value as AnyFunction;
    const record = this.findRecord?.();
    try {
      const output = await operation.apply(ctor, this.#readArguments(this.converterInfos));
      if (conversion === this.#lastConversion) {
        this.output = output;
        this.#record = record;
      }
    } catch (failure) {
      // A failure leaves the last output, but never that of another row whose element was handed on.
      if (conversion === this.#lastConversion && record !== this.#record) {
        this.output = null;
      }
      throw failure;
    }
  }

  #readArguments(infos: ConverterInfo): unknown[] {
    const { names, types } = signatureOf(infos);
    return names.map((name, position) => {
      const value = this.#parameters.get(name);
      const type = types[position];
      return type ? TypeConversionService.convert(value, type) : resultOf(value);
    });
  }
}

interface Signature {
  names: string[];
  types: PositionMap<ValueType>;
}

const signatures = new WeakMap<ConverterInfo, Signature>();

function signatureOf(infos: ConverterInfo): Signature {
  let signature = signatures.get(infos);
  if (!signature) {
    const metadata = MetadataService.fetchMetadatasFromProperty(infos.ctor, infos.name);
    const names = metadata['kv:name'] ?? metadata['kv:paramName'] ?? metadata['kv:params'] ?? [];
    signature = {
      names: Object.values(names as PositionMap<string>),
      types: (metadata['kv:type'] ?? {}) as PositionMap<ValueType>,
    };
    signatures.set(infos, signature);
  }
  return signature;
}

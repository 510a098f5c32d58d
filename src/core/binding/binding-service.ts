/*
 * Turns configuration values into bindings, either live ones that keep a member up to date or
 * single evaluations that give a promise. Both ways first bring the value to record form, then
 * tell a plain binding from a converted value, whose parameters may be bindings themselves. Live
 * bindings are kept in a module-wide map under the object they write into, and clearing that
 * object is what ends them. Single evaluations never enter the map; their objects go to the
 * disposal queue once used.
 */
import { Factory } from '../declaration/factory';
import type { TriggerProperties } from '../declaration/tree-event';
import { EBindingType } from '../element-json/enumerations';
import {
  isBindingConfiguration,
  isBindingText,
  isConvertedValueConfiguration,
} from '../element-json/guards';
import type { BindingConfiguration, ConvertedValueConfiguration } from '../element-json/records';
import { DisposableQueue } from '../pipeline/disposable-queue';
import { isActionTarget } from './action-target';
import { Binding, type BindingContextHolder } from './binding';
import { BindingOrigins } from './binding-origins';
import { parseBindingText } from './binding-text';
import { ConvertedValue } from './converted-value';
import { ConverterService } from './converters/converter-service';
import { readTriggerArgument } from './trigger-argument';

/** The live bindings by the object that they write into. */
const bindingsByTarget = new Map<object, Binding[]>();

/** The single entry to bindings: any value of a configuration may be one. */
export class BindingService {
  static get registeredBindings(): Binding[] {
    return [...bindingsByTarget.values()].flat();
  }

  static get registeredConvertedValue(): ConvertedValue[] {
    return this.registeredBindings.flatMap(({ source }) =>
      source instanceof ConvertedValue ? [source] : [],
    );
  }

  static isBinding(value: unknown): boolean {
    return (
      isBindingText(value) ||
      (typeof value === 'object' && value !== null && 'type' in value && value.type === 'binding')
    );
  }

  /** The record form of a binding text; other values are given back. */
  static parseConfiguration(value: unknown): unknown {
    return typeof value === 'string' ? parseBindingText(value) : value;
  }

  /** Keeps a member of the target equal to the value found, until the target's bindings are cleared. */
  static createBinding(
    value: unknown,
    target: object,
    property: string,
    holder?: BindingContextHolder | null,
  ): Binding | undefined {
    const configuration = this.parseConfiguration(value);
    // An action target may name another object as the carrier of the property. The binding is
    // written to and registered under that object, so clearing must be asked for with it.
    const owner = (isActionTarget(target) && target.getTargetFromProperty?.(property)) || target;
    if (isBindingConfiguration(configuration)) {
      return register(owner, new Binding(configuration, owner, property, holder));
    }
    if (isConvertedValueConfiguration(configuration)) {
      const source = createLiveConvertedValue(configuration, holder);
      return register(owner, new Binding(outputConfiguration, owner, property, holder, source));
    }
    return undefined;
  }

  /**
   * Finds the value once. It never waits for a source that does not exist, and for actions it gives the
   * object that carries the action.
   */
  static async evaluateBinding(
    value: unknown,
    holder?: BindingContextHolder | null,
    triggerProperties?: TriggerProperties | null,
    triggerName?: string | null,
    actionName?: string | null,
  ): Promise<unknown> {
    const configuration = this.parseConfiguration(value);
    if (isBindingConfiguration(configuration)) {
      // Has to be handled before a Binding is made: an evaluate-only Binding resolves this type to
      // null.
      if (configuration.bindingType === EBindingType.TriggerProperty) {
        const { sourcePropertyPath } = configuration;
        return readTriggerArgument(sourcePropertyPath, triggerProperties, triggerName);
      }
      // Works on a copy, so the action name does not stay in the caller's configuration.
      const evaluated = actionName ? { ...configuration, actionName } : configuration;
      return new Binding(evaluated, null, null, holder, null, true).evaluatedValue;
    }
    if (isConvertedValueConfiguration(configuration)) {
      // Parameters get the trigger's arguments but not the action name, so they resolve to values.
      return convertOnce(configuration, (parameter) =>
        this.evaluateBinding(parameter, holder, triggerProperties, triggerName),
      );
    }
    // A plain value gives null, not itself, which is why convertOnce tests with isBinding before
    // it evaluates a parameter.
    return null;
  }

  /** Ends the bindings that write into the object; those that read from it look for another source. */
  static clearBindingsForElement(object: object): void {
    const bindings = bindingsByTarget.get(object) ?? [];
    bindingsByTarget.delete(object);
    for (const binding of bindings) {
      // Disposal is only queued here. Leaving the origin now keeps a binding that reads from its
      // own target out of the loop below, which would make it look for a source again.
      binding.leaveOrigin();
      DisposableQueue.registerDisposable(binding);
    }
    for (const { source } of bindings) {
      if (source instanceof ConvertedValue) {
        // A converted value is the target of its parameters' bindings, so these end with it,
        // however deeply conversions are nested.
        this.clearBindingsForElement(source);
        DisposableQueue.registerDisposable(source);
      }
    }
    for (const binding of BindingOrigins.bindingsOf(object)) {
      binding.replaceSource();
    }
  }
}

/**
 * Names no sourceId, because the converted value is handed to the Binding as its explicit source.
 */
const outputConfiguration: BindingConfiguration = {
  bindingType: EBindingType.Absolute,
  sourcePropertyPath: 'output',
};

function register(target: object, binding: Binding): Binding {
  const bindings = bindingsByTarget.get(target);
  if (bindings) {
    bindings.push(binding);
  } else {
    bindingsByTarget.set(target, [binding]);
  }
  return binding;
}

function createConvertedValue({ converter }: ConvertedValueConfiguration): ConvertedValue {
  const convertedValue = Factory.createFromConstructor(ConvertedValue);
  convertedValue.converterInfos = ConverterService.findConverter(converter);
  return convertedValue;
}

function createLiveConvertedValue(
  configuration: ConvertedValueConfiguration,
  holder: BindingContextHolder | null | undefined,
): ConvertedValue {
  const convertedValue = createConvertedValue(configuration);
  // Read at each call, so a context that the holder receives later still counts. Only the holder
  // itself is asked, not its parents.
  convertedValue.findRecord = () => holder?.bindingContext?.data;
  for (const [name, value] of Object.entries(configuration.parameters)) {
    // Comes before the binding, whose constructor writes null to the parameter at once.
    convertedValue.addParameter(name);
    if (BindingService.isBinding(value)) {
      BindingService.createBinding(value, convertedValue, name, holder);
    } else {
      convertedValue.setParameter(name, value);
    }
  }
  // A failing converter ends up with the page's unhandled failures.
  void convertedValue.activate();
  return convertedValue;
}

/**
 * Awaits the parameters one after another and activates only when all are set. A failure rejects
 * the caller's promise, and the converted value is queued for disposal either way.
 */
async function convertOnce(
  configuration: ConvertedValueConfiguration,
  evaluate: (parameter: unknown) => Promise<unknown>,
): Promise<unknown> {
  const convertedValue = createConvertedValue(configuration);
  try {
    for (const [name, value] of Object.entries(configuration.parameters)) {
      convertedValue.addParameter(name);
      convertedValue.setParameter(
        name,
        BindingService.isBinding(value) ? await evaluate(value) : value,
      );
    }
    await convertedValue.activate();
    return convertedValue.output;
  } finally {
    DisposableQueue.registerDisposable(convertedValue);
  }
}

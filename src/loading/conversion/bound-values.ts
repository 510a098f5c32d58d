/*
 * Converts stored values that may be binding texts, either alone, as a set of named values, or as
 * the parameters of a converter. A value is first brought into its new form and then, if it is a
 * string, offered to convertBinding; a string that is no old binding, or whose source is missing,
 * stays as it is. Bindings to the arguments of a trigger are built here too, so that all users
 * spell them alike.
 */
import type {
  ConfigurationValues,
  ConvertedValueConfiguration,
} from '../../core/element-json/records';
import { StringUtils } from '../../core/utils/string-utils';
import { convertBinding } from './bindings';
import type { Conversion, NamedConfiguration } from './conversion';
import type { StoredConvertedValue } from './stored-experience';
import { convertValue, storeValue } from './stored-values';

/**
 * The keys start in lower case because getConverterName lowers the first letter before it looks
 * here: "LinearConverter" becomes "linearConverter" and then "linear".
 */
const renamedConverters = new Map([
  ['linearConverter', 'linear'],
  ['evalBC', 'eval'],
]);

/** A stored value as element JSON has it, also when it names other elements. */
export function convertBoundValue(
  value: unknown,
  holder: NamedConfiguration,
  conversion: Conversion,
): unknown {
  return bindValue(convertValue(value, conversion), holder, conversion);
}

/** For values that are used as they are stored, unless they are old binding texts. */
export function bindValue(
  value: unknown,
  holder: NamedConfiguration,
  conversion: Conversion,
): unknown {
  return typeof value === 'string'
    ? (convertBinding(value, holder, conversion)?.text ?? value)
    : value;
}

export function convertBoundValues(
  values: ConfigurationValues,
  holder: NamedConfiguration,
  conversion: Conversion,
): ConfigurationValues {
  const converted: ConfigurationValues = {};
  for (const [name, value] of Object.entries(values)) {
    storeValue(converted, name, convertBoundValue(value, holder, conversion));
  }
  return converted;
}

export function convertConvertedValue(
  { converterName, parameter }: StoredConvertedValue,
  holder: NamedConfiguration,
  conversion: Conversion,
): ConvertedValueConfiguration {
  const parameters = {};
  for (const { paramName, value, argumentName } of parameter ?? []) {
    // A parameter with an argument name is bound to that argument, and a value stored beside it is
    // ignored.
    const converted = argumentName
      ? getArgumentBinding(argumentName)
      : convertBoundValue(value, holder, conversion);
    storeValue(parameters, paramName, converted);
  }
  return { type: 'binding', converter: getConverterName(converterName), parameters };
}

export function getArgumentBinding(argumentName: string): string {
  return `player://trigger/${StringUtils.toLowerCaseFirstChar(argumentName)}`;
}

function getConverterName(storedName: string): string {
  const name = StringUtils.toLowerCaseFirstChar(storedName);
  // Converters without an entry keep their name, apart from the lowered first letter.
  return renamedConverters.get(name) ?? name;
}

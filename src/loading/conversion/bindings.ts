import { PTADictionaryService } from '../../core/dictionaries/pta-dictionary-service';
import type {
  ConfigurationValues,
  ConvertedValueConfiguration,
  ItemConfiguration,
} from '../../core/element-json/records';
import { decodeText } from '../../core/utils/decode-text';
import { StringUtils } from '../../core/utils/string-utils';
import type { Conversion, NamedConfiguration } from './conversion';
import type { StoredConvertedValue } from './stored-experience';
import { convertValue, storeValue } from './stored-values';

/** What an old binding text leads to. */
export interface Reference {
  /** The binding text of element JSON. */
  text: string;
  /** The element or interface asset, unless the text leads to data. */
  source?: NamedConfiguration;
}

/** The steps of an old binding text. */
interface StoredPath {
  /** The names of elements, from the outermost to the source. */
  names: string[];
  property: string;
  isOfContainer: boolean;
}

const oldBinding =
  /^(?:player:\/\/(visuals|externals|contracts)|current:\/\/(DomainComponent|[Vv]iew))\/(.*)$/s;

/** Between the names of elements and the path of a property. */
const markers = new Set(['DomainComponent', 'View', 'Container', 'ContainerInterface']);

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

/** Nothing when the text is no old binding, or names something that doesn't exist. */
export function convertBinding(
  text: string,
  holder: NamedConfiguration,
  conversion: Conversion,
  isTarget = false,
): Reference | undefined {
  const [, global, relative, encodedPath] = oldBinding.exec(text) ?? [];
  if (encodedPath === undefined) {
    return undefined;
  }
  const path = decodeText(encodedPath);
  if (global === 'visuals') {
    return findElement(path, conversion, isTarget);
  }
  if (global) {
    return findInterfaceAsset(path, conversion);
  }
  return relative === 'DomainComponent'
    ? findData(path, holder, conversion)
    : findInTemplate(path, holder, conversion, isTarget);
}

function findElement(
  path: string,
  conversion: Conversion,
  isTarget: boolean,
): Reference | undefined {
  // A path to an element itself ends with "/". The element may be called "View" or "Container".
  const named = path.endsWith('/') ? conversion.findElement(path.slice(0, -1)) : undefined;
  if (named) {
    return refer(named, '', false);
  }
  const { names, property, isOfContainer } = parsePath(path, !isTarget);
  const source = conversion.findElement(names.join('/'));
  return source
    ? refer(source, convertPropertyPath(property, source.type), isOfContainer)
    : reportMissing(names);
}

function findInterfaceAsset(path: string, conversion: Conversion): Reference | undefined {
  const { names, property, isOfContainer } = parsePath(path, false);
  const [name, member, ...dataSteps] = names;
  const source = conversion.interfaceAssets.get(name);
  if (!source) {
    return reportMissing(names);
  }
  if (member === undefined) {
    return refer(source, property, isOfContainer);
  }
  const steps = [
    PTADictionaryService.convertProperty(member, source.type),
    ...convertDataSteps(dataSteps, source.type),
  ];
  return refer(source, steps.join('/'), isOfContainer);
}

function refer(source: NamedConfiguration, property: string, isOfContainer: boolean): Reference {
  const container = isOfContainer ? 'container/' : '';
  return { text: `player://experience/${source.korvelId}/${container}${property}`, source };
}

function reportMissing(names: readonly string[]): undefined {
  console.warn('cannot find', names.join('/'));
}

function findInTemplate(
  path: string,
  holder: NamedConfiguration,
  conversion: Conversion,
  isTarget: boolean,
): Reference {
  const { names, property, isOfContainer } = parsePath(path, !isTarget);
  const scope = getScope(holder);
  const root = conversion.findPlace(scope);
  const source = root && findDescendant(root, names, conversion);
  const element = names.length === 0 ? `${scope}/` : source ? `${source.korvelId}/` : '';
  const container = isOfContainer ? 'container/' : '';
  const member = convertPropertyPath(property, (source ?? holder).type);
  return { text: `player://template/${scope}/${element}${container}${member}`, source };
}

function findData(path: string, holder: NamedConfiguration, conversion: Conversion): Reference {
  const scope = getScope(holder);
  const type = conversion.dataTypes.get(scope);
  const property = type ? convertDataSteps(path.split('/'), type).join('/') : path;
  return { text: `player://data/${scope}/${property}` };
}

/** The data template that the holder lies in; outside of templates its own identifier. */
function getScope(holder: NamedConfiguration): number {
  return holder.currentDataTemplateId ?? holder.korvelId;
}

/** Templates may share a path; only the last of them is found by it. */
function findDescendant(
  root: { element: NamedConfiguration; path: string },
  names: readonly string[],
  conversion: Conversion,
): NamedConfiguration | undefined {
  const isFoundByPath = conversion.findElement(root.path) === root.element;
  return (
    (isFoundByPath ? conversion.findElement([root.path, ...names].join('/')) : undefined) ??
    searchElementByPath(root.element, names)
  );
}

function searchElementByPath(
  element: NamedConfiguration,
  [name, ...others]: readonly string[],
): NamedConfiguration | undefined {
  if (name === undefined) {
    return element;
  }
  const items: ItemConfiguration[] = Array.isArray(element.items) ? element.items : [];
  const item = items.find(
    (candidate): candidate is NamedConfiguration =>
      typeof candidate === 'object' && 'name' in candidate && candidate.name === name,
  );
  return item && searchElementByPath(item, others);
}

function parsePath(path: string, mayEndWithName: boolean): StoredPath {
  const steps = path.split('/');
  const names: string[] = [];
  for (const [index, step] of steps.entries()) {
    if (markers.has(step)) {
      const property = steps.slice(index + 1).join('/');
      return { names, property, isOfContainer: step.startsWith('Container') };
    }
    if (mayEndWithName && index === steps.length - 1 && step.toLowerCase() === 'name') {
      return { names, property: 'name', isOfContainer: false };
    }
    if (step !== '' && step !== 'RootVisual') {
      names.push(step);
    }
  }
  return { names, property: '', isOfContainer: false };
}

function convertPropertyPath(path: string, type: string): string {
  return path && PTADictionaryService.convertProperty(StringUtils.toLowerCaseFirstChar(path), type);
}

function convertDataSteps(steps: readonly string[], type: string): string[] {
  return steps.map((step) => PTADictionaryService.convertProperty(step, `${type}.subProperties`));
}

function getConverterName(storedName: string): string {
  const name = StringUtils.toLowerCaseFirstChar(storedName);
  return renamedConverters.get(name) ?? name;
}

import { encodeStep } from '../../core/binding/binding-text';
import { PTADictionaryService } from '../../core/dictionaries/pta-dictionary-service';
import type { ItemConfiguration } from '../../core/element-json/records';
import { decodeText } from '../../core/utils/decode-text';
import { StringUtils } from '../../core/utils/string-utils';
import type { Conversion, NamedConfiguration } from './conversion';
import { convertPropertyName } from './property-names';

/** What an old binding text leads to. */
export interface Reference {
  /** The binding text of element JSON. */
  text: string;
  /** The element or interface asset, unless the text leads to data. */
  source?: NamedConfiguration;
}

/** What follows the prefix of an old binding text, divided. */
interface StoredPath {
  /** The names of elements, from the outermost to the source. */
  names: string[];
  /** The path of a property, as binding texts have it. */
  property: string;
  isOfContainer: boolean;
  source?: NamedConfiguration;
}

/** The steps after the prefix, still encoded: a "/" within a name divides nothing. */
type Finder = (
  steps: readonly string[],
  conversion: Conversion,
  holder: NamedConfiguration,
) => Reference | undefined;

/** The prefixes of old binding texts, with the way to follow the rest of each. */
const oldSyntaxes: readonly { prefix: string; find: Finder }[] = [
  { prefix: 'player://visuals/', find: findElement },
  { prefix: 'player://externals/', find: findInterfaceAsset },
  { prefix: 'player://contracts/', find: findInterfaceAsset },
  { prefix: 'current://DomainComponent/', find: findData },
  { prefix: 'current://View/', find: findInTemplate },
  { prefix: 'current://view/', find: findInTemplate },
];

/** Between the names of elements and the path of a property. Elements may be called so too. */
const markers = new Set(['DomainComponent', 'View', 'Container', 'ContainerInterface']);
const ignoredSteps = new Set(['', 'RootVisual']);

/** Nothing when the text is no old binding, or names something that doesn't exist. */
export function convertBinding(
  text: string,
  holder: NamedConfiguration,
  conversion: Conversion,
): Reference | undefined {
  const syntax = oldSyntaxes.find(({ prefix }) => text.startsWith(prefix));
  return syntax?.find(text.slice(syntax.prefix.length).split('/'), conversion, holder);
}

function findElement(steps: readonly string[], conversion: Conversion): Reference | undefined {
  const { names, property, isOfContainer, source } = dividePath(steps, (path) =>
    conversion.findElement(path.join('/')),
  );
  return source
    ? refer(source, convertPropertyPath(property, source), isOfContainer)
    : reportMissing(names);
}

function findInterfaceAsset(
  steps: readonly string[],
  conversion: Conversion,
): Reference | undefined {
  const [name, ...members] = steps.filter((step) => !ignoredSteps.has(step));
  const source = conversion.interfaceAssets.get(decodeText(name ?? ''));
  if (!source) {
    return reportMissing([name, ...members]);
  }
  const [member, ...dataSteps] = members;
  if (member === undefined || markers.has(member)) {
    return refer(source, joinSteps(dataSteps.map(decodeStep)), isOfBox(member));
  }
  const path = [
    convertPropertyName(decodeStep(member), source),
    ...convertDataSteps(dataSteps, source.type),
  ];
  return refer(source, joinSteps(path), false);
}

function refer(source: NamedConfiguration, property: string, isOfContainer: boolean): Reference {
  const container = isOfContainer ? 'container/' : '';
  return { text: `player://experience/${source.korvelId}/${container}${property}`, source };
}

function reportMissing(names: readonly string[]): undefined {
  console.warn('cannot find', names.join('/'));
}

function findInTemplate(
  steps: readonly string[],
  conversion: Conversion,
  holder: NamedConfiguration,
): Reference {
  const scope = getScope(holder);
  const root = conversion.findPlace(scope);
  const { names, property, isOfContainer, source } = dividePath(
    steps,
    (path) => (root && findDescendant(root, path, conversion)) ?? searchElementByPath(holder, path),
  );
  const element = names.length === 0 ? `${scope}/` : source ? `${source.korvelId}/` : '';
  const container = isOfContainer ? 'container/' : '';
  const member = convertPropertyPath(property, source ?? holder);
  return { text: `player://template/${scope}/${element}${container}${member}`, source };
}

function findData(
  steps: readonly string[],
  conversion: Conversion,
  holder: NamedConfiguration,
): Reference {
  const scope = getScope(holder);
  const type = conversion.dataTypes.get(scope);
  const path = type ? convertDataSteps(steps, type) : steps.map(decodeStep);
  return { text: `player://data/${scope}/${joinSteps(path)}` };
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

/** The last marker before which the path names an element divides it. "Name" needs no marker. */
function dividePath(
  steps: readonly string[],
  find: (names: readonly string[]) => NamedConfiguration | undefined,
): StoredPath {
  const divide = (end: number, property: readonly string[]) => {
    const names = steps
      .slice(0, end)
      .filter((step) => !ignoredSteps.has(step))
      .map(decodeStep);
    const path = joinSteps(property.map(decodeStep));
    return { names, property: path, isOfContainer: isOfBox(steps[end]), source: find(names) };
  };
  const last = steps[steps.length - 1];
  if (last === '') {
    // A path to an element itself.
    const whole = divide(steps.length, []);
    if (whole.source) {
      return whole;
    }
  }
  let divided: StoredPath | undefined;
  for (let end = steps.length - 1; end >= 0 && !divided?.source; end--) {
    if (markers.has(steps[end])) {
      divided = divide(end, steps.slice(end + 1));
    }
  }
  const isName = last.toLowerCase() === 'name';
  return divided ?? divide(isName ? steps.length - 1 : steps.length, isName ? ['name'] : []);
}

function isOfBox(marker: string | undefined): boolean {
  return marker === 'Container' || marker === 'ContainerInterface';
}

function convertPropertyPath(path: string, element: NamedConfiguration): string {
  return path && convertPropertyName(StringUtils.toLowerCaseFirstChar(path), element);
}

function convertDataSteps(steps: readonly string[], type: string): string[] {
  return steps.map((step) =>
    PTADictionaryService.convertProperty(decodeStep(step), `${type}.subProperties`, false),
  );
}

function decodeStep(step: string): string {
  return decodeText(step);
}

function joinSteps(steps: readonly string[]): string {
  return steps.map(encodeStep).join('/');
}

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

/** What follows the prefix of an old binding text, divided. A "/" within a name is encoded. */
interface StoredPath {
  /** The names of elements, from the outermost to the source, as they are stored. */
  names: string;
  /** The path of a property, as binding texts have it. */
  property: string;
  isOfContainer: boolean;
  source?: NamedConfiguration;
}

type Finder = (
  path: string,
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
const markers = ['DomainComponent', 'View', 'Container', 'ContainerInterface'];
/** The one property that needs no marker. */
const finalName = /(?:^|\/)name$/i;
const ignoredStep = /(?:^|\/)(?:RootVisual)?(?:\/|$)/;

/** Nothing when the text is no old binding, or names something that doesn't exist. */
export function convertBinding(
  text: string,
  holder: NamedConfiguration,
  conversion: Conversion,
): Reference | undefined {
  const syntax = oldSyntaxes.find(({ prefix }) => text.startsWith(prefix));
  return syntax?.find(text.slice(syntax.prefix.length), conversion, holder);
}

function findElement(path: string, conversion: Conversion): Reference | undefined {
  const { names, property, isOfContainer, source } = dividePath(path, (stored) =>
    conversion.findElement(readPath(stored)),
  );
  return source
    ? refer(source, convertPropertyPath(property, source), isOfContainer)
    : reportMissing(names);
}

/** Below a member there are no markers: data may have any name. */
function findInterfaceAsset(path: string, conversion: Conversion): Reference | undefined {
  const [name = '', member, ...dataSteps] = readNames(path);
  const source = conversion.interfaceAssets.get(name);
  if (!source) {
    return reportMissing(path);
  }
  if (member === undefined || markers.includes(member)) {
    return refer(source, joinSteps(dataSteps), isOfBox(member));
  }
  const steps = [convertPropertyName(member, source), ...convertDataSteps(dataSteps, source.type)];
  return refer(source, joinSteps(steps), false);
}

function refer(source: NamedConfiguration, property: string, isOfContainer: boolean): Reference {
  const container = isOfContainer ? 'container/' : '';
  return { text: `player://experience/${source.korvelId}/${container}${property}`, source };
}

function reportMissing(path: string): undefined {
  console.warn('cannot find', decodeText(path));
}

function findInTemplate(
  path: string,
  conversion: Conversion,
  holder: NamedConfiguration,
): Reference {
  const scope = getScope(holder);
  const root = conversion.findPlace(scope);
  const { names, property, isOfContainer, source } = dividePath(path, (stored) => {
    const steps = readNames(stored);
    return (root && findDescendant(root, steps, conversion)) ?? searchElementByPath(holder, steps);
  });
  const element = names === '' ? `${scope}/` : source ? `${source.korvelId}/` : '';
  const container = isOfContainer ? 'container/' : '';
  const member = convertPropertyPath(property, source ?? holder);
  return { text: `player://template/${scope}/${element}${container}${member}`, source };
}

function findData(path: string, conversion: Conversion, holder: NamedConfiguration): Reference {
  const scope = getScope(holder);
  const type = conversion.dataTypes.get(scope);
  const steps = path.split('/').map(decodeStep);
  const property = joinSteps(type ? convertDataSteps(steps, type) : steps);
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

/** The last marker before which the path names an element divides it. */
function dividePath(
  path: string,
  find: (names: string) => NamedConfiguration | undefined,
): StoredPath {
  // A path to an element itself ends with "/".
  const whole = path.endsWith('/') ? path.slice(0, -1) : undefined;
  const element = whole === undefined ? undefined : find(whole);
  if (whole !== undefined && element) {
    return { names: whole, property: '', isOfContainer: false, source: element };
  }
  let divided: StoredPath | undefined;
  let end = path.length;
  while (end > 0 && !divided?.source) {
    const start = path.lastIndexOf('/', end - 1) + 1;
    const step = path.slice(start, end);
    if (markers.includes(step)) {
      const names = path.slice(0, Math.max(start - 1, 0));
      const property = readProperty(path.slice(end + 1));
      divided = { names, property, isOfContainer: isOfBox(step), source: find(names) };
    }
    end = start - 1;
  }
  if (divided) {
    return divided;
  }
  const nameStart = finalName.exec(path)?.index;
  const names = path.slice(0, nameStart);
  const property = nameStart === undefined ? '' : 'name';
  return { names, property, isOfContainer: false, source: find(names) };
}

function isOfBox(word: string | undefined): boolean {
  return word === 'Container' || word === 'ContainerInterface';
}

/** The names as one path, as elements are registered. Few need to be cut into steps, which is slow. */
function readPath(names: string): string {
  const path = decodeText(names);
  const isRead = !ignoredStep.test(names) && (path !== names || !names.includes('%'));
  return isRead ? path : readNames(names).join('/');
}

function readNames(names: string): string[] {
  return names
    .split('/')
    .filter((step) => !ignoredStep.test(step))
    .map(decodeStep);
}

function readProperty(path: string): string {
  return path.includes('%') ? joinSteps(path.split('/').map(decodeStep)) : path;
}

function convertPropertyPath(path: string, element: NamedConfiguration): string {
  return path && convertPropertyName(StringUtils.toLowerCaseFirstChar(path), element);
}

function convertDataSteps(steps: readonly string[], type: string): string[] {
  return steps.map((step) =>
    PTADictionaryService.convertProperty(step, `${type}.subProperties`, false),
  );
}

function decodeStep(step: string): string {
  return decodeText(step);
}

function joinSteps(steps: readonly string[]): string {
  return steps.map(encodeStep).join('/');
}

import { PTADictionaryService } from '../../core/dictionaries/pta-dictionary-service';
import type { ItemConfiguration } from '../../core/element-json/records';
import { decodeText } from '../../core/utils/decode-text';
import { StringUtils } from '../../core/utils/string-utils';
import type { Conversion, NamedConfiguration } from './conversion';

/** What an old binding text leads to. */
export interface Reference {
  /** The binding text of element JSON. */
  text: string;
  /** The element or interface asset, unless the text leads to data. */
  source?: NamedConfiguration;
}

/** What follows the prefix of an old binding text. */
interface StoredPath {
  /** The names of elements, from the outermost to the source, with "/" between them. */
  sourcePath: string;
  property: string;
  isOfContainer: boolean;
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

/** Between the names of elements and the path of a property. */
const marker = /(?:^|\/)(DomainComponent|View|Container|ContainerInterface)(?:\/|$)/;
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
  return syntax?.find(decodeText(text.slice(syntax.prefix.length)), conversion, holder);
}

function findElement(path: string, conversion: Conversion): Reference | undefined {
  // A path to an element itself ends with "/". The element may be called "View" or "Container".
  const named = path.endsWith('/') ? conversion.findElement(path.slice(0, -1)) : undefined;
  if (named) {
    return refer(named, '', false);
  }
  const { sourcePath, property, isOfContainer } = parsePath(path, true);
  const source = conversion.findElement(sourcePath);
  return source
    ? refer(source, convertPropertyPath(property, source.type), isOfContainer)
    : reportMissing(sourcePath);
}

function findInterfaceAsset(path: string, conversion: Conversion): Reference | undefined {
  const { sourcePath, property, isOfContainer } = parsePath(path, false);
  const [name, member, ...dataSteps] = sourcePath.split('/');
  const source = conversion.interfaceAssets.get(name);
  if (!source) {
    return reportMissing(sourcePath);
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

function reportMissing(path: string): undefined {
  console.warn('cannot find', path);
}

function findInTemplate(
  path: string,
  conversion: Conversion,
  holder: NamedConfiguration,
): Reference {
  const { sourcePath, property, isOfContainer } = parsePath(path, true);
  const names = sourcePath ? sourcePath.split('/') : [];
  const scope = getScope(holder);
  const root = conversion.findPlace(scope);
  const source =
    (root && findDescendant(root, names, conversion)) ?? searchElementByPath(holder, names);
  const element = names.length === 0 ? `${scope}/` : source ? `${source.korvelId}/` : '';
  const container = isOfContainer ? 'container/' : '';
  const member = convertPropertyPath(property, (source ?? holder).type);
  return { text: `player://template/${scope}/${element}${container}${member}`, source };
}

function findData(path: string, conversion: Conversion, holder: NamedConfiguration): Reference {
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
  const end = marker.exec(path);
  if (end) {
    const [text, word] = end;
    return {
      sourcePath: dropIgnoredSteps(path.slice(0, end.index)),
      property: path.slice(end.index + text.length),
      isOfContainer: word.startsWith('Container'),
    };
  }
  const name = mayEndWithName ? finalName.exec(path) : null;
  return {
    sourcePath: dropIgnoredSteps(path.slice(0, name?.index)),
    property: name ? 'name' : '',
    isOfContainer: false,
  };
}

/** Few paths have any: the others are not cut into steps, which is slow. */
function dropIgnoredSteps(path: string): string {
  return ignoredStep.test(path)
    ? path
        .split('/')
        .filter((step) => !ignoredStep.test(step))
        .join('/')
    : path;
}

function convertPropertyPath(path: string, type: string): string {
  return path && PTADictionaryService.convertProperty(StringUtils.toLowerCaseFirstChar(path), type);
}

function convertDataSteps(steps: readonly string[], type: string): string[] {
  return steps.map((step) => PTADictionaryService.convertProperty(step, `${type}.subProperties`));
}

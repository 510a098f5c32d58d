/*
 * Turns a stored element and all that is nested in it into a configuration tree. The structure is
 * built at once, with identifiers handed out and paths registered on the way down, while
 * properties, backgrounds, triggers and data sources wait in convertLater callbacks because they
 * may refer to elements that don't exist yet. convertElement and convertItems call each other for
 * nested elements, and a data feed opens a new template scope for what lies below it. The shared
 * Conversion holds the identifiers and the deferred work, so the order of calls shows in the
 * output.
 */
import { PTADictionaryService } from '../../core/dictionaries/pta-dictionary-service';
import type {
  ContainerConfiguration,
  DataFeedConfiguration,
  ItemConfiguration,
  LayerConfiguration,
  SceneConfiguration,
} from '../../core/element-json/records';
import { LoggerService } from '../../core/logging/logger-service';
import { isPresent } from '../../core/utils/is-present';
import { addBackground } from './backgrounds';
import { convertBinding } from './bindings';
import { convertBoundValue } from './bound-values';
import { type Conversion, type NamedConfiguration, tellPlace } from './conversion';
import { addProperties } from './properties';
import type { StoredDataFeed, StoredElement } from './stored-experience';
import { readTriggers } from './trigger-sources';
import { convertTriggers } from './triggers';

/**
 * What an element takes over from its surroundings; interface assets are converted without it.
 */
interface Place {
  parentPath?: string;
  /** The identifier of the data template around the element. */
  templateId?: number;
  /**
   * Marks the root of a template, which uses its own identifier as the scope and ignores
   * templateId.
   */
  isDataTemplate?: boolean;
}

/** Type words that the dictionaries don't know. */
const typesByWord = new Map([
  ['Pinboard', 'Layer'],
  ['Vertical Document', 'Document'],
  ['Horizontal Document', 'Document'],
  ['Book Document', 'Book'],
  ['CefSharp', 'WebBrowser'],
  ['Html3DModel', 'MeshModel'],
]);

/**
 * Both words give the type 'Document', so the direction survives only as a style: 'Vertical
 * Document' gets properties { style: 'vertical' }.
 */
const documentStyles = new Map([
  ['Vertical Document', 'vertical'],
  ['Horizontal Document', 'horizontal'],
]);

/** Builds the element with all that it contains; its values follow once the whole tree is known. */
export function convertElement(
  stored: StoredElement,
  conversion: Conversion,
  { parentPath, templateId, isDataTemplate = false }: Place = {},
): NamedConfiguration {
  const path = parentPath === undefined ? stored.name : `${parentPath}/${stored.name}`;
  return tellPlace(path, () => {
    const element = createElement(stored, path, conversion);
    // If a template's root has the identifier 7, it and the elements below it get
    // currentDataTemplateId 7, until the template of a nested feed replaces the number.
    const scope = isDataTemplate ? element.korvelId : templateId;
    if (scope !== undefined) {
      element.currentDataTemplateId = scope;
    }
    conversion.register(element, path);
    // An empty list counts as well and gives items: []; an element with none of the three lists
    // has no items at all.
    if (stored.layers ?? stored.itemList ?? stored.dataSourceProvider) {
      element.items = convertItems(stored, element, path, conversion);
    }
    convertContentsLater(stored, element, path, conversion);
    return element;
  });
}

/** Properties, background and triggers. */
export function convertContentsLater(
  stored: StoredElement,
  element: NamedConfiguration,
  path: string,
  conversion: Conversion,
): void {
  // The triggers are read at once and just their conversion waits. Without attachments this stays
  // undefined and the callback skips them.
  const triggers = stored.attachments && readTriggers(stored.attachments, conversion);
  conversion.convertLater(path, () => {
    addProperties(stored, element, conversion);
    addBackground(stored, element, conversion);
    if (triggers) {
      convertTriggers(triggers, element, conversion);
    }
  });
}

export function createContainer({
  width,
  height,
  container: type,
}: Pick<StoredElement, 'width' | 'height' | 'container'>): ContainerConfiguration {
  // A value that isn't present leaves no key behind, rather than a key that holds undefined.
  return {
    ...(isPresent(width) && { width }),
    ...(isPresent(height) && { height }),
    ...(isPresent(type) && { type }),
  };
}

function createElement(
  stored: StoredElement,
  path: string,
  conversion: Conversion,
): NamedConfiguration {
  const { name, visual, type, container, externalAssetName } = stored;
  const korvelId = conversion.createIdentifier();
  // Having neither visual nor type is what marks a stored scene.
  if (!visual && !type) {
    return createScene(stored, korvelId, path, conversion);
  }
  // The prefixes must go before the lookups, which expect the bare word: 'DefaultPinboard' becomes
  // 'Pinboard' and so the type 'Layer'.
  const word = (visual ?? '').replace('Default', '').replace('Vlc', '');
  const style = documentStyles.get(word);
  const element: LayerConfiguration & NamedConfiguration = {
    type: typesByWord.get(word) ?? PTADictionaryService.convertOldType(word),
    korvelId,
    name,
    properties: style ? { style } : {},
  };
  // Elements made from interface assets carry an externalAssetName and get no container.
  if (!isPresent(externalAssetName)) {
    const isLayer = word === 'Pinboard';
    // A layer takes the size held by the conversion instead of its stored width and height; other
    // elements keep their own.
    element.container = createContainer(isLayer ? { ...conversion.size, container } : stored);
    if (isLayer && isPresent(stored.layerType)) {
      element.layerType = stored.layerType;
    }
  }
  return element;
}

function createScene(
  { name, container, autoReset, excludedExperienceLayers }: StoredElement,
  korvelId: number,
  path: string,
  conversion: Conversion,
): NamedConfiguration {
  // Strictly false: a scene with no autoReset at all is reset and unloaded.
  const keepsState = autoReset === false;
  const scene: SceneConfiguration & NamedConfiguration = {
    type: 'Scene',
    korvelId,
    name,
    container: createContainer({ ...conversion.size, container }),
    properties: {
      enteringSceneBehavior: keepsState ? 'keepAll' : 'resetAllElementProperties',
      leavingSceneBehavior: keepsState ? 'keepAll' : 'unloadAll',
    },
  };
  // Scenes are converted before the layers of the experience, so a layerRef can't be resolved
  // until those exist too.
  conversion.convertLater(path, () => {
    scene.excludedExperienceLayers = (excludedExperienceLayers ?? []).map(({ layerRef }) => ({
      layerRef: convertBoundValue(layerRef, scene, conversion) as string,
    }));
  });
  return scene;
}

function convertItems(
  { layers, itemList, dataSourceProvider }: StoredElement,
  element: NamedConfiguration,
  path: string,
  conversion: Conversion,
): ItemConfiguration[] {
  const convert = (stored: StoredElement) => {
    const templateId = element.currentDataTemplateId;
    return convertElement(stored, conversion, { parentPath: path, templateId });
  };
  // The order of conversion decides the identifiers, that of the list what lies above.
  const inLayers = (layers ?? []).map(convert);
  const listed = (itemList ?? []).map((stored) => {
    const item = convert(stored);
    return isPresent(stored.index) ? Object.assign(item, { index: stored.index }) : item;
  });
  // Feeds without a template come back as undefined, and the empty array makes flatMap drop them.
  const feeds = (dataSourceProvider ?? []).flatMap(
    (stored) => convertDataFeed(stored, element, path, conversion) ?? [],
  );
  // Two entries that both have an index are put in ascending order, feeds included; other pairs
  // count as equal.
  return [...listed, ...inLayers, ...feeds].sort((one, other) =>
    isPresent(one.index) && isPresent(other.index) ? one.index - other.index : 0,
  );
}

function convertDataFeed(
  { dataSource, index, master }: StoredDataFeed,
  holder: NamedConfiguration,
  path: string,
  conversion: Conversion,
): DataFeedConfiguration | undefined {
  const { uri } = dataSource.contract;
  if (!master?.assetTemplate) {
    LoggerService.warn(
      'player',
      `Datafeed (${uri}) in ${holder.type} "${holder.name}" has no data template and will be ignored.`,
    );
    return undefined;
  }
  // Comes before the contents of the template, which ask for the type of the data.
  conversion.convertLater(path, () => {
    // The callback uses template and feed, constants declared further down, so it must not run
    // before this function has reached them.
    const source = convertBinding(uri, holder, conversion);
    // If the binding can't be converted, the feed keeps the raw uri it was created with.
    if (source) {
      feed.dataSource = source.text;
    }
    if (source?.source) {
      // The key is the number that elements inside the template carry as currentDataTemplateId, so
      // they can find the type of their data by their scope.
      conversion.dataTypes.set(template.korvelId, source.source.type);
    }
  });
  const template = convertElement(master.assetTemplate, conversion, {
    parentPath: path,
    isDataTemplate: true,
  });
  const feed: DataFeedConfiguration = { dataSource: uri, dataTemplate: template };
  // The feed itself belongs to the scope around it, not to the one that its template opens.
  if (holder.currentDataTemplateId !== undefined) {
    feed.currentDataTemplateId = holder.currentDataTemplateId;
  }
  if (isPresent(index)) {
    feed.index = index;
  }
  return feed;
}

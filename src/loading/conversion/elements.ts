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
import { convertBinding, convertBoundValue, convertConvertedValue } from './bindings';
import { type Conversion, type NamedConfiguration, tellPlace } from './conversion';
import type { StoredDataFeed, StoredElement, StoredProperty } from './stored-experience';
import { isRecord, storeValue } from './stored-values';
import { readTriggers } from './trigger-sources';
import { convertTriggers } from './triggers';
import { getVisualEffects } from './visual-effects';

interface Place {
  parentPath?: string;
  /** The identifier of the data template around the element. */
  templateId?: number;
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

const documentStyles = new Map([
  ['Vertical Document', 'vertical'],
  ['Horizontal Document', 'horizontal'],
]);

/** The model that stands in for a missing one is kept in a newer form. */
const defaultModels = {
  stored: 'player://data/DefaultAssets/DefaultHtml3DObject.obj',
  current: 'player://data/DefaultAssets/Default3DModel.glb',
};

/** Builds the element with all that it contains; its values follow once the whole tree is known. */
export function convertElement(
  stored: StoredElement,
  conversion: Conversion,
  { parentPath, templateId, isDataTemplate = false }: Place = {},
): NamedConfiguration {
  const path = parentPath === undefined ? stored.name : `${parentPath}/${stored.name}`;
  return tellPlace(path, () => {
    const element = createElement(stored, conversion);
    const scope = isDataTemplate ? element.korvelId : templateId;
    if (scope !== undefined) {
      element.currentDataTemplateId = scope;
    }
    conversion.register(element, path);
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
  return {
    ...(isPresent(width) && { width }),
    ...(isPresent(height) && { height }),
    ...(isPresent(type) && { type }),
  };
}

function createElement(stored: StoredElement, conversion: Conversion): NamedConfiguration {
  const { name, visual, type, container, externalAssetName } = stored;
  const korvelId = conversion.createIdentifier();
  if (!visual && !type) {
    return createScene(stored, korvelId, conversion);
  }
  const word = (visual ?? '').replace('Default', '').replace('Vlc', '');
  const style = documentStyles.get(word);
  const element: LayerConfiguration & NamedConfiguration = {
    type: typesByWord.get(word) ?? PTADictionaryService.convertOldType(word),
    korvelId,
    name,
    properties: style ? { style } : {},
  };
  if (!isPresent(externalAssetName)) {
    const isLayer = word === 'Pinboard';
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
  conversion: Conversion,
): NamedConfiguration {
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
  conversion.convertLater(name, () => {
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
  const feeds = (dataSourceProvider ?? []).flatMap(
    (stored) => convertDataFeed(stored, element, path, conversion) ?? [],
  );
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
    const source = convertBinding(uri, holder, conversion);
    if (source) {
      feed.dataSource = source.text;
    }
    if (source?.source) {
      conversion.dataTypes.set(template.korvelId, source.source.type);
    }
  });
  const template = convertElement(master.assetTemplate, conversion, {
    parentPath: path,
    isDataTemplate: true,
  });
  const feed: DataFeedConfiguration = { dataSource: uri, dataTemplate: template };
  if (holder.currentDataTemplateId !== undefined) {
    feed.currentDataTemplateId = holder.currentDataTemplateId;
  }
  if (isPresent(index)) {
    feed.index = index;
  }
  return feed;
}

function addProperties(
  { properties, itemList }: StoredElement,
  element: NamedConfiguration,
  conversion: Conversion,
): void {
  if (!properties) {
    return;
  }
  const values = (element.properties ??= {});
  if (itemList) {
    values['isTapToOpenEnabled'] = false;
  }
  for (const property of [...properties, ...listEffects(properties)]) {
    const name = PTADictionaryService.convertProperty(property.name, element.type);
    // Interface assets have no box.
    const place = property.type === 'Container' ? element.container : values;
    if (name !== '' && place) {
      const value = property.convertedValue
        ? convertConvertedValue(property.convertedValue, element, conversion)
        : convertBoundValue(readValue(property, element.type), element, conversion);
      storeValue(place, name, value);
    }
  }
}

/** Visual effects are stored together, and are properties of their own in element JSON. */
function listEffects(properties: readonly StoredProperty[]): StoredProperty[] {
  const list = (storedName: string, type: string) =>
    getVisualEffects(properties.find(({ name }) => name === storedName)).map((effect) => ({
      ...effect,
      type,
    }));
  return [...list('effects', 'Container'), ...list('backgroundEffects', 'Visual')];
}

function readValue({ name, value, list }: StoredProperty, type: string): unknown {
  if (list) {
    return list;
  }
  const isFile =
    isRecord(value) &&
    (name === 'source' || value['type'] === 'uri' || value['type'] === 'generated');
  const plainValue = isFile ? value['defaultValue'] : value;
  return type === 'MeshModel' && plainValue === defaultModels.stored
    ? defaultModels.current
    : plainValue;
}

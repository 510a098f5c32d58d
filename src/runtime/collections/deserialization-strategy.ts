/*
 * Turns element records into live elements by recursion. `deserializeItem` creates one element,
 * fills it when the record is an experience, and gives a collection its sources, which come back
 * through `deserializeItem` or become data feeds. The same `root` travels down the whole descent,
 * because an item may be just a name that has to be looked up there. A level that catches a
 * failure first disposes of what it holds, then rethrows, so the caller gets either an element or
 * the error.
 */
import { Factory } from '../../core/declaration/factory';
import { isDataFeedConfiguration } from '../../core/element-json/guards';
import type {
  DataFeedConfiguration,
  ElementConfiguration,
  ElementJson,
  ExperienceConfiguration,
  ItemConfiguration,
} from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import { DisposableQueue } from '../../core/pipeline/disposable-queue';
import { isPresent } from '../../core/utils/is-present';
import { ElementManager } from '../element/element-manager';
import type { ExperienceElement } from '../element/experience-element';
import type { KorvelElement } from '../element/korvel-element';
import { DataFeed } from './data-feed';
import { isCollection } from './is-collection';
import type { CollectionSource, KorvelCollection } from './korvel-collection';

/** Where a data feed's record describes the interface asset that brings its data. */
interface InlineDataSource {
  configuration: ElementConfiguration;
  contract?: { uri?: string };
}

interface WrapperHolder extends KorvelElement {
  getWrapper?(path: string): unknown;
}

/** Sections of a record that hold further records. */
const sections = ['items', 'scenes', 'backgroundLayers', 'foregroundLayers'] as const;

/** Builds elements with their children from element JSON. Nothing is left of what cannot be built. */
export class DeserializationStrategy {
  deserialize(json: ElementJson): KorvelElement {
    // An array gives its first record; for anything else the empty list lets the default take
    // over, and `root` is `json` itself. Names are still looked for in the full `json`, so an item
    // may name a record that stands beside the first.
    const [root = json] = Array.isArray(json) ? json : [];
    return DeserializationStrategy.deserializeItem(root as ElementConfiguration, json);
  }

  /** Children that are given by name are looked for in `root`. */
  static deserializeItem(
    json: ElementConfiguration,
    root: ElementJson,
    withChildren = true,
  ): KorvelElement {
    const element = ElementManager.createElement(json);
    try {
      if (json.type === 'Experience') {
        fillExperience(element as ExperienceElement, json, root);
      }
      if (withChildren && isCollection(element)) {
        this.deserializeChildren(element, json, root);
      }
    } catch (failure) {
      ElementManager.deleteElement(element);
      throw failure;
    }
    return element;
  }

  static deserializeChildren(
    collection: KorvelCollection,
    json: ElementConfiguration,
    root: ElementJson,
  ): void {
    // The list is written back, so the record itself changes: a lone feed becomes a list of one,
    // and a missing list an empty one.
    json.items = listItems(json.items);
    const sources: CollectionSource[] = [];
    try {
      for (const item of json.items) {
        const source = createSource(item, root);
        if (source) {
          sources.push(source);
        }
      }
      // Sources are added together, after the last is built. When building the third of three
      // throws, the first two are not in the collection yet, which is why `discard` has to tell
      // both situations apart.
      collection.addSources(sources);
    } catch (failure) {
      sources.forEach((source) => {
        discard(source, collection);
      });
      throw failure;
    }
  }

  /** The record that bears the name, searched depth first. */
  static _findElementInJson(json: unknown, name: string): ElementConfiguration | null {
    if (typeof json !== 'object' || json === null) {
      return null;
    }
    if ('name' in json && json.name === name) {
      return json as ElementConfiguration;
    }
    // `flatMap` takes a list apart and keeps a lone record whole, so both are searched alike. A
    // record is finished before its next sibling starts, so the first of two equal names in this
    // order wins.
    const records = Array.isArray(json)
      ? json
      : sections.flatMap((section) => (json as Record<string, unknown>)[section] ?? []);
    for (const record of records) {
      const found = this._findElementInJson(record, name);
      if (found) {
        return found;
      }
    }
    return null;
  }
}

// The template is its own root, so a child given by name is found only inside the template.
DataFeed.buildElement = (template) => DeserializationStrategy.deserializeItem(template, template);

/** A single data feed may stand in place of the list. */
function listItems(items: ElementConfiguration['items']): ItemConfiguration[] {
  if (Array.isArray(items)) {
    return items;
  }
  return isDataFeedConfiguration(items) ? [{ ...items }] : [];
}

function createSource(item: ItemConfiguration, root: ElementJson): CollectionSource | null {
  if (typeof item !== 'string') {
    return isDataFeedConfiguration(item)
      ? createDataFeed(item)
      : DeserializationStrategy.deserializeItem(item, root);
  }
  // Each mention of a name builds a new element from the record; an unknown name gives null, and
  // `deserializeChildren` leaves it out.
  const record = DeserializationStrategy._findElementInJson(root, item);
  return record && DeserializationStrategy.deserializeItem(record, root);
}

function createDataFeed({ dataSource, dataTemplate }: DataFeedConfiguration): DataFeed {
  const feed = Factory.createFromConstructor(DataFeed);
  try {
    feed.initialize(
      dataTemplate,
      isInlineDataSource(dataSource) ? createInlineData(dataSource, feed) : dataSource,
    );
  } catch (failure) {
    DisposableQueue.registerDisposable(feed);
    throw failure;
  }
  return feed;
}

function isInlineDataSource(value: unknown): value is InlineDataSource {
  return typeof value === 'object' && value !== null && 'configuration' in value;
}

function createInlineData({ configuration, contract }: InlineDataSource, feed: DataFeed): unknown {
  const interfaceAsset = ElementManager.createElement<WrapperHolder>(configuration);
  // Handed to the feed before `getWrapper` is called: should that throw, the feed that
  // `createDataFeed` queues for disposal already has the asset.
  feed.ownInterfaceAsset = interfaceAsset;
  // With the uri `Source/Result/Items/0` the path is `Items/0`; without a contract, or without
  // `Result/` in its uri, the path is empty.
  const [, path = ''] = contract?.uri?.match(/Result\/(.*)/) ?? [];
  return interfaceAsset.getWrapper?.(path);
}

function discard(source: CollectionSource, collection: KorvelCollection): void {
  if (collection.sources.includes(source)) {
    collection.removeSource(source);
  } else if (source instanceof DataFeed) {
    DisposableQueue.registerDisposable(source);
  } else {
    ElementManager.deleteElement(source);
  }
}

/** The first scene stands in for one that is not named, or does not exist. */
export function indexOfStartupScene({ scenes = [], properties }: ExperienceConfiguration): number {
  const named = properties?.['startupScene'];
  const index = scenes.findIndex((scene) => scene === named || scene.name === named);
  // Among scenes A, B and C, 'C' gives 2, and 'X' gives -1, which is raised to 0. The check for
  // presence matters because an undefined name would equal that of the first scene without one.
  return isPresent(named) ? Math.max(index, 0) : 0;
}

/** Only the startup scene gets its children; the others get theirs when they are first entered. */
function fillExperience(
  experience: ExperienceElement,
  json: ExperienceConfiguration,
  root: ElementJson,
): void {
  const { interfaceAssets = [], backgroundLayers = [], foregroundLayers = [], scenes = [] } = json;
  if (json.lastModificationDate) {
    experience.lastModificationDate = new Date(json.lastModificationDate);
  }
  experience.style = json.style;
  if (isPresent(json.experienceId)) {
    experience.internalExperienceId = json.experienceId;
  }
  if (isPresent(json.creatorId)) {
    experience.internalCreatorId = json.creatorId;
  }
  const first = scenes.at(indexOfStartupScene(json));
  // Usage tracking names it in its first record, before any scene is built.
  ExperienceService.getInstance().currentSceneName = first?.name;
  const build = (record: ElementConfiguration, withChildren = true) =>
    DeserializationStrategy.deserializeItem(record, root, withChildren);
  // Each element is attached as soon as it is built, so none is known to this function alone when
  // a later record throws.
  for (const record of interfaceAssets) {
    experience.interfaceAssets.addItem(build(record));
  }
  for (const record of backgroundLayers) {
    experience.backgroundLayers.push(build(record));
  }
  for (const record of foregroundLayers) {
    experience.foregroundLayers.push(build(record));
  }
  for (const scene of scenes) {
    experience.scenes.push(build(scene, scene === first));
  }
  experience.initializeChildren();
}

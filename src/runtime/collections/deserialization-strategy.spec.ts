/*
 * Checks how configurations become the children of collections and of an experience. A small
 * bookcase, book and catalogue are declared for it, and configurations made of them are added to a
 * stage or handed to the strategy directly. The tests then look at the children that arrived, in a
 * collection's sources or an experience's lists, and at what the stage still holds after a
 * failure. Those for an experience also replace a lookup in the factory, so that its type leads to
 * a class of their own.
 */
import { onTestFinished } from 'vitest';
import type { DataSource } from '../../core/binding/data-source';
import { ObjectsDataSource } from '../../core/binding/objects-data-source';
import { Asset, Collection } from '../../core/declaration/asset';
import { Factory } from '../../core/declaration/factory';
import type {
  ElementConfiguration,
  ExperienceConfiguration,
} from '../../core/element-json/records';
import { ObservableArray } from '../../core/observation/observable-array';
import { TestStage } from '../../testing/test-stage';
import { ElementContainer } from '../element/element-container';
import { ElementManager } from '../element/element-manager';
import type { ExperienceElement } from '../element/experience-element';
import { KorvelElement } from '../element/korvel-element';
import type { DataFeed } from './data-feed';
import { DeserializationStrategy } from './deserialization-strategy';
import { KorvelCollection } from './korvel-collection';

@Collection({ name: 'TestBookcase', container: ElementContainer })
class Bookcase extends KorvelCollection {
  static override readonly className: string = 'Bookcase';
}

@Asset({ name: 'TestBook' })
class Book extends KorvelElement {
  static override readonly className: string = 'Book';
  /**
   * Fails only after the base class has initialized the element, so a torn book leaves something
   * begun that has to be cleared away.
   */
  override initialize(configuration: ElementConfiguration): void {
    super.initialize(configuration);
    if (configuration.name === 'torn') {
      throw new Error('cannot be read');
    }
  }
}

/** Brings data, as interface assets do. */
@Asset({ name: 'TestCatalogue' })
class Catalogue extends KorvelElement {
  static override readonly className: string = 'Catalogue';
  /**
   * Gives the path itself as the only record, so a test can read from an item's data which path
   * was asked for.
   */
  getWrapper(path: string): DataSource {
    return new ObjectsDataSource([path]);
  }
}

const book = (name: string): ElementConfiguration => ({ type: 'TestBook', name });
const shelf = (...items: unknown[]): ElementConfiguration => ({
  type: 'TestBookcase',
  name: 'shelf',
  items: items as ElementConfiguration['items'],
});

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

const namesOf = (collection: KorvelCollection) =>
  collection.sources.map((source) => (source as Book).name);

it('builds children from records and from the names of records elsewhere', async () => {
  // The string 'far' leads to the book in a shelf under scenes, which is no child here. 'missing'
  // names nothing and is left out, so three items give two sources.
  const json = { ...shelf('far', shelf(book('near')), 'missing'), scenes: [shelf(book('far'))] };
  const element = await stage.add<Bookcase>(json);
  expect(namesOf(element)).toEqual(['far', 'shelf']);
  expect(namesOf(element.sources[1] as Bookcase)).toEqual(['near']);
});

// A single feed counts as a list of one; a string or nothing at all counts as an empty list.
it.each([
  ['without items', undefined, 0],
  ['with damaged items', 'far', 0],
  ['with one data feed in place of the list', { dataSource: [], dataTemplate: book('') }, 1],
])('reads a collection %s', async (_, items, count) => {
  const json = { ...shelf(), items } as ElementConfiguration;
  const element = await stage.add<Bookcase>(json);
  expect(element.sources).toHaveLength(count);
  // The configuration itself is changed to hold a list: 'far' would have a length of 3 if it had
  // stayed.
  expect(json.items).toHaveLength(count);
});

it('makes the interface asset that a data feed brings along, and removes it with the feed', async () => {
  const dataSource = {
    configuration: { type: 'TestCatalogue' },
    contract: { uri: 'player://catalogue/Result/searchResult/books' },
  };
  const element = await stage.add<Bookcase>(shelf({ dataSource, dataTemplate: book('') }));
  const feed = element.sources[0] as DataFeed;
  expect(feed.ownInterfaceAsset).toBeInstanceOf(Catalogue);
  await element.requestItems(0, -1);
  // What follows Result/ in the contract's address is the path that the catalogue received.
  expect(element.visibleItems[0].bindingContext?.data).toBe('searchResult/books');
});

it('leaves nothing of what cannot be built', async () => {
  const element = await stage.add<Bookcase>(shelf(book('first')));
  const before = stage.countHoldings();
  // The failure comes last and one level down. A book, a feed and the nested third book stand
  // before it and must be gone afterwards, while the child from the first reading stays.
  const json = shelf(
    book('second'),
    { dataSource: [], dataTemplate: book('') },
    shelf(book('third'), book('torn')),
  );
  expect(() => {
    DeserializationStrategy.deserializeChildren(element, json, json);
  }).toThrow('cannot be read');
  await stage.remove();
  expect(namesOf(element)).toEqual(['first']);
  expect(stage.countHoldings()).toEqual(before);
});

describe('an experience', () => {
  class TestExperience extends KorvelElement implements ExperienceElement {
    static override readonly className: string = 'TestExperience';
    scenes: KorvelElement[] = [];
    backgroundLayers: KorvelElement[] = [];
    foregroundLayers: KorvelElement[] = [];
    interfaceAssets = new ObservableArray<KorvelElement>();
    lastModificationDate?: Date;
    internalExperienceId = '';
    internalCreatorId = '';
    /**
     * Made for each instance, so calls are counted for one experience alone.
     */
    initializeChildren = vi.fn();

    /**
     * The children are spread over four lists, and each has to be deleted here to go with the
     * experience.
     */
    override dispose(): void {
      super.dispose();
      for (const child of [
        ...this.scenes,
        ...this.backgroundLayers,
        ...this.foregroundLayers,
        ...this.interfaceAssets.toArray(),
      ]) {
        ElementManager.deleteElement(child);
      }
    }
  }

  beforeEach(() => {
    // Taken before the spy replaces it, and called with Factory as its this: other names are still
    // looked up as usual, and the mock does not call itself.
    const { getConstructorByName } = Factory;
    vi.spyOn(Factory, 'getConstructorByName').mockImplementation((name) =>
      name === 'Experience' ? TestExperience : getConstructorByName.call(Factory, name),
    );
    onTestFinished(() => {
      vi.restoreAllMocks();
    });
  });

  // All three scenes are built, but just one gets its book: Hall is at index 1, which gives 0, 1,
  // 0. Attic names no scene, so Door, the first, takes its place.
  it.each([
    ['that is named', 'Hall', [0, 1, 0]],
    ['that comes first', undefined, [1, 0, 0]],
    ['that comes first when the named one is missing', 'Attic', [1, 0, 0]],
  ])('has only the children of the scene %s', async (_, startupScene, children) => {
    // The name has to come after the spread, or each scene would be called 'shelf' and
    // startupScene would match none.
    const scene = (name: string) => ({ ...shelf(book('book')), name });
    const experience = await stage.add<TestExperience>({
      type: 'Experience',
      properties: { startupScene },
      scenes: [scene('Door'), scene('Hall'), scene('Garden')],
    } as ExperienceConfiguration);
    const scenes = experience.scenes as Bookcase[];
    expect(scenes.map(({ sources }) => sources.length)).toEqual(children);
  });

  it('has its layers, its interface assets and where it comes from', async () => {
    const experience = await stage.add<TestExperience>({
      type: 'Experience',
      experienceId: 'x-1',
      creatorId: 'c-1',
      lastModificationDate: '2026-03-02T10:00:00Z',
      interfaceAssets: [{ type: 'TestCatalogue' }],
      backgroundLayers: [shelf(book('sky'))],
      foregroundLayers: [shelf(), shelf()],
      scenes: [shelf()],
    } as ExperienceConfiguration);
    // The ids are stored under other names than in the configuration, and the date, which arrives
    // as text, must have become a Date.
    expect(experience).toMatchObject({
      internalExperienceId: 'x-1',
      internalCreatorId: 'c-1',
      lastModificationDate: new Date('2026-03-02T10:00:00Z'),
    });
    expect(experience.interfaceAssets.count).toBe(1);
    // Unlike the scenes that are not shown at the start, a layer has its children straight away.
    expect(namesOf(experience.backgroundLayers[0] as Bookcase)).toEqual(['sky']);
    expect(experience.foregroundLayers).toHaveLength(2);
    expect(experience.initializeChildren).toHaveBeenCalledOnce();
  });
});

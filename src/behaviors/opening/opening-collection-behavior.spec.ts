import { BindingService } from '../../core/binding/binding-service';
import { ObjectsDataSource } from '../../core/binding/objects-data-source';
import { Asset, Collection } from '../../core/declaration/asset';
import { Inject } from '../../core/declaration/behavior-injection';
import { Property } from '../../core/declaration/property';
import {
  EComparisonOperator,
  ELogicalOperator,
  EPinboardContainerType,
} from '../../core/element-json/enumerations';
import type { ElementConfiguration, ItemConfiguration } from '../../core/element-json/records';
import { Resource } from '../../core/resources/resource';
import { KorvelCollection } from '../../runtime/collections/korvel-collection';
import type { Layer } from '../../runtime/containers/layer';
import type { PinboardContainer } from '../../runtime/containers/pinboard-container';
import { VisualAssetContainer } from '../../runtime/containers/visual-asset-container';
import { ElementViews } from '../../runtime/element/element-views';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { asset, bindingTo, call, experience, on, scene } from '../../testing/element-records';
import { recordLog } from '../../testing/recorded-log';
import { TestActor } from '../../testing/types/test-actor';
import { actor, TestVisit } from '../../testing/test-visit';
import { BackgroundOutlineBehavior } from '../appearance/background-outline-behavior';
import { CollectionFocusBehavior } from '../collections/collection-focus-behavior';
import { DragDropTriggerBehavior } from '../input/drag-drop-trigger-behavior';
import { OpenItemBehavior } from './open-item-behavior';
import { OpeningCollectionBehavior } from './opening-collection-behavior';
import { PlayableBehavior } from '../media/playable-behavior';
import { SourceBehavior } from '../media/source-behavior';
import { TapBehavior } from '../input/tap-behavior';

interface Sleeve extends OpenItemBehavior, DragDropTriggerBehavior {}
@Inject({ behaviors: [OpenItemBehavior, DragDropTriggerBehavior] })
class Sleeve extends VisualAssetContainer {
  static override readonly className = 'Sleeve';
}

interface Album extends OpeningCollectionBehavior, CollectionFocusBehavior, TapBehavior {}
@Collection({
  name: 'TestAlbum',
  container: Sleeve,
  behaviors: [OpeningCollectionBehavior, CollectionFocusBehavior, TapBehavior],
})
class Album extends KorvelCollection {
  static override readonly className: string = 'Album';
  override _requestedStartIndex = 0;
  override _requestedItemsCount = -1;
}

interface Clip extends TapBehavior, SourceBehavior, PlayableBehavior, BackgroundOutlineBehavior {}
@Asset({
  name: 'TestOpenedClip',
  behaviors: [TapBehavior, SourceBehavior, PlayableBehavior, BackgroundOutlineBehavior],
  detachContainerType: EPinboardContainerType.Pin,
})
class Clip extends TestActor {
  static override readonly className = 'Clip';
  @Property({}) partner?: KorvelElement;
}

const clip = (name: string, rest?: Partial<ElementConfiguration>) =>
  asset('TestOpenedClip', name, { properties: {}, ...rest });
const albumOf = (name: string, items: ItemConfiguration[]) =>
  asset('TestAlbum', name, { properties: {}, container: { type: 'Static' }, items });

function feedOf(...moods: string[]) {
  const dataTemplate = clip('Card');
  dataTemplate.properties = { mood: `player://data/${dataTemplate.korvelId}/mood` };
  return { dataSource: new ObjectsDataSource(moods.map((mood) => ({ mood }))), dataTemplate };
}

let visit: TestVisit;
let album: Album;
let wall: Layer;
let log: ReturnType<typeof recordLog>;

async function begin(items: ItemConfiguration[], properties = {}): Promise<void> {
  log = recordLog();
  const container = { type: 'Static', width: 1000, height: 500, orientation: 30 };
  const record = asset('TestAlbum', 'Album', { properties, container, items });
  const hall = scene('Hall', [record, actor('Guide', { properties: { mood: 'calm' } })]);
  visit = await TestVisit.begin(experience([hall, scene('Yard')]));
  album = visit.find('Album');
  wall = visit.find('Hall layer');
}

afterEach(() => {
  expect(log).toEqual([]);
});

const copies = <T extends KorvelElement = Clip>() =>
  wall.visibleItems.filter(({ detached }) => detached) as T[];
const boxOf = (element: KorvelElement) => element.container as PinboardContainer;

async function open<T extends KorvelElement = Clip>(index: number, from = album): Promise<T> {
  await from.openItemFromIndex(index, 10, 20);
  await visit.clock.settle();
  return copies<T>().at(-1) as T;
}

async function tap(element: TapBehavior, event?: unknown): Promise<void> {
  element.raiseTap(0, 0, 0, 0, 640, 360, 0, 0, event);
  await visit.clock.settle();
}

describe('opens', () => {
  it('one copy for a tap, where it was and turned as the collection, while that is on', async () => {
    const item = clip('Boat', { container: { width: 200, height: 100, isShown: false } });
    await begin([item], { isTapToOpenEnabled: true, resizeRatio: 1.5 });
    const boat = visit.find<Clip>('Boat');
    await tap(boat);
    expect(copies()).toHaveLength(1);
    const box = boxOf(copies()[0]);
    expect(box).toMatchObject({ x: 640, y: 360, width: 300, height: 150, type: 'Pin' });
    expect(box.showCloseButton).toBe(true);
    expect([box.orientation.localValue, box.isShown.resultingValue]).toEqual([30, true]);

    const counts: number[] = [];
    for (const isEnabled of [false, true]) {
      album.isTapToOpenEnabled = isEnabled;
      await tap(boat);
      counts.push(copies().length);
    }
    expect(counts).toEqual([1, 2]);
  });

  it('the item under a tap on the collection itself, in a window further on', async () => {
    await begin([feedOf(...'abcdef')], { isTapToOpenEnabled: true });
    await album.requestItems(2, 3);
    const node = document.createElement('div');
    ElementViews.register(node, { element: album.visibleItems[1], isAssetView: true });
    await tap(album, { firstTarget: document.body });
    await tap(album, { firstTarget: node });
    expect(copies().map(({ mood }) => mood)).toEqual(['d']);
  });

  it('an item that is dropped, or asks for it', async () => {
    await begin([clip('Boat')], { isDragDropToOpenEnabled: true });
    const sleeve = visit.find('Boat').container as Sleeve;
    sleeve.raiseDroppedOver(wall, 0, 0, 0, 0, 7, 7, 0, 0);
    await visit.clock.settle();
    await sleeve.openItem(5, 6, 45);
    expect(copies().map((copy) => boxOf(copy).x)).toEqual([7, 5]);
  });

  it.each([
    [1, 'first'],
    [2, 'a'],
    [3, 'b'],
    [4, 'last'],
    [5, undefined],
    [0, undefined],
  ])('at index %s of elements and data, displayed or not: %s', async (index, mood) => {
    const moody = (name: string) => clip(name, { properties: { mood: name } });
    await begin([moody('first'), feedOf('a', 'b'), moody('last')]);
    await album.requestItems(0, 2);
    expect((await open(index))?.mood).toBe(mood);
  });

  it('an item that is sized in percent as large as the collection', async () => {
    await begin([clip('Boat', { container: { width: 40, widthUnit: '%', height: 80 } })]);
    expect(boxOf(await open(1))).toMatchObject({ width: 1000, widthUnit: 'px', height: 80 });
  });

  it('nothing while touches move the collection', async () => {
    await begin([clip('Boat')]);
    boxOf(album).type = EPinboardContainerType.Free;
    await visit.clock.settle();
    expect(await open(1)).toBeUndefined();
  });

  it('nothing when the collection goes while its data is on the way', async () => {
    const feed = feedOf('a');
    await begin([feed]);
    let deliver!: () => void;
    feed.dataSource.requestItems = () =>
      new Promise((resolve) => (deliver = () => resolve({ requestedItems: [{}], totalItems: 1 })));
    const opening = album.openItemFromIndex(1, 0, 0);
    wall.removeSource(album);
    await visit.stage.remove();
    deliver();
    await opening;
    expect(copies()).toEqual([]);
  });
});

describe('a copy', () => {
  it('starts as the item is now, and follows each of its bindings once', async () => {
    const properties = { source: 'http://host/a.mp4', mood: bindingTo('Guide', 'mood') };
    await begin([clip('Boat', { properties })]);
    const boat = visit.find<Clip>('Boat');
    Object.assign(boat, { source: 'http://host/b.mp4', mood: 'rough', radius: 9 });
    boxOf(boat).sepia = 40;
    const copy = await open(1);
    expect(copy).toMatchObject({ source: 'http://host/b.mp4', mood: 'rough', radius: 9 });
    expect(boxOf(copy).sepia).toBe(40);
    expect(copy._source).toEqual(new Resource('http://host/b.mp4', copy));
    expect(boat.configuration?.properties).toEqual(properties);

    visit.find('Guide').mood = 'merry';
    await visit.clock.settle();
    expect(copy.mood).toBe('merry');
    expect(BindingService.registeredBindings.filter(({ target }) => target === copy).length).toBe(
      1,
    );
  });

  it('takes for itself what named the item, and answers its own timers', async () => {
    const isOwn = {
      leftOperand: 'player://trigger/timerId',
      operator: EComparisonOperator.Equal,
      rightOperand: '7',
    };
    const tick = on('TimerHasElapsed', call('Boat', 'say', { words: 'tick' }));
    await begin([
      clip('Boat', {
        properties: { partner: bindingTo('Boat') },
        container: { timerTriggersConfiguration: [{ korvelId: 7, interval: 2, numberOfTicks: 1 }] },
        triggers: [
          { ...tick, conditions: { operator: ELogicalOperator.And, conditions: [isOwn] } },
        ],
      }),
    ]);
    await visit.clock.advance(1000);
    const copy = await open(1);
    copy.name = 'Copy';
    await visit.clock.advance(3000);
    expect(visit.story).toEqual(['Boat: tick', 'Copy: tick']);
    expect(boxOf(copy).timers[0].timerId).not.toBe(7);
    expect(copy.partner).toBe(copy);
  });

  it("is no part of the item's autoscroll, and does not claim to play", async () => {
    await begin([albumOf('Pocket', [clip('Boat')])]);
    const boat = visit.find<Clip>('Boat');
    boat.autoscrollScope.localValue = '1-1';
    boat.autoscrollDisabledAutoplayTypes.inheritedValue = ['Video'];
    boat.play();
    const [copy] = (await open<Album>(1)).visibleItems as Clip[];
    expect(copy.autoscrollScope.resultingValue).toBe('');
    expect(copy.autoscrollDisabledAutoplayTypes.resultingValue).toBeNull();
    expect(copy.playableState).toBe('Stopped');
  });

  it('of a collection has its own items and focus, which can be opened in turn', async () => {
    await begin([albumOf('Pocket', [feedOf('a'), clip('Boat'), clip('Ship')])]);
    const pocket = visit.find<Album>('Pocket');
    Object.assign(visit.find<Clip>('Ship'), { mood: 'rough', backgroundColor: '#ff102030' });
    const focused = [...pocket.focusedElements];
    const copy = await open<Album>(1);
    expect(copy.totalItemsCount).toBe(2);
    expect(copy.focusedElements).toEqual([copy.visibleItems[0]]);
    expect(pocket.focusedElements).toEqual(focused);

    boxOf(copy).type = EPinboardContainerType.Static;
    await visit.clock.settle();
    const ship = await open(2, copy);
    expect(ship).toMatchObject({ name: 'Ship', mood: 'rough' });
    expect(ship.backgroundColor).toBe(visit.findAll<Clip>('Ship')[0].backgroundColor);
  });

  it('out of a collection in a generated item keeps the data of that moment', async () => {
    const { dataSource, dataTemplate: card } = feedOf('a');
    const dataTemplate = {
      ...albumOf('Pocket', [{ ...card, korvelId: 5 }]),
      korvelId: card.korvelId,
    };
    await begin([{ dataSource, dataTemplate }]);
    const copy = await open(1, visit.find<Album>('Pocket'));
    dataSource.objects = [{ mood: 'b' }];
    await visit.clock.settle();
    expect([copy.mood, visit.findAll('Card')[0].mood]).toEqual(['a', 'b']);
  });
});

describe('opened items', () => {
  beforeEach(() => begin([clip('Boat'), clip('Ship')]));

  it('are forgotten one by one as they are closed', async () => {
    const [boat, ship] = [await open(1), await open(2)];
    boat.closed = true;
    await visit.clock.settle();
    expect([...album.openedItems.keys()]).toEqual([ship]);
  });

  it('are closed all at once and leave nothing behind, also from another scene', async () => {
    await visit.enter('Yard');
    const before = visit.stage.countHoldings();
    await visit.enter('Hall');
    await open(1);
    await visit.enter('Yard');
    await open(2);
    expect(copies()).toHaveLength(2);
    album.closeAllOpenedCollectionItems();
    await visit.stage.remove();
    expect(copies()).toEqual([]);
    expect(visit.stage.countHoldings()).toEqual(before);
  });

  it('come and go without changing what is in front', async () => {
    const order = () => wall.visibleItems.map(({ name }) => name).join(' ');
    await open(1);
    boxOf(album).pushToForeground();
    const ship = await open(2);
    expect(order()).toBe('Guide Boat Album Ship');
    wall.removeSource(ship);
    expect(order()).toBe('Guide Boat Album');
  });
});

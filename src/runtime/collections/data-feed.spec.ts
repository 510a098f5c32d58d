/*
 * Checks which elements a data feed keeps, rebinds, builds or deletes when its data changes. Most
 * tests request items, remember the elements they got, change the data or its source, request
 * again and compare: the expected numbers are former indexes of the elements, and -1 means that
 * one was newly built. noteUse marks an element as touched, which takes it out of the spare ones
 * that may be given another record. Further tests deal with bindings, collections inside
 * collections, overtaken requests, sources without known end and failures while building.
 */
import { onTestFinished } from 'vitest';
import { type DataReply, DefaultDataSource } from '../../core/binding/data-source';
import { ObjectsDataSource } from '../../core/binding/objects-data-source';
import { Wrapper } from '../../core/binding/wrapper';
import { Asset, Collection } from '../../core/declaration/asset';
import { Factory } from '../../core/declaration/factory';
import { Property } from '../../core/declaration/property';
import { DisposableQueue } from '../../core/pipeline/disposable-queue';
import { disposeQueued } from '../../testing/test-pipeline';
import { TestStage } from '../../testing/test-stage';
import { ElementContainer } from '../element/element-container';
import { KorvelElement } from '../element/korvel-element';
import { DataFeed } from './data-feed';
import { noteUse } from './item-use';
import { KorvelCollection } from './korvel-collection';

@Asset({ name: 'TestNameTag' })
class NameTag extends KorvelElement {
  static override readonly className: string = 'NameTag';
  @Property({}) text!: unknown;
  @Property({}) entries!: unknown;
}

@Collection({ name: 'TestHouse', container: ElementContainer })
class House extends KorvelCollection {
  static override readonly className: string = 'House';
  @Property({}) sign!: unknown;
  override _requestedStartIndex = 0;
  override _requestedItemsCount = -1;
}

/**
 * The 70 in the address refers to this template's korvelId, so text shows the name of the record
 * that the tag was built for.
 */
const template = {
  type: 'TestNameTag',
  korvelId: 70,
  properties: { text: 'player://data/70/name' },
};

/** As plug-ins have them: other records each time, and no count of them. */
class Plain extends DefaultDataSource {
  /**
   * Goes into each name, so a0 and b0 become a1 and b1 with the next load, and their contents no
   * longer match.
   */
  #page = 0;

  load(): void {
    this.#page++;
    this.notifySubscribers();
  }

  override filter(): void {
    this.load();
  }

  override loadNextPage(): void {
    this.load();
  }

  /**
   * Start and count are ignored, and the objects are new even while the page is the same, so a
   * comparison by identity finds nothing.
   */
  override _requestItems(): DataReply {
    const requestedItems = ['a', 'b'].map((name) => ({ name: name + this.#page }));
    return { requestedItems, totalItems: 2 };
  }
}

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

function addFeed(source?: unknown): DataFeed {
  const feed = Factory.createFromConstructor(DataFeed);
  feed.initialize(template, source);
  onTestFinished(async () => {
    DisposableQueue.registerDisposable(feed);
    await disposeQueued(stage.clock);
  });
  return feed;
}

/**
 * Tests pass these very objects to mean the same record, and spread copies to mean an equal one.
 */
const [ann, bob, cleo, dan, eve] = ['Ann', 'Bob', 'Cleo', 'Dan', 'Eve'].map((name) => ({ name }));

// In the second row Ann keeps her element, and the two others go to Dan and Eve. In the fourth all
// three are kept, so nothing is spare for Dan and Eve and both are built.
it.each([
  ['keeps elements with their data, wherever it moves', [cleo, ann, bob], [2, 0, 1]],
  ['gives spare elements new data', [ann, dan, eve], [0, 1, 2]],
  ['deletes what is left over', [dan], [0]],
  ['builds what is missing', [dan, ann, bob, cleo, eve], [-1, 0, 1, 2, -1]],
  ['tells the same data from equal data', [{ ...ann }, cleo], [0, 2]],
])('%s', async (_, data, formerPositions) => {
  const feed = addFeed(new ObjectsDataSource([ann, bob, cleo]));
  await feed.requestItems(0, -1);
  const former = feed.elements;
  feed.dataSource = data;
  const reply = await feed.requestItems(0, -1);
  await stage.clock.settle();

  expect(reply).toEqual({
    requestedItems: feed.elements,
    totalItems: data.length,
    previousItemsNumber: 3,
  });
  expect(feed.elements.map((element) => former.indexOf(element))).toEqual(formerPositions);
  expect((feed.elements as NameTag[]).map(({ text }) => text)).toEqual(
    data.map(({ name }) => name),
  );
  // An element that was left over but not deleted would raise this count.
  expect(stage.countHoldings().objects).toBe(data.length + 1);
});

// Only the first element is used. A scroll to start 1 leaves Ann out, and Dan gets a new element
// instead of hers. After new data, a row is found by object, then by content, then by place: the
// copy of Ann takes element 0 along to position 3, while 'Anna' equals nothing and gets element 0
// for standing at its place. Places mean nothing in another source, so there Dan and Eve take the
// unused elements 1 and 2, and Fay's is built.
it.each<[string, (feed: DataFeed) => unknown, start: number, formerPositions: number[]]>([
  ['is gone when another record comes into view', () => undefined, 1, [1, 2, -1]],
  [
    'stays with its row when the data is read anew',
    (feed) => (feed.dataSource = [eve, { ...bob }, { ...cleo }, { ...ann }]),
    0,
    [-1, 1, 2, 0],
  ],
  [
    'stays at its place when its row then has other values',
    (feed) => (feed.dataSource = [{ name: 'Anna' }, { ...bob }]),
    0,
    [0, 1],
  ],
  [
    'is gone with its list',
    (feed) => (feed.dataSource = new ObjectsDataSource([dan, eve, { name: 'Fay' }])),
    0,
    [1, 2, -1],
  ],
])('what was done to the first element %s', async (_, change, start, formerPositions) => {
  const feed = addFeed(new ObjectsDataSource([ann, bob, cleo, dan]));
  await feed.requestItems(0, 3);
  const former = feed.elements;
  noteUse(former[0]);
  change(feed);
  await feed.requestItems(start, -1);
  await stage.clock.settle();
  expect(feed.elements.map((element) => former.indexOf(element))).toEqual(formerPositions);
});

it('keeps what was done to a row at its place in the source, wherever its values now sort it', async () => {
  const rows = [1, 2, 3].map((wrappedData) => Object.assign(new Wrapper(), { wrappedData }));
  onTestFinished(() => {
    rows.forEach((row) => {
      row.dispose();
    });
  });
  const [rice, salt, milk] = rows;
  const feed = addFeed(new ObjectsDataSource(rows));
  await feed.requestItems(0, -1);
  const former = feed.elements;
  noteUse(former[0]);
  const show = async (...shown: Wrapper[]) => {
    // 1, 2 and 3 become 11, 12 and 13, so no row has a value that any row had before, and only the
    // wrapper itself can tell which row it is.
    rows.forEach((row) => (row.wrappedData = Number(row.wrappedData) + 10));
    feed.dataSource = shown;
    await feed.requestItems(0, -1);
    return feed.elements.map((element) => former.indexOf(element));
  };
  expect(await show(salt, rice, milk)).toEqual([1, 0, 2]);
  // A filter has hidden the row.
  expect(await show(milk, salt)).toEqual([2, 1]);
});

// When the source loads by itself, the feed counts a new reading and finds rows by place, although
// a0 is now a1. Asked again without one, it wants equal content at the same place, which a0 still
// has. Filter and next page raise a flag first, so their notice is not counted; a1 does not equal
// a0, the used element 0 goes, element 1 takes the first record and the second is built.
it.each([
  ['are kept by a source that counts no readings', (source: Plain) => source.load(), [0, 1]],
  ['are kept by one that is asked again', () => undefined, [0, 1]],
  ['are gone when the feed filters it', (_, feed) => feed.filterDataSource(null), [1, -1]],
  ['are gone when the feed has its next page', (_, feed) => feed.loadNextPage(), [1, -1]],
] as [string, (source: Plain, feed: DataFeed) => unknown, number[]][])(
  'typed texts %s',
  async (_, change, formerPositions) => {
    const source = new Plain();
    const feed = addFeed(source);
    await feed.requestItems(0, -1);
    const former = feed.elements;
    noteUse(former[0]);
    // Filter and next page request the items themselves. That has to be over before the request
    // below, which then finds equal rows and changes nothing more.
    await change(source, feed);
    await feed.requestItems(0, -1);
    expect(feed.elements.map((element) => former.indexOf(element))).toEqual(formerPositions);
  },
);

/** A line of a basket, say: its members are no plain fields. */
class Line {
  /**
   * JSON.stringify gives '{}' for an object with nothing but a private field and a getter on its
   * prototype, and the feed takes that for no content at all.
   */
  readonly #name: string;

  constructor(name: string) {
    this.#name = name;
  }

  get name(): string {
    return this.#name;
  }
}

// If place came before identity, Milk would get the element of Tea, and the result would be [0,
// 1].
it('knows objects that tell nothing of themselves when they come in another list', async () => {
  const [first, ...others] = ['Tea', 'Milk', 'Jam'].map((name) => new Line(name));
  const feed = addFeed(new ObjectsDataSource([first, ...others]));
  await feed.requestItems(0, -1);
  const former = feed.elements;
  former.forEach(noteUse);
  feed.dataSource = others;
  await feed.requestItems(0, -1);
  await stage.clock.settle();
  expect(feed.elements.map((element) => former.indexOf(element))).toEqual([1, 2]);
});

it('follows a list that it is bound to, until it is disposed', async () => {
  const owner = await stage.add<NameTag>({ type: 'TestNameTag', korvelId: 5 });
  const feed = addFeed('player://experience/5/entries');
  expect(await feed.requestItems(0, -1)).toBeUndefined();

  const heard = vi.fn();
  feed.subscribe(heard);
  owner.entries = [ann, bob];
  await stage.clock.settle();
  const { dataSource } = feed;
  owner.entries = [cleo];
  await stage.clock.settle();
  // One call for each list. The setter leaves the source before it puts the second list in,
  // subscribes again afterwards and then tells the listeners itself.
  expect(heard).toHaveBeenCalledTimes(2);
  expect(feed.dataSource).toBe(dataSource);
  expect(await feed.requestItems(0, -1)).toMatchObject({ totalItems: 1 });

  DisposableQueue.registerDisposable(feed);
  await disposeQueued(stage.clock);
  owner.entries = [ann];
  await stage.clock.settle();
  // Disposal clears the binding and sets the source to null; from then on the setter refuses any
  // other value.
  expect(feed.dataSource).toBeNull();
});

it('gives items inside items the data of theirs', async () => {
  const rooms = [
    { name: 'Hall', people: [ann, bob] },
    { name: 'Loft', people: [cleo] },
  ];
  const source = new ObjectsDataSource(rooms);
  const house = await stage.add<House>({
    type: 'TestHouse',
    items: {
      dataSource: source,
      dataTemplate: {
        type: 'TestHouse',
        korvelId: 60,
        properties: { sign: 'player://data/60/name' },
        items: { dataSource: 'player://data/60/people', dataTemplate: template },
      },
    },
  });
  const story = () =>
    (house.visibleItems as House[]).map(
      ({ sign, state, visibleItems }) =>
        `${sign} (${state}): ${(visibleItems as NameTag[]).map(({ text }) => text).join()}`,
    );
  expect(story()).toEqual(['Hall (Loaded): Ann,Bob', 'Loft (Loaded): Cleo']);

  source.objects = [{ name: 'Roof', people: [dan] }, rooms[0]];
  await stage.clock.settle();
  expect(story()).toEqual(['Roof (Loaded): Dan', 'Hall (Loaded): Ann,Bob']);

  // A missing member and null come to the same: the feed's setter makes null of both and empties
  // the feed with a total of 0, so the people of former records do not stay.
  source.objects = [{ name: 'Cellar' }, { name: 'Shed', people: null }];
  await stage.clock.settle();
  expect(story()).toEqual(['Cellar (Loaded): ', 'Shed (Loaded): ']);
  expect((house.visibleItems as House[]).map((room) => room.totalItemsCount)).toEqual([0, 0]);
});

it('gives items the data of outer templates when an overtaken request is answered first', async () => {
  const people = new ObjectsDataSource([ann]);
  const answers: (() => void)[] = [];
  const reply = people.requestItems.bind(people);
  // Each request now waits until the test calls its entry in answers. The original method was
  // bound before, or this one would call itself.
  people.requestItems = async (start, count) => {
    await new Promise<void>((resolve) => answers.push(resolve));
    return reply(start, count);
  };
  const tag = { type: 'TestNameTag', properties: { text: 'player://data/60/name' } };
  const house = await stage.add<House>({
    type: 'TestHouse',
    items: {
      dataSource: new ObjectsDataSource([{ name: 'Hall', people }]),
      dataTemplate: {
        type: 'TestHouse',
        korvelId: 60,
        items: {
          dataSource: 'player://data/60/people',
          dataTemplate: { type: 'TestHouse', korvelId: 61, items: [tag] },
        },
      },
    },
  });
  const [room] = house.visibleItems as House[];
  // A second request overtakes the first, yet the feed makes elements from the first reply. It
  // must hand them their container at once, as their bindings look for outer data only once, in
  // the next frame.
  void room.requestItems(0, -1);
  // The loop also reaches answers that are pushed while it runs, and settling after each gives the
  // bindings their frame between two replies.
  for (const answer of answers) {
    answer();
    await stage.clock.settle();
  }
  const [person] = room.visibleItems as House[];
  // Hall, not Ann: the tag stands inside the template with 61, but its address names the outer one
  // with 60.
  expect((person.visibleItems[0] as NameTag).text).toBe('Hall');
});

it('counts data without known end as far as it was seen', async () => {
  const data = new ObjectsDataSource([ann, bob, cleo, dan, eve]);
  const reply = data._requestItems.bind(data);
  data._requestItems = (start, count) => ({ ...reply(start, count), totalItems: -1 });
  const feed = addFeed(data);
  await feed.requestItems(0, 2);
  expect([feed.itemsCount, feed.hasInfiniteItems]).toEqual([2, true]);
  await feed.requestItems(2, 2);
  // The count is the start plus what was received: 0 + 2, then 2 + 2. The former 2 moves to
  // oldItemsCount.
  expect([feed.oldItemsCount, feed.itemsCount]).toEqual([2, 4]);
});

it('asks again for its part after a filter', async () => {
  const data = new ObjectsDataSource([ann, bob, cleo]);
  // Leaves Ann and Cleo when Bob is filtered out. The feed then repeats its request for one item
  // from index 1, which was Bob and is now Cleo.
  data.filter = (name) => {
    data.objects = [ann, bob, cleo].filter((person) => person.name !== name);
  };
  const feed = addFeed(data);
  await feed.requestItems(1, 1);
  await feed.filterDataSource('Bob');
  expect(feed.elements.map(({ bindingContext }) => bindingContext?.data)).toEqual([cleo]);
});

it('keeps what it has when an item cannot be built', async () => {
  const feed = addFeed(new ObjectsDataSource([ann]));
  await feed.requestItems(0, -1);
  const { elements } = feed;
  const { objects } = stage.countHoldings();

  const { buildElement } = DataFeed;
  // The first build succeeds and later ones throw. Ann keeps her element, Bob's is built and
  // Cleo's fails, so there is one finished element that the feed has to delete again.
  const build = vi.spyOn(DataFeed, 'buildElement').mockImplementationOnce(buildElement);
  build.mockImplementation(() => {
    throw new Error('no such type');
  });
  feed.dataSource = [ann, bob, cleo];
  await expect(feed.requestItems(0, -1)).rejects.toThrow('no such type');
  build.mockRestore();
  await disposeQueued(stage.clock);
  // The very same array: elements is assigned only once all records have theirs.
  expect(feed.elements).toBe(elements);
  expect(stage.countHoldings().objects).toBe(objects);
});

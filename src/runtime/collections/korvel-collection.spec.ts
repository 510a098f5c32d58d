/*
 * Runs a collection on a test stage that is opened anew for each test, and compares what it shows
 * with lists of names and data. `addRow` builds a row from records, requests a window and lets the
 * clock settle. After that, added and removed sources can be checked at once, but new data only
 * after another settling, since feeds answer asynchronously. `SlowSource` holds replies back, so
 * that tests can act while a request is open. Where something could be left over, `countHoldings`
 * is compared before and after.
 */
import { BindingContext } from '../../core/binding/binding-context';
import type { DataReply } from '../../core/binding/data-source';
import { ObjectsDataSource } from '../../core/binding/objects-data-source';
import { Asset, Collection } from '../../core/declaration/asset';
import { LifeCycleHook } from '../../core/declaration/life-cycle-hook';
import { InternalProperty, Property } from '../../core/declaration/property';
import { ContainerContentRelations } from '../../core/element-json/enumerations';
import type { ItemConfiguration } from '../../core/element-json/records';
import type { PropagatingProperty } from '../../core/observation/propagating-property';
import { DisposableQueue } from '../../core/pipeline/disposable-queue';
import { recordLog } from '../../testing/recorded-log';
import { TestStage } from '../../testing/test-stage';
import { ElementContainer } from '../element/element-container';
import { KorvelElement } from '../element/korvel-element';
import type { DataFeed } from './data-feed';
import { KorvelCollection } from './korvel-collection';

@Asset({ name: 'TestCard' })
class Card extends KorvelElement {
  static override readonly className: string = 'Card';
  backgroundType?: string;

  /**
   * The local value comes first in the result: with 'night' from above, the default gives 'day,
   * night', so a test sees both parts.
   */
  @Property({
    defaultValue: 'day',
    propagatingMethod: (local: string, inherited: string) => `${local}, ${inherited}`,
  })
  mood!: PropagatingProperty<string>;
}

@Collection({ name: 'TestRow', container: ElementContainer })
class Row extends KorvelCollection {
  static override readonly className: string = 'Row';
  received: string[] = [];

  @LifeCycleHook({ hookType: 'collection:setContainerToItem' })
  noteItem(item: KorvelElement): void {
    this.received.push(item.name);
  }

  /** The data of generated items, the names of others. */
  get shown(): unknown[] {
    // The name stands in only for data that is null or undefined, so 0 would be shown as data.
    return this.visibleItems.map((item) => item.bindingContext?.data ?? item.name);
  }
}

/** Answers when the test says so. */
class SlowSource extends ObjectsDataSource {
  readonly answers: (() => void)[] = [];

  override async requestItems(start: number, count: number): Promise<DataReply> {
    // The resolver is stored as soon as the request is made, so `answers` lists the requests in
    // their order. The base class is asked only after the answer.
    await new Promise<void>((resolve) => this.answers.push(resolve));
    return super.requestItems(start, count);
  }
}

class EndlessSource extends ObjectsDataSource {
  override _requestItems(start: number, count: number): DataReply {
    return { ...super._requestItems(start, count), totalItems: -1 };
  }
}

const card = (name: string) => ({ type: 'TestCard', name, container: {} });
const feed = (dataSource: unknown) => ({ dataSource, dataTemplate: { ...card(''), korvelId: 90 } });

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

/** A collection that shows all its items, unless it is given a window. */
async function addRow(items: ItemConfiguration[], start = 0, count = -1): Promise<Row> {
  const row = await stage.add<Row>({ type: 'TestRow', name: 'row', items });
  await row.requestItems(start, count);
  await stage.clock.settle();
  return row;
}

describe('a window', () => {
  // A function, so that each case has records and data of its own. A takes position 0, the data 1
  // to 3, B 4 and C 5; a window of two from 3 therefore gives the data item 3 and B.
  const mixed = () => [card('A'), feed(new ObjectsDataSource([1, 2, 3])), card('B'), card('C')];

  it.each([
    [0, -1, ['A', 1, 2, 3, 'B', 'C']],
    [2, 2, [2, 3]],
    [3, 2, [3, 'B']],
    [5, 9, ['C']],
    [0, 1, ['A']],
    [7, 2, []],
  ])('from %i shows %i of elements and data in their order', async (start, count, expected) => {
    const row = await addRow(mixed());
    await row.requestItems(start, count);
    expect(row.shown).toEqual(expected);
    // The start is reported as it was asked for, even 7, which lies past the last of the six
    // positions.
    expect([row.visibleItemsStartIndex, row.totalItemsCount]).toEqual([start, 6]);
  });

  it('follows data that grows and shrinks, and what stands behind it', async () => {
    const data = new ObjectsDataSource([1, 2, 3]);
    const row = await addRow([feed(data), card('A'), card('B')], 0, 5);
    const shown = async (objects: unknown[]) => {
      data.objects = objects;
      await stage.clock.settle();
      return row.shown;
    };
    expect(row.shown).toEqual([1, 2, 3, 'A', 'B']);
    // Five data items fill the window of five, which pushes A and B out until the data shrinks
    // again.
    expect(await shown([1, 2, 3, 4, 5])).toEqual([1, 2, 3, 4, 5]);
    expect(await shown([1, 2, 3])).toEqual([1, 2, 3, 'A', 'B']);

    // The window now covers positions 4 and 5. With one data item the last position is 2, so
    // nothing is shown; with five, position 4 holds the 5 and position 5 holds A.
    await row.requestItems(4, 2);
    expect(await shown([1])).toEqual([]);
    expect(await shown([1, 2, 3, 4, 5])).toEqual([5, 'A']);
  });

  it('ends with data that has no end', async () => {
    const row = await addRow([feed(new EndlessSource([1, 2])), card('A'), card('B')]);
    expect(row.shown).toEqual([1, 2]);
    expect(row.hasInfiniteItems).toBe(true);
    // No position can be counted behind endless data, so B starts at the largest number and stays
    // out of the window.
    expect(row.getStartIndexForSource(row.sources[2])).toBe(Number.MAX_VALUE);
  });
});

describe('new data', () => {
  it('takes the place of the former, among items that were rearranged', async () => {
    const data = new ObjectsDataSource([1, 2]);
    const row = await addRow([card('A'), feed(data), card('B')]);
    const [first, ...others] = row.visibleItems;
    // The order is now 1, 2, B, A, unlike that of the sources. The new data has to go where 1 and
    // 2 stand, not behind A.
    row.visibleItems = [...others, first];
    data.objects = [3, 4, 5];
    await stage.clock.settle();
    expect(row.shown).toEqual([3, 4, 5, 'B', 'A']);
  });

  it('leaves no neighbour out when several feeds have it at once', async () => {
    const data = new ObjectsDataSource([]);
    const row = await addRow([feed(data), card('A'), feed(data), card('B')]);
    // One assignment refreshes both feeds. After the empty list no former items are left to mark
    // the place of the 5, yet it has to land before the right neighbour.
    for (const objects of [[1, 2, 3], [4], [], [5]]) {
      data.objects = objects;
      await stage.clock.settle();
      expect(row.shown).toEqual([...objects, 'A', ...objects, 'B']);
    }
  });

  it('leaves nothing behind when it is replaced before it was shown', async () => {
    const data = new ObjectsDataSource([1]);
    const row = await addRow([feed(data)]);
    const before = stage.countHoldings();
    // The first list is overtaken before the clock settles. One item is shown before and after, so
    // the holdings can be compared directly.
    data.objects = [1, 2, 3];
    data.objects = [4];
    await stage.clock.settle();
    expect(row.shown).toEqual([4]);
    expect(stage.countHoldings()).toEqual(before);
  });

  it('that a filter gives leaves the neighbours in place', async () => {
    const data = new ObjectsDataSource([1, 2, 3]);
    data.filter = (wanted) => {
      data.objects = [wanted];
    };
    const row = await addRow([card('A'), feed(data), card('B')]);
    await (row.sources[1] as DataFeed).filterDataSource(2);
    await stage.clock.settle();
    expect(row.shown).toEqual(['A', 2, 'B']);
  });
});

describe('sources', () => {
  it.each([
    ['are added last', 'new', undefined, ['A', 'B', 'C', 'new']],
    ['are added in between', 'new', 1, ['A', 'new', 'B', 'C']],
    ['move forward', 'C', 0, ['C', 'A', 'B']],
    ['move backward', 'A', 2, ['B', 'C', 'A']],
    ['stay where they are', 'B', 1, ['A', 'B', 'C']],
    ['do not move past the end', 'A', 3, ['A', 'B', 'C']],
  ])('%s', async (_, name, index, expected) => {
    const row = await addRow([card('A'), card('B'), card('C')]);
    // A known name gives the element already in the row, so `addSource` moves it; 'new' is not
    // found and is built. The index counts without the moved element: A at 2 lands behind B and C.
    const source = row.findItemByName(name) ?? stage.build(card(name));
    row.addSource(source, index);
    // At once: what follows in the same action finds it.
    expect(row.shown).toEqual(expected);
  });

  it('are deleted with their containers when they are removed', async () => {
    const row = await addRow([card('A'), feed(new ObjectsDataSource([1, 2])), card('B')]);
    const { objects } = stage.countHoldings();
    const [first, data] = row.sources;
    row.removeSource(first);
    row.removeSource(first);
    expect(row.shown).toEqual([1, 2, 'B']);
    row.removeSource(data);
    await stage.clock.settle();
    expect(row.shown).toEqual(['B']);
    // Three elements with containers, and the feed.
    expect(stage.countHoldings().objects).toBe(objects - 7);
  });
});

it('shares its counts and sources with behaviours that declare them too', async () => {
  class Counting {
    static readonly className: string = 'Counting';
    @InternalProperty() totalItemsCount = 0;
    visibleItemsStartIndex = 0;
    hasInfiniteItems = false;
    sources: unknown[] = [];
    get count(): string {
      return `${this.visibleItemsStartIndex} of ${this.totalItemsCount}, ${this.sources.length}`;
    }
  }
  // Merges with the class below, so that TypeScript knows `count`, which the behaviour brings at
  // run time.
  interface CountedRow extends Pick<Counting, 'count'> {}
  @Collection({ name: 'TestCountedRow', container: ElementContainer, behaviors: [Counting] })
  class CountedRow extends Row {
    static override readonly className: string = 'CountedRow';
  }
  const [first, second] = [1, 2].map(() =>
    stage.build<CountedRow>({ type: 'TestCountedRow', items: [card('A'), card('B')] }),
  );
  // Only the first row gets a window, from 1 of two items. The second keeps its start at 0 and
  // loses a source, so values shared between the rows by mistake would show.
  await first.requestItems(1, 1);
  second.removeSource(second.sources[0]);
  expect([first.count, second.count]).toEqual(['1 of 2, 2', '0 of 1, 1']);
});

describe('slow data', () => {
  const addSlowRow = async () => {
    const data = new SlowSource([1, 2]);
    const row = await stage.add<Row>({
      type: 'TestRow',
      items: [card('A'), feed(data), card('B')],
    });
    // Not awaited, since the request stays open until a test answers it.
    void row.requestItems(0, -1);
    return { row, data, source: row.sources[1] as DataFeed };
  };

  it('keeps only what stands behind it waiting, and is generated once for all requests', async () => {
    const { row, data, source } = await addSlowRow();
    row.addSource(stage.build(card('C')));
    expect(row.shown).toEqual(['A']);

    // One request comes from the window and one from adding C. The later one is answered first,
    // and still two elements are generated, not four.
    expect(data.answers).toHaveLength(2);
    data.answers.reverse().forEach((answer) => {
      answer();
    });
    await stage.clock.settle();
    expect(row.shown).toEqual(['A', 1, 2, 'B', 'C']);
    expect(source.elements).toHaveLength(2);
  });

  it('shows no deleted item while the next window is on its way', async () => {
    const { row, data } = await addSlowRow();
    const answer = async () => {
      data.answers.shift()?.();
      await stage.clock.settle();
    };
    await answer();
    expect(row.shown).toEqual(['A', 1, 2, 'B']);
    // Positions 1 to 3 hold 1, 2 and B. The first answer serves the window of one, which has no
    // place for 2, so 2 must be absent until the second answer brings it back.
    void row.requestItems(1, 1);
    void row.requestItems(1, 3);
    await answer();
    expect(row.shown).toEqual([1, 'B']);
    await answer();
    expect(row.shown).toEqual([1, 2, 'B']);
  });

  it('is not shown when the feed has lost its source meanwhile', async () => {
    const { row, data, source } = await addSlowRow();
    // The open request belongs to a source that the feed no longer has, so its late answer must
    // not add to the total: A and B make 2.
    source.dataSource = null;
    data.answers[0]();
    await stage.clock.settle();
    expect([row.shown, row.totalItemsCount]).toEqual([['A', 'B'], 2]);
  });

  it.each([
    ['source', (row: Row, source: DataFeed) => row.removeSource(source)],
    ['collection', (row: Row) => void stage.remove(row)],
  ])('generates nothing for a removed %s', async (_, remove) => {
    const { row, data, source } = await addSlowRow();
    remove(row, source);
    // The removal is settled before counting, so that growth afterwards would come from the late
    // answers.
    await stage.clock.settle();
    const { objects } = stage.countHoldings();
    data.answers.forEach((answer) => {
      answer();
    });
    await stage.clock.settle();
    expect(stage.countHoldings().objects).toBe(objects);
    expect(source.elements).toEqual([]);
  });
});

it('keeps its items when a refresh fails', async () => {
  recordLog();
  const data = new ObjectsDataSource([1, 2, 3, 4]);
  const row = await addRow([feed(data), card('A'), card('B')], 0, 5);
  // Replaced only after the first window is shown, so that the refresh alone fails. The total
  // stays at 4 + 2 = 6, and the window of five keeps A as its last item.
  data._requestItems = () => {
    throw new Error('no rows');
  };
  data.objects = [5];
  await stage.clock.settle();
  expect([row.shown, row.totalItemsCount]).toEqual([[1, 2, 3, 4, 'A'], 6]);
});

it('shows the others when data cannot be read', async () => {
  const log = recordLog();
  const data = new ObjectsDataSource([1]);
  data._requestItems = () => {
    throw new Error('no rows');
  };
  const row = await addRow([card('A'), feed(data), card('B')]);
  expect(row.shown).toEqual(['A', 'B']);
  expect(log.map(({ args }) => args[0])).toEqual(["Fail to show the items of 'row'."]);
});

it('tells behaviours of an item once it is loaded itself, then whenever the item is shown', async () => {
  const row = stage.build<Row>({ type: 'TestRow', items: [card('A')] });
  void row.requestItems(0, -1);
  // Both requests come before loading, and `itemsAwaitingHooks` is a set, so the card waits once
  // and the hook runs once. After loading, a request calls the hook at once, without settling.
  void row.requestItems(0, -1);
  expect(row.received).toEqual([]);
  await stage.clock.settle();
  expect(row.received).toEqual(['A']);
  void row.requestItems(0, -1);
  expect(row.received).toEqual(['A', 'A']);
});

it('holds no more after many requests', async () => {
  const row = await addRow([card('A'), feed(new ObjectsDataSource([1, 2, 3])), card('B')]);
  const before = stage.countHoldings();
  for (let round = 0; round < 50; round++) {
    // The start runs through 0 to 3: round 6, for example, shows the data items 2 and 3. The full
    // window is restored afterwards, since holdings can be compared only for equal windows.
    await row.requestItems(round % 4, 2);
  }
  await row.requestItems(0, -1);
  await stage.clock.settle();
  expect(stage.countHoldings()).toEqual(before);
});

describe('items', () => {
  it('have what the collection and its container hand down, through other collections too', async () => {
    const inner = { type: 'TestRow', name: 'inner', container: {}, items: [card('A')] };
    const row = await stage.add<Row>({ type: 'TestRow', container: {}, items: [inner] });
    await row.requestItems(0, -1);
    const item = (row.sources[0] as Row).sources[0] as Card;
    const container = item.container as ElementContainer;
    // `Row` declares no `mood`, so each row hands the value on to its sources until it reaches the
    // card.
    row.setInheritedProperty('mood', 'night');
    (row.container as ElementContainer).isVisibleToInteractivity.localValue = false;
    expect(item.mood.resultingValue).toBe('day, night');
    expect(container.isVisibleToInteractivity.resultingValue).toBe(false);

    const former = row.container as ElementContainer;
    row.container = row.createContainer();
    DisposableQueue.registerDisposable(former);
    // The value is already false, so it first goes to true to make the second assignment a real
    // change. The card's container must follow the new container alone.
    former.isVisibleToInteractivity.localValue = true;
    former.isVisibleToInteractivity.localValue = false;
    expect(container.isVisibleToInteractivity.resultingValue).toBe(true);
  });

  it('without background let touches through', async () => {
    const row = await addRow([]);
    const item = stage.build<Card>(card('A'));
    // Set before the card is added, because `setContainerToItem` reads it at that moment.
    item.backgroundType = 'None';
    row.addSource(item);
    expect(item.container?.isTransparentToTouch).toBe(true);
  });

  it('take no touches where the whole collection is moved by them', async () => {
    const row = await stage.add<Row>({ type: 'TestRow', container: {}, items: [card('A')] });
    Object.assign(row, { isPannableCollection: true, allowInteractionWithItems: false });
    // `Row` does not declare the two members, so assigning them notifies nobody, and the relation
    // has to be handed down by an explicit call.
    row.propagateContainerContentRelation();
    await stage.clock.settle();
    const [item] = row.sources as Card[];
    expect(item.container?.containerContentRelation).toBe(
      ContainerContentRelations.ContainerExclusive,
    );
  });

  it('are found by name, but not among the data of collections inside', async () => {
    const inside = { type: 'TestRow', name: 'inside', items: [card('A'), card('B')] };
    const row = await addRow([inside, card('B')]);
    const inner = row.sources[0] as Row;
    await inner.requestItems(0, -1);
    expect(row.findItemByName('A')).toBe(inner.sources[0]);
    // B exists in both rows; the outer row's own source wins over the one inside.
    expect(row.findItemByName('B')).toBe(row.sources[1]);
    // With a binding context of its own, the inner row's items count as data, and the search no
    // longer enters them.
    inner.setLocalBindingContext(new BindingContext('1-2'));
    expect(row.findItemByName('A')).toBeNull();
  });
});

/*
 * Checks how wrappers take data over, keep their identity and feed bindings, and how data sources
 * serve items. A protocol shared by most tests turns schemas into wrappers, and small helpers
 * write those schemas. The usual path is to update a wrapper, let the clock settle so that
 * bindings catch up, and then read the bound element. Paths with experience/1 lead to the
 * TestElement made with the number 1, which is why tests create that element before they bind to
 * it.
 */
import type { TestClock } from '../../testing/test-clock';
import { TestElement } from '../../testing/types/test-element';
import { startTestPipeline } from '../../testing/test-pipeline';
import { IdentifiableService } from '../declaration/identifiable-service';
import { Color, SolidColor } from '../values/color';
import { TypeConversionService } from '../values/type-conversion-service';
import type { ValueType } from '../values/value-type';
import { ArrayDataSource } from './array-data-source';
import { BindingContext } from './binding-context';
import { BindingService } from './binding-service';
import { DefaultDataSource } from './data-source';
import { ObjectWrapper } from './object-wrapper';
import { ObjectsDataSource } from './objects-data-source';
import { PropertyWrapper } from './property-wrapper';
import type { DataSchema, SchemaWrapper, WrapperProtocol } from './schema-wrapper';
import { Wrapper } from './wrapper';

let clock: TestClock;

beforeEach(() => {
  clock = startTestPipeline();
});

/**
 * The wrappers get this same object and call it again for their members, so nested schemas build
 * nested wrappers. A schema without a type, such as {}, gives a PropertyWrapper.
 */
const protocol: WrapperProtocol = {
  generateWrapper(schema: DataSchema): SchemaWrapper {
    switch (schema.type) {
      case 'object':
        return new ObjectWrapper(protocol, schema);
      case 'array':
        return new ArrayDataSource(protocol, schema);
      default:
        return new PropertyWrapper(protocol, schema);
    }
  },
};

/**
 * The type string is not enforced: PropertyWrapper keeps whatever it is given, so tests may store
 * numbers in these members.
 */
const record = (...names: string[]): DataSchema => ({
  type: 'object',
  properties: Object.fromEntries(names.map((name) => [name, { type: 'string' }])),
});

const listOf = (items: DataSchema): DataSchema => ({ type: 'array', items });

it('updates a list in place: what is bound to an item follows, what is dropped is given back', async () => {
  const root = new ObjectWrapper(protocol, {
    type: 'object',
    properties: { people: listOf(record('name')), tags: listOf({ type: 'string' }) },
  });
  // Gives the element a root wrapper, so that paths below experience/1 can start at the members
  // people and tags.
  Object.assign(new TestElement(1), { getRootWrapper: () => root });
  const people = root.getMember('people') as ArrayDataSource;
  const heard = vi.fn();
  people.subscribe(heard);
  root.update({ people: [{ name: 'Ada' }, { name: 'Bo' }, { name: 'Cy' }], tags: ['a'] });
  // Wrappers count from 0 but path positions from 1, so [2] in the binding below is getWrapper(1),
  // Bo.
  const [ada, bo] = [people.getWrapper(0), people.getWrapper(1)];
  const label = new TestElement().bind({ text: 'player://experience/1/people/[2]/name' });
  const tag = new TestElement().bind({ text: 'player://experience/1/tags/[1]' });
  await clock.settle();
  expect([label.text, tag.text]).toEqual(['Bo', 'a']);

  root.update({
    people: ['Ann', 'Ben', 'Cat', 'Dan', 'Eve'].map((name) => ({ name })),
    tags: ['b'],
  });
  await clock.settle();
  expect([label.text, tag.text]).toEqual(['Ben', 'b']);
  // Longer data reuses the wrappers at the places that existed before. The subscriber heard one
  // call for each update of the list, not one for each item.
  expect([people.getWrapper(0), people.getWrapper(1)]).toEqual([ada, bo]);
  expect(heard).toHaveBeenCalledTimes(2);
  expect(await people.requestItems(2, -1)).toMatchObject({ totalItems: 5 });
  // A count that reaches past the end is cut: from position 4 only the fifth item is left.
  expect((await people.requestItems(4, 10)).requestedItems).toEqual([people.getWrapper(4)]);

  // Going from five people to one drops four items, each a record wrapper with one name wrapper: 4
  // * 2 = 8 fewer identifiables.
  const before = IdentifiableService.countIdentifiables();
  root.update({ people: [{ name: 'Ada' }] });
  // Data that is no list leaves the list as it was, so Ada's wrapper is still in place below.
  root.update({ people: 'no list' });
  await clock.settle();
  expect(people.getWrapper(0)).toBe(ada);
  expect(IdentifiableService.countIdentifiables()).toBe(before - 8);
  // A dropped wrapper keeps its last value; it is the binding that becomes null, because place 2
  // is now vacant.
  expect((bo?.getMember('name') as PropertyWrapper).wrappedData).toBe('Ben');
  expect(label.text).toBeNull();
});

it('empties, of a list item, what the record lacks that now stands at its place', async () => {
  const item = record('name', 'price');
  // Must come before the first item is built, since SchemaWrapper declares its members in the
  // constructor.
  Object.assign(item.properties as object, { maker: record('city'), tags: listOf({}) });
  const list = new ArrayDataSource(protocol, listOf(item));
  const tea = { name: 'Tea', price: 1, maker: { city: 'Rome' }, tags: ['hot', 'green'] };
  // Reads the first item anew at each call and shows anything empty as ''. Two tag places are
  // joined by a comma, so one tag reads "hot," and none reads ",".
  const show = () =>
    ['name', 'price', 'maker', 'tags'].map((name) => {
      const member = (list.getWrapper(0) as SchemaWrapper).getMember(name);
      if (member instanceof ArrayDataSource) {
        return [0, 1].map((position) => member.getWrapper(position)?.wrappedData ?? '').join();
      }
      const value = member instanceof ObjectWrapper ? member.getMember('city') : member;
      return (value as PropertyWrapper).wrappedData ?? '';
    });
  // Each pair holds the record that takes the place of tea and what must be seen then. The third
  // has its members one level down, below goods, where they are still found.
  for (const [next, shown] of [
    [{ name: 'Café', maker: {} }, ['Café', '', '', ',']],
    [{ name: null, price: 2, maker: null, tags: ['hot'] }, ['', 2, '', 'hot,']],
    [{ goods: { name: 'Café', price: 3 } }, ['Café', 3, '', ',']],
    [null, ['', '', '', ',']],
  ] as const) {
    // Filling every member again before each case is what proves the emptying; otherwise blanks
    // left by the case before could pass for it.
    list.update([tea]);
    expect(show()).toEqual(['Tea', 1, 'Rome', 'hot,green']);
    list.update([next]);
    expect(show()).toEqual(shown);
  }

  list.update([tea]);
  // The item's own update, unlike a new record from the list, keeps what the data lacks, so an
  // empty maker and null tags change nothing.
  list.getWrapper(0)?.update({ maker: {}, tags: null });
  expect(show()).toEqual(['Tea', 1, 'Rome', 'hot,green']);
});

it('tells the rows of a plug-in by their own operation, and of nothing that is missing', () => {
  const told: unknown[] = [];
  // Inherits replaceData but does not define it. The replaceData helper looks only at the
  // wrapper's direct class, so it calls update here.
  class Person extends ObjectWrapper {
    override update(data: unknown): void {
      told.push(data);
    }
  }
  class Note extends Wrapper {
    update(data: unknown): void {
      told.push(data);
    }
  }
  // May name plugInProtocol before that is declared, because it runs only once a list asks for a
  // wrapper.
  const plugIn = (schema: DataSchema) =>
    schema.type === 'object' ? new Person(plugInProtocol, schema) : new Note();
  const plugInProtocol = { generateWrapper: plugIn } as WrapperProtocol;
  new ArrayDataSource(plugInProtocol, listOf(record('name'))).update([{ name: 'Ada' }]);
  new ArrayDataSource(plugInProtocol, listOf({ type: 'string' })).update(['a']);
  expect(told).toEqual([{ name: 'Ada' }, 'a']);

  // A plain ObjectWrapper around a plug-in member. The second record lacks owner, so the helper
  // gets undefined for it and leaves Person's update uncalled; told stays at three entries.
  const kept = new ObjectWrapper(plugInProtocol, {
    type: 'object',
    properties: { owner: record() },
  });
  const list = new ArrayDataSource({ generateWrapper: () => kept }, listOf({}));
  list.update([{ owner: { name: 'Bo' } }]);
  list.update([{}]);
  expect(told).toEqual([{ name: 'Ada' }, 'a', { name: 'Bo' }]);
});

// Both rows hold 1 while the field shows 5. Comparing only the old and new bound values would find
// no change and leave the 5 standing.
it('shows the value of the row that is selected next, though the one before had the same', async () => {
  const list = new ArrayDataSource(protocol, listOf(record('amount')));
  list.update([{ amount: '1' }, { amount: '1' }]);
  const selection = new TestElement(1);
  selection.content = list.getWrapper(0);
  const field = new TestElement().bind({ text: 'player://experience/1/content/amount' });
  await clock.settle();
  field.text = '5';
  selection.content = list.getWrapper(1);
  await clock.settle();
  expect(field.text).toBe('1');
});

it('reads records whose members are called like its own', async () => {
  const names = ['update', 'dispose', 'korvelId', 'schema', 'id', '_id', 'toString', '__proto__'];
  // JSON.parse makes __proto__ an ordinary own member, whereas an object literal would set the
  // prototype. The same helper builds the schema, with {} as each value, and the data.
  const fill = (value: string) =>
    JSON.parse(`{${names.map((name) => `"${name}": ${value}`).join()}}`) as Record<string, object>;
  const wrapper = new ObjectWrapper(protocol, { type: 'object', properties: fill('{}') });
  const holder = { bindingContext: new BindingContext('4-1', wrapper) };
  // The second round shows that update still works after a data member called update has been
  // stored.
  for (const value of [1, 2]) {
    wrapper.update(fill(String(value)));
    for (const name of names) {
      const member = await BindingService.evaluateBinding(`player://data/4/${name}`, holder);
      expect((member as PropertyWrapper).wrappedData, name).toBe(value);
    }
  }
});

// text stands at the top, so the B below response is passed over, while title is taken from there.
// The unknown member other, the null under more and the final null change nothing.
it('takes data one level further down, as XML documents bring it', () => {
  const wrapper = new ObjectWrapper(protocol, record('title', 'text'));
  wrapper.update({ text: 'kept', response: { title: 'A', other: 1, text: 'B' }, more: null });
  wrapper.update(null);
  expect([wrapper.getMember('title'), wrapper.getMember('text')].map(String)).toEqual([
    'A',
    'kept',
  ]);
});

/**
 * Shared by data and expectation, so that toBe can check that the very same array comes back.
 */
const list = ['a'];

it.each<[unknown, ValueType, unknown]>([
  ['40', Number, 40],
  ['false', Boolean, false],
  ['#FFFF0000', Color, new SolidColor('FF', 'FF', '00', '00')],
  // What says nothing in the type, or is no text, reaches the member as it came.
  ['', Boolean, ''],
  ['red', Color, 'red'],
  ['1,234.50', Number, '1,234.50'],
  [' ', Number, ' '],
  ['#F00F', SolidColor, '#F00F'],
  [40, String, 40],
  [list, TypeConversionService.getType(new PropertyWrapper(protocol, {})), list],
])('gives %j to a member of its own type', (data, type, expected) => {
  const wrapper = new PropertyWrapper(protocol, {});
  wrapper.update(data);
  expect(TypeConversionService.convert(wrapper, type)).toEqual(expected);
  // convertTo hands out the data as it came in every row, even where the conversion service made a
  // number, a boolean or a color of it.
  expect(wrapper.convertTo()).toBe(data);
});

it('lets the next step of a path read it again when its data is new', async () => {
  // title is computed from wrappedData and sends no notice of its own, so the binding can follow
  // only if a change of wrappedData makes it read this step again.
  class Station extends Wrapper {
    get title(): unknown {
      return (this.wrappedData as { title: string }).title;
    }
  }
  const station = new Station();
  station.wrappedData = { title: 'Jazz' };
  new TestElement(1).content = station;
  const label = new TestElement().bind({ content: 'player://experience/1/content/title' });
  // The first value is there at once; only the later change needs the clock to settle.
  expect(label.content).toBe('Jazz');

  station.wrappedData = { title: 'News' };
  await clock.settle();
  expect(label.content).toBe('News');
});

// Both lookups return the wrapper for a name of their own kind and null otherwise: update exists
// as a method, yet it does not count as a property.
it('is the target of its data, not of its operations', () => {
  const wrapper = new ObjectWrapper(protocol, record('title'));
  expect(wrapper.getTargetFromProperty('title')).toBe(wrapper);
  expect(wrapper.getTargetFromProperty('update')).toBeNull();
  expect(wrapper.getTargetFromAction('update')).toBe(wrapper);
  expect(wrapper.getTargetFromAction('send')).toBeNull();
});

it('serves lists of records and tells of a new list', async () => {
  const source = new ObjectsDataSource();
  const heard = vi.fn();
  source.subscribe(heard);
  expect(await source.requestItems(0, 5)).toEqual({ requestedItems: [], totalItems: 0 });
  const list = [1, 2, 3];
  source.objects = list;
  // The same list again is no change, so the subscriber is called once for two assignments.
  source.objects = list;
  expect(heard).toHaveBeenCalledOnce();
  expect(await source.requestItems(1, -1)).toEqual({ requestedItems: [2, 3], totalItems: 3 });
  // requestItems is async, so the error thrown by _requestItems arrives as a rejection and has to
  // be awaited.
  await expect(new DefaultDataSource().requestItems(0, 1)).rejects.toThrow('should be implemented');
});

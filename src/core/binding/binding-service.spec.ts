/*
 * Checks bindings from their text form to their removal, mostly through test elements whose
 * members are bound to one another. A binding reads a source that is ready at once, but later
 * changes of an element's member reach the target only after `clock.settle()`, so many tests look
 * at the target both before and after it. Deleted elements let go of their bindings once
 * `disposeQueued` has run. Several tests also count listeners, because a binding that stays
 * subscribed would show in no value.
 */
import type { TestClock } from '../../testing/test-clock';
import { TestElement } from '../../testing/types/test-element';
import { disposeQueued, startTestPipeline } from '../../testing/test-pipeline';
import { EElementState } from '../declaration/element-state';
import { IdentifiableService } from '../declaration/identifiable-service';
import { Parameter } from '../declaration/parameters';
import { TreeEvent } from '../declaration/tree-event';
import { Trigger } from '../declaration/trigger';
import { EBindingType } from '../element-json/enumerations';
import { ObservableArray } from '../observation/observable-array';
import { BindingContext } from './binding-context';
import { BindingOrigins } from './binding-origins';
import { BindingService } from './binding-service';
import { ObjectsDataSource } from './objects-data-source';

let clock: TestClock;

beforeEach(() => {
  clock = startTestPipeline();
});

/** A source of data whose replies the test gives, in any order. */
class SlowDataSource extends ObjectsDataSource {
  /**
   * One entry for each request, in the order of the requests: `replies[2]` and `failures[2]` both
   * settle the third one.
   */
  readonly replies: ((...items: unknown[]) => void)[] = [];
  readonly failures: (() => void)[] = [];

  override requestItems(): Promise<{ requestedItems: unknown[]; totalItems: number }> {
    // The executor runs at once, so a test can settle a request as soon as it has been made.
    return new Promise((resolve, reject) => {
      this.replies.push((...requestedItems) => {
        resolve({ requestedItems, totalItems: 1 });
      });
      this.failures.push(() => {
        reject(new Error('no network'));
      });
    });
  }
}

// Rows with undefined look like bindings but cannot be read. The final "/" matters:
// "experience/12/" means the object itself, while "experience/12" is incomplete. In
// "experience/12/3/x" the number after the identifier does not become part of the path.
it.each([
  ['player://experience/12/', { bindingType: 0, sourceId: 12, sourcePropertyPath: '' }],
  ['player://experience/0/container/width', { sourceId: 0, sourcePropertyPath: 'container/width' }],
  ['player://experience/12/3/x', { bindingType: 0, sourceId: 12, sourcePropertyPath: 'x' }],
  [
    'player://template/40/41/text',
    { bindingType: 1, scopeId: 40, sourceId: 41, sourcePropertyPath: 'text' },
  ],
  ['player://template/5/name', { bindingType: 1, scopeId: 5, sourcePropertyPath: 'name' }],
  [
    'player://data/40/items/[2]/name',
    { bindingType: 2, scopeId: 40, sourcePropertyPath: 'items/[2]/name' },
  ],
  ['player://trigger/keys', { bindingType: 3, sourcePropertyPath: 'keys' }],
  ['player://data/items/name', undefined],
  ['player://experience/12', undefined],
  ['player://scene/12/name', undefined],
  ['player:', undefined],
])('reads the binding text %s', (text, expected) => {
  expect(BindingService.isBinding(text)).toBe(true);
  const configuration = BindingService.parseConfiguration(text);
  if (expected) {
    expect(configuration).toMatchObject(expected);
  } else {
    // An unreadable text still counts as a binding, but it gives no configuration, and creating a
    // binding from it gives undefined instead of an error.
    expect(configuration).toBeUndefined();
    expect(BindingService.createBinding(text, {}, 'text')).toBeUndefined();
  }
});

it('tells bindings from plain values and resource references', () => {
  // A resource reference shares the "player:" scheme and still is none. Among objects, the type
  // "binding" decides.
  const values = ['player://resources/12', 'text', null, 12, { type: 'Text' }];
  expect(values.filter((value) => BindingService.isBinding(value))).toEqual([]);
  expect(BindingService.isBinding({ type: 'binding', converter: 'add', parameters: {} })).toBe(
    true,
  );
});

describe('a bound member', () => {
  // An encoded slash belongs to the name instead of dividing the path, and brackets without a
  // number do not make an index. The number 50 arrives as "50" because the target member holds
  // text.
  it.each(['km%2Fh', '[km]'])('takes "%s" for a name', async (step) => {
    const context = new BindingContext('40-1', { 'km/h': 50, '[km]': 50 });
    const label = new TestElement().join(context).bind({ text: `player://data/40/${step}` });
    await clock.settle();
    expect(label.text).toBe('50');
  });

  it('follows its source, one frame later and with the last value', async () => {
    const source = new TestElement(1);
    source.text = 'one';
    const label = new TestElement().bind({ text: 'player://experience/1/text' });
    expect(label.text).toBe('one');

    // Both changes fall before the next frame, so "two" never needs to reach the label.
    source.text = 'two';
    source.text = 'three';
    expect(label.text).toBe('one');
    await clock.settle();
    expect(label.text).toBe('three');
  });

  it('follows every step of its path', async () => {
    const [owner, first, second] = [new TestElement(1), new TestElement(), new TestElement()];
    [first.text, second.text] = ['first', 'second'];
    owner.content = { nested: first };
    const label = new TestElement().bind({ text: 'player://experience/1/content/nested/text' });
    expect(label.text).toBe('first');

    owner.content = { nested: second };
    await clock.settle();
    expect(label.text).toBe('second');
    // The replaced object has no listener left; otherwise its later changes would still make the
    // binding read.
    expect(first.listenerCount).toBe(0);

    first.text = 'unseen';
    second.text = 'seen';
    await clock.settle();
    expect(label.text).toBe('seen');

    // Null in the middle of the path passes through the remaining steps and clears the target.
    owner.content = null;
    await clock.settle();
    expect(label.text).toBeNull();
  });

  // "wide" becomes NaN in a numeric member. NaN is not equal to itself under `===`, so a plain
  // comparison would take each arrival for a change and send it round between the two without end.
  it('comes to rest when two members that are no number follow each other', async () => {
    const [first, second] = [new TestElement(1), new TestElement(2)];
    first.bind({ size: 'player://experience/2/size' });
    second.bind({ size: 'player://experience/1/size' });
    first.size = 'wide';
    await clock.settle(10);
    expect([first.size, second.size]).toEqual([NaN, NaN]);
  });

  it('keeps null, and stays unresolved, while the source has no such member', async () => {
    const source = new TestElement(1);
    const label = new TestElement();
    const binding = BindingService.createBinding('player://experience/1/text', label, 'text');
    const resolved = vi.fn();
    // `evaluatedValue` is a promise while the binding is unresolved and the plain value
    // afterwards. The null that the label shows in the meantime must not settle it.
    void (binding?.evaluatedValue as Promise<unknown>).then(resolved);
    await clock.settle();
    expect([label.text, binding?.isResolved]).toEqual([null, false]);

    source.text = 'here';
    await clock.settle();
    expect(resolved).toHaveBeenCalledExactlyOnceWith('here');
    expect(label.text).toBe('here');
    expect(binding?.evaluatedValue).toBe('here');
  });

  it('goes on after a value that the target refuses', async () => {
    const source = new TestElement(1);
    source.size = 1;
    const taken: unknown[] = [];
    const target = {
      set size(size: unknown) {
        if (size === 2) {
          throw new Error('not that');
        }
        taken.push(size);
      },
    };
    // The target first receives null and then 1. Its setter throws on 2, and 3 still has to
    // arrive, so one refused value must not end the binding.
    BindingService.createBinding('player://experience/1/size', target, 'size');
    for (const size of [2, 3]) {
      source.size = size;
      await clock.settle();
    }
    expect(taken).toEqual([null, 1, 3]);
    // A plain object is never disposed like an element, so its binding is cleared by hand.
    BindingService.clearBindingsForElement(target);
  });

  // The same index means different items: "[1]" is "b" in a list, which counts from 0, but "a" in
  // a data source, which counts from 1 and also gives "a" for "[0]". Position 3 of two items gives
  // null, as does an index on a text. False and 0 must come through as values, not as something
  // absent.
  it.each([
    ['text', 'Value', 'abc', 'abc'],
    ['text', 'length', 'abc', 3],
    ['content', 'anything', false, false],
    ['content', 'anything', 0, 0],
    ['content', '[1]', ['a', 'b'], 'b'],
    ['content', '[1]', new ObservableArray(['a', 'b']), 'b'],
    ['content', '[0]', new ObjectsDataSource(['a', 'b']), 'a'],
    ['content', '[1]', new ObjectsDataSource(['a', 'b']), 'a'],
    ['content', '[2]', new ObjectsDataSource(['a', 'b']), 'b'],
    ['content', '[3]', new ObjectsDataSource(['a', 'b']), null],
    ['content', '[1]', 'ab', null],
  ])('reads %s/%s of %o', async (member, step, value, expected) => {
    const source = new TestElement(1);
    (source as unknown as Record<string, unknown>)[member] = value;
    const label = new TestElement().bind({ content: `player://experience/1/${member}/${step}` });
    await clock.settle();
    expect(label.content).toBe(expected);
    // Reading once has to agree with the live binding in every row.
    expect(await BindingService.evaluateBinding(`player://experience/1/${member}/${step}`)).toBe(
      expected,
    );
  });

  it('follows lists that change in place', async () => {
    const source = new TestElement(1);
    const [list, observed] = [['a'], new ObservableArray(['b'])];
    const served = new ObjectsDataSource(['c']);
    source.content = { list, observed, served };
    source.text = 'x';
    const path = 'player://experience/1/content';
    const label = new TestElement().bind({
      text: `${path}/observed/[0]`,
      size: `${path}/served/[0]`,
    });
    // Bound before the source has a member `list`, so the value arrives only with the notification
    // below.
    const item = new TestElement().bind({ content: 'player://experience/1/list/[0]' });
    (source as unknown as Record<string, unknown>)['list'] = list;
    source.notifyPropertyChanged('list', list);
    await clock.settle();
    expect(item.content).toBe('a');

    // The array stays the same object, so comparing it would show no change; the notification has
    // to make the index step read again.
    list[0] = 'new a';
    source.notifyPropertyChanged('list', list);
    // Inserting in front moves "b" to index 1, so "[0]" has to give the new item.
    observed.insertItem(0, 'new b');
    // The text "12" arrives as the number 12, because `size` is numeric.
    served.objects = ['12'];
    await clock.settle();
    expect([item.content, label.text, label.size]).toEqual(['new a', 'new b', 12]);
  });
});

describe('a step on a data source', () => {
  it('takes the newest reply only, and keeps its value when a request fails', async () => {
    const source = new TestElement(1);
    const slow = new SlowDataSource();
    source.content = slow;
    const label = new TestElement().bind({ text: 'player://experience/1/content/[1]' });
    // The binding made request 0, and this makes request 1. Answering 1 before 0 shows that an
    // overtaken reply is dropped even though it arrives last.
    slow.notifySubscribers();
    slow.replies[1]('new');
    await clock.settle();
    slow.replies[0]('late');
    await clock.settle();
    expect(label.text).toBe('new');

    slow.notifySubscribers();
    // The third request fails, and the label keeps "new" instead of turning to null.
    slow.failures[2]();
    await clock.settle();
    expect(label.text).toBe('new');

    // Starts a fourth request that is still open when the source is replaced. The new source is a
    // plain list, where "[1]" is its second item, and the old reply must not overwrite it.
    slow.notifySubscribers();
    source.content = ['other', 'source'];
    await clock.settle();
    slow.replies[3]('too late');
    await clock.settle();
    expect(label.text).toBe('source');
  });

  it('gives null to who asks once when the request fails', async () => {
    const source = new TestElement(1);
    const slow = new SlowDataSource();
    source.content = slow;
    // The path goes on after the failing step, so null has to pass through "name" as well. Without
    // an answer the evaluation would stay pending.
    const value = BindingService.evaluateBinding('player://experience/1/content/[1]/name');
    slow.failures[0]();
    expect(await value).toBeNull();
  });
});

describe('a binding whose source is not there', () => {
  it('waits until it is registered and can be read', async () => {
    const label = new TestElement().bind({ text: 'player://experience/1/text' });
    // Registered, but too early in its life for a live binding. Evaluating once reads it all the
    // same, as the expectation below shows.
    const source = new TestElement(1, EElementState.Created);
    source.text = 'ready';
    await clock.settle();
    expect(label.text).toBeNull();
    expect(await BindingService.evaluateBinding('player://experience/1/text')).toBe('ready');

    source.enter(EElementState.WaitingForBindings);
    expect(label.text).toBe('ready');
    // Once the binding has its source, it no longer listens for state changes.
    expect(source.stateListeners.size).toBe(0);
  });

  // One registration serves three waiting bindings. Each stops waiting when it finds the source,
  // and that must not make the next one miss the news. The empty path gives the element itself.
  it('lets every waiting binding find it', () => {
    const labels = [1, 2, 3].map(() =>
      new TestElement().bind({ content: 'player://experience/1/' }),
    );
    const source = new TestElement(1);
    expect(labels.map(({ content }) => content)).toEqual([source, source, source]);
  });

  it('looks for another one when it goes, even before it could be read', async () => {
    const label = new TestElement().bind({ text: 'player://experience/1/text' });
    // The first source goes before it was ready and gives no value; the second one gives its text.
    // Both must be released, and the label keeps "Loaded" while no source is there.
    for (const state of [EElementState.Created, EElementState.Loaded]) {
      const source = new TestElement(1, state);
      source.text = state;
      source.delete();
      await disposeQueued(clock);
      expect(source.listenerCount).toBe(0);
    }
    expect(label.text).toBe('Loaded');

    // A third element under the same identifier is found by the binding that has already lost two.
    new TestElement(1).text = 'next';
    await clock.settle();
    expect(label.text).toBe('next');
  });

  it('never writes once its target has gone', async () => {
    const label = new TestElement().bind({ text: 'player://experience/1/text' });
    // The binding is still waiting for its source at this point, so deleting the target has to end
    // the waiting too.
    label.delete();
    await disposeQueued(clock);
    new TestElement(1).text = 'too late';
    await clock.settle();
    expect(label.text).toBeNull();
  });
});

describe('inside an item of a data template', () => {
  it('follows the data and the other elements of the same item, also when the item is reused', async () => {
    const items = [{ name: 'Ada' }, { name: 'Bo' }].map((data, position) => {
      // Both items hold an element 41, and the scopes "40-0" and "40-1" keep them apart: the copy
      // in the first item has to find "Ada" and never "Bo".
      const context = new BindingContext(`40-${position}`, data);
      const title = new TestElement(41).join(context).bind({ text: 'player://data/40/name' });
      const copy = new TestElement(42).bind({ text: 'player://template/40/41/text' });
      return { context, title, copy };
    });
    expect(items.map(({ title }) => title.text)).toEqual(['Ada', 'Bo']);
    expect(items.map(({ copy }) => copy.text)).toEqual([null, null]);

    // The copies were bound outside any item and showed null; joining a context makes them look
    // for their source again.
    items.forEach(({ context, copy }) => copy.join(context));
    await clock.settle();
    expect(items.map(({ copy }) => copy.text)).toEqual(['Ada', 'Bo']);

    // Reusing an item only exchanges its data. The titles follow at once, the copies a frame
    // later, since they follow the titles.
    items[0].context.data = { name: 'Cy' };
    items[1].context.data = null;
    expect(items.map(({ title }) => title.text)).toEqual(['Cy', null]);
    await clock.settle();
    expect(items.map(({ copy }) => copy.text)).toEqual(['Cy', null]);
  });

  // "4", "40" and "400" begin alike, so this fails if a scope is matched by a mere prefix: "40-1"
  // must not answer for template 4. The outer context is reached through the parent.
  it('finds the context of the named template from an inner one', async () => {
    const outer = new TestElement().join(new BindingContext('4-1', { name: 'outer' }));
    const inner = new TestElement().join(new BindingContext('40-1', { name: 'inner' }));
    inner.parent = outer;
    expect(await BindingService.evaluateBinding('player://data/4/name', inner)).toBe('outer');
    expect(await BindingService.evaluateBinding('player://data/40/name', inner)).toBe('inner');
    expect(await BindingService.evaluateBinding('player://data/400/name', inner)).toBeNull();
  });

  it('holds one listener while it waits, however often it looks again', async () => {
    const listen = vi.spyOn(IdentifiableService, 'listenToConfigurableRegistered');
    const unlisten = vi.spyOn(IdentifiableService, 'unlistenToConfigurableRegistered');
    const context = new BindingContext('40-1');
    const label = new TestElement().join(context).bind({ text: 'player://template/40/41/text' });
    // No element 41 exists, so each new entry makes the binding search in vain again.
    for (let entry = 0; entry < 100; entry++) {
      context.data = { entry };
    }
    // Calls to listen minus calls to unlisten give the listeners still held: one while waiting,
    // none after the label has gone.
    expect(listen.mock.calls.length - unlisten.mock.calls.length).toBe(1);
    label.delete();
    await disposeQueued(clock);
    expect(listen.mock.calls.length - unlisten.mock.calls.length).toBe(0);
    vi.restoreAllMocks();
  });
});

describe('asked once', () => {
  it('gives null at once when there is no source', async () => {
    const holder = new TestElement().join(new BindingContext('40-1', null));
    // A source that exists but has no root wrapper to give counts as absent.
    Object.assign(new TestElement(1), { getRootWrapper: () => null });
    const values = [
      'player://experience/99/text',
      'player://experience/1/result/name',
      'player://data/40/name',
      'player://data/40/',
      'player://data/41/name',
      'player://template/40/41/text',
      'player://trigger/keys',
      'player:',
      null,
    ];
    for (const value of values) {
      expect(await BindingService.evaluateBinding(value, holder)).toBeNull();
    }
    // Without a holder there is no item to search for the context.
    expect(await BindingService.evaluateBinding('player://data/40/name')).toBeNull();
  });

  it('reads the arguments of the trigger by their declared names', async () => {
    class Keyboard extends TestElement {
      /**
       * The declared names differ only in letter case or contain a "/", so that a loose match
       * would pick the wrong argument.
       */
      @Trigger({ name: 'KeyPressed' })
      raiseKeyPressed(
        @Parameter({ name: 'keys' }) _keys: string,
        @Parameter({ name: 'KEYS' }) _capitals: string,
        @Parameter({ name: 'keys/min' }) _speed: number,
      ): void {}
    }
    const keyboard = new Keyboard();
    const { properties } = new TreeEvent(keyboard, keyboard, null, 'KeyPressed', {
      keys: 'Escape',
      KEYS: 'ESCAPE',
      'keys/min': 80,
      time: 12,
    });
    const read = (name: string, trigger = 'KeyPressed') =>
      BindingService.evaluateBinding(`player://trigger/${name}`, null, properties, trigger);
    expect(await read('keys')).toBe('Escape');
    expect(await read('originalSource')).toBe(keyboard);
    // The event carries `time`, but the trigger declares no such parameter, so it is not readable.
    expect(await read('time')).toBeNull();
    expect(await read('keys', 'Tapped')).toBeNull();
    // In another letter case; under the second of two names; with a "/" of its own.
    expect(await read('KEYS')).toBe('ESCAPE');
    // The first name that matches wins: "Keys" finds "keys" despite its capital, so "KEYS" is not
    // tried. In the next line "value" matches nothing, and the second name counts.
    expect(await read('Keys/KEYS')).toBe('Escape');
    expect(await read('value/KEYS')).toBe('ESCAPE');
    expect(await read('keys/min')).toBe(80);
    expect(await read('keys%2Fmin/speed')).toBe(80);
  });

  it('gives the object that carries an action and leaves the record alone', async () => {
    const root = new TestElement();
    const provider = Object.assign(new TestElement(1), {
      getRootWrapper: () => root,
      getTargetFromAction: (name: string) => (name === 'send' ? root : null),
    });
    // Frozen, so that an evaluation that wrote into the configuration would throw.
    const record = Object.freeze({
      type: 'binding',
      bindingType: EBindingType.Absolute,
      sourceId: 1,
      sourcePropertyPath: '',
    });
    const evaluate = (action?: string) =>
      BindingService.evaluateBinding(record, null, null, null, action);
    // The provider answers for "send" and is returned itself. For another action, or none, the
    // result is its root wrapper.
    expect(await evaluate('send')).toBe(provider);
    expect(await evaluate('other')).toBe(root);
    expect(await evaluate()).toBe(root);
  });
});

it('leaves nothing behind when 10,000 bound elements have gone', async () => {
  const sources = Array.from({ length: 100 }, (_, identifier) => new TestElement(identifier));
  // Counted with the 100 sources in place, because they stay to the end.
  const before = IdentifiableService.countIdentifiables();
  const elements = Array.from({ length: 10_000 }, (_, position) =>
    // Half of the sources exist.
    new TestElement().bind({ text: `player://experience/${position % 200}/text` }),
  );
  // Positions modulo 200 give each identifier 50 bindings. Identifiers 0 to 99 exist and have 50
  // listeners each; the other 5,000 bindings wait for sources that never come, and must be let go
  // just the same.
  expect(sources.every(({ listenerCount }) => listenerCount === 50)).toBe(true);
  elements.forEach((element) => {
    element.delete();
  });
  await disposeQueued(clock);

  expect(IdentifiableService.countIdentifiables()).toBe(before);
  expect(BindingService.registeredBindings).toEqual([]);
  expect(BindingOrigins.count).toBe(0);
  expect(sources.every(({ listenerCount }) => listenerCount === 0)).toBe(true);
});

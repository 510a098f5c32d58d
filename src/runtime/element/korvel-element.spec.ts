/*
 * Follows a small test element through its life: defaults and configured values, the wait for a
 * container or for bindings, state changes, inheritance from a parent, and disposal. The stage
 * builds or adds elements from records, and its clock moves frames and timers by hand. This
 * matters because states are requested for a later frame, so a test has to let the clock run
 * before it reads the result. The element's hooks write into a list of calls, which shows the
 * order of states and disposal.
 */
import { BindingContext } from '../../core/binding/binding-context';
import { Asset } from '../../core/declaration/asset';
import { EElementState } from '../../core/declaration/element-state';
import { Factory } from '../../core/declaration/factory';
import { IdentifiableService } from '../../core/declaration/identifiable-service';
import { LifeCycleHook } from '../../core/declaration/life-cycle-hook';
import { Property } from '../../core/declaration/property';
import type { ElementConfiguration } from '../../core/element-json/records';
import { PropagatingProperty } from '../../core/observation/propagating-property';
import { DisposableQueue } from '../../core/pipeline/disposable-queue';
import { recordLog } from '../../testing/recorded-log';
import { TestStage } from '../../testing/test-stage';
import { ElementContainer } from './element-container';
import { KorvelElement } from './korvel-element';

@Asset({ name: 'TestLamp' })
class Lamp extends KorvelElement {
  static override readonly className: string = 'Lamp';

  @Property({ type: Number, defaultValue: 40, maxValue: 100 }) brightness!: number;
  /**
   * An object as default must be copied for each element; if it were shared, a bulb pushed into
   * one lamp would show up in the next.
   */
  @Property({ defaultValue: { bulbs: [1, 2] } }) plan!: { bulbs: number[] };
  /**
   * A default given as a function receives the element. It can read room because that field is set
   * during construction, before initialize stores the defaults.
   */
  @Property({ defaultValue: (lamp: Lamp) => `lamp in ${lamp.room}` }) label!: string;
  @Property({ type: String }) color?: string;
  @Property({
    defaultValue: 'day',
    propagatingMethod: (local: string, inherited: string) => `${local}, ${inherited}`,
  })
  mood!: PropagatingProperty<string>;
  /**
   * A plain field without a property declaration, so a value from the parent must not reach it.
   */
  room = 'the hall';
  calls: string[] = [];

  switchOn(): void {
    this.brightness = 100;
  }

  @LifeCycleHook({ hookType: 'element:stateChanged' })
  noteState(state: EElementState): void {
    this.calls.push(state);
  }

  @LifeCycleHook({ hookType: 'element:dispose' })
  noteEnd(): void {
    this.calls.push('dispose');
    // The call is noted before the throw, so the list shows that the hook ran even when it fails.
    if (this.room === 'a broken room') {
      throw new Error('cannot end');
    }
  }
}

const lamp = (record: Partial<ElementConfiguration> = {}): ElementConfiguration => ({
  type: 'TestLamp',
  name: 'lamp',
  ...record,
});

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

it('takes what its record says, its defaults elsewhere, and is loaded in the next frame', async () => {
  // The text '250' becomes a number and is cut to the maximum of 100; the null label counts as
  // absent, so its default is stored.
  const first = stage.build<Lamp>(
    lamp({ properties: { brightness: '250', label: null, color: 'red' } }),
  );
  expect(first.state).toBe(EElementState.Created);
  await stage.clock.frame();
  expect(first).toMatchObject({
    state: EElementState.Loaded,
    type: 'TestLamp',
    name: 'lamp',
    brightness: 100,
    label: 'lamp in the hall',
    color: 'red',
    closed: false,
  });

  const second = await stage.add<Lamp>(lamp());
  first.plan.bulbs.push(3);
  expect(second.plan).toEqual({ bulbs: [1, 2] });
});

it('waits for the container that its record describes', async () => {
  const record = lamp({ container: {} });
  const element = Factory.createFromConfiguration<Lamp>(record);
  element.initialize(record);
  // The record describes a container that is not there yet, so applyConfiguration requests no
  // loaded state, however many frames pass. Assigning the container below does.
  await stage.clock.settle();
  expect(element.state).toBe(EElementState.Created);
  element.container = Factory.createFromConstructor(ElementContainer);
  await stage.clock.settle();
  expect(element.state).toBe(EElementState.Loaded);
  await stage.remove(element);
});

describe('that is bound to others', () => {
  const bound = lamp({
    properties: { brightness: 'player://experience/7/brightness' },
    container: { width: 'player://experience/7/brightness' },
  });

  it('is loaded with their values', async () => {
    // The source exists first, so its values arrive before the next frame and the request for
    // Loaded replaces the one for WaitingForBindings. The hook hears a single state.
    await stage.add(lamp({ korvelId: 7, properties: { brightness: 60 } }));
    const element = await stage.add<Lamp>(bound);
    expect(element.calls).toEqual([EElementState.Loaded]);
    expect(element.brightness).toBe(60);
    expect(element.container?.appliedWidth).toBe(60);
  });

  it('is loaded without them after a second', async () => {
    const element = await stage.add<Lamp>(bound);
    expect(element.state).toBe(EElementState.WaitingForBindings);
    await stage.clock.advance(1000);
    await stage.clock.settle();
    expect(element.state).toBe(EElementState.Loaded);

    // Giving up the wait does not end the binding: a source that appears after the element was
    // loaded still delivers its 60.
    await stage.add(lamp({ korvelId: 7, properties: { brightness: 60 } }));
    expect(element.brightness).toBe(60);
  });

  it('waits no more when it is removed', async () => {
    const element = await stage.add<Lamp>(bound);
    await stage.remove(element);
    // Release cancels the wait; otherwise its timer would outlive the element.
    expect(stage.clock.waitingTimers).toBe(0);
    expect(element.calls).toEqual(['WaitingForBindings', 'dispose', 'Disposed']);
  });

  it('follows them in its new container only', async () => {
    const source = await stage.add<Lamp>(lamp({ korvelId: 7 }));
    const element = await stage.add<Lamp>(bound);
    const former = element.container as ElementContainer;
    element.container = Factory.createFromConstructor(ElementContainer);
    // Replacing a container detaches it and clears its bindings but does not dispose it, so the
    // test queues it itself. Its width stays at 40, the value before the change to 70.
    DisposableQueue.registerDisposable(former);
    await stage.clock.settle();
    source.brightness = 70;
    await stage.clock.settle();
    expect([former.width, element.container.width]).toEqual([40, 70]);
  });
});

it('tells each state to those who wait for it', async () => {
  const element = stage.build<Lamp>(lamp());
  const heard: string[] = [];
  const once = () => {
    heard.push('once');
    // The listener removes itself while the state is being delivered; the one registered after it
    // must still be called.
    element.unsubscribeFromElementStateChanged(EElementState.Loaded, once);
  };
  element.subscribeToElementStateChanged(EElementState.Loaded, once);
  element.subscribeToElementStateChanged(EElementState.Loaded, ({ name }) => heard.push(name));
  element.subscribeToElementStateChanged(EElementState.Disposed, () => heard.push('gone'));
  await stage.clock.settle();
  // The element is passed twice, yet 'gone' is heard once, because dispose returns early when the
  // state is already Disposed.
  await stage.remove(element, element);
  expect(heard).toEqual(['once', 'lamp', 'gone']);
});

it('is gone for good, even if a behaviour fails at its end', async () => {
  const element = stage.build<Lamp>(lamp({ korvelId: 7 }));
  element.room = 'a broken room';
  // The direct call lets the failure reach the test. The release runs in a finally block, so the
  // element is still unregistered and set to Disposed, and the Loaded state requested at build
  // time is ignored afterwards.
  expect(() => {
    element.dispose();
  }).toThrow('cannot end');
  await stage.clock.settle();
  expect(element.calls).toEqual(['dispose', 'Disposed']);
  expect(IdentifiableService.getConfigurable(7)).toBeNull();
});

it('gives its place to the element that is built from the same record', async () => {
  const record = lamp({ korvelId: 7, properties: { brightness: 10 } });
  const follower = stage.build<Lamp>(
    lamp({ properties: { brightness: 'player://experience/7/brightness' } }),
  );
  const former = await stage.add<Lamp>(record);
  const next = await stage.add<Lamp>(record);
  await stage.remove(former);
  // Both elements start with 10, so only a change on the new one proves that the follower is now
  // bound to it.
  next.brightness = 20;
  await stage.clock.settle();
  expect(follower.brightness).toBe(20);
});

it('keeps its own binding context, in which it is found, when that of its parent changes', async () => {
  const element = await stage.add<Lamp>(lamp({ korvelId: 7, container: {} }));
  const [ofParent, own] = [new BindingContext('1-1'), new BindingContext('2-1')];
  element.setInheritedBindingContext(ofParent);
  expect(IdentifiableService.getConfigurable(7, '1-1')).toBe(element);
  element.setLocalBindingContext(own);
  // While the element has a context of its own, a new inherited one is merely stored: the
  // registration stays under 2-1 and the container keeps the own context.
  element.setInheritedBindingContext(new BindingContext('1-2'));
  expect(IdentifiableService.getConfigurable(7, '1-1')).toBeNull();
  expect(IdentifiableService.getConfigurable(7, '2-1')).toBe(element);
  expect(element.container?.bindingContext).toBe(own);
});

it('finds who carries an action or a property', async () => {
  const element = await stage.add<Lamp>(lamp({ container: {} }));
  const { container } = element;
  const names = ['switchOn', 'setOpacity', 'explode'];
  expect(names.map((name) => element.getTargetFromAction(name))).toEqual([
    element,
    container,
    null,
  ]);
  // Unlike actions, properties are not looked up on the container, so opacity finds nothing;
  // switchOn is a method and does not count as a property.
  const properties = ['brightness', 'name', 'switchOn', 'opacity'];
  expect(properties.map((name) => element.getTargetFromProperty(name))).toEqual([
    element,
    element,
    null,
    null,
  ]);
});

it('receives the values of its parent where it has such a member, and its own where they are set', async () => {
  const log = recordLog();
  const element = await stage.add<Lamp>(lamp({ container: {} }));
  element.setInheritedProperty('mood', 'night');
  element.setInheritedProperty('orientation', 20);
  element.setInheritedProperty('room', 'the cellar');
  element.setInheritedProperty('unknown', 1);
  // Only the container has an orientation. Its own 350 and the inherited 20 add up to 370, which
  // wraps to 10.
  element.setLocalProperty('orientation', 350);
  element.setLocalProperty('brightness', 5);
  expect(element.mood.resultingValue).toBe('day, night');
  expect(element.container?.orientation.resultingValue).toBe(10);
  expect(element).toMatchObject({ brightness: 5, room: 'the hall' });
  expect(element).not.toHaveProperty('unknown');
  // The refused room is logged, while the unknown name is passed over without an entry.
  expect(log.map(({ args }) => args[0])).toEqual([
    "Fail to set inherited property 'room' on 'lamp (TestLamp).",
  ]);
});

it('can be brought back to its record, bindings and name left alone', async () => {
  const source = await stage.add<Lamp>(lamp({ korvelId: 7 }));
  const element = await stage.add<Lamp>(
    lamp({
      properties: { brightness: 30, color: 'player://experience/7/color' },
      container: { width: 80 },
    }),
  );
  source.color = 'blue';
  element.name = 'renamed';
  element.brightness = 90;
  (element.container as ElementContainer).width = 500;
  await stage.clock.settle();
  // Passing undefined selects the stored record. Brightness returns from 90 to 30 and the width
  // from 500 to 80, while the bound color stays blue.
  element.applyConfiguration(undefined, true);
  expect(element).toMatchObject({ name: 'renamed', brightness: 30, color: 'blue' });
  expect(element.container?.width).toBe(80);
});

it('plays on with a damaged record', async () => {
  recordLog();
  // Parsing makes __proto__ an ordinary own key, which an object literal would not. The other bad
  // entries name a method, an accessor without a setter and a member that does not exist.
  const properties = JSON.parse(
    '{ "switchOn": 1, "__proto__": { "name": "x" }, "bindingContext": 2, "colour": 3, "brightness": 4 }',
  ) as Record<string, unknown>;
  const element = await stage.add<Lamp>(lamp({ properties, container: { dispose: 'now' } }));
  // The method must have survived the record's entry of the same name; the call then raises
  // brightness from 4 to 100.
  element.switchOn();
  expect(element).toMatchObject({ state: EElementState.Loaded, name: 'lamp', brightness: 100 });
});

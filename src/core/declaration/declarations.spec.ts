import { TestClock } from '../../testing/test-clock';
import { Watchable } from '../observation/watchable';
import { DataEngine } from '../pipeline/data-engine';
import { Pipeline } from '../pipeline/pipeline';
import { Action } from './action';
import { Inject } from './behavior-injection';
import { elementBrand } from './brands';
import { Computor } from './computor';
import { EElementState } from './element-state';
import { IdentifiableService } from './identifiable-service';
import { MetadataService } from './metadata-service';
import type { AnyFunction } from './parameters';
import { Parameter } from './parameters';
import { InternalProperty, Property } from './property';
import { PTAInjector } from './pta-injector';
import { ServiceRegistry } from './service-registry';
import { Trigger } from './trigger';
import type { TriggerReceiver } from './tree-event';

class Box extends Watchable {
  @Property({ displayName: 'Width', type: Number, maxValue: 100 }) width!: number;
  @Property({ type: Number }) _depth!: number;
  @InternalProperty({ notifyChangesSync: true }) _mark!: string;
  @Property({ propagatingMethod: (local: boolean, inherited: boolean) => local && inherited })
  shown!: unknown;

  areas: number[] = [];

  @Computor({ inputs: ['width', '_depth'] })
  computeArea(width: number, depth: number): void {
    this.areas.push(width * depth);
  }

  @Action({ displayName: 'Grow', validate: true })
  grow(@Parameter({ name: 'amount', minValue: 0, maxValue: 10 }) amount?: number): unknown {
    return amount;
  }

  @Trigger({ name: 'Moved', displayName: 'Is moved' })
  raiseMoved(@Parameter({ name: 'x' }) _x: number, @Parameter({ name: 'y' }) _y?: number): void {}
}

describe('a declared property', () => {
  it('converts, clamps and notifies under its plain name', () => {
    const box = new Box();
    const heard: unknown[] = [];
    box.subscribeToPropertiesChanges((name, value) => heard.push([name, value]));
    expect(box.width).toBeUndefined();

    box.width = '150' as never;
    box.width = 100;
    box._depth = 3;
    box._mark = 'a';
    box.width = NaN;
    box.width = NaN;

    expect(heard).toEqual([
      ['width', 100],
      ['depth', 3],
      ['_mark', 'a'],
      ['width', NaN],
    ]);
    expect(new Box().width).toBeUndefined();
  });

  it('reads its default in a record of its own, but not in an element that is still to be set up', () => {
    class Station extends Watchable {
      static readonly className: string = 'Station';
      @Property({ type: Number, defaultValue: '3' }) volume!: number;
      @Property({ defaultValue: [] }) titles!: string[];
      readonly firstTitle = this.titles?.at(0);
    }
    const [station, other] = [new Station(), new Station()];
    station.titles.push('Jazz');
    expect([station.volume, station.titles, other.titles]).toEqual([3, ['Jazz'], []]);

    @Inject({ behaviors: [Station] })
    class Radio {
      readonly [elementBrand] = Radio;
    }
    expect(new Radio()).toMatchObject({ volume: undefined, titles: undefined });
  });

  it('keeps local and inherited values apart when it propagates', () => {
    const box = new Box();
    const heard: unknown[] = [];
    box.shown = true;
    box.subscribeToPropertyChanged('shown.resultingValue', (value) => heard.push(value));
    const shown = box.shown as { inheritedValue: boolean; resultingValue: boolean };
    shown.inheritedValue = false;
    shown.inheritedValue = false;
    box.shown = false;
    shown.inheritedValue = true;
    box.shown = true;
    expect(heard).toEqual([false, true]);
    expect(
      MetadataService.fetchMetadatasFromInstance(box, 'property', true)['shown']['value'],
    ).toBe(true);
  });

  it('runs the reactions computed from it until the object goes', () => {
    const box = new Box();
    box.notifyPropertyChanged('width', undefined);
    box.width = 4;
    box._depth = 2;
    box.notifyPropertyChanged('_depth', 2);
    box.dispose();
    box.width = 5;
    expect(box.areas).toEqual([NaN, NaN, 8]);
  });
});

it('refuses a computed reaction whose parameters do not match its inputs', () => {
  expect(() => {
    class Wrong extends Watchable {
      static readonly className = 'Wrong';
      @Computor({ inputs: ['a', 'b'] })
      compute(_a: unknown): void {}
    }
    return Wrong;
  }).toThrow('exactly the same number as inputs:\n\tWrong.compute');
});

it('clamps the arguments of a validated action', () => {
  const box = new Box();
  expect([box.grow(-5), box.grow(50), box.grow(5), box.grow()]).toEqual([0, 10, 5, undefined]);
});

it('describes a member by the declaration nearest the root, in its own place', () => {
  class Special extends Box {
    @Property({ displayName: 'Special width' }) override width!: number;
    @Property({ displayName: 'Colour' }) color!: string;
  }
  const records = MetadataService.fetchMetadatasFromClass(Special, 'property');
  expect(records['width']['kv:displayName']).toBe('Width');
  expect(Object.keys(records)).toEqual(['width', 'color', '_depth', 'shown']);
  expect(
    MetadataService.fetchMetadatasFromInstance(new Special(), 'action')['grow']['kv:params'],
  ).toEqual(['amount']);
});

describe('a raised trigger', () => {
  let raised: unknown[][];
  const engine = ServiceRegistry.getService('TriggerActionEngine') as TriggerReceiver | undefined;

  beforeEach(() => {
    raised = [];
    const receiver: TriggerReceiver = {
      triggerEvent: (source, _original, _bubbling, name, properties) =>
        raised.push([source, name, { ...properties }]),
    };
    if (engine) {
      vi.spyOn(engine, 'triggerEvent').mockImplementation(receiver.triggerEvent);
    } else {
      vi.spyOn(ServiceRegistry, 'getService').mockReturnValue(receiver);
    }
  });

  afterEach(() => {
    vi.restoreAllMocks();
  });

  it('carries its arguments by name, and null for those not given', () => {
    const box = new Box();
    box.raiseMoved(1);
    expect(raised).toEqual([[box, 'Moved', { x: 1, y: null }]]);
  });

  it('is dropped while its element is not loaded', () => {
    class Element extends Box {
      state = EElementState.WaitingForBindings;
      get [elementBrand](): unknown {
        return Element;
      }
    }
    const element = new Element();
    element.raiseMoved(1, 2);
    expect(raised).toEqual([]);
    element.state = EElementState.Loaded;
    element.raiseMoved(1, 2);
    expect(raised).toHaveLength(1);
  });

  it('can be declared at run time, with the parameter names of a plain function', () => {
    const wrapper = new Watchable() as Watchable & { raiseSent: AnyFunction };
    const calls: unknown[] = [];
    const send = (status: number, text = '(a, b)') => calls.push([status, text]);
    PTAInjector.injectTrigger(wrapper, 'raiseSent', send, { name: 'Sent' });
    wrapper.raiseSent(200);
    expect(raised).toEqual([[wrapper, 'Sent', { status: 200, text: null }]]);
    expect(calls).toEqual([[200, '(a, b)']]);

    PTAInjector.injectParameter(wrapper, 'raiseSent', 0, { name: 'code' });
    wrapper.raiseSent(404);
    expect(raised[1]).toEqual([wrapper, 'Sent', { code: 404 }]);
  });
});

it('declares members of one object at run time', () => {
  const wrapper = new Watchable() as Watchable & Record<'total' | 'add', never>;
  const heard: unknown[] = [];
  const added: unknown[] = [];
  wrapper.subscribeToPropertyChanged('total', (value) => heard.push(value));
  PTAInjector.injectProperty(wrapper, '_total', { defaultValue: 1, type: String, maxValue: 9 });
  PTAInjector.injectAction(wrapper, 'add', (n: number) => added.push(n), { displayName: 'Add' }, [
    { name: 'number', maxValue: 5 },
  ]);
  const members = wrapper as unknown as { _total: unknown; add: (n: number) => void };
  expect(members._total).toBe(1);
  members._total = 12;
  members._total = 12;
  members.add(8);
  expect(heard).toEqual(['9', '9']);
  expect(added).toEqual([5]);
  const records = MetadataService.fetchMetadatasFromInstance(wrapper);
  expect(records['add']['kv:params']).toEqual(['number']);
  expect(MetadataService.fetchMetadatasFromInstance(new Watchable())).toEqual({});
});

it('tells the listeners of a registered object in the next frame', async () => {
  const clock = TestClock.install();
  Pipeline.registerEngine(DataEngine);
  const box = new Box();
  IdentifiableService.registerIdentifiable(box);
  const heard: unknown[] = [];
  box.subscribeToPropertyChanged('width', (value) => heard.push(value));
  box.width = 1;
  box.width = 2;
  expect(heard).toEqual([]);
  await clock.settle();
  expect(heard).toEqual([2]);
  Pipeline.clean();
  Pipeline.unregisterAllEngines();
});

import { Watchable } from '../observation/watchable';
import { Action } from './action';
import { Asset } from './asset';
import { Inject } from './behavior-injection';
import { DoNotInjectMethod } from './do-not-inject';
import { LifeCycleHook, LifeCycleHookService } from './life-cycle-hook';
import { MetadataService } from './metadata-service';
import { InternalProperty, Property } from './property';

let warnings: string[];

beforeEach(() => {
  warnings = [];
  vi.spyOn(console, 'warn').mockImplementation((text: string) => warnings.push(text));
});

afterEach(() => {
  vi.restoreAllMocks();
});

class Base {
  static readonly className: string = 'Base';
  @Action({ displayName: 'Base move' }) move(): string {
    return 'base';
  }
}

class Derived extends Base {
  static override readonly className = 'Derived';
  @Action({ displayName: 'Derived move' }) override move(): string {
    return 'derived';
  }
}

class Other {
  static readonly className = 'Other';
  @Property({ type: Number }) size!: number;
  @InternalProperty() isOpen = false;
  list: number[] = [];
  limit = 10;
  map = new Map<string, number>();
  when = new Date(0);

  reset(): string {
    return `reset at ${this.limit}`;
  }

  @DoNotInjectMethod
  hidden(): void {}

  @LifeCycleHook({ hookType: 'element:initialize' })
  initializeOtherBehavior(mark: string): void {
    this.list.push(mark.length);
  }
}

class Another {
  static readonly className = 'Another';
  reset(): string {
    return 'another';
  }
}

it('gives a class the members, metadata and own defaults of its behaviours', () => {
  interface Thing extends Other {}
  @Inject({ behaviors: [Other] })
  class Thing extends Watchable {
    static readonly className = 'Thing';
  }
  const [first, second] = [new Thing(), new Thing()];
  const heard: unknown[] = [];
  first.subscribeToPropertyChanged('size', (size) => heard.push(size));
  first.size = '4' as never;
  first.limit = 11;
  first.isOpen = true;
  LifeCycleHookService.callHooks(first, 'element:initialize', 'abc');

  expect(heard).toEqual([4]);
  expect([first.list, second.list]).toEqual([[3], []]);
  expect([first.reset(), second.reset()]).toEqual(['reset at 11', 'reset at 10']);
  expect([first.isOpen, second.isOpen]).toEqual([true, false]);
  expect(first.map).not.toBe(second.map);
  expect('hidden' in first).toBe(false);
  expect(MetadataService.fetchMetadatasFromClass(Thing)['size']['kv:origin']).toBe('Other');
  expect(warnings).toEqual([
    expect.stringContaining("Unsupported default value to inject for property 'when': '"),
  ]);
});

it.each([
  { behaviors: [Base, Derived], result: 'base', clashes: 0 },
  { behaviors: [Derived], result: 'derived', clashes: 1 },
])('takes "$result" among behaviours that declare the same', ({ behaviors, result, clashes }) => {
  interface Thing extends Base {}
  @Asset({ name: 'Thing', behaviors })
  class Thing extends Watchable {
    static readonly className = 'Thing';
  }
  expect(new Thing().move()).toBe(result);
  expect(warnings).toHaveLength(clashes);
});

it('prefers what the class declares itself, then the first behaviour, then what it inherits', () => {
  class Parent extends Watchable {
    reset(): string {
      return 'inherited';
    }
  }
  @Inject({ behaviors: [Another, Other] })
  class Thing extends Parent {
    static readonly className = 'Thing';
    list = 'own';
  }
  expect(new Thing().reset()).toBe('another');
  expect(new Thing().list).toBe('own');
  expect(warnings).toContain(
    'Cannot inject property "reset" from "Other" in "Thing" because it already exists.',
  );
});

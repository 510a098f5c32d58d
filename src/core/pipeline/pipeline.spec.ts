import { TestClock } from '../../testing/test-clock';
import { IdentifiableService } from '../declaration/identifiable-service';
import { Watchable } from '../observation/watchable';
import { DataEngine } from './data-engine';
import { DisposableQueue } from './disposable-queue';
import type { EngineReport } from './engine';
import { GarbageCollectorEngine } from './garbage-collector-engine';
import { Pipeline } from './pipeline';
import { RenderEngine } from './render-engine';

let clock: TestClock;

beforeEach(() => {
  clock = TestClock.install();
});

afterEach(() => {
  // Cleaning reaches registered engines only, so it has to come before they are unregistered;
  // otherwise their queues would last into the next test.
  Pipeline.clean();
  Pipeline.unregisterAllEngines();
});

/**
 * Returns the same object, now with its identifier. Data updates without one are applied at once,
 * and the render engine ignores elements without one, so neither would wait for a frame.
 */
function createIdentified<T extends object>(object: T): T & { korvelId: number } {
  IdentifiableService.registerIdentifiable(object);
  return object as T & { korvelId: number };
}

it('delivers 10,000 changes of 1,000 objects once each, with the last value, then rests', async () => {
  Pipeline.registerEngine(DataEngine);
  const heard: unknown[][] = [];
  const objects = Array.from({ length: 1000 }, () => createIdentified(new Watchable()));
  objects.forEach((object, index) => {
    object.subscribeToPropertyChanged('size', (size) => heard.push([index, size]));
  });
  // Object 3 is given 30 to 39. The first value queues an update and the other nine overwrite its
  // value, so a single delivery with 39 remains.
  for (let round = 0; round < 10; round++) {
    objects.forEach((object, index) => {
      object.notifyPropertyChanged('size', index * 10 + round);
    });
  }
  expect(heard).toEqual([]);

  await clock.settle();

  expect(heard).toEqual(objects.map((_, index) => [index, index * 10 + 9]));
  // The turn that delivers reports work, so one more follows; that one finds the queue empty and
  // requests no further frame.
  expect(clock.requestedFrames).toBe(0);
});

it('goes on after an engine or an update has failed', async () => {
  const failing = {
    update: (): EngineReport => {
      throw new Error('broken engine');
    },
    clean: () => undefined,
  };
  // Registered first, so that its failure comes before the data engine's update in every turn.
  Pipeline.registerEngine(failing);
  Pipeline.registerEngine(DataEngine);
  const object = createIdentified(new Watchable());
  const heard: unknown[] = [];
  object.subscribeToPropertyChanged('size', (size) => {
    heard.push(size);
    throw new Error('broken listener');
  });
  object.subscribeToPropertyChanged('color', (color) => heard.push(color));

  // The second round shows that the failures of the first neither stopped the loop for good nor
  // left `size` stuck in the object's chain.
  for (const color of ['red', 'green']) {
    object.notifyPropertyChanged('size', 1);
    object.notifyPropertyChanged('color', color);
    await clock.settle();
  }

  expect(heard).toEqual([1, 'red', 1, 'green']);
});

it('merges a change into one that still waits, also during the delivery', async () => {
  Pipeline.registerEngine(DataEngine);
  const object = createIdentified(new Watchable());
  const heard: string[] = [];
  object.subscribeToPropertiesChanges((name, value) => heard.push(`${name} ${value}`));
  // While `second` is delivered, `first` has left the chain and is queued anew for the next turn.
  // `second` is still chained, so its new value merges into the update being applied and is not
  // heard. `third` still waits and takes the new value.
  object.subscribeToPropertyChanged('second', () => {
    for (const name of ['first', 'second', 'third']) {
      object.notifyPropertyChanged(name, 'again');
    }
  });
  for (const name of ['first', 'second', 'third']) {
    object.notifyPropertyChanged(name, 'once');
  }
  await clock.settle();
  expect(heard).toEqual(['first once', 'second once', 'third again', 'first again']);
});

it('drops the waiting changes when a listener has it cleaned, and delivers later ones', async () => {
  Pipeline.registerEngine(DataEngine);
  const object = createIdentified(new Watchable());
  const heard: unknown[] = [];
  object.subscribeToPropertyChanged('size', (size) => heard.push(size));
  object.subscribeToPropertyChanged('reloaded', () => {
    // This update is chained behind `reloaded`, which is still being applied. Cleaning must take
    // it out of the middle of the chain: left there, it would absorb the later value 2 without
    // being in any queue, and nothing would be heard.
    object.notifyPropertyChanged('size', 1);
    Pipeline.clean();
  });
  object.notifyPropertyChanged('reloaded', true);
  await clock.settle();
  object.notifyPropertyChanged('size', 2);
  await clock.settle();
  expect(heard).toEqual([2]);
});

it.each(['change', 'refresh'])(
  'misses no %s that a chain of promises asks for, wherever in a turn the chain ends',
  async (request) => {
    const object = createIdentified(new Watchable());
    let served = 0;
    const serve = () => served++;
    // Each `await` moves the request one promise callback later; with 0 steps it is made at once,
    // inside the engine's update.
    const ask = async (steps: number) => {
      for (let step = 0; step < steps; step++) {
        await undefined;
      }
      if (request === 'change') {
        object.notifyPropertyChanged('late', true);
      } else {
        RenderEngine.askComponentUpdate(object);
      }
    };
    let chainLength: number | undefined;
    Pipeline.registerEngine(DataEngine);
    Pipeline.registerEngine({
      // Sits between the two real engines. A change asked for from here on comes after the data
      // engine's place in the turn, so only the closing `hasWork` question can find it. `start`
      // does nothing during a turn.
      update: () => {
        if (chainLength !== undefined) {
          void ask(chainLength);
          chainLength = undefined;
        }
        return { work: false };
      },
      clean: () => undefined,
    });
    Pipeline.registerEngine(RenderEngine);
    object.subscribeToPropertyChanged('late', serve);
    RenderEngine.registerComponent(object, { changeDetector: { detectChanges: serve } });
    await clock.settle();

    // Three awaits follow in the turn: for this engine's report, for the render engine's and for
    // the result of all engines. Eight lengths reach from before the first to beyond the last.
    for (let steps = 0; steps < 8; steps++) {
      // Registering the view has already caused a refresh, and earlier rounds count too.
      served = 0;
      chainLength = steps;
      Pipeline.start();
      await clock.settle();
      expect(served, `after ${steps} steps`).toBe(1);
    }
  },
);

it('never runs two turns at once', async () => {
  const steps: string[] = [];
  Pipeline.registerEngine({
    update: async () => {
      steps.push('begins');
      await new Promise((resolve) => setTimeout(resolve, 100));
      steps.push('ends');
      // After the first turn there are 2 steps, which asks for another; after the second there are
      // 4, which ends the loop.
      return { work: steps.length < 4 };
    },
    clean: () => undefined,
  });

  Pipeline.start();
  await clock.advance(50);
  // The first turn is still waiting for its timer and the running flag is set, so this call
  // requests no frame.
  Pipeline.start();
  await clock.advance(1000);

  expect(steps).toEqual(['begins', 'ends', 'begins', 'ends']);
  expect(clock.requestedFrames).toBe(0);
});

it('disposes queued objects in the next turn that something starts, each on its own', async () => {
  Pipeline.registerEngine(GarbageCollectorEngine);
  const disposed: string[] = [];
  const queue = (name: string, fail = false) => {
    DisposableQueue.registerDisposable(
      createIdentified({
        dispose: () => {
          disposed.push(name);
          if (fail) {
            throw new Error('broken object');
          }
        },
      }),
    );
  };
  queue('first', true);
  queue('second');
  // Queuing starts nothing, so no amount of time disposes the objects.
  await clock.advance(1000);
  expect(disposed).toEqual([]);

  Pipeline.start();
  await clock.settle();
  expect(disposed).toEqual(['first', 'second']);
  // The object whose `dispose` failed is unregistered as well.
  expect(IdentifiableService.countIdentifiables()).toBe(0);

  queue('third');
  // Cleaning disposes at once, without a frame.
  Pipeline.clean();
  expect(disposed).toEqual(['first', 'second', 'third']);
});

describe('views', () => {
  let refreshed: string[];

  beforeEach(() => {
    refreshed = [];
    Pipeline.registerEngine(RenderEngine);
  });

  afterEach(() => {
    // The engine's `clean` leaves the root view in place.
    RenderEngine.rootComponent = undefined;
  });

  const createView = (name: string, fail = () => false) => ({
    changeDetector: {
      detectChanges: () => {
        // Recorded before the failure, so a broken view also shows up in the list.
        refreshed.push(name);
        if (fail()) {
          throw new Error('broken view');
        }
      },
    },
  });

  it('refreshes a view once a frame, whatever happens to the others', async () => {
    const [first, second] = [createIdentified({}), createIdentified({})];
    RenderEngine.registerComponent(
      first,
      createView('first', () => true),
    );
    RenderEngine.registerComponent(second, createView('second'));
    // Registration has marked this view already; the marks form a set, so it is still refreshed
    // once.
    RenderEngine.askComponentUpdate(second);
    await clock.settle();
    expect(refreshed).toEqual(['first', 'second']);
  });

  it.each([
    ['leaves what is below a view to that one', false, ['outer', 'apart']],
    ['refreshes what is below a view that fails', true, ['outer', 'apart', 'inner']],
  ])('%s', async (_story, isBroken, expected) => {
    const [outer, between, inner, apart] = Array.from({ length: 4 }, () =>
      document.createElement('div'),
    );
    // `between` has no view of its own, so finding `outer` above `inner` takes more than a look at
    // the direct parent.
    outer.append(between);
    between.append(inner);
    const register = (name: string, nativeElement: Node, fail?: () => boolean) => {
      const view = { ...createView(name, fail), elementReference: { nativeElement } };
      RenderEngine.registerComponent(createIdentified({}), view);
    };
    // Registered before the view above it, so the expected order cannot come from registration.
    // `inner` is refreshed only in the second pass, after `outer` has failed.
    register('inner', inner);
    register('outer', outer, () => isBroken);
    register('apart', apart);
    await clock.settle();
    expect(refreshed).toEqual(expected);
  });

  it('refreshes the root alone when everything is asked for, and the single views when that fails', async () => {
    let isBroken = false;
    RenderEngine.rootComponent = createView('root', () => isBroken);
    const element = createIdentified({});
    RenderEngine.registerComponent(element, createView('view'));
    RenderEngine.forceFullUpdate();
    await clock.settle();
    expect(refreshed).toEqual(['root']);

    // The single view is not marked this time; a failing root makes the engine go through all
    // registered views.
    isBroken = true;
    RenderEngine.forceFullUpdate();
    await clock.settle();
    expect(refreshed).toEqual(['root', 'root', 'view']);

    // The full request was used up even though the root failed, so this turn refreshes the one
    // view and not the root.
    RenderEngine.askComponentUpdate(element);
    await clock.settle();
    expect(refreshed).toEqual(['root', 'root', 'view', 'view']);
  });

  it('keeps the new view of an element when the old one goes', async () => {
    const element = createIdentified({});
    const [old, next] = [createView('old'), createView('next')];
    RenderEngine.registerComponent(element, old);
    RenderEngine.registerComponent(element, next);
    RenderEngine.unregisterComponent(element, old);
    await clock.settle();
    // Both registrations marked their view, so the first turn is left out of the comparison.
    refreshed = [];
    RenderEngine.askComponentUpdate(element);
    await clock.settle();
    expect(refreshed).toEqual(['next']);
  });
});

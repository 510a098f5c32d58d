/*
 * Checks the time limits and the batch pools, with a test clock for the first and hand-finished
 * work for the second. A test adds items to a pool, lets pending tasks run, and then finishes
 * items one by one while it looks at what runs in between. This order matters: what the pool
 * starts next shows only after its pending tasks have run.
 */
import { finishTasks, TestClock } from '../../testing/test-clock';
import { AbortError } from '../errors/abort-error';
import { PromiseUtils } from './promise-utils';

/**
 * Never settles, so only the time limit can end a wait for it.
 */
const never = new Promise<never>(() => undefined);

it('limits how long something may take', async () => {
  const clock = TestClock.install();
  // Both expectations are attached before the clock moves, so that the rejection finds its
  // handler.
  const failing = expect(PromiseUtils.waitUntil(never, 1000)).rejects.toThrow('Timeout');
  const completing = expect(PromiseUtils.waitUntil(never, 1000, false)).resolves.toBeUndefined();
  await clock.advance(1000);
  await Promise.all([failing, completing]);

  await expect(PromiseUtils.waitUntil(Promise.resolve('done'), 1000)).resolves.toBe('done');
  // The operation settled first, and its timer must not stay behind.
  expect(clock.waitingTimers).toBe(0);
});

it.each([1.5, -1, NaN])('refuses to wait %s milliseconds', async (milliseconds) => {
  await expect(PromiseUtils.timeout(milliseconds)).rejects.toThrow(
    `Invalid timeout duration: '${milliseconds}'`,
  );
});

describe('a batch pool', () => {
  /** Items are their own weights; each runs until it is finished here. */
  class Work {
    /**
     * Keeps the order of the starts, and keeps items after their end.
     */
    readonly started: number[] = [];
    /**
     * Holds the running items only, in the order in which they started.
     */
    private readonly endings = new Map<number, PromiseWithEnding>();

    readonly action = (item: number): Promise<number> => {
      this.started.push(item);
      const ending = createPromise();
      this.endings.set(item, ending);
      return ending.promise;
    };

    get running(): number[] {
      return [...this.endings.keys()];
    }

    async finish(item: number, failure?: unknown): Promise<void> {
      const { complete, fail } = this.endings.get(item)!;
      // Removed before it settles, so that whatever starts in its place is seen without it.
      this.endings.delete(item);
      if (failure) {
        fail(failure);
      } else {
        complete(item);
      }
      // Lets the pool react, so that the caller can check right away what runs next.
      await finishTasks();
    }
  }

  interface PromiseWithEnding {
    promise: Promise<number>;
    complete(value: number): void;
    fail(reason: unknown): void;
  }

  function createPromise(): PromiseWithEnding {
    let ending: Omit<PromiseWithEnding, 'promise'>;
    const promise = new Promise<number>((complete, fail) => {
      ending = { complete, fail };
    });
    // The promise calls its executor at once, so `ending` is set by now.
    return { promise, ...ending! };
  }

  const weigh = (item: number) => item;

  it('runs as many items at once as it may, and never more', async () => {
    const work = new Work();
    const items = Array.from({ length: 25 }, (_, index) => index);
    const done = PromiseUtils.batchPool(items, work.action, 10);
    await finishTasks();
    for (const item of items) {
      // As many items as the number `item` says have finished. Ten run up to item 15, when ten are
      // left, and one fewer after each further end.
      expect(work.running).toHaveLength(Math.min(10, 25 - item));
      await work.finish(item);
    }
    expect((await done).map((result) => result.status === 'fulfilled' && result.value)).toEqual(
      items,
    );
  });

  it('keeps the weight of the running items under its limit', async () => {
    const work = new Work();
    const done = PromiseUtils.batchPool([60, 61, 30, 500], work.action, 10, 100, weigh);
    await finishTasks();
    // 61 would bring the weight to 121. The 30 is expected to wait as well, although it would make
    // only 90.
    expect(work.running).toEqual([60]);
    await work.finish(60);
    // Together 91, which is under 100; 30 is expected to start first.
    expect(work.running).toEqual([30, 61]);
    await work.finish(30);
    expect(work.running).toEqual([61]);
    await work.finish(61);
    // 500 is over the limit by itself, so it gets its turn only when nothing else runs.
    expect(work.running).toEqual([500]);
    await work.finish(500);
    await expect(done).resolves.toHaveLength(4);
  });

  it('runs an item that is heavier than its limit, also when there is no other', async () => {
    const work = new Work();
    const done = PromiseUtils.batchPool([500], work.action, 10, 100, weigh);
    await finishTasks();
    await work.finish(500);
    await expect(done).resolves.toEqual([{ status: 'fulfilled', value: 500 }]);
  });

  it('runs all items when one fails, and then fails with its failure', async () => {
    const work = new Work();
    const pool = PromiseUtils.createBatchPool(work.action, 1);
    const results = [1, 2, 3].map((item) => PromiseUtils.addItemToPool(pool, item));
    const done = PromiseUtils.waitBatchPool(pool);
    const failure = expect(done).rejects.toThrow('No network');
    await finishTasks();
    await work.finish(1);
    await work.finish(2, 'No network');
    // The third item still runs after the failure of the second, which the pool reports only at
    // its end.
    await work.finish(3);
    await failure;
    // Each item's own promise keeps its own outcome, whatever became of the others.
    expect((await Promise.allSettled(results)).map(({ status }) => status)).toEqual([
      'fulfilled',
      'rejected',
      'fulfilled',
    ]);
  });

  it('runs what is added when its last item has settled', async () => {
    const work = new Work();
    const pool = PromiseUtils.createBatchPool(work.action, 10);
    // The second item is added by whoever hears of the first result, at a moment when the pool has
    // nothing left to run. The wait has to go on for it, and so gives two results.
    const late = PromiseUtils.addItemToPool(pool, 1)?.then(() =>
      PromiseUtils.addItemToPool(pool, 2),
    );
    const done = PromiseUtils.waitBatchPool(pool);
    await finishTasks();
    await work.finish(1);
    await work.finish(2);
    await expect(late).resolves.toBe(2);
    await expect(done).resolves.toHaveLength(2);
    // The wait is over and the pool forgotten, so there is null here and no promise.
    expect(PromiseUtils.addItemToPool(pool, 3)).toBeNull();
  });

  it('ends by its name once the running items have settled', async () => {
    const work = new Work();
    const name = 'batchDownload-7';
    expect(PromiseUtils.createBatchPool(work.action, 1, 100, weigh, name)).toBe(name);
    // A name can't be used twice while its pool exists.
    expect(() => PromiseUtils.createBatchPool(work.action, 1, 0, undefined, name)).toThrow(
      'Pool identifier already used.',
    );
    // One item runs at a time: 1 starts, while 2 and 500 wait.
    const [running, ...waiting] = [1, 2, 500].map((item) => PromiseUtils.addItemToPool(name, item));
    const done = PromiseUtils.waitBatchPool(name);
    const end = expect(done).rejects.toBeInstanceOf(AbortError);
    await finishTasks();

    PromiseUtils.abortBatchPool(name);
    // The pool still exists after its end was ordered, as the wait for it goes on. A late item
    // therefore gets a failing promise, not null.
    waiting.push(PromiseUtils.addItemToPool(name, 3));
    for (const result of waiting) {
      await expect(result).rejects.toBeInstanceOf(AbortError);
    }
    await work.finish(1);
    await expect(running).resolves.toBe(1);
    await end;
    // Neither the waiting items nor the late one reached the action.
    expect(work.started).toEqual([1]);
  });
});

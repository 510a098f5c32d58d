/*
 * Runs expressions through WorkerService on the page's own workers. Before each test the global
 * Worker is replaced by a subclass that counts starts and tracks which workers are still running.
 * The pool is static and so shared by the tests, but it looks up Worker at each start, so a
 * replacement takes effect at once.
 */
import { TestClock } from '../../testing/test-clock';
import { EnvironmentService } from '../environment/environment-service';
import { Platform } from '../platform/platform';
import { WorkerService } from './worker-service';

/**
 * Kept before any stub is set, since the stubs extend it.
 */
const PageWorker = Worker;
let started: number;
let live: Set<Worker>;

beforeEach(() => {
  started = 0;
  live = new Set();
  class CountedWorker extends PageWorker {
    constructor(address: string) {
      super(address);
      started++;
      live.add(this);
    }

    override terminate(): void {
      super.terminate();
      live.delete(this);
    }
  }
  vi.stubGlobal('Worker', CountedWorker);
});

afterEach(() => {
  vi.unstubAllGlobals();
});

it('gives the value of an expression, the texts "true" and "false" as booleans', async () => {
  const expressions = ['1 + 1', '"TRUE"', '"yes"', '[{ a: null }]', 'undefined'];
  const values = await Promise.all(expressions.map((code) => WorkerService.eval(code)));
  expect(values).toEqual([2, true, 'yes', [{ a: null }], undefined]);
  // The pool ends an idle worker before it settles the last promise, so none may be left here.
  expect(live.size).toBe(0);
});

it('runs 32 expressions at a time, and the others on the workers that finish', async () => {
  const countRuns = 'globalThis.runs = (globalThis.runs ?? 0) + 1';
  const runs = await Promise.all(Array.from({ length: 40 }, () => WorkerService.eval(countRuns)));
  expect(started).toBe(32);
  // A global in a worker outlives one expression: the first 32 runs see a fresh count of 1, the
  // other 8 a worker that has already counted.
  expect(runs.slice(0, 32)).toEqual(Array(32).fill(1));
  expect(runs.slice(32)).not.toContain(1);
  expect(live.size).toBe(0);
});

it('fails an expression that raises an error or has no copy, and goes on', async () => {
  await expect(WorkerService.eval('missing.name')).rejects.toThrow('missing is not defined');
  await expect(WorkerService.eval('() => 1')).rejects.toThrow('could not be cloned');
  await expect(WorkerService.eval('3')).resolves.toBe(3);
});

it('gives up expressions that never end, and lets those that wait have new workers', async () => {
  const clock = TestClock.install();
  const endless = Array.from({ length: 32 }, () => WorkerService.eval('for (;;);'));
  // Attached before the clock moves, so that no timeout counts as an unhandled rejection.
  const outcomes = Promise.allSettled(endless);
  let value: unknown;
  void WorkerService.eval('4').then((result) => (value = result));
  await clock.advance(29_999);
  expect([started, live.size]).toEqual([32, 32]);
  await clock.advance(1);
  await clock.until(() => value === 4);
  expect((await outcomes).map(({ status }) => status)).toEqual(Array(32).fill('rejected'));
  await expect(endless[0]).rejects.toThrow('Timeout');
  // The first timeout frees a place, which starts worker 33 for the waiting expression; a worker
  // that timed out is not reused.
  expect([started, live.size, clock.waitingTimers]).toEqual([33, 0, 0]);
});

it('fails every expression when the script cannot be loaded', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  class LostWorker extends PageWorker {
    constructor() {
      super('assets/workers/missing.js');
    }
  }
  vi.stubGlobal('Worker', LostWorker);
  const outcomes = await Promise.allSettled(
    Array.from({ length: 33 }, () => WorkerService.eval('1')),
  );
  expect(outcomes.map(({ status }) => status)).toEqual(Array(33).fill('rejected'));
  // A worker that failed is dropped, so the 33rd expression gets a worker of its own and logs its
  // own error.
  expect(log).toHaveBeenCalledTimes(33);
  log.mockRestore();
});

it('goes on when the host of the script has gone', async () => {
  class OfflineWorker extends PageWorker {
    constructor(address: string) {
      super(address.startsWith('blob:') ? address : 'assets/workers/missing.js');
    }
  }
  await WorkerService.eval('1');
  vi.stubGlobal('Worker', OfflineWorker);
  // Attempts fail until the pool holds its blob copy of the script, so the call is repeated.
  await expect.poll(() => WorkerService.eval('2')).toBe(2);
});

it('evaluates on the page where the platform has no workers for it', async () => {
  const { platform } = EnvironmentService;
  EnvironmentService.platform = Platform.BrightSign;
  await expect(WorkerService.eval('"False"')).resolves.toBe(false);
  await expect(WorkerService.eval('missing.name')).rejects.toThrow('missing is not defined');
  expect(started).toBe(0);
  EnvironmentService.platform = platform;
});

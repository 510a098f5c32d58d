import { onTestFinished } from 'vitest';
import { finishTasks } from './test-clock';

type Method = (this: unknown, ...args: unknown[]) => unknown;

const bodyReaders = ['arrayBuffer', 'blob', 'formData', 'json', 'text'];

/** What takes real time under the test clock too, and completes a promise. */
const promisingMethods: [owner: object, names: string[]][] = [
  [Request.prototype, bodyReaders],
  [Response.prototype, bodyReaders],
  [Blob.prototype, ['arrayBuffer', 'text']],
  [SubtleCrypto.prototype, ['digest', 'importKey', 'sign', 'verify']],
  [CacheStorage.prototype, ['open', 'has', 'match', 'delete', 'keys']],
  [Cache.prototype, ['match', 'put', 'delete', 'keys']],
];

/**
 * Watches databases, caches, signatures and the reading of bodies until the test ends. Gives a function
 * that waits until none of them is at work, so that the test clock doesn't run away from them.
 */
export function watchRealWork(): () => Promise<void> {
  const running = new Set<Promise<unknown>>();
  let quietTasks = 0;
  const watch = (work: Promise<unknown>) => {
    const forget = () => {
      running.delete(work);
      quietTasks = 0;
    };
    running.add(work);
    work.then(forget, forget);
  };
  const watchUntil = (target: unknown, ...endings: string[]) => {
    watch(
      new Promise((resolve) => {
        endings.forEach((ending) => (target as EventTarget).addEventListener(ending, resolve));
      }),
    );
  };
  for (const [owner, names] of promisingMethods) {
    names.forEach((name) => observeCalls(owner, name, (work) => watch(work as Promise<unknown>)));
  }
  observeCalls(IDBFactory.prototype, 'open', (request) => watchUntil(request, 'success', 'error'));
  // Not `IDBDatabase.transaction`: the database library keeps that as it was when a database opened.
  observeCalls(IDBTransaction.prototype, 'objectStore', (store) =>
    watchUntil((store as IDBObjectStore).transaction, 'complete', 'abort'),
  );

  return async () => {
    // A message between page and worker takes a task, in which nothing seems to run.
    for (quietTasks = 0; quietTasks < 4 || running.size > 0; quietTasks++) {
      await Promise.allSettled(running);
      await finishTasks();
    }
  };
}

/** Shows the result of every call until the test ends. Unlike a spy, it doesn't remember a month of them. */
export function observeCalls(
  owner: object,
  name: string,
  observe: (result: unknown) => void,
): void {
  const methods = owner as Record<string, Method>;
  const original = methods[name];
  methods[name] = function (...args) {
    const result = original.apply(this, args);
    observe(result);
    return result;
  };
  onTestFinished(() => {
    methods[name] = original;
  });
}

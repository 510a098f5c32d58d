/** The last run of each name, where the browser has no locks. */
const lastRuns = new Map<string, Promise<unknown>>();

/**
 * Runs the operation once no other of that name runs any more, in whatever page of the player. The signal
 * only ends the waiting. Browsers offer locks to secure origins alone; a packaged player has a single page.
 */
export async function runExclusively<Result>(
  name: string,
  operation: () => Promise<Result>,
  signal?: AbortSignal,
): Promise<Result> {
  if ('locks' in navigator) {
    return navigator.locks.request(name, { signal }, operation);
  }
  const previous = lastRuns.get(name);
  const run = previous ? previous.then(operation, operation) : operation();
  lastRuns.set(name, run);
  try {
    return await run;
  } finally {
    if (lastRuns.get(name) === run) {
      lastRuns.delete(name);
    }
  }
}

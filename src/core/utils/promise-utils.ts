import { BatchPool } from './batch-pool';

export type BatchPoolIdentifier = string | number;

const pools = new Map<BatchPoolIdentifier, BatchPool<unknown, unknown>>();

/** Limits to how long something may take, and to how much runs at once. */
export class PromiseUtils {
  /** Completes after the time, or fails then with the reason. */
  static timeout(
    milliseconds: number,
    reject = false,
    reason: string | Error = 'Timeout',
  ): Promise<void> {
    return startTimeout(milliseconds, reject, reason).completion;
  }

  /** Settles like the operation, unless the time is over first. */
  static waitUntil<T>(
    operation: PromiseLike<T>,
    milliseconds: number,
    rejectOnTimeout?: true,
    reason?: string | Error,
  ): Promise<T>;
  static waitUntil<T>(
    operation: PromiseLike<T>,
    milliseconds: number,
    rejectOnTimeout: boolean,
    reason?: string | Error,
  ): Promise<T | undefined>;
  static async waitUntil(
    operation: PromiseLike<unknown>,
    milliseconds: number,
    rejectOnTimeout = true,
    reason: string | Error = 'Timeout',
  ): Promise<unknown> {
    const timeout = startTimeout(milliseconds, rejectOnTimeout, reason);
    try {
      return await Promise.race([operation, timeout.completion]);
    } finally {
      timeout.cancel();
    }
  }

  /** Gives the identifier by which the pool is used until somebody has waited for it. */
  static createBatchPool<Data, Result>(
    action: (data: Data) => Promise<Result>,
    maxSize: number,
    maxWeight = 0,
    computeItemWeight?: (data: Data) => number,
    identifier?: BatchPoolIdentifier,
  ): BatchPoolIdentifier {
    const name = identifier === undefined || identifier === '' ? drawIdentifier() : identifier;
    if (pools.has(name)) {
      throw new Error('Pool identifier already used.');
    }
    const pool = new BatchPool({ action, maxSize, maxWeight, computeItemWeight });
    pools.set(name, pool as BatchPool<unknown, unknown>);
    return name;
  }

  /** Gives the item's own result, or null when there is no such pool. */
  static addItemToPool<Data, Result>(
    identifier: BatchPoolIdentifier,
    data: Data,
  ): Promise<Result> | null {
    const pool = pools.get(identifier) as BatchPool<Data, Result> | undefined;
    return pool?.add(data) ?? null;
  }

  /** Fails with the first failure of an item, once all have settled. The pool is then forgotten. */
  static async waitBatchPool<Result>(
    identifier: BatchPoolIdentifier,
  ): Promise<PromiseSettledResult<Result>[] | undefined> {
    const pool = pools.get(identifier) as BatchPool<never, Result> | undefined;
    if (!pool) {
      return undefined;
    }
    // Whoever hears of the last result can add another item before the pool is forgotten.
    do {
      await pool.run();
    } while (pool.isRunning);
    pools.delete(identifier);
    return pool.getResults();
  }

  /** Waiting items fail; those that already run go on to their end. */
  static abortBatchPool(identifier: BatchPoolIdentifier): void {
    pools.get(identifier)?.abort();
  }

  static async batchPool<Data, Result>(
    items: Iterable<Data>,
    action: (data: Data) => Promise<Result>,
    maxSize: number,
    maxWeight = 0,
    computeItemWeight?: (data: Data) => number,
    identifier?: BatchPoolIdentifier,
  ): Promise<PromiseSettledResult<Result>[]> {
    const pool = PromiseUtils.createBatchPool(
      action,
      maxSize,
      maxWeight,
      computeItemWeight,
      identifier,
    );
    for (const item of items) {
      void PromiseUtils.addItemToPool(pool, item);
    }
    return (await PromiseUtils.waitBatchPool<Result>(pool)) ?? [];
  }
}

function startTimeout(
  milliseconds: number,
  fails: boolean,
  reason: string | Error,
): { completion: Promise<void>; cancel(): void } {
  let timer: ReturnType<typeof setTimeout> | undefined;
  const completion = new Promise<void>((resolve, reject) => {
    if (!Number.isInteger(milliseconds) || milliseconds < 0) {
      reject(new Error(`Invalid timeout duration: '${milliseconds}'`));
      return;
    }
    const fail = () => {
      reject(reason instanceof Error ? reason : new Error(reason));
    };
    timer = setTimeout(fails ? fail : resolve, milliseconds);
  });
  return {
    completion,
    cancel: () => {
      clearTimeout(timer);
    },
  };
}

function drawIdentifier(): number {
  let identifier: number;
  do {
    identifier = Math.floor(Math.random() * 10_000);
  } while (pools.has(identifier));
  return identifier;
}

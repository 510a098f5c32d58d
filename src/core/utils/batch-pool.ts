import { AbortError } from '../errors/abort-error';

interface PoolItem<Data, Result> {
  data: Data;
  weight: number;
  complete(result: Result): void;
  fail(reason: unknown): void;
}

export interface BatchPoolOptions<Data, Result> {
  action: (data: Data) => Promise<Result>;
  /** How many items run at once. */
  maxSize: number;
  /** How much the running items weigh together; 0 for any weight. */
  maxWeight: number;
  computeItemWeight?: (data: Data) => number;
}

/** Runs an action on many items, a few at a time. */
export class BatchPool<Data, Result> {
  private readonly queue: PoolItem<Data, Result>[] = [];
  /** Items heavier than all that may run together; each runs alone. */
  private readonly heavyQueue: PoolItem<Data, Result>[] = [];
  private readonly results: PromiseSettledResult<Result>[] = [];
  private readonly maxWeight: number;
  private runningCount = 0;
  private runningWeight = 0;
  private currentRun?: Promise<void>;
  private endBatch?: () => void;
  private isAborted = false;

  constructor(private readonly options: BatchPoolOptions<Data, Result>) {
    const isWeightLimited = options.maxWeight > 0 && options.computeItemWeight;
    this.maxWeight = isWeightLimited ? options.maxWeight : Infinity;
  }

  get isRunning(): boolean {
    return this.currentRun !== undefined;
  }

  /** Gives the item's own result. */
  add(data: Data): Promise<Result> {
    const weight = this.options.computeItemWeight?.(data) ?? 0;
    const result = new Promise<Result>((complete, fail) => {
      if (this.isAborted) {
        fail(new AbortError());
        return;
      }
      const queue = weight > this.maxWeight ? this.heavyQueue : this.queue;
      queue.push({ data, weight: toCountedWeight(weight), complete, fail });
      void this.run();
    });
    // Who waits for the pool hears of the failure; not everybody waits for the item too.
    result.catch(() => undefined);
    return result;
  }

  /** Completes when nothing is left to do, whatever failed. */
  run(): Promise<void> {
    this.currentRun ??= this.runQueues();
    return this.currentRun;
  }

  /** The items that already run go on. */
  abort(): void {
    this.isAborted = true;
    for (const item of [...this.queue.splice(0), ...this.heavyQueue.splice(0)]) {
      item.fail(new AbortError());
    }
  }

  /** In the order in which the items settled; fails with the first failure. */
  getResults(): PromiseSettledResult<Result>[] {
    const failure = this.results.find((result) => result.status === 'rejected');
    if (failure) {
      const reason: unknown = failure.reason;
      throw reason instanceof Error ? reason : new Error(String(reason));
    }
    if (this.isAborted) {
      throw new AbortError();
    }
    return this.results;
  }

  private async runQueues(): Promise<void> {
    // The first batch takes all that is added in the same step as the first item.
    await Promise.resolve();
    while (this.queue.length > 0 || this.heavyQueue.length > 0) {
      if (this.queue.length > 0) {
        await this.runQueue();
      }
      for (let item = this.heavyQueue.shift(); item; item = this.heavyQueue.shift()) {
        const result = await this.runItem(item);
        if (result.status === 'rejected') {
          console.error(result.reason);
        }
      }
    }
    this.currentRun = undefined;
  }

  private runQueue(): Promise<void> {
    return new Promise((resolve) => {
      this.endBatch = resolve;
      // Sums of fractions can leave a rest.
      this.runningWeight = 0;
      this.startFirstItems();
    });
  }

  /** The first item that is too heavy for the rest of the batch ends it and goes to the back. */
  private startFirstItems(): void {
    while (this.hasPlace()) {
      const item = this.queue.shift()!;
      if (!this.fits(item)) {
        this.queue.push(item);
        return;
      }
      this.start(item);
    }
  }

  /** Fills what a settled item has freed; items that are too heavy for it go to the back. */
  private startFittingItems(): void {
    while (this.hasPlace()) {
      const index = this.queue.findIndex((item) => this.fits(item));
      if (index < 0) {
        return;
      }
      this.queue.push(...this.queue.splice(0, index));
      this.start(this.queue.shift()!);
    }
  }

  private hasPlace(): boolean {
    return (
      this.queue.length > 0 &&
      this.runningCount < this.options.maxSize &&
      this.runningWeight < this.maxWeight
    );
  }

  private fits({ weight }: PoolItem<Data, Result>): boolean {
    return this.runningWeight + weight <= this.maxWeight;
  }

  private start(item: PoolItem<Data, Result>): void {
    this.runningCount++;
    this.runningWeight += item.weight;
    void this.runItem(item).then(() => {
      this.runningCount--;
      this.runningWeight -= item.weight;
      this.startFittingItems();
      if (this.runningCount === 0) {
        this.endBatch?.();
      }
    });
  }

  private async runItem(item: PoolItem<Data, Result>): Promise<PromiseSettledResult<Result>> {
    let result: PromiseSettledResult<Result>;
    try {
      const value = await this.options.action(item.data);
      result = { status: 'fulfilled', value };
      item.complete(value);
    } catch (reason) {
      result = { status: 'rejected', reason };
      item.fail(reason);
    }
    this.results.push(result);
    return result;
  }
}

function toCountedWeight(weight: number): number {
  return Number.isFinite(weight) && weight > 0 ? weight : 0;
}

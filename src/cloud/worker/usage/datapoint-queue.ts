import type { PlayerEnvironment } from '../../../core/environment/player-environment';
import { DatabaseService } from '../../../core/storage/database-service';

interface Batch {
  records: unknown[];
  /** Takes these very records off the queue, whatever has joined it since. */
  remove(): Promise<void>;
}

export interface DatapointQueue {
  add(records: unknown[]): Promise<void>;
  /** The oldest; they stay in the queue. */
  peek(count: number): Promise<Batch>;
  isEmpty(): Promise<boolean>;
}

export class StoredDatapoints implements DatapointQueue {
  private readonly table;

  constructor(environment: PlayerEnvironment) {
    this.table = DatabaseService.analyticsDB(environment).datapoints;
  }

  async add(records: unknown[]): Promise<void> {
    await this.table.bulkAdd(records);
  }

  async peek(count: number): Promise<Batch> {
    const { table } = this;
    // Both at one instant: another page of the player may be sending some.
    const [keys, records] = await table.db.transaction('r', table, () =>
      Promise.all([table.limit(count).primaryKeys(), table.limit(count).toArray()]),
    );
    return { records, remove: () => table.bulkDelete(keys) };
  }

  async isEmpty(): Promise<boolean> {
    return (await this.table.limit(1).primaryKeys()).length === 0;
  }
}

export class DatapointsInMemory implements DatapointQueue {
  private records: unknown[] = [];

  async add(records: unknown[]): Promise<void> {
    this.records = this.records.concat(records);
  }

  async peek(count: number): Promise<Batch> {
    const records = this.records.slice(0, count);
    return { records, remove: async () => void this.records.splice(0, records.length) };
  }

  async isEmpty(): Promise<boolean> {
    return this.records.length === 0;
  }
}

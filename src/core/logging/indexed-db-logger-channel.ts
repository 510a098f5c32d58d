import type { LogRecord } from '../storage/database-records';
import { DatabaseService } from '../storage/database-service';
import { isPresent } from '../utils/is-present';
import type { LogEntry, LoggerChannel } from './log-entry';
import { LoggerService } from './logger-service';

export const maximumLogEntries = 5000;
const maximumEntriesBetweenPurges = maximumLogEntries * 0.05;
/** What a signed address proves its right with. Authors need the rest of an address to find a fault. */
const addressCredentials = /([?&;](?:Policy|Signature|Key-Pair-Id)=)[^&#\s"'<>()\\]*/g;

/** Keeps the newest entries, for diagnostics. */
export class IndexedDBLoggerChannel implements LoggerChannel {
  readonly name = 'indexedDB';
  private entriesSincePurge = 0;
  private isPurging = false;

  constructor(private readonly isPurgeEnabled = true) {
    if (isPurgeEnabled) {
      void this.purge();
    }
  }

  /** The stored entries, the oldest first unless said otherwise; a limit of 0 gives all. */
  static extractLogs(offset = 0, limit = 0, newestFirst = false): Promise<LogRecord[]> {
    let entries = DatabaseService.logsDB.logs.toCollection();
    if (newestFirst) {
      entries = entries.reverse();
    }
    if (offset > 0) {
      entries = entries.offset(offset);
    }
    if (limit > 0) {
      entries = entries.limit(limit);
    }
    return entries.toArray();
  }

  async log(entry: LogEntry): Promise<void> {
    const args = entry.args.map(copyForStorage).filter(isPresent);
    await DatabaseService.logsDB.logs.add({ ...entry, args });
    if (!this.isPurgeEnabled) {
      return;
    }
    this.entriesSincePurge++;
    if (this.entriesSincePurge > maximumEntriesBetweenPurges && !this.isPurging) {
      await this.purge();
    }
  }

  private async purge(): Promise<void> {
    this.isPurging = true;
    try {
      const count = await deleteOldestEntries();
      if (count > 0) {
        LoggerService.log('logger', `${count} logs have been purged.`);
      }
    } catch (failure) {
      LoggerService.error('logger', 'Fail to purge logs.', failure);
    } finally {
      // After a failure too: the entry about it would start the next purge at once.
      this.entriesSincePurge = 0;
      this.isPurging = false;
    }
  }
}

/** In one transaction, since the cloud worker purges the same table. */
function deleteOldestEntries(): Promise<number> {
  const { logsDB } = DatabaseService;
  return logsDB.transaction('rw', logsDB.logs, async () => {
    const surplus = (await logsDB.logs.count()) - maximumLogEntries;
    return surplus > 0 ? logsDB.logs.toCollection().limit(surplus).delete() : 0;
  });
}

/** What can't be stored is left out: elements are logged too, and they refer to each other. */
function copyForStorage(argument: unknown): unknown {
  if (typeof argument === 'function' || typeof argument === 'symbol') {
    return null;
  }
  if (typeof argument === 'string') {
    return withoutCredentials(argument);
  }
  if (typeof argument !== 'object') {
    return argument;
  }
  try {
    const text = JSON.stringify(argument, describeError) as string | undefined;
    return text === undefined ? null : (JSON.parse(withoutCredentials(text)) as unknown);
  } catch (failure) {
    LoggerService.log('logger', 'Fail to deepclone.', failure);
    return null;
  }
}

/** Libraries quote the address of a file that they can't load, and logs are sent to the cloud. */
function withoutCredentials(text: string): string {
  return text.replace(addressCredentials, '$1');
}

/** The data of an error is an empty record. */
function describeError(_name: string, value: unknown): unknown {
  if (!(value instanceof Error)) {
    return value;
  }
  const code = 'code' in value ? ` (${String(value.code)})` : '';
  return `${value.name}: ${value.message}${code}\n${value.stack ?? ''}`;
}

/*
 * Keeps a formatted copy of the stored log in memory and emits it whenever it grows or is cleared.
 * While connected, an interval calls poll, which lets one fetchLogs run at a time; that reads what
 * lies above the last known identifier and appends it. The list is thus both the output and the
 * bookmark for the next read.
 */
import { BehaviorSubject, type Observable } from 'rxjs';
import { maximumLogEntries } from '../../core/logging/indexed-db-logger-channel';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import type { LogRecord } from '../../core/storage/database-records';
import { DatabaseService } from '../../core/storage/database-service';
import { toJsonText } from '../../core/utils/json-text';

export interface LogLine {
  id: number;
  session?: number;
  level: LogLevel;
  formattedDate: string;
  debug: boolean;
  origin: string;
  formattedMessage: string;
}

const pollingPeriod = 1000;

/** Follows the stored log, oldest line first. */
export class LogsDataSource {
  private readonly lines = new BehaviorSubject<readonly LogLine[]>([]);
  private timer?: ReturnType<typeof setInterval>;
  private isPolling = false;
  /** Lets a poll tell that what it has read was cleared meanwhile. */
  private clearings = 0;

  /**
   * Connecting again shares the running timer. A subscriber gets the current list at once, and the
   * first poll follows one period later.
   */
  connect(): Observable<readonly LogLine[]> {
    this.timer ??= setInterval(() => void this.poll(), pollingPeriod);
    return this.lines;
  }

  /**
   * The lines are kept and the subject isn't completed, so a later connect goes on from the last
   * identifier.
   */
  disconnect(): void {
    clearInterval(this.timer);
    this.timer = undefined;
  }

  async fetchLogs(): Promise<void> {
    const { clearings } = this;
    // An empty list reads the whole table, since any numeric identifier lies above -Infinity.
    const lastId = this.lines.value.at(-1)?.id ?? -Infinity;
    const entries = await DatabaseService.logsDB.logs.where('id').above(lastId).toArray();
    if (entries.length > 0 && clearings === this.clearings) {
      // The current list is taken after the wait, and the cut is made from the front: with a
      // maximum of 5000, 5001 lines lose the oldest.
      this.lines.next([...this.lines.value, ...entries.map(toLine)].slice(-maximumLogEntries));
    }
  }

  /**
   * To be called once the table is empty: the next read starts from the beginning and would bring
   * back what is still stored.
   */
  clearLogs(): void {
    this.clearings++;
    this.lines.next([]);
  }

  private async poll(): Promise<void> {
    // The interval doesn't wait for a slow read, and two reads from the same identifier would
    // append the same lines twice.
    if (this.isPolling) {
      return;
    }
    this.isPolling = true;
    try {
      await this.fetchLogs();
    } catch (failure) {
      LoggerService.debug(LogLevel.Error, 'player', 'LogsDataSource: Fail to fetch logs.', failure);
    } finally {
      this.isPolling = false;
    }
  }
}

/** Made once: the first poll formats thousands of dates. */
const dateFormat = new Intl.DateTimeFormat(undefined, {
  year: 'numeric',
  month: 'numeric',
  day: 'numeric',
  hour: 'numeric',
  minute: 'numeric',
  second: 'numeric',
});

function toLine({ id, session, level, date, isDebug, origin, args }: LogRecord): LogLine {
  return {
    id: id as number,
    session,
    level,
    formattedDate: dateFormat.format(date),
    debug: isDebug,
    origin,
    formattedMessage: args.map(formatArg).join(' '),
  };
}

/**
 * The type of null is 'object' too, so it takes the JSON path, while undefined becomes the word
 * itself.
 */
function formatArg(value: unknown): string {
  return String(typeof value === 'object' ? toJsonText(value) : value);
}

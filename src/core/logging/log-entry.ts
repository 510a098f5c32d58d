import type { LogLevel } from './log-level';

export interface LogEntry {
  level: LogLevel;
  /** A short lower-case word naming the area that logs. */
  origin: string;
  args: unknown[];
  date: Date;
  /** Identifies one run of the page. */
  session?: number;
  isDebug: boolean;
}

export interface LoggerChannel {
  readonly name: string;
  /** May complete later; a late failure is reported on the console. */
  log(entry: LogEntry): void | Promise<void>;
}

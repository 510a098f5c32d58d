import { prepareArguments } from './log-arguments';
import type { LogEntry, LoggerChannel } from './log-entry';
import { LogLevel } from './log-level';
import { Logger } from './logger';
import type { LoggerOptions } from './logger';

const debugSign = '\u{1F527}';

const logger = new Logger();

/** The one logger of the page. Logging never fails its caller. */
export class LoggerService {
  /** Identifies this run of the page; the cloud worker logs under the same number. */
  static get session(): number | undefined {
    return logger.session;
  }

  static get channels(): readonly LoggerChannel[] {
    return logger.channels;
  }

  static initialize(options: LoggerOptions): void {
    logger.initialize(options);
  }

  static log(origin: unknown = 'player', ...args: unknown[]): void {
    logger.write(createEntry(LogLevel.Verbose, origin, args));
  }

  static info(origin: unknown, ...args: unknown[]): void {
    logger.write(createEntry(LogLevel.Info, origin, args));
  }

  static warn(origin: unknown = 'player', ...args: unknown[]): void {
    logger.write(createEntry(LogLevel.Warning, origin, args));
  }

  static error(origin: unknown = 'player', ...args: unknown[]): void {
    logger.write(createEntry(LogLevel.Error, origin, args));
  }

  /** Logs only while debug logging is on. */
  static debug(level: LogLevel, origin: unknown = 'player', ...args: unknown[]): void {
    if (logger.isDebugging) {
      logger.write({ ...createEntry(level, origin, [debugSign, ...args]), isDebug: true });
    }
  }

  /** The arguments as the channels receive them. */
  static prepareArgs(args: readonly unknown[]): unknown[] {
    return prepareArguments(args);
  }
}

/** A call whose first value is a sentence logs that sentence under "player". */
function createEntry(level: LogLevel, origin: unknown, args: unknown[]): LogEntry {
  const isOrigin = typeof origin === 'string' && !/[^a-z-]/.test(origin) && args.length > 0;
  return {
    level,
    origin: isOrigin ? origin : 'player',
    args: isOrigin ? args : [origin, ...args],
    date: new Date(),
    isDebug: false,
  };
}

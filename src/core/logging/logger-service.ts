import { isPresent } from '../utils/is-present';
import { linePrefix, printToConsole } from './console-output';
import type { LogEntry, LoggerChannel } from './log-entry';
import { LogLevel, compareLogLevels } from './log-level';

export interface LoggerOptions {
  /** The lowest level that reaches the channels; without one every entry does. */
  level?: LogLevel;
  channels?: readonly LoggerChannel[];
  /** Identifies this run of the page in every entry; drawn when absent. */
  session?: number;
  /** Whether debug entries reach the channels. */
  debug?: boolean;
  /** Integrations install themselves when they are built; they are only kept here. */
  integrations?: readonly object[];
}

const debugSign = '\u{1F527}';

let options: LoggerOptions | undefined;
let waitingEntries: LogEntry[] = [];

/** The one logger of the page. Logging never fails its caller. */
export class LoggerService {
  /** Identifies this run of the page; the cloud worker logs under the same number. */
  static get session(): number | undefined {
    return options?.session;
  }

  static initialize(given: LoggerOptions): void {
    if (!given.channels?.length) {
      printToConsole('warn', 'Logger service: No channel was configured');
    }
    options = {
      ...given,
      channels: given.channels ?? [],
      session: given.session ?? Math.floor(Math.random() * 100_000),
    };
    const entries = waitingEntries;
    waitingEntries = [];
    for (const entry of entries) {
      if (!entry.isDebug || options.debug) {
        write(entry);
      }
    }
  }

  static log(origin: unknown = 'player', ...args: unknown[]): void {
    write(createEntry(LogLevel.Verbose, origin, args));
  }

  static info(origin: unknown, ...args: unknown[]): void {
    write(createEntry(LogLevel.Info, origin, args));
  }

  static warn(origin: unknown = 'player', ...args: unknown[]): void {
    write(createEntry(LogLevel.Warning, origin, args));
  }

  static error(origin: unknown = 'player', ...args: unknown[]): void {
    write(createEntry(LogLevel.Error, origin, args));
  }

  /** Logs only while debug logging is on. */
  static debug(level: LogLevel, origin: unknown = 'player', ...args: unknown[]): void {
    if (!options || options.debug) {
      write({ ...createEntry(level, origin, [debugSign, ...args]), isDebug: true });
    }
  }

  /** The arguments as the channels receive them. */
  static prepareArgs(args: readonly unknown[]): unknown[] {
    return args
      .filter((argument) => isPresent(argument) && typeof argument !== 'function')
      .map(prepareArgument);
  }
}

/** A call whose first value is a sentence logs that sentence under "player". */
function createEntry(level: LogLevel, origin: unknown, args: unknown[]): LogEntry {
  const isOrigin = typeof origin === 'string' && /^[a-z-]+$/.test(origin) && args.length > 0;
  return {
    level,
    origin: isOrigin ? origin : 'player',
    args: isOrigin ? args : [origin, ...args],
    date: new Date(),
    isDebug: false,
  };
}

function write(entry: LogEntry): void {
  if (!options) {
    waitingEntries.push(entry);
    return;
  }
  entry.session ??= options.session;
  try {
    if (options.level && compareLogLevels(entry.level, options.level) < 0) {
      return;
    }
    const prepared = { ...entry, args: LoggerService.prepareArgs(entry.args) };
    for (const channel of options.channels ?? []) {
      writeToChannel(channel, prepared);
    }
  } catch (failure) {
    reportFailure(entry, 'Fail to log.', failure);
  }
}

/** A failing channel keeps the entry from no other one. */
function writeToChannel(channel: LoggerChannel, entry: LogEntry): void {
  const report = (failure: unknown) => {
    reportFailure(entry, `Fail to log in channel ${channel.name}.`, failure);
  };
  try {
    const completion = channel.log(entry);
    completion?.catch(report);
  } catch (failure) {
    report(failure);
  }
}

function reportFailure({ session }: LogEntry, message: string, failure: unknown): void {
  printToConsole('error', `${linePrefix(new Date(), session)}[logger]:`, message, failure);
}

function prepareArgument(argument: unknown): unknown {
  if (typeof DOMException !== 'undefined' && argument instanceof DOMException) {
    return `${argument.name}: ${argument.message}`;
  }
  if (typeof argument === 'object' && argument !== null) {
    const { message, code, stack } = argument as Record<string, unknown>;
    if ([message, code, stack].every((part) => typeof part === 'string' && part !== '')) {
      return `${message as string} (${code as string}):\n${stack as string}`;
    }
  }
  return argument;
}

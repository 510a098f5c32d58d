import { linePrefix, printToConsole } from './console-output';
import type { ConsoleFunctionName } from './console-output';
import type { LogEntry, LoggerChannel } from './log-entry';
import { LogLevel } from './log-level';

const printFunctions: Record<LogLevel, ConsoleFunctionName> = {
  [LogLevel.Verbose]: 'log',
  [LogLevel.Info]: 'info',
  [LogLevel.Warning]: 'warn',
  [LogLevel.Error]: 'error',
};

/** The calls between the code that logs and this channel, the channel's own included. */
const loggerCalls = 4;

export class ConsoleLoggerChannel implements LoggerChannel {
  readonly name = 'console';

  constructor(
    /** Whether each line ends with the place in the code that logged it. */
    private readonly logsCodeOrigin: boolean,
    /** How many callers of that place follow it. */
    private readonly stackFrames = 0,
    /** Whether to leave out what was captured from the console. */
    private readonly filtersConsole = false,
  ) {}

  log({ level, origin, args, date, session }: LogEntry): void {
    const isFromConsole = origin === 'console';
    if (this.filtersConsole && isFromConsole) {
      return;
    }
    const line = [`${linePrefix(date, session, origin)}:`, ...args];
    if (this.logsCodeOrigin) {
      // A captured line has passed through the function that stands in for the console's.
      const innerCalls = isFromConsole ? loggerCalls + 1 : loggerCalls;
      line.push(this.describePosition(new Error(), innerCalls));
    }
    printToConsole(printFunctions[level], ...line);
  }

  private describePosition({ stack = '' }: Error, innerCalls: number): string {
    const frames = stack
      .split('\n')
      // Some browsers begin with a line for the error itself, and each frame with "at".
      .filter((line) => !line.startsWith('Error'))
      .map((line) => line.replace(/^\s*at /, ''))
      .slice(innerCalls, innerCalls + 1 + this.stackFrames);
    return `\nlogged from ${frames.join('\n         -> ')}`;
  }
}

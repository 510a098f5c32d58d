import { linePrefix, printToConsole } from './console-output';
import { prepareArguments } from './log-arguments';
import type { LogEntry, LoggerChannel } from './log-entry';
import { compareLogLevels } from './log-level';
import type { LogLevel } from './log-level';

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

/** Hands entries to the channels; keeps those that come before it knows the channels. */
export class Logger {
  private options?: LoggerOptions;
  private waitingEntries: LogEntry[] = [];

  get session(): number | undefined {
    return this.options?.session;
  }

  get channels(): readonly LoggerChannel[] {
    return this.options?.channels ?? [];
  }

  get isDebugging(): boolean {
    return !this.options || !!this.options.debug;
  }

  initialize(options: LoggerOptions): void {
    if (!options.channels?.length) {
      printToConsole('warn', 'Logger service: No channel was configured');
    }
    const session = options.session ?? Math.floor(Math.random() * 100_000);
    this.options = { ...options, session };
    const entries = this.waitingEntries;
    this.waitingEntries = [];
    for (const entry of entries) {
      if (!entry.isDebug || options.debug) {
        this.write(entry);
      }
    }
  }

  write(entry: LogEntry): void {
    if (!this.options) {
      this.waitingEntries.push(entry);
      return;
    }
    const { level, channels = [], session } = this.options;
    entry.session ??= session;
    if (level && compareLogLevels(entry.level, level) < 0) {
      return;
    }
    try {
      const prepared = { ...entry, args: prepareArguments(entry.args) };
      for (const channel of channels) {
        writeToChannel(channel, prepared);
      }
    } catch (failure) {
      reportFailure(entry, 'Fail to log.', failure);
    }
  }
}

/** A failing channel keeps the entry from no other one. */
function writeToChannel(channel: LoggerChannel, entry: LogEntry): void {
  const report = (failure: unknown) => {
    reportFailure(entry, `Fail to log in channel ${channel.name}.`, failure);
  };
  try {
    channel.log(entry)?.catch(report);
  } catch (failure) {
    report(failure);
  }
}

function reportFailure({ session }: LogEntry, message: string, failure: unknown): void {
  printToConsole('error', `${linePrefix(new Date(), session)}[logger]:`, message, failure);
}

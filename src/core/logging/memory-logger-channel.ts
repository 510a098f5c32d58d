import type { LogEntry, LoggerChannel } from './log-entry';

/** Collects entries until somebody fetches them. */
export class MemoryLoggerChannel implements LoggerChannel {
  readonly name = 'memory';
  private entries: LogEntry[] | undefined = [];

  log(entry: LogEntry): void {
    this.entries?.push(entry);
  }

  flush(): LogEntry[] | undefined {
    const entries = this.entries;
    this.entries &&= [];
    return entries;
  }

  clearAndDisable(): void {
    this.entries = undefined;
  }
}

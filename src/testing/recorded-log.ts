import { onTestFinished } from 'vitest';
import type { LogEntry, LoggerChannel } from '../core/logging/log-entry';
import { LoggerService } from '../core/logging/logger-service';

const silentChannel: LoggerChannel = { name: 'silent', log: () => undefined };

/** What is logged from now until the test ends. */
export function recordLog(): LogEntry[] {
  const entries: LogEntry[] = [];
  const recordingChannel: LoggerChannel = {
    name: 'recording',
    log: (entry) => void entries.push(entry),
  };
  useChannels(recordingChannel);
  return entries;
}

/** The logger writes to these channels until the test ends. */
export function useChannels(...channels: LoggerChannel[]): void {
  // Entries of earlier tests can be waiting for the first channel.
  LoggerService.initialize({ channels: [silentChannel] });
  LoggerService.initialize({ channels, session: 7 });
  onTestFinished(() => {
    LoggerService.initialize({ channels: [silentChannel] });
  });
}

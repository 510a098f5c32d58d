import { onTestFinished, vi } from 'vitest';
import { recordLog, useChannels } from '../../testing/recorded-log';
import { CaptureConsoleIntegration } from './capture-console-integration';
import { ConsoleLoggerChannel } from './console-logger-channel';
import { GlobalHandlersIntegration } from './global-handlers-integration';
import type { LogEntry } from './log-entry';
import { LogLevel } from './log-level';
import { Logger } from './logger';
import { LoggerService } from './logger-service';
import { MemoryLoggerChannel } from './memory-logger-channel';

/** Keeps the console silent until the test ends, and gives what it would have printed. */
function silenceConsole(name: 'info' | 'error'): unknown[][] {
  const original = console[name];
  const print = vi.fn();
  console[name] = print;
  onTestFinished(() => {
    console[name] = original;
  });
  return print.mock.calls;
}

const sentence = 'Could not get parameter type ';

it.each([
  { call: () => LoggerService.info('agent', 'Started'), origin: 'agent', args: ['Started'] },
  { call: () => LoggerService.error(sentence, 5), origin: 'player', args: [sentence, 5] },
  { call: () => LoggerService.info('agent'), origin: 'player', args: ['agent'] },
  {
    call: () => LoggerService.log('fetch', null, () => 1, new DOMException('No', 'AbortError')),
    origin: 'fetch',
    args: ['AbortError: No'],
  },
  {
    call: () => LoggerService.warn({ message: 'Lost', code: 'E1', stack: 'at sea' }, undefined),
    origin: 'player',
    args: ['Lost (E1):\nat sea'],
  },
])('files what is logged under $origin: $args', ({ call, origin, args }) => {
  const log = recordLog();
  call();
  expect(log).toMatchObject([{ origin, args, session: 7 }]);
});

it('hands on what was logged before it knew its channels', () => {
  const logger = new Logger();
  const channel = new MemoryLoggerChannel();
  const entry: LogEntry = {
    level: LogLevel.Info,
    origin: 'player',
    args: ['early'],
    date: new Date(5),
    isDebug: false,
  };
  logger.write(entry);
  logger.write({ ...entry, level: LogLevel.Verbose });
  logger.write({ ...entry, isDebug: true });
  logger.initialize({ channels: [channel], level: LogLevel.Info, session: 3 });

  expect(channel.flush()).toEqual([{ ...entry, session: 3 }]);
  expect(channel.flush()).toEqual([]);
});

it('reports a failing channel on the console, and still writes to the next one', async () => {
  const printed = silenceConsole('error');
  const channel = new MemoryLoggerChannel();
  const failure = new Error('Full');
  useChannels({ name: 'disk', log: () => Promise.reject(failure) }, channel);
  LoggerService.info('agent', 'Started');

  expect(channel.flush()).toHaveLength(1);
  await vi.waitFor(() => {
    expect(printed).toEqual([
      [expect.stringMatching(/^\[.+\]\[7\]\[logger\]:$/), 'Fail to log in channel disk.', failure],
    ]);
  });
});

it('logs what others write to the console once, whatever form its own lines have', () => {
  const dateForm = vi.spyOn(Date.prototype, 'toLocaleString').mockReturnValue('09:07 26/12/2024');
  onTestFinished(() => {
    dateForm.mockRestore();
  });
  const printed = silenceConsole('info');
  const channel = new MemoryLoggerChannel();
  new CaptureConsoleIntegration(false, 'info');
  useChannels(new ConsoleLoggerChannel(true), channel);
  (function greet() {
    console.info('Hello');
  })();
  (function part() {
    LoggerService.info('agent', 'Bye');
  })();

  expect(channel.flush()).toMatchObject([{ origin: 'console' }, { origin: 'agent' }]);
  const date = '[09:07 26/12/2024][7]';
  expect(printed).toEqual([
    [`${date}[console]:`, 'Hello', expect.stringMatching(/^\nlogged from greet\b/)],
    [`${date}[agent]:`, 'Bye', expect.stringMatching(/^\nlogged from part\b/)],
  ]);
});

it('logs failures that nobody has caught', () => {
  const listen = vi.spyOn(globalThis, 'addEventListener').mockImplementation(() => undefined);
  onTestFinished(() => {
    listen.mockRestore();
  });
  const log = recordLog();
  new GlobalHandlersIntegration();
  const raise = (type: string, event: object) => {
    const listener = listen.mock.calls.find(([name]) => name === type)?.[1] as EventListener;
    listener(event as Event);
  };
  const failure = new Error('Lost');
  raise('error', { error: failure, message: 'Uncaught Error: Lost' });
  raise('error', { error: null, message: 'Script error.' });
  raise('unhandledrejection', { reason: failure });

  expect(log).toMatchObject([
    { origin: 'browser', args: [failure] },
    { origin: 'browser', args: ['Script error.'] },
    { origin: 'browser', args: ['Unhandled Promise rejection:', failure] },
  ]);
});

/*
 * Checks the source against the stored logs table: appending, the limit on its length, a clearing
 * in the middle of a read, and a read that fails. The helper connect empties the table and keeps
 * the latest list that was emitted, which messages reads. The first two tests call fetchLogs
 * directly, while the last replaces it and moves the clock to drive the polling.
 */
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { DatabaseService } from '../../core/storage/database-service';
import { TestClock } from '../../testing/test-clock';
import { type LogLine, LogsDataSource } from './logs-data-source';

const { logs } = DatabaseService.logsDB;

const entry = (...args: unknown[]) => ({
  level: LogLevel.Info,
  origin: 'player',
  date: new Date(),
  isDebug: false,
  args,
});

async function connect() {
  await logs.clear();
  // Installed before the source connects, so that the polling interval runs on the test's clock.
  const clock = TestClock.install();
  const source = new LogsDataSource();
  let lines: readonly LogLine[] = [];
  source.connect().subscribe((all) => (lines = all));
  onTestFinished(() => {
    source.disconnect();
    vi.restoreAllMocks();
  });
  return { clock, source, messages: () => lines.map((line) => line.formattedMessage) };
}

it('appends what is new, and keeps as many lines as the log does', async () => {
  const { source, messages } = await connect();
  await logs.add(entry('Loaded', { id: 1 }, null, 2));
  await source.fetchLogs();
  // The second read starts above the last identifier, so it must not add the line again.
  await source.fetchLogs();
  expect(messages()).toEqual(['Loaded {"id":1} null 2']);

  // With 'Loaded' that makes 5001 lines, so the oldest one has to go.
  await logs.bulkAdd(Array.from({ length: 5000 }, (_, index) => entry(index)));
  await source.fetchLogs();
  expect([messages().length, messages()[0], messages().at(-1)]).toEqual([5000, '0', '4999']);
});

it('does not bring back cleared lines that it was reading', async () => {
  const { source, messages } = await connect();
  await logs.add(entry('Old'));
  // Not awaited yet: the read has noted the number of clearings and is waiting for the table when
  // clearLogs raises it.
  const poll = source.fetchLogs();
  source.clearLogs();
  await poll;
  expect(messages()).toEqual([]);
});

it('polls once at a time, and goes on after a failure', async () => {
  const { clock, source } = await connect();
  const debug = vi.spyOn(LoggerService, 'debug');
  let fail!: (reason: unknown) => void;
  // The promise stays pending until fail is called, so the ticks at two and three seconds find the
  // first poll still under way.
  const fetchLogs = vi
    .spyOn(source, 'fetchLogs')
    .mockImplementation(() => new Promise((_, reject) => (fail = reject)));
  await clock.advance(3000);
  expect(fetchLogs).toHaveBeenCalledOnce();

  fail('closed');
  await clock.advance(1000);
  expect(debug).toHaveBeenCalledWith(
    'error',
    'player',
    'LogsDataSource: Fail to fetch logs.',
    'closed',
  );
  expect(fetchLogs).toHaveBeenCalledTimes(2);
});

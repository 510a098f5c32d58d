/*
 * Checks what IndexedDBLoggerChannel writes to the logs database, what it leaves out, and when it
 * purges old entries. Entries go in through the channel or directly into the table, and are read
 * back with extractLogs. The table is emptied before and after each test, since the counts depend
 * on it, and the logger's own messages are recorded to show what the purges report.
 */
import { onTestFinished } from 'vitest';
import { recordLog } from '../../testing/recorded-log';
import { ErrorCode } from '../errors/error-code';
import { PlayerError } from '../errors/player-error';
import { DatabaseService } from '../storage/database-service';
import { IndexedDBLoggerChannel } from './indexed-db-logger-channel';
import type { LogEntry } from './log-entry';
import { LogLevel } from './log-level';

function createEntry(...args: unknown[]): LogEntry {
  return { level: LogLevel.Info, origin: 'player', args, date: new Date(), isDebug: false };
}

beforeEach(async () => {
  recordLog();
  await DatabaseService.logsDB.logs.clear();
  onTestFinished(() => DatabaseService.logsDB.logs.clear());
});

it('stores what can be stored of an entry', async () => {
  const element: Record<string, unknown> = { name: 'Image' };
  // An object that contains itself is left out of the stored entry, as is the symbol below.
  element['parent'] = element;
  const failure = new PlayerError(ErrorCode.ExperienceLoadingFailed_20404, undefined, 'No scene');
  const channel = new IndexedDBLoggerChannel(false);
  await channel.log(createEntry('Text', 0, element, Symbol('x'), { failure }, failure));

  // An error is stored as text, nested or not: name, message, code, then the stack, which mentions
  // this spec.
  const description = expect.stringMatching(
    /^PlayerError_20404: No scene \(20404\)\n[^]*spec/,
  ) as string;
  expect(await IndexedDBLoggerChannel.extractLogs()).toMatchObject([
    { args: ['Text', 0, { failure: description }, description] },
  ]);
});

it('stores addresses without what signs them, and with the rest of their queries', async () => {
  const text = `(404) "https://h/a.pdf?w=2&Policy=ey~_J-1&Signature=a%2Bb&Key-Pair-Id=K1&signature=x".`;
  // The signing parameters keep their names and lose their values, whatever the case of the name;
  // "w=2" and the punctuation after the address stay.
  const kept = '(404) "https://h/a.pdf?w=2&Policy=&Signature=&Key-Pair-Id=&signature=x".';
  const failure = new Error(text);
  await new IndexedDBLoggerChannel(false).log(
    createEntry(text, failure, { list: [text, failure] }),
  );
  const [{ args }] = await IndexedDBLoggerChannel.extractLogs();
  const described = expect.stringContaining(`Error: ${kept}`) as string;
  expect(args).toEqual([kept, described, { list: [kept, described] }]);
  expect(JSON.stringify(args)).not.toMatch(/ey~_J|a%2Bb|K1/);
});

it('keeps the newest 5,000 entries', async () => {
  const log = recordLog();
  const channel = new IndexedDBLoggerChannel();
  const entries = Array.from({ length: 5250 }, (_, index) => createEntry(index));
  await DatabaseService.logsDB.logs.bulkAdd(entries.slice(0, 5000));
  await Promise.all(entries.slice(5000).map((entry) => channel.log(entry)));
  // The 250 entries logged through the channel have not yet set off a purge; the next one does,
  // and 5251 - 5000 = 251 go.
  expect(await DatabaseService.logsDB.logs.count()).toBe(5250);

  await channel.log(createEntry(5250));
  expect(await DatabaseService.logsDB.logs.count()).toBe(5000);
  expect(log).toMatchObject([{ origin: 'logger', args: ['251 logs have been purged.'] }]);
  const [oldest] = await IndexedDBLoggerChannel.extractLogs(0, 1);
  // Entries 0 to 250 are gone, so 251 is now the oldest.
  expect(oldest.args).toEqual([251]);
  // Counted from the newest, skipping one: 5250 is passed over.
  const newest = await IndexedDBLoggerChannel.extractLogs(1, 2, true);
  expect(newest.map(({ args }) => args)).toEqual([[5249], [5248]]);
});

it('does not try again at once when a purge has failed', async () => {
  const log = recordLog();
  const count = vi.spyOn(DatabaseService.logsDB.logs, 'count').mockRejectedValue(new Error('Full'));
  onTestFinished(() => {
    count.mockRestore();
  });
  const channel = new IndexedDBLoggerChannel();
  // Creating the channel already tries a purge, whose failure must be logged before the entries
  // below are counted.
  await expect.poll(() => log).not.toHaveLength(0);

  await Promise.all(Array.from({ length: 251 }, () => channel.log(createEntry('Text'))));
  await channel.log(createEntry('Text'));

  // One failure comes from the creation and one from the 251 entries; the single entry after them
  // must not cause a third.
  expect(log.map(({ args }) => args[0])).toEqual(Array(2).fill('Fail to purge logs.'));
});

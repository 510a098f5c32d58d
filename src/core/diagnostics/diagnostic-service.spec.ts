/*
 * Runs the service against a replaced `fetch` and the real log table, and looks at which requests
 * go out. Each request is recorded with its path and parsed body, and `answer` decides what comes
 * back.
 */
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import type { LogEntry } from '../logging/log-entry';
import { LogLevel } from '../logging/log-level';
import { DatabaseService } from '../storage/database-service';
import { DiagnosticService } from './diagnostic-service';

/**
 * A report carries `jobs`, a log request carries `logs`; the tests tell them apart by that.
 */
interface Received {
  path: string;
  body: { logs?: LogEntry[]; jobs?: unknown };
}

let received: Received[];
/**
 * It is read anew at each request, so a test may replace it between two calls.
 */
let answer: (path: string) => Response;

beforeEach(async () => {
  useDevice();
  answerCloudRequests(() => [{ jobId: 'night' }]);
  await DatabaseService.logsDB.logs.clear();
  received = [];
  answer = () => Response.json({ diagnosticId: 'd1' });
  vi.spyOn(globalThis, 'fetch').mockImplementation(async (address, options) => {
    const path = new URL(address as string).pathname;
    // Recording comes before answering, so requests that are refused or fail are counted too.
    received.push({ path, body: JSON.parse(options?.body as string) as Received['body'] });
    return answer(path);
  });
  // Vitest runs a function returned from `beforeEach` after the test.
  return async () => {
    vi.restoreAllMocks();
    await DatabaseService.logsDB.logs.clear();
  };
});

/**
 * The first argument of an entry is its position, by which the tests recognise it later.
 */
async function storeLogs(...lengths: number[]): Promise<void> {
  const entries = lengths.map((length, index) => ({
    level: LogLevel.Info,
    origin: 'player',
    args: [index, 'x'.repeat(length)],
    date: new Date(),
    isDebug: false,
  }));
  await DatabaseService.logsDB.logs.bulkAdd(entries);
}

/** The first argument of each entry, by request. */
function receivedLogs(): unknown[][] {
  return received.flatMap(({ body }) => (body.logs ? [body.logs.map(({ args }) => args[0])] : []));
}

it('reports the device and its jobs, then the logs', async () => {
  await storeLogs(10, 20);

  expect(await DiagnosticService.sendDiagnostic()).toBe('d1');

  expect(received).toMatchObject([
    { path: '/diagnostic/initialize', body: { jobs: [{ jobId: 'night' }] } },
    { path: '/diagnostic/d1/logs' },
  ]);
  expect(receivedLogs()).toEqual([[0, 1]]);
});

it('gives nothing and sends no logs when the report is refused or gets lost', async () => {
  await storeLogs(10);
  answer = () => new Response(null, { status: 500 });
  expect(await DiagnosticService.sendDiagnostic()).toBeUndefined();
  // The mock is async, so this becomes a rejected promise, as with a `fetch` that finds no
  // network.
  answer = () => {
    throw new TypeError('offline');
  };
  expect(await DiagnosticService.sendDiagnostic()).toBeUndefined();

  expect(receivedLogs()).toEqual([]);
});

it('spreads long logs over several requests, whatever becomes of each', async () => {
  answer = () => new Response(null, { status: 413 });
  const half = 600_000;
  // A body holds less than 1,040,000 characters. Entries 0 and 1 together exceed that, 1 and 2
  // fit, 3 would be too much for them, and 4 alone is over the limit.
  await storeLogs(half, half, 10, half, 2 * half, 10);

  await DiagnosticService.sendLogs('d1');

  // The fifth entry is too long to be sent with others.
  expect(receivedLogs()).toEqual([[0], [1, 2], [3], [5]]);
});

/*
 * Drives the upload of datapoints through a signed-in worker, with a simulated cloud and a clock
 * that moves only as the tests advance it. The records are numbered in the order they are handed
 * over, so the list of arrived numbers shows a loss, a repetition or a wrong order at once. What
 * has arrived is read from the cloud, and what still waits from the database.
 */
import { AgentActionType } from '../../../core/cloud/agent-action-type';
import { DatabaseService } from '../../../core/storage/database-service';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { startSignedInWorker } from '../../../testing/signed-in-worker';

const only = 'analytics';

async function start() {
  const surroundings = await startSignedInWorker();
  const { worker, cloud } = surroundings;
  // Runs on through all calls of `hand` in a test, also across restarts.
  let count = 0;
  return {
    ...surroundings,
    /** Without records it is the page's request to resume. */
    hand: (length = 0, more = {}) =>
      worker.ask(AgentActionType.SendDatapoints, {
        applicationKind: 'player',
        datapoints: Array.from({ length }, () => ({ Number: count++, Note: null })),
        ...more,
      }),
    arrived: () => cloud.analytics.records.map((record) => record['Number']),
    waiting: () => DatabaseService.analyticsDB(EnvironmentService.environment).datapoints.count(),
  };
}

it('uploads 500 records every 30 s in the name of the account, and then rests', async () => {
  const { worker, cloud, clock, hand, arrived } = await start();
  // Counted before the first records, so that the last check proves the interval was cleared.
  const timers = clock.waitingTimers;
  await hand(1200);
  const counts = [];
  // Nothing leaves a millisecond early; the ticks at 30, 60 and 90 s then take 500, 500 and 200
  // records.
  for (const step of [29_999, 1, 30_000, 30_000]) {
    await worker.advance(step);
    counts.push(arrived().length);
  }
  expect(counts).toEqual([0, 500, 1000, 1200]);
  // `Note` was null and is left out of the body.
  expect(cloud.analytics.records[0]).toEqual({
    Number: 0,
    UserId: 'user-demo',
    LicenseId: 'seat-demo',
  });
  expect(clock.waitingTimers).toBe(timers);
});

it('keeps what arrives while an upload is under way', async () => {
  const { worker, cloud, hand, arrived } = await start();
  cloud.fail({ delay: 40_000 }, { only, times: 1 });
  await hand(3);
  await worker.advance(31_000);
  // These join at 31 s, after the upload of the first three began. Removal goes by the keys of
  // that batch, so they stay for a later tick.
  await hand(2);
  await worker.advance(60_000);
  expect(arrived()).toEqual([0, 1, 2, 3, 4]);
});

it('resumes when it was asked to while an upload hung', async () => {
  const { worker, cloud, hand, arrived } = await start();
  cloud.fail('silence', { only, times: 1 });
  await hand(2);
  await worker.advance(60_000);
  // Raises the count of resumptions while the first upload still hangs, so its later failure
  // leaves the timer running.
  await hand();
  await worker.advance(330_000);
  expect(arrived()).toEqual([0, 1]);
});

it.each([
  [401, 3],
  [429, 3],
  [504, 3],
  [400, 0],
  [500, 0],
])('after the status %i, keeps %i of 3 records', async (status, kept) => {
  const { worker, cloud, log, hand, waiting } = await start();
  cloud.fail({ status }, { only });
  await hand(3);
  await worker.advance(120_000);
  expect(await waiting()).toBe(kept);
  // A kept batch stops the timer and a dropped one empties the queue, so neither leads to a second
  // request.
  expect(cloud.requestsTo('/records/player')).toHaveLength(1);
  expect(log.filter(({ level }) => level === 'error')).toHaveLength(kept ? 0 : 1);
});

it('stops when told, and fails a flush that fails', async () => {
  const { worker, cloud, hand, arrived } = await start();
  // Wherever the stop lands, no timer remains: `store` notices one that came during its wait, and
  // a later one clears the timer. The record itself stays queued.
  await Promise.all([hand(1), worker.ask(AgentActionType.StopSendingDatapoints, {})]);
  await worker.advance(60_000);
  expect(arrived()).toEqual([]);
  cloud.fail('refuse', { only, times: 1 });
  // A flush passes the failure on to the asker, where a tick would only log it.
  await expect(worker.ask(AgentActionType.FlushDatapoints, {})).rejects.toMatch('Failed to fetch');
  await worker.ask(AgentActionType.FlushDatapoints, {});
  expect(arrived()).toEqual([0]);
});

it('drops records while nobody is signed in', async () => {
  const { worker, hand, waiting, restart } = await start();
  await worker.ask(AgentActionType.Logout);
  await restart();
  await hand(2);
  expect(await waiting()).toBe(0);
});

it('delivers 10,000 records exactly once through outages, expired tokens and restarts', async () => {
  const { worker, cloud, hand, arrived, waiting, restart } = await start();
  cloud.tokens.lifetimes.api = 120;
  const troubles = [
    () => cloud.fail('refuse'),
    () => cloud.fail({ status: 503 }),
    // Without renewals the token runs out.
    () => cloud.fail('silence', { only: '/license/' }),
    () => cloud.fail('silence', { only }),
    () => cloud.fail('portal', { only }),
    () => undefined,
  ];
  await restart();
  for (let round = 0; round < 20; round++) {
    troubles[round % troubles.length]();
    // Rounds 2, 7, 12 and 17 restart, each under a different one of the six troubles.
    if (round % 5 === 2) await restart();
    await hand(300);
    await worker.advance(200_000);
    // Asks for a resumption too, in case the trouble has stopped the timer.
    await hand(200);
    await worker.advance(40_000);
    cloud.recover();
  }
  await worker.advance(3_600_000);
  await hand();
  // The 10,000 records fill at most 20 batches, so 21 intervals are enough even if all of them
  // still wait.
  await worker.advance(21 * 30_000);
  expect(arrived()).toEqual(Array.from({ length: 10_000 }, (_, number) => number));
  expect(await waiting()).toBe(0);
  const statuses = cloud.requestsTo('/records/player').map(({ status }) => status);
  // Guards the test itself: without these statuses the troubles would have missed the uploads.
  expect(new Set(statuses)).toEqual(new Set([200, 401, 503, undefined]));
});

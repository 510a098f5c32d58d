import type { Share } from '../../../dev/cloud/services/shares';
import { AgentActionType } from '../../core/cloud/agent-action-type';
import { EnvironmentService } from '../../core/environment/environment-service';
import { DatabaseService } from '../../core/storage/database-service';
import type { StoredFile } from '../../loading/conversion/stored-experience';
import { useStandInCloud } from '../../testing/stand-ins/stand-in-cloud';
import { TestClock } from '../../testing/test-clock';
import { TestWorker } from '../../testing/test-worker';
import type { AccessResult } from './access-exchange';
import { createEmbeddedServices } from './embedded-services';

const applicationKind = 'embedded-experience';

function start(share: Partial<Share> = {}) {
  const clock = TestClock.install();
  const cloud = useStandInCloud();
  const worker = TestWorker.start(clock, createEmbeddedServices);
  cloud.storage.publish({ presentation: { id: 'X1', name: 'Tour' } } as StoredFile);
  cloud.shares.all.set('S1', { experienceId: 'X1', mode: 'view', ...share });
  const beginning = clock.now;
  return {
    clock,
    cloud,
    worker,
    request: (more = {}) =>
      worker.ask<AccessResult>(AgentActionType.RequestAccess, {
        shareId: '/S1',
        deviceId: 'D1',
        applicationVersion: '7.0.0',
        ...more,
      }),
    async setPage(pageStatus: string, isOnline = true) {
      await worker.ask(AgentActionType.UpdateBrowserStatus, { pageStatus, isOnline });
      await worker.settle();
    },
    /** In seconds since the start. */
    attempts: () => cloud.requestsTo('/S1').map(({ time }) => (time - beginning) / 1000),
    pushed: () =>
      worker.pushed.flatMap((event) => {
        const result = 'result' in event ? (event.result as AccessResult) : undefined;
        return result ? [result.ok ? 'granted' : result.code] : [];
      }),
  };
}

it.each([
  [600, [0, 580, 1160], 3],
  [15, [0, 120, 240, 360, 480, 600, 720, 840, 960, 1080, 1200], 0],
  // Longer than a timer can count.
  [3_000_000, [0], 1],
])('renews a grant of %i s in time', async (seconds, times, pushes) => {
  const { cloud, worker, request, attempts, pushed } = start();
  cloud.tokens.lifetimes.grant = seconds;
  expect(await request()).toMatchObject({ ok: true, experienceId: 'X1', licensingMode: 'view' });
  await worker.advance(1_200_000);
  expect(attempts()).toEqual(times);
  expect(pushed()).toHaveLength(pushes);
});

it.each([
  ['without an offline limit', undefined, ['granted', 20205]],
  ['within the offline limit', '2030-01-01', ['granted']],
])('retries three times %s, and then every two minutes', async (_, retentionLimit, pushes) => {
  const { cloud, worker, request, attempts, pushed } = start({ mode: 'license', retentionLimit });
  await request();
  cloud.fail('refuse');
  await worker.advance(720_000);
  expect(attempts()).toEqual([0, 580, 585, 590, 600, 720]);
  expect(pushed()).toEqual(pushes);
});

it('uses grants from a cache on the way, and tells no failure for them', async () => {
  const { cloud, worker, request, attempts, pushed } = start();
  cloud.fail({ status: 200, body: { token: cloud.tokens.issue('grant', {}) } });
  await request();
  await worker.advance(80_000);
  await request();
  await worker.advance(40_000);
  await request();
  await worker.advance(470_000);
  expect(attempts()).toEqual([0, 80, 120, 125, 130, 140, 580, 585, 590]);
  expect(new Set(pushed())).toEqual(new Set(['granted']));
});

it.each([
  ['passive', 10],
  ['active', 0],
])('asks nothing for a hidden viewer, until the page is %s', async (pageStatus, seconds) => {
  const { worker, request, setPage, attempts } = start();
  await request();
  await setPage('hidden');
  await worker.advance(1_000_000);
  await setPage(pageStatus);
  await worker.advance(60_000);
  expect(attempts()).toEqual([0, 1000 + seconds]);
});

it('renews a licence for a hidden page too, and at once when that is back online', async () => {
  const { cloud, worker, request, setPage, attempts } = start({ mode: 'license' });
  await request();
  await setPage('hidden', false);
  cloud.fail('refuse');
  await worker.advance(650_000);
  cloud.recover();
  await setPage('hidden');
  expect(attempts()).toEqual([0, 580, 585, 590, 600, 650]);
});

it.each([
  [{ shareId: '/private' }, { code: 20202 }, [20202]],
  [{ shareId: '/unknown' }, { code: 20201, errorTitle: 'Experience not found' }, [20201]],
  [{ shareId: '/%2e%2e/other' }, { code: 20203 }, []],
  [{ updateFromCache: true }, { code: 20203 }, []],
])('answers %j with %j, and does not try again', async (params, result, pushes) => {
  const { cloud, clock, request, pushed } = start();
  cloud.shares.all.set('private', { experienceId: 'X1', mode: 'view', isPrivate: true });
  expect(await request(params)).toMatchObject({ ok: false, ...result });
  expect(pushed()).toEqual(pushes);
  expect(cloud.requests).toHaveLength(pushes.length);
  expect(clock.waitingTimers).toBe(0);
});

it.each([
  ['view', 0],
  ['license', 1],
] as const)('in the mode "%s", keeps %i of each queue on the device', async (mode, stored) => {
  const { cloud, worker, request } = start({ mode });
  await request();
  cloud.fail('refuse', { only: '/email/', times: 2 });
  await worker.ask(AgentActionType.SendDatapoints, { applicationKind, datapoints: [{ A: 1 }] });
  await worker.ask(AgentActionType.SendEmail, { applicationKind, to: 'ann@example.com' });
  const { environment } = EnvironmentService;
  expect(await DatabaseService.analyticsDB(environment).datapoints.count()).toBe(stored);
  expect(await DatabaseService.emailsDB(environment).emails.count()).toBe(stored);

  await worker.advance(3000);
  expect(cloud.analytics.records).toEqual([{ A: 1, UserId: 'user-demo', LicenseId: 'seat-demo' }]);
  await worker.advance(120_000);
  expect(cloud.mail.sent).toHaveLength(1);
});

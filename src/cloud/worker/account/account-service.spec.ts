import { demoAccount, staffAccount } from '../../../../dev/cloud/services/accounts';
import type { Trouble } from '../../../../dev/cloud/troubles';
import { AgentActionType } from '../../../core/cloud/agent-action-type';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { PlayerEnvironment } from '../../../core/environment/player-environment';
import { SystemInfoService } from '../../../core/platform/system-info-service';
import { DatabaseService } from '../../../core/storage/database-service';
import { EExperienceKind } from '../../../core/storage/experience-kind';
import type { StoredFile } from '../../../loading/conversion/stored-experience';
import { recordLog } from '../../../testing/recorded-log';
import { useStandInCloud } from '../../../testing/stand-ins/stand-in-cloud';
import { TestClock } from '../../../testing/test-clock';
import { TestWorker } from '../../../testing/test-worker';
import { VexaCommunicationService as Client } from '../../vexa-communication-service';
import { ApiTokenHub } from '../api-token';
import { AccountService } from './account-service';

const { Login, RestoreSession, GetExperiences, GetStorageToken } = AgentActionType;
const minute = 60_000;
const hour = 60 * minute;

function start() {
  const clock = TestClock.install();
  const cloud = useStandInCloud();
  cloud.storage.publish({ presentation: { id: 'X1', name: 'Demo' } } as StoredFile);
  const worker = TestWorker.start(clock, () => [new AccountService()]);
  const renewals = () => cloud.requestsTo('/license/refresh');
  return { clock, cloud, worker, renewals };
}

const signIn = ({ email, password } = demoAccount) => Client.loginWithUsernamePwd(email, password);
const list = () => Client.getExperiences(EExperienceKind.MINE);
const listed = { ok: true, experiences: [{ id: 'X1', kvx: 'X1.kvx.json' }] };

it('lets a list wait for the sign-in, and announces who comes and goes', async () => {
  const { worker } = start();
  const listener = vi.fn();
  Client.subscribeToAccountChanges(listener);
  onTestFinished(() => Client.unsubscribeFromAccountChanges(listener));
  expect(await Client.restoreSession()).toEqual({ ok: false });
  await worker.settle();
  const waiting = list();
  expect(await signIn()).toEqual({ ok: true });
  expect(await waiting).toMatchObject(listed);
  expect(await worker.ask(GetStorageToken, { experienceId: 'X1' })).toMatchObject({
    tokensExpiration: new Date(Date.now() + hour),
  });
  await Client.logout();
  await worker.settle();
  expect(listener.mock.calls.flat()).toMatchObject([
    { ok: false },
    { ok: true, account: { userMail: demoAccount.email } },
    { ok: false, account: undefined },
  ]);
});

it.each<[Trouble, unknown, boolean]>([
  ['refuse', { ok: false, exception: 'TypeError: Failed to fetch' }, false],
  [{ status: 400, body: { errorCode: 17 } }, { ok: false, code: 17 }, false],
  [{ status: 400 }, { ok: false }, true],
  [{ status: 401 }, { ok: false }, true],
  [{ status: 200, body: { licenseToken: 'a', apiToken: 'b' } }, { ok: false }, true],
  ['portal', undefined, true],
])('keeps the former session when a sign-in meets %j', async (trouble, result, keepsToken) => {
  const { cloud, worker } = start();
  await signIn();
  const { apiToken } = ApiTokenHub;
  cloud.fail(trouble, { times: 1 });
  expect(await signIn(staffAccount)).toEqual(result);
  expect(ApiTokenHub.apiToken).toBe(keepsToken ? apiToken : null);
  await worker.advance(2 * hour);
  expect(await list()).toMatchObject(listed);
});

it('sends nothing where an environment or an identifier would lead it astray', async () => {
  const { cloud, worker } = start();
  const fetch = vi.spyOn(globalThis, 'fetch');
  const unknown = 'other' as PlayerEnvironment;
  expect(await worker.ask(Login, { pwd: 'secret' }, unknown)).toEqual({ ok: false });
  expect(await worker.ask(GetStorageToken, { experienceId: 'X1' }, unknown)).toEqual({ ok: false });
  expect(await worker.ask(GetStorageToken, { experienceId: '..' })).toMatchObject({ ok: false });
  expect(fetch).not.toHaveBeenCalled();
  fetch.mockRestore();

  await signIn();
  await worker.ask(GetStorageToken, { experienceId: '../settings' });
  expect(cloud.requests.at(-1)?.path).toBe('/experience/..%2Fsettings');
  await worker.ask(GetExperiences, {}, PlayerEnvironment.Integration);
  expect(cloud.requests.at(-1)?.headers['authorization']).toBe('Bearer null');
});

it('keeps a session for days, whatever the cloud answers', async () => {
  const { clock, cloud, worker, renewals } = start();
  const troubles: Trouble[] = [
    'refuse',
    'silence',
    'portal',
    { status: 500 },
    { status: 400, body: { errorCode: 1002 } },
    { status: 200, body: { licenseToken: '', refreshToken: 7 } },
  ];
  await signIn();
  // Each trouble once with a power cut, and once without.
  for (let round = 0; round < 2 * troubles.length; round++) {
    cloud.fail(troubles[round % troubles.length]);
    await worker.advance(3 * hour);
    if (round < troubles.length) {
      await worker.restart();
    }
    const restores = await Promise.all([Client.restoreSession(), Client.restoreSession()]);
    expect(restores).toEqual([{ ok: true }, { ok: true }]);
    await worker.advance(2 * hour);
    cloud.recover();
    await worker.advance(3 * hour);
    expect(await list()).toMatchObject(listed);
  }
  expect(renewals().filter(({ status }) => status === 200).length).toBeGreaterThan(2 * 12);
  expect(clock.waitingTimers).toBe(1);
});

it('keeps a session whose new tokens find no room on the device, and stores them when there is', async () => {
  recordLog();
  const { worker } = start();
  await signIn();
  const tokens = DatabaseService.tokensDB(EnvironmentService.environment);
  const full = new DOMException('Full', 'QuotaExceededError');
  const add = vi.spyOn(tokens.refresh, 'bulkAdd').mockRejectedValue(full);
  onTestFinished(() => add.mockRestore());
  await worker.advance(5 * hour);
  expect(await list()).toMatchObject(listed);
  add.mockRestore();
  await worker.advance(minute);
  await worker.restart();
  await Client.restoreSession();
  expect(await list()).toMatchObject(listed);
});

it('tries again at growing intervals, and at once when the device comes online', async () => {
  const { clock, cloud, worker, renewals } = start();
  await signIn();
  const begin = clock.now;
  cloud.fail('refuse');
  await worker.advance(59.5 * minute);
  expect(ApiTokenHub.apiToken).toEqual(expect.any(String));
  await worker.advance(190 * minute);
  expect(ApiTokenHub.apiToken).toBeNull();
  expect(renewals().map(({ time }) => (time - begin) / minute)).toEqual([
    59, 60, 62, 66, 74, 90, 122, 182, 242,
  ]);
  cloud.recover();
  window.dispatchEvent(new Event('online'));
  await worker.settle();
  expect(await list()).toMatchObject(listed);
});

it.each([-50_000, 1, 50_000])('renews once an hour by a clock %i hours ahead', async (hours) => {
  const { cloud, worker, renewals } = start();
  const iat = (Date.now() - hours * hour) / 1000;
  const apiToken = `e30.${btoa(JSON.stringify({ iat, exp: iat + 3600 }))}.x`;
  cloud.fail({ status: 200, body: { ...cloud.accounts.createSession(), apiToken } }, { times: 1 });
  await signIn();
  await worker.advance(58 * minute);
  expect(renewals()).toHaveLength(0);
  await worker.advance(minute);
  expect(renewals()).toHaveLength(1);
});

it('renews once after a night in which its timers stood still', async () => {
  const { clock, worker, renewals } = start();
  await signIn();
  await worker.advance(10 * minute);
  clock.setDate(new Date(Date.now() + 8 * hour));
  for (const time of [minute, 50 * minute]) {
    await worker.advance(time);
    expect(renewals()).toHaveLength(1);
  }
});

it('lets requests wait ten seconds for a slow renewal, which restores share', async () => {
  const { cloud, worker, renewals } = start();
  await signIn();
  await worker.restart();
  const answer = cloud.fail('hold', { only: '/license/refresh' });
  for (let restores = 0; restores < 2; restores++) {
    await Client.restoreSession();
    const heard = vi.fn();
    void list().then(heard);
    await worker.advance(9999);
    expect(heard).not.toHaveBeenCalled();
    await worker.advance(1);
    expect(heard).toHaveBeenCalledWith({ ok: false, code: 401, errorMessage: 'Unmanaged error' });
  }
  answer();
  await worker.settle();
  expect(await list()).toMatchObject(listed);
  expect(renewals()).toHaveLength(1);
});

it('counts a stored session before the device knows itself, and renews it afterwards', async () => {
  recordLog();
  const { worker, renewals } = start();
  await signIn();
  await worker.restart();
  const getDeviceId = vi.spyOn(SystemInfoService.getInstance(), 'getDeviceId');
  getDeviceId.mockRejectedValue(new Error('still starting'));
  expect(await Client.restoreSession()).toEqual({ ok: true });
  await worker.advance(minute);
  getDeviceId.mockResolvedValue('');
  await worker.advance(2 * minute);
  expect(renewals()).toHaveLength(0);
  getDeviceId.mockResolvedValue('D1');
  await worker.advance(minute);
  expect(renewals().map(({ body }) => JSON.parse(body).deviceId)).toEqual(['D1']);
  expect(await list()).toMatchObject(listed);
});

it('obtains the files of an experience once the device knows itself', async () => {
  recordLog();
  const { worker } = start();
  await signIn();
  await worker.restart();
  const getDeviceId = vi.spyOn(SystemInfoService.getInstance(), 'getDeviceId');
  getDeviceId.mockRejectedValue(new Error('still starting'));
  await Client.restoreSession();
  const address = Client.updateExperienceCredentials('X1');
  await worker.advance(12_000);
  getDeviceId.mockResolvedValue('D1');
  await worker.advance(10_000);
  expect(await address).toMatch(/X1$/);
});

it('lets the request for files wait ten seconds for the renewal of a stored session to begin', async () => {
  const { worker } = start();
  const ask = () => worker.ask(GetStorageToken, { experienceId: 'X1' });
  const refusal = { ok: false, code: 401 };
  expect(await ask()).toEqual(refusal);
  await signIn();
  await worker.restart();
  const early = ask();
  await worker.advance(10_000);
  expect(await early).toEqual(refusal);
  const timely = ask();
  await worker.settle();
  await Client.restoreSession();
  await worker.settle();
  expect(await timely).toMatchObject({ ok: true });
});

it.each<[string, (worker: TestWorker) => Promise<unknown>, string | undefined]>([
  ['a logout', () => Client.logout(), undefined],
  ['another sign-in', () => signIn(staffAccount), staffAccount.userId],
  [
    'a restore of another environment',
    (worker) => worker.ask(RestoreSession, {}, PlayerEnvironment.Integration),
    demoAccount.userId,
  ],
])('drops a renewal that %s has overtaken', async (_, overtake, userId) => {
  const { cloud, worker } = start();
  await signIn();
  const answer = cloud.fail('hold', { only: '/license/refresh' });
  await worker.advance(59 * minute);
  await overtake(worker);
  const { apiToken } = ApiTokenHub;
  answer();
  await worker.settle();
  expect(ApiTokenHub.apiToken).toBe(apiToken);
  expect((await Client.getAccountInfo())?.userId).toBe(userId);
});

it('lets nothing wait for a sign-in while the authoring tool plays', async () => {
  const { worker } = start();
  await worker.ask(RestoreSession, { isScrivel: true }, EnvironmentService.environment);
  expect(await list()).toMatchObject({ ok: false, code: 401 });
});

import { demoAccount } from '../../../../dev/cloud/services/accounts';
import { AgentActionType } from '../../../core/cloud/agent-action-type';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { DatabaseService } from '../../../core/storage/database-service';
import { startSignedInWorker } from '../../../testing/signed-in-worker';

const { GetSettings, UpdateSettings, GetCredentialsZorvanet } = AgentActionType;

async function readSettings() {
  const rows = await DatabaseService.settingsDB(EnvironmentService.environment).settings.toArray();
  expect(rows.filter(({ userId }) => userId !== demoAccount.userId)).toEqual([]);
  return Object.fromEntries(rows.map(({ name, value }) => [name, value]));
}

it.each([
  ['electron', undefined, false],
  ['brightsign', undefined, true],
  ['web', undefined, undefined],
  ['electron', true, true],
])('on %s, with the choice %s, sets the keyboard to %s', async (platform, choice, keyboard) => {
  const { cloud, worker } = await startSignedInWorker();
  cloud.settings.set(demoAccount, 'nickName', 'Lobby');
  if (choice) cloud.settings.set(demoAccount, 'keyboard', choice);
  await worker.ask(GetSettings, { platform });
  expect(await readSettings()).toEqual({ nickName: 'Lobby', keyboard });
});

it('asks again, once, with the next token when the cloud was not reached', async () => {
  const { cloud, worker } = await startSignedInWorker();
  cloud.settings.set(demoAccount, 'showLogs', true);
  cloud.fail('refuse', { times: 1 });
  await worker.ask(GetSettings, { platform: 'web' });
  expect(await readSettings()).toEqual({});
  await worker.advance(3 * 3_600_000);
  expect(await readSettings()).toEqual({ showLogs: true });
  expect(cloud.requestsTo('/settings')).toHaveLength(2);
});

it('gets the settings with the token of a renewal that was slow', async () => {
  const { cloud, worker, restart } = await startSignedInWorker();
  cloud.settings.set(demoAccount, 'showLogs', true);
  cloud.fail({ delay: 20_000 }, { only: '/license/refresh' });
  await restart();
  const request = worker.ask(GetSettings, { platform: 'web' });
  await worker.advance(20_000);
  await request;
  expect(await readSettings()).toEqual({ showLogs: true });
});

it('stores what the cloud answers to an update, and nothing of a refusal', async () => {
  const { cloud, worker } = await startSignedInWorker();
  const settings = [{ name: 'notes', value: 'By the door' }];
  cloud.fail({ status: 500 }, { times: 1 });
  expect(await worker.ask(UpdateSettings, { settings })).toBeUndefined();
  expect(await worker.ask(UpdateSettings, { settings })).toEqual(settings);
  expect(await readSettings()).toEqual({ notes: 'By the door' });
});

it('gives the credentials for the relay, or says that there are none', async () => {
  const { cloud, worker } = await startSignedInWorker();
  expect(await worker.ask(GetCredentialsZorvanet)).toEqual({
    ok: true,
    credentials: expect.any(String),
    email: expect.any(String),
    expirationDelay: 3_240_000,
  });
  for (const trouble of ['refuse', 'portal', { status: 401 }] as const) {
    cloud.fail(trouble, { times: 1 });
    expect(await worker.ask(GetCredentialsZorvanet)).toEqual({ ok: false });
  }
});

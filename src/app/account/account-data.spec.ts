import { TestBed } from '@angular/core/testing';
import { provideRouter } from '@angular/router';
import { demoAccount, staffAccount } from '../../../dev/cloud/services/accounts';
import type { Trouble } from '../../../dev/cloud/troubles';
import { VexaCommunicationService } from '../../cloud/vexa-communication-service';
import { AccountService } from '../../cloud/worker/account/account-service';
import { StorageCredentials } from '../../core/cloud/storage-credentials';
import { DiagnosticService } from '../../core/diagnostics/diagnostic-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import { AbortError } from '../../core/errors/abort-error';
import { IndexedDBLoggerChannel } from '../../core/logging/indexed-db-logger-channel';
import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { DatabaseService } from '../../core/storage/database-service';
import { EExperienceKind } from '../../core/storage/experience-kind';
import type { StoredFile } from '../../loading/conversion/stored-experience';
import { ExperienceDownloaderService } from '../../loading/download/experience-downloader-service';
import { useChannels } from '../../testing/recorded-log';
import { useStandInCloud } from '../../testing/stand-ins/stand-in-cloud';
import { clearCaches } from '../../testing/stand-ins/web-server';
import { TestClock } from '../../testing/test-clock';
import { TestWorker } from '../../testing/test-worker';
import { ExperiencesManager } from './experiences-manager';
import { LoginSessionService } from './login-session-service';

const { MINE } = EExperienceKind;
const hour = 3_600_000;
const troubles: Trouble[] = ['refuse', 'portal', { status: 403 }, { status: 500 }];

/**
 * Each of the three published experiences has one file, so a download of X2 also asks for
 * "/X2/Files/a.txt". The clock is installed first because the worker is started on it.
 */
async function signIn() {
  const clock = TestClock.install();
  const cloud = useStandInCloud();
  for (const id of ['X1', 'X2', 'X3']) {
    cloud.storage.publish({ presentation: { id, name: id } } as StoredFile, { 'a.txt': 'text' });
  }
  const worker = TestWorker.start(clock, () => [new AccountService()]);
  StorageCredentials.instance = VexaCommunicationService;
  onTestFinished(clearCaches);
  TestBed.configureTestingModule({ providers: [provideRouter([{ path: '**', children: [] }])] });
  const session = TestBed.inject(LoginSessionService);
  await session.loginWithUsernamePwd(demoAccount.email, demoAccount.password);
  return { clock, cloud, worker, session };
}

/** Gives its failure, if any. */
async function download(id: string): Promise<unknown> {
  // A failure is returned, not thrown: downloads that run side by side can then all be awaited and
  // compared, where Promise.all would stop at the first rejection.
  try {
    await ExperienceDownloaderService.downloadExperience({
      experienceInfo: { id },
      experienceKind: MINE,
      fileName: `${id}.kvx.json`,
    });
    return undefined;
  } catch (failure) {
    return failure;
  }
}

async function listMine(): Promise<string[]> {
  const manager = TestBed.inject(ExperiencesManager);
  let identifiers: string[] = [];
  // The list comes only through the subscription, as the request itself resolves to nothing. So
  // the callback must be in place before the request.
  manager.subscribeToExperiencesChanged(MINE, (list) => (identifiers = list.map(({ id }) => id)));
  await manager.getExperienceList(MINE);
  return identifiers;
}

it('leaves nothing of an account that signs out during downloads and a renewal', async () => {
  const { clock, cloud, worker, session } = await signIn();
  expect(await download('X1')).toBeUndefined();
  // Catches the two downloads at different stages: X2 while it fetches its file, X3 while it still
  // asks for the experience. X1 is already complete, so the logout has stored data to remove as
  // well.
  cloud.fail('hold', { only: /\/X2\/Files\/|\/experience\/X3|\/license\/refresh/ });
  const downloads = Promise.all([download('X2'), download('X3')]);
  await session.restoreSession();
  const held = ['/X2/Files/a.txt', '/experience/X3', '/license/refresh'];
  // Logging out before all three requests are under way would leave some of the work with nothing
  // to interrupt.
  await clock.until(() => held.every((path) => cloud.requestsTo(path).length > 0));

  await session.logout();
  // The cloud still holds its answers here, so the downloads can end only because the logout
  // aborts them.
  expect(await downloads).toEqual([expect.any(AbortError), expect.any(AbortError)]);
  cloud.recover();
  // Gives late answers a second in which they could still write something for the account that has
  // left.
  await worker.advance(1000);

  const { environment } = EnvironmentService;
  const tables = [
    ...DatabaseService.tokensDB(environment).tables,
    ...DatabaseService.experiencesDB(environment).tables,
    DatabaseService.cacheDB.entries,
  ];
  expect((await Promise.all(tables.map((table) => table.toArray()))).flat()).toEqual([]);
  expect(await caches.keys()).toEqual([]);
  // A timer left over could renew the session of the account that signed out.
  expect(clock.waitingTimers).toBe(0);

  await session.loginWithUsernamePwd(staffAccount.email, staffAccount.password);
  expect(await listMine()).toEqual([]);
});

it.each(troubles)('keeps session and downloads while the cloud answers %j', async (trouble) => {
  const { cloud, worker, session } = await signIn();
  await download('X1');
  cloud.fail(trouble);
  // The download finished before the trouble began; now the session has to outlast three hours of
  // failing requests. As the cloud gives no list either, X1 can come only from the device.
  await worker.advance(3 * hour);
  expect(await session.restoreSession()).toBe(true);
  expect(await listMine()).toEqual(['X1']);
});

it('lets no password, token or signature into the log or a diagnostic', async () => {
  const channel = new IndexedDBLoggerChannel(false);
  useChannels(channel);
  // Logging starts before the sign-in, and at the most talkative level, so that the password's
  // first use is covered too.
  LoggerService.initialize({ channels: [channel], level: LogLevel.Verbose, debug: true });
  const { cloud, worker, session } = await signIn();
  for (const trouble of troubles) {
    // Four troubles at four places make 16 rounds, each with a new sign-in, a restored session and
    // a download.
    for (const only of ['/license/', '/experience/', '.kvx.json', '/Files/']) {
      cloud.fail(trouble, { only });
      await session.loginWithUsernamePwd(demoAccount.email, demoAccount.password);
      await session.restoreSession();
      let isOver = false;
      void download('X1').then(() => (isOver = true));
      // Awaiting the download alone could hang, since waits inside it pass only when the clock is
      // moved. Each turn moves it by a second until the download has ended, well or badly.
      while (!isOver) {
        await worker.advance(1000);
      }
      cloud.recover();
      await worker.advance(hour);
    }
  }
  await DiagnosticService.sendDiagnostic();

  const logs = await IndexedDBLoggerChannel.extractLogs();
  const [diagnostic] = cloud.diagnostics.received.values();
  const signatures = cloud.requests.flatMap(({ url }) =>
    new URL(url).searchParams.getAll('Signature'),
  );
  // Without any signature in the requests, the search below would prove nothing about them. The
  // two expected messages likewise show that the failures did reach both texts.
  expect(signatures).not.toEqual([]);
  for (const text of [JSON.stringify(logs), JSON.stringify(diagnostic)]) {
    expect(text).toContain('Fail to renew the session.');
    expect(text).toContain('Fail to download experience');
    // Every token begins with "eyJ".
    const secrets = [demoAccount.password, 'eyJ', ...signatures].join('|');
    // On a find, the match shows up to 200 characters before the secret, which tells where it got
    // in.
    expect(text.match(new RegExp(`.{0,200}(${secrets})`))?.[0]).toBeUndefined();
  }
});

import { staffAccount } from '../../../../dev/cloud/services/accounts';
import { AgentActionType } from '../../../core/cloud/agent-action-type';
import type { EmailMessage } from '../../../core/cloud/email-message';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { DatabaseService } from '../../../core/storage/database-service';
import { startSignedInWorker } from '../../../testing/signed-in-worker';
import { useWebServer } from '../../../testing/stand-ins/web-server';

const relay = { only: '/player/sendemail' };
const attach = (fileName: string, text: string) => ({
  fileName,
  file: new Blob([text], { type: 'text/plain' }),
});

async function start() {
  const surroundings = await startSignedInWorker();
  const { worker, cloud } = surroundings;
  const send = (subject: string, more: EmailMessage = {}) =>
    worker.ask(AgentActionType.SendEmail, {
      to: 'ann@example.com',
      subject,
      body: 'Hello',
      applicationKind: 'player',
      ...more,
    });
  const table = DatabaseService.emailsDB(EnvironmentService.environment).emails;
  return {
    ...surroundings,
    send,
    table,
    /** Sends it while there is no network. */
    async queue(subject: string, more?: EmailMessage) {
      cloud.fail('refuse', { only: '/email/', times: 1 });
      return send(subject, more);
    },
    arrived: () => cloud.mail.sent.map(({ fields }) => fields['subject']),
  };
}

it('sends a message in any script, with its files in their order', async () => {
  const { cloud, send } = await start();
  const attachments = [attach('b.txt', 'second'), attach('a.txt', 'first')];
  const body = 'é 5 € 🪐';
  const result = await send('Hi', { body, attachments, replyTo: null, isSafari: false });
  expect(result).toEqual({ ok: true });

  const told = { to: 'ann@example.com', subject: 'Hi', applicationKind: 'player' };
  const user = { userId: 'user-demo', licenseId: 'seat-demo' };
  expect(JSON.parse(cloud.requestsTo('/email/sendEmail')[0].body)).toEqual({ ...user, ...told });
  const [email] = cloud.mail.sent;
  const encoded = btoa('é 5 &#8364; &#129680;');
  expect(email.fields).toEqual({ ...user, ...told, isHtml: 'true', body: encoded });
  expect(email.attachments.map(({ name }) => name)).toEqual(['b.txt', 'a.txt']);
});

it('passes a refusal on, and queues nothing', async () => {
  const { cloud, send, table } = await start();
  cloud.mail.refusedRecipients.add('ann@example.com');
  expect(await send('Hi')).toEqual({
    ok: false,
    code: 8001,
    errorTitle: 'E-mail not sent',
    errorMessage: 'The recipient is refused (8001).',
  });
  cloud.fail({ status: 403 });
  expect(await send('Hi')).toEqual({ ok: false });
  expect(await table.count()).toBe(0);
});

it.each([false, true])('queues a message once, with its files (Safari: %s)', async (isSafari) => {
  const { cloud, worker, clock, queue, table } = await start();
  const timers = clock.waitingTimers;
  const message = { isSafari, attachments: [attach('a.txt', 'content')] };
  const [result] = await Promise.all([queue('Hi', message), queue('Hi', message)]);
  expect(result).toMatchObject({ ok: false, errorMessage: 'Failed to send email Failed to fetch' });
  await queue('Hi', { isSafari, attachments: [] });
  const rows = await table.toArray();
  expect(rows.map(({ body }) => body.attachments?.[0]?.file.size)).toEqual([
    isSafari ? 0 : 7,
    undefined,
  ]);

  await worker.advance(90_000);
  const [file] = cloud.mail.sent[0].attachments;
  expect([file.type, await file.text()]).toEqual(['text/plain', 'content']);
  expect(worker.pushed).toEqual([{ eventType: 4 }, { eventType: 4 }]);
  expect(clock.waitingTimers).toBe(timers);
});

it("queues in the name of the authoring tool's user in play mode", async () => {
  useWebServer({ 'http://localhost:8000/korvel/user': '{"userId":"user-staff"}' });
  const { cloud, worker, queue, table } = await start();
  await worker.ask(AgentActionType.Logout);
  const playMode = { isScrivel: true, scrivelPortNumber: 8000 };
  await worker.ask(AgentActionType.RestoreSession, playMode);
  await queue('Hi', playMode);
  expect(await table.toArray()).toMatchObject([{ userId: 'user-staff' }]);
  expect(cloud.requestsTo('/email/sendEmail')[0].body).not.toMatch(/scrivel/i);
});

it('sends a message once although the relay takes 70 s', async () => {
  const { cloud, worker, queue, arrived } = await start();
  await queue('Hi');
  cloud.fail({ delay: 70_000 }, relay);
  await worker.advance(300_000);
  expect(arrived()).toEqual(['Hi']);
});

it('lets no refused message hold up those behind it', async () => {
  const { cloud, worker, queue, arrived } = await start();
  cloud.mail.refusedRecipients.add('nobody');
  await queue('First', { to: 'nobody' });
  await queue('Second');
  await worker.advance(60_000);
  cloud.mail.refusedRecipients.clear();
  await worker.advance(30_000);
  expect(arrived()).toEqual(['Second', 'First']);
});

it.each([
  [401, ['Hi']],
  [503, ['Hi']],
  [413, []],
])("after the relay's status %i, delivers %j", async (status, delivered) => {
  const { cloud, worker, queue, arrived, table } = await start();
  await queue('Hi');
  cloud.fail({ status }, { ...relay, times: 1 });
  await worker.advance(90_000);
  expect(arrived()).toEqual(delivered);
  expect(worker.pushed).toHaveLength(delivered.length);
  expect(await table.count()).toBe(0);
});

it('sends no message under the next account', async () => {
  const { cloud, worker, queue, arrived, signIn } = await start();
  await queue('Hi');
  // Its attempt begins while a restored session waits for a token.
  cloud.fail('silence', { only: '/license/refresh' });
  await worker.restart();
  await worker.ask(AgentActionType.ResumeSendingEmails);
  await worker.advance(30_000);
  await signIn(staffAccount);
  await worker.advance(90_000);
  expect(cloud.requestsTo('/email/sendEmail')).toHaveLength(1);

  await signIn();
  await worker.ask(AgentActionType.ResumeSendingEmails);
  await worker.advance(30_000);
  expect(arrived()).toEqual(['Hi']);
});

it('delivers 50 messages exactly once through outages, expired tokens and restarts', async () => {
  const { cloud, worker, queue, arrived, table, restart } = await start();
  cloud.tokens.lifetimes.api = 120;
  const troubles = [
    () => cloud.fail('refuse'),
    () => cloud.fail({ status: 503 }, relay),
    () => cloud.fail('silence', { only: '/license/' }),
    () => cloud.fail({ status: 503 }),
    () => cloud.fail('portal'),
  ];
  const subjects = Array.from({ length: 50 }, (_, index) => `Message ${index}`);
  await restart();
  for (let round = 0; round < 10; round++) {
    for (const subject of subjects.slice(round * 5, round * 5 + 5)) await queue(subject);
    troubles[round % troubles.length]();
    if (round % 3 === 1) {
      await restart();
      await worker.ask(AgentActionType.ResumeSendingEmails);
    }
    await worker.advance(240_000);
    cloud.recover();
    await worker.advance(60_000);
  }
  // The queue goes on by itself once the session is renewed.
  await worker.advance(3_600_000);
  expect(arrived().sort()).toEqual(subjects.sort());
  expect(worker.pushed).toHaveLength(50);
  expect(await table.count()).toBe(0);
  const statuses = cloud.requestsTo('/email/sendEmail').map(({ status }) => status);
  expect(new Set(statuses)).toEqual(new Set([200, 401, 503, undefined]));
});

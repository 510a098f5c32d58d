import { vi } from 'vitest';
import { SharingQueueItem } from '../../behaviors/sharing/sharing-queue';
import { AgentActionType } from '../../core/cloud/agent-action-type';
import type { EmailMessage } from '../../core/cloud/email-message';
import { recordLog } from '../../testing/recorded-log';
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { useWebServer } from '../../testing/stand-ins/web-server';
import { TestStage } from '../../testing/test-stage';
import { type MailService, MailServiceError } from './mail-service';

const { SendEmail, ResumeSendingEmails, StopSendingEmails } = AgentActionType;

/**
 * Gives the answer only to requests that send an e-mail; for others, such as those that steer the
 * queue, the handler returns false. The default answer reports success.
 */
async function open(answer: () => unknown = () => ({ ok: true })) {
  recordLog();
  useDevice();
  const requests = answerCloudRequests(({ action }) => action === SendEmail && answer());
  const stage = TestStage.open();
  const mail = await stage.add<MailService>({ type: 'MailService', name: 'Mail' });
  // The spy still calls the real method, so a failure shows both here with its text and in the
  // triggers of the stage.
  const failures = vi.spyOn(mail, 'raiseMailFailure').mock.calls;
  const sent = () =>
    requests
      .filter(({ action }) => action === SendEmail)
      .map(({ params }) => params as EmailMessage);
  return { stage, mail, requests, failures, sent };
}

// Each row holds the recipients, the reply-to address and the refusal expected, where undefined
// means that the e-mail goes out. An empty group and a line break that would smuggle in a Bcc both
// count as no valid recipient.
it.for([
  ['a@b.example, Bo <c@d.example>', '', undefined],
  ['a@b.example; c@d.example', 'e@f.example', undefined],
  ['', '', MailServiceError.RecipientNotDefined],
  ['a@localhost', '', MailServiceError.NoValidRecipientDefined],
  ['undisclosed:;', '', MailServiceError.NoValidRecipientDefined],
  ['a@b.example\r\nBcc: c@d.example', '', MailServiceError.NoValidRecipientDefined],
  ['a@b.example', 'nobody', MailServiceError.ReplyToAddressIsInvalid],
])('checks %j and %j', async ([to, replyTo, refusal]) => {
  const { stage, mail, failures, sent } = await open();
  await mail.send('', to, replyTo);
  expect([failures.flat(), sent().length, stage.triggers]).toEqual(
    refusal ? [[refusal], 0, ['Mail: MailFailure']] : [[], 1, ['Mail: MailSent']],
  );
});

it('refuses a queue of exactly 5 MB', async () => {
  const { stage, mail } = await open();
  // The limit is exclusive, so a queue that reaches it exactly is refused, and both triggers are
  // raised in this order.
  mail.totalQueueSize = 5;
  await mail.send('', 'a@b.example');
  expect(stage.triggers).toEqual(['Mail: MailFailure', 'Mail: MailTooBig']);
});

it('sends headers on one line, and a text file as it is', async () => {
  const { mail, sent } = await open();
  useWebServer({ 'https://a.test/notes.txt': 'Grüße' });
  mail.sharingQueue?.documents.items.push(new SharingQueueItem('https://a.test/notes.txt?v=a/b'));
  const sending = mail.send('A\nB', 'a@b.example,\r\nc@d.example', '', '', 'Hi\r\n\r\nyou', 'x\ny');
  // The queue is emptied while send is still at work, yet the note must arrive with the e-mail.
  mail.clearSharingQueue();
  await sending;
  const [message] = sent();
  expect(message).toMatchObject({
    senderName: 'A B',
    to: 'a@b.example, c@d.example',
    subject: 'Hi you',
    body: 'x\ny',
    attachments: [{ fileName: 'notes.txt' }],
  });
  expect(await message.attachments?.[0].file.text()).toBe('Grüße');
});

it('tells each kind of failure', async () => {
  // The first request is refused with a message and the second rejects. The third e-mail fails at
  // its attachment, before it asks the worker at all.
  const answer = vi.fn().mockResolvedValueOnce({ ok: false, errorMessage: 'Quota' });
  const { mail, failures } = await open(answer.mockRejectedValueOnce('No request'));
  useWebServer();
  await mail.send('', 'a@b.example');
  // A rejection reaches the caller as well as the trigger, unlike the refusal before it.
  await expect(mail.send('', 'a@b.example')).rejects.toBe('No request');
  mail.sharingQueue?.images.items.push(new SharingQueueItem('https://a.test/gone.png'));
  await expect(mail.send('', 'a@b.example')).rejects.toThrow('Cannot fetch');
  expect(failures.flat()).toEqual(['Quota', 'No request', MailServiceError.GetAttachmentFailed]);
});

it('lets the worker send its queue while it lives and the device is online', async () => {
  const { stage, mail, requests } = await open();
  window.dispatchEvent(new Event('offline'));
  window.dispatchEvent(new Event('online'));
  await stage.remove(mail);
  window.dispatchEvent(new Event('online'));
  // Starting resumes, going offline stops, going online resumes and removal stops. The online
  // event after the removal must add nothing, which proves that the listener is gone.
  const round = [ResumeSendingEmails, StopSendingEmails];
  const steering = requests.map(({ action }) => action).filter((action) => round.includes(action));
  expect(steering).toEqual([...round, ...round]);
});

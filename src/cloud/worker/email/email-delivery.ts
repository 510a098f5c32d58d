/*
 * Makes one attempt to send an email and says how it ended. The message is turned into two shapes:
 * a JSON record without body and attachments, with which the player API is asked for a token, and
 * a form with everything, which goes to the mail relay under that token. Replies and failures are
 * sorted into four outcomes, by which a caller can tell whether another attempt makes sense.
 * Failures of the requests are returned as results, not thrown.
 */
import type { FailedResult } from '../../../core/cloud/cloud-records';
import type { EmailMessage } from '../../../core/cloud/email-message';
import { PlayerAPIService } from '../../../core/cloud/endpoints/player-api-service';
import type { PlayerEnvironment } from '../../../core/environment/player-environment';
import { LoggerService } from '../../../core/logging/logger-service';
import { isPresent } from '../../../core/utils/is-present';
import type { User } from '../authoring-tool-user';
import { cloudFetch, readJsonRecord } from '../cloud-fetch';

export type EmailResult = { ok: true } | (FailedResult & { errorTitle?: string });

interface Attempt {
  /** "refused" may pass; "rejected" is for good; "unreached" had no answer that could be read. */
  outcome: 'sent' | 'refused' | 'rejected' | 'unreached';
  result: EmailResult;
}

interface Route {
  environment: PlayerEnvironment;
  user: User;
  headers: { authorization: string };
}

interface RelayReply {
  Result: boolean;
  Code: number;
  Message: string;
  Title: string;
}

/**
 * Statuses of the relay that may pass with time; any other failing status makes the message
 * "rejected".
 */
const passingRelayStatuses = [401, 429, 503];
/**
 * Settings on the message that neither the player API nor the relay receives.
 */
const membersForWorker = ['isSafari', 'isScrivel', 'scrivelPortNumber'];

/** The player API gives a token for this one message, and the mail relay takes the message with it. */
export async function deliverEmail(message: EmailMessage, route: Route): Promise<Attempt> {
  const { environment, user, headers } = route;
  const form = createForm(message, user);
  const record = JSON.stringify(createRecord(message, user));
  try {
    const address = PlayerAPIService.getPlayerAPIEndpoint('/email/sendEmail', environment);
    const permission = await cloudFetch(address, { method: 'POST', headers, body: record });
    // Whatever the status, a refusal of the player API counts as one that may pass; only the relay
    // can reject a message for good.
    if (!permission.ok) {
      return { outcome: 'refused', result: { ok: false } };
    }
    const { emailToken } = await readReply<{ emailToken: string }>(permission);
    // Large files may take longer than the five minutes that `cloudFetch` allows. An empty list of
    // attachments adds nothing to the form, so the limit then stays.
    const hasTimeLimit = !form.has('attachments');
    const response = await cloudFetch(
      `${PlayerAPIService.getVexaUrl(environment)}/korvel/v1/player/sendemail`,
      { method: 'POST', headers: { authorization: `Bearer ${emailToken}` }, body: form },
      hasTimeLimit,
    );
    return await judge(response);
  } catch (exception) {
    LoggerService.error('mail service', 'Failed to send email ', exception);
    const errorMessage = `Failed to send email ${(exception as Error).message}`;
    // Also the outcome when the relay's answer broke off or was no JSON, so it doesn't prove that
    // the message was not sent.
    return { outcome: 'unreached', result: { ok: false, errorMessage, exception } };
  }
}

async function judge(response: Response): Promise<Attempt> {
  if (!response.ok) {
    const outcome = passingRelayStatuses.includes(response.status) ? 'refused' : 'rejected';
    return { outcome, result: { ok: false } };
  }
  // A status of success is not enough: the relay can still decline in the body, with `Result`
  // false.
  const { Result, Code, Message, Title } = await readReply<RelayReply>(response);
  if (Result) {
    return { outcome: 'sent', result: { ok: true } };
  }
  // With a `Code` of 12, "Error [CURRENT:ERROR_CODE]" becomes "Error 12".
  const errorMessage = Message?.replaceAll('[CURRENT:ERROR_CODE]', String(Code));
  return { outcome: 'refused', result: { ok: false, code: Code, errorMessage, errorTitle: Title } };
}

async function readReply<Reply>(response: Response): Promise<Partial<Reply>> {
  const reply = await readJsonRecord<Reply>(response);
  // Turns an unreadable reply, such as a network's log-in page, into a failure, so that it ends as
  // "unreached".
  if (!reply) {
    throw new Error('The reply cannot be read.');
  }
  return reply;
}

function createRecord(message: EmailMessage, { userId, licenseId }: User): object {
  const members = listMembers(message).filter(([name]) => !['body', 'attachments'].includes(name));
  // An undefined `userId` drops out of the JSON. The form needs an empty string for it, because
  // `append` would write the word "undefined".
  return { licenseId: licenseId ?? '', userId, ...Object.fromEntries(members) };
}

function createForm(message: EmailMessage, { userId, licenseId }: User): FormData {
  const form = new FormData();
  form.append('licenseId', licenseId ?? '');
  form.append('userId', userId ?? '');
  form.append('isHtml', 'true');
  for (const [name, value] of listMembers(message)) {
    if (name === 'attachments') {
      // Every file is appended under the same name, which a form allows.
      message.attachments?.forEach(({ file, fileName }) => form.append(name, file, fileName));
    } else {
      form.append(name, name === 'body' ? encodeBody(String(value)) : String(value));
    }
  }
  return form;
}

function listMembers(message: EmailMessage): [string, unknown][] {
  return Object.entries(message).filter(
    ([name, value]) => !membersForWorker.includes(name) && isPresent(value),
  );
}

/** The relay reads one byte as one character. The body is HTML, which can name all others by number. */
function encodeBody(html: string): string {
  // `btoa` throws on characters above U+00FF. "é" stays as it is, "€" becomes `&#8364;`, and with
  // the `u` flag an emoji is one letter with one number, not two halves.
  return btoa(html.replace(/[\u0100-\u{10ffff}]/gu, (letter) => `&#${letter.codePointAt(0)};`));
}

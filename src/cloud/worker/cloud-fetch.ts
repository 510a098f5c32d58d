import { isPlainRecord } from '../../core/utils/is-plain-record';
import { PromiseUtils } from '../../core/utils/promise-utils';

const answerTimeLimit = 5 * 60_000;

export const jsonHeaders = { accept: 'application/json', 'content-type': 'application/json' };

/**
 * The worker's `fetch`. It gives a response that has arrived whole, and fails as for a dead network when
 * that takes five minutes: one silent connection would otherwise hold its service up for good. Only
 * uploads of files go without that limit.
 */
export async function cloudFetch(
  address: string,
  init?: RequestInit,
  hasTimeLimit = true,
): Promise<Response> {
  // An unknown environment has no base address: the request would go to the page's own host.
  if (!/^https?:\/\//.test(address)) {
    throw new TypeError('The cloud environment is unknown.');
  }
  const controller = new AbortController();
  const answer = receive(address, { ...init, signal: controller.signal });
  if (!hasTimeLimit) {
    return answer;
  }
  try {
    const silence = new TypeError('The server did not answer.');
    return await PromiseUtils.waitUntil(answer, answerTimeLimit, true, silence);
  } catch (failure) {
    controller.abort();
    throw failure;
  }
}

/** Nothing for a reply that is no JSON record. The parser's failure would quote it, tokens and all. */
export async function readJsonRecord<Reply>(
  response: Response,
): Promise<Partial<Reply> | undefined> {
  const reply: unknown = await response.json().catch(() => undefined);
  return isPlainRecord(reply) ? (reply as Partial<Reply>) : undefined;
}

/** A network's log-in page has a status of success too, but the service has heard nothing. */
export async function isPortalPage(response: Response): Promise<boolean> {
  return response.ok && /^\s*<(!doctype|html)/i.test(await response.text());
}

async function receive(address: string, init: RequestInit): Promise<Response> {
  const response = await fetch(address, init);
  const body = await response.arrayBuffer();
  // A status such as 204 allows no body at all.
  return new Response(body.byteLength > 0 ? body : null, response);
}

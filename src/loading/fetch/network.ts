import { AbortError } from '../../core/errors/abort-error';
import { ResourceService } from '../../core/resources/resource-service';
import { SanitizerUtils } from '../../core/utils/sanitizer-utils';
import { withoutQuery } from '../../core/utils/without-query';
import { type ProgressListener, watchBody } from './watched-body';

/** Of a request object only the address counts. */
export type FetchInput = string | Request;
export type FetchInit = RequestInit | null | undefined;

export function getUrl(input: FetchInput): string {
  return typeof input === 'string' ? input : input.url;
}

/** Signs the address and cleans its path; the query and encoded slashes go out as they are. */
export function prepareRequest(
  input: FetchInput,
  init?: FetchInit,
): { input: string; init: FetchInit } {
  const url = getUrl(input);
  // Cleaning would take a slash out of the origin that a blob's address holds.
  const isBlob = url.startsWith('blob:');
  return { input: isBlob ? url : SanitizerUtils.sanitizeUrl(ResourceService.signUrl(url)), init };
}

/** With a listener, it completes only when the whole body has arrived. */
export async function fetchFromNetwork(
  input: FetchInput,
  init?: FetchInit,
  onProgress?: ProgressListener | null,
): Promise<Response> {
  const address = prepareRequest(input, init).input;
  // An empty address would be answered with the page itself.
  const response = address ? await fetch(address, init ?? undefined) : undefined;
  if (!response) {
    throw new Error(`Cannot fetch ${withoutQuery(getUrl(input))}`);
  }
  await reportArrival(response, onProgress);
  return response;
}

/** Tells the listener how the body arrives, and leaves the response unread. */
export async function reportArrival(
  response: Response,
  onProgress?: ProgressListener | null,
): Promise<void> {
  if (onProgress && response.ok && response.body instanceof ReadableStream) {
    await watchBody(response.clone(), onProgress).response.body?.pipeTo(new WritableStream());
  }
}

/** The address for a read that the service worker must not answer from the copies on the device. */
export function bypassServiceWorker(url: string): string {
  return SanitizerUtils.sanitizeUrl(`${url}${url.includes('?') ? '&' : '?'}disable-sw=true`);
}

/** Whether it is our own error for a cancelled read, or the browser's. */
export function isCancellation(error: unknown): boolean {
  return error instanceof AbortError || (error instanceof Error && error.name === 'AbortError');
}

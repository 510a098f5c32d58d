import { decodeText } from '../../../core/utils/decode-text';
import { getMediaType } from './media-types';

/** What the page's own `Response` offers, as far as readers of local files use it. */
type LocalFileResponse = Pick<
  Response,
  'ok' | 'status' | 'statusText' | 'url' | 'headers' | 'arrayBuffer' | 'blob' | 'text' | 'json'
> & { body: ArrayBuffer | null; clone(): LocalFileResponse };

/** Lets the page's `fetch` read the device's files too, which web views refuse to it. */
export function installLocalFileFetch(): void {
  const fetchFromNetwork = globalThis.fetch.bind(globalThis);
  globalThis.fetch = async (input, init) => {
    const request = input instanceof Request ? input : new Request(input);
    return /^(media|file):\/\//.test(request.url)
      ? // Nobody can build a real response with the status 0 of a file.
        (readLocalFile(
          request.url,
          init?.method ?? request.method,
        ) as Promise<unknown> as Promise<Response>)
      : fetchFromNetwork(input, init);
  };
}

function readLocalFile(address: string, method: string): Promise<LocalFileResponse> {
  const url = decodeText(address, decodeURI);
  return new Promise((resolve, reject) => {
    const request = new XMLHttpRequest();
    // The shell decodes the address too, and a bare "%" would make that fail.
    request.open(method, url.replace(/%(?![\da-f]{2})/gi, '%25'));
    request.responseType = 'arraybuffer';
    request.onload = () => {
      resolve(createResponse(request, url));
    };
    request.onerror = reject;
    request.send();
  });
}

function createResponse(request: XMLHttpRequest, url: string): LocalFileResponse {
  const { status, statusText } = request;
  const body = request.response as ArrayBuffer | null;
  const contentType = request.getResponseHeader('content-type') ?? getMediaType(url);
  const readBytes = () => body ?? new ArrayBuffer(0);
  const readText = () => new TextDecoder().decode(readBytes());
  const response: LocalFileResponse = {
    ok: status === 0 ? body !== null : status >= 200 && status < 300,
    status,
    statusText,
    url,
    body,
    headers: new Headers(contentType ? { 'Content-Type': contentType } : {}),
    arrayBuffer: async () => readBytes(),
    blob: async () => new Blob([readBytes()], { type: contentType }),
    text: async () => readText(),
    json: async () => JSON.parse(readText()) as unknown,
    clone: () => ({ ...response }),
  };
  return response;
}

/*
 * Pins down how FetchService picks between network and copy, what it stores and which errors it
 * lets out. Before each test a device and a web server with one text file are set up; the tests
 * then change that file, or take the server away, and see which version comes back. The first
 * group runs twice, in a browser and on a packaged player, because copies are kept as responses in
 * one and as files in the other. Index rows and the server's list of requests show what the
 * answers alone don't.
 */
import { EnvironmentService } from '../../core/environment/environment-service';
import { AbortError } from '../../core/errors/abort-error';
import { ResourceService } from '../../core/resources/resource-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import { useDevice } from '../../testing/stand-ins/device';
import { useFileSystem } from '../../testing/stand-ins/file-system';
import { recordLog } from '../../testing/recorded-log';
import { silenceCache } from '../../testing/stand-ins/silent-cache';
import { breakOff, useWebServer, type WebServer } from '../../testing/stand-ins/web-server';
import type { FetchOptions } from './fetch-options';
import { FetchService } from './fetch-service';

const url = 'https://files.test/X1/a.txt';
/**
 * The type makes completeOptions switch ignoreSearch on. No strategy is given, so a read with
 * these options alone is NetworkOnly.
 */
const cache = { cachedDataType: CachedDataType.Experience, cacheName: 'X1' };
const networkFirst = { ...cache, strategy: 'NetworkFirst' } as const;
const cacheFirst = { ...cache, strategy: 'CacheFirst' } as const;

let server: WebServer;

beforeEach(() => {
  useDevice();
  server = useWebServer({ [url]: 'first' });
});

afterEach(() => {
  vi.restoreAllMocks();
});

async function read(options: FetchOptions, address = url, init?: RequestInit) {
  return (await FetchService.fetch(address, init, options))?.text();
}

const listRows = () => FetchService.listCacheEntries(cache.cachedDataType, 'X1');

describe.each([
  ['in a browser', useDevice, url],
  ['on a packaged player', useFileSystem, 'file:///data/experiences/X1/a.txt'],
])('%s', (_, usePlatform, fileUri) => {
  // Runs after the outer hook, so the platform chosen here has the last word. The void hides the
  // returned value from Vitest, which would take a function for a cleanup.
  beforeEach(() => void usePlatform());

  it('asks the network or the copy, as the strategy says', async () => {
    expect(await read(cache)).toBe('first');
    // NetworkOnly has left no row and no copy, so the CacheFirst read that follows must go to the
    // network, and stores what it gets.
    expect(await listRows()).toEqual([]);
    expect(await read(cacheFirst, `${url}?signature=1`)).toBe('first');
    server.files[url] = 'second';
    // The second signature finds the copy made under the first. The false has no effect, since
    // completeOptions turns the switch on again for experiences.
    expect(await read({ ...cacheFirst, ignoreSearch: false }, `${url}?signature=2`)).toBe('first');
    expect(await read(networkFirst)).toBe('second');
    server.isGone = true;
    expect(await read(networkFirst)).toBe('second');
    expect(await read({ ...cache, strategy: 'CacheOnly' })).toBe('second');
    // There is no copy under this address, so the network's own error comes out.
    await expect(read(networkFirst, `${url}2`)).rejects.toThrow('Failed to fetch');
  });

  it('stores a body of many chunks intact', async () => {
    // 500,000 numbers and their commas make 3,388,889 characters. All are ASCII, so text.length is
    // also the number of bytes the listener must hear of.
    const text = Array.from({ length: 500_000 }, (_, index) => index).join();
    server.files[url] = text;
    const onProgress = vi.fn();
    const response = await FetchService.fetch(url, null, networkFirst, onProgress);
    // A difference of megabytes isn't worth printing.
    expect((await response.text()) === text).toBe(true);
    expect(onProgress).lastCalledWith({ receivedLength: text.length, contentLength: text.length });
  });

  it('keeps the earlier copy, and answers with it, when a body breaks off', async () => {
    await read(networkFirst);
    // A small and a large announced length, because short bodies are received before the write and
    // others stream into it. The status is fine in both cases; the failure comes only with the
    // body.
    for (const length of ['20', '20000000']) {
      const headers = { 'content-length': length };
      server.files[url] = () => new Response(breakOff().body, { headers });
      expect(await read(networkFirst)).toBe('first');
    }
    server.files[`${url}2`] = breakOff;
    await expect(read(networkFirst, `${url}2`)).rejects.toThrow('network error');
  });

  it('does not answer a cancelled read with the copy', async () => {
    await read(networkFirst);
    const init = { signal: AbortSignal.abort() };
    // AbortSignal.abort() has an AbortError as its reason, so error and signal both tell of a
    // cancelled read, and the existing copy is left alone.
    await expect(read(networkFirst, url, init)).rejects.toStrictEqual(new AbortError('Cancelled'));
    await expect(FetchService.downloadFile(url, init, networkFirst)).rejects.toThrow(AbortError);
  });

  // In the first case the signal is never aborted, in the second its reason is a TypeError. The
  // request fails with an AbortError in both, which alone must not pass for a cancelled read.
  it.each([
    ['a connection that breaks', undefined],
    ['a server that has fallen silent', new TypeError('Silent')],
  ])('takes the copy after %s, which some browsers call aborted', async (_, reason) => {
    await read(networkFirst);
    const controller = new AbortController();
    server.files[url] = () => {
      if (reason) {
        controller.abort(reason);
      }
      return Promise.reject(new DOMException('The operation was aborted.', 'AbortError'));
    };
    expect(await read(networkFirst, url, { signal: controller.signal })).toBe('first');
  });

  it('hands an error page on without storing it, unless it is refused', async () => {
    const refusing = { ...networkFirst, refuseErrorResponse: true };
    await expect(read(refusing, `${url}2`)).rejects.toMatchObject({
      code: 20501,
      message: `Request failed: ${url}2(404)`,
    });
    await read(networkFirst);
    server.files[url] = () => new Response('busy', { status: 503 });
    expect(await read(networkFirst)).toBe('busy');
    // The copy is still the first version, which shows that the 503 above was handed on but not
    // stored.
    expect(await read(refusing)).toBe('first');
    await expect(FetchService.downloadFile(url, null, networkFirst)).rejects.toMatchObject({
      code: 20503,
    });
  });

  it('downloads a file once, and gives the address to load it from', async () => {
    expect(await FetchService.getFileFromCache(url, cache)).toBeNull();
    expect(await FetchService.downloadFile(`${url}?k=1`, null, cacheFirst)).toBe(fileUri);
    expect(await FetchService.downloadFile(url, null, cacheFirst)).toBe(fileUri);
    // Both addresses lead to the same key once the query is gone, so the second download is
    // answered by the copy.
    expect(server.requests).toHaveLength(1);
    expect(await listRows()).toMatchObject([{ sourceUrl: url, cacheUri: fileUri }]);
    server.isGone = true;
    expect(await FetchService.downloadFile(url, null, networkFirst)).toBe(fileUri);
    await expect(FetchService.downloadFile(url, null, cache)).rejects.toMatchObject({
      code: 20502,
    });
  });
});

it('reads files by the encoding, and looks there when the response cache has nothing', async () => {
  useFileSystem();
  const cacheOnly = { ...cache, strategy: 'CacheOnly', useCacheAPI: true } as const;
  await expect(read(cacheOnly)).rejects.toThrow('No such file');
  // This read fills the file from the network and so gives plain text. The next one gets the same
  // bytes from the file, through the encoding.
  expect(await read({ ...cacheFirst, encoding: 'base64' })).toBe('first');
  expect(await read({ ...cacheFirst, encoding: 'base64' })).toBe(btoa('first'));
  expect(await read(cacheOnly)).toBe('first');
  server.files[url] = 'second';
  // From here on two copies differ: the response cache has the second version, while the file
  // still holds the first.
  await read({ ...networkFirst, useCacheAPI: true });
  expect([await read(cacheOnly), await read(cacheFirst)]).toEqual(['second', 'first']);
});

it('finds its copies beside a cache that has fallen silent', async () => {
  await read(networkFirst);
  // The silenced cache is not the one that is read. A lookup that had to wait for it could not
  // answer.
  await silenceCache('experiences/X2');
  expect(await read(cacheFirst, `${url}?signature=1`)).toBe('first');
  expect(server.requests).toHaveLength(1);
});

it('asks the network again when the copy is an error page', async () => {
  await read({ ...networkFirst, cacheErrorResponse: true }, `${url}2`);
  // The 404 is stored and can be read, but CacheFirst accepts only an ok copy and so asks again
  // below.
  expect((await FetchService.fetchFromCache(`${url}2`, cache))?.status).toBe(404);
  server.files[`${url}2`] = 'found';
  expect(await read(cacheFirst, `${url}2`)).toBe('found');
});

it('still answers when the cache is full, without sending a POST twice', async () => {
  const log = recordLog();
  vi.spyOn(Cache.prototype, 'put').mockImplementation(async (_, response) => {
    // The body is used up before the failure, so an answer can come only from a clone or from
    // another request.
    await response.text();
    throw new DOMException('Full', 'QuotaExceededError');
  });
  // The POST is answered from its clone, hence the single request. The GET below is sent again
  // instead.
  expect(await read(networkFirst, url, { method: 'post' })).toBe('first');
  expect(server.requests).toHaveLength(1);
  expect(await read(networkFirst)).toBe('first');
  expect(await FetchService.downloadFile(url, null, networkFirst)).toBeNull();
  // A row follows only a successful store, so the refused copies have left none.
  expect(await listRows()).toEqual([]);
  expect(log.at(-1)?.args[0]).toBe(`Fail to cache file '${url}' in Cache API`);
});

it('stores in the page of a shared experience only what is meant for it', async () => {
  EnvironmentService.applicationKind = 'embedded-experience';
  // Storing is off here, so the address comes back as it was given, with its query, and not as the
  // key.
  expect(await FetchService.downloadFile(`${url}?k=1`, null, cacheFirst)).toBe(`${url}?k=1`);
  await read(networkFirst);
  expect(await caches.keys()).toEqual([]);
  await read({ ...networkFirst, enabledForXPWeb: true });
  expect(await caches.keys()).toEqual(['experiences/X1']);
  expect(await FetchService.getFileFromCache(url, cache)).toBeNull();
});

it('reads pictures from data addresses without storing them, and no other data', async () => {
  expect(await read(networkFirst, `data:image/png;base64,${btoa('dots')}`)).toBe('dots');
  expect(await caches.keys()).toEqual([]);
  // Such an address is cleaned to nothing, and fetchFromNetwork throws before a request goes out.
  await expect(read(networkFirst, 'data:text/html,hello')).rejects.toThrow('Cannot fetch');
});

it('signs the address and cleans its path, but neither its query nor encoded slashes', async () => {
  ResourceService.setCredentials('https://files.test/X1', { Key: 'secret' });
  onTestFinished(() => ResourceService.clearCredentials('https://files.test/X1'));
  await FetchService.fetch(new Request(url));
  // The double slash and the step through b vanish from the path, while %2F stays encoded and the
  // query goes out unchanged.
  await FetchService.fetch('https://a.test//b/../c%2Fd.png?u=https%3A%2F%2Fa.b%2Fc');
  expect(server.requests).toEqual([
    `${url}?Key=secret`,
    'https://a.test/c%2Fd.png?u=https%3A%2F%2Fa.b%2Fc',
  ]);
});

it('keeps the signature of headless content out of its messages', async () => {
  const options = { ...cacheFirst, cachedDataType: CachedDataType.HCMS };
  await expect(FetchService.downloadFile(`${url}2?Key=secret`, null, options)).rejects.toThrow(
    `Fail to download file '${url}2' 404 (Not Found)`,
  );
});

// The body is two chunks of 3,000,000 bytes. With an encoding, content-length isn't taken for the
// total, but x-file-size is. A total of 4 that proves too small is raised to the 6 that have come.
// Without a usable total there is a single report, 1 of 1, noted as "end".
it.each([
  [{ 'content-length': '6000000' }, ['3/6', '6/6']],
  [{ 'content-length': '2', 'content-encoding': 'br', 'x-file-size': '6000000' }, ['3/6', '6/6']],
  [{ 'content-length': '2', 'content-encoding': 'br' }, ['end']],
  [{ 'content-length': '4000000' }, ['3/4', '6/6']],
  [{}, ['end']],
])('reports the megabytes of a body with the headers %o as %o', async (headers, expected) => {
  server.files[url] = () => {
    const start = (controller: ReadableStreamDefaultController) => {
      [1, 2].forEach(() => controller.enqueue(new Uint8Array(3e6)));
      controller.close();
    };
    return new Response(new ReadableStream({ start }), { headers });
  };
  // NetworkOnly reports from a clone, NetworkFirst from the body on its way to the store. Both
  // must give the same reports, none of them twice, and leave a response that can still be read.
  for (const options of [cache, networkFirst]) {
    const reports: string[] = [];
    const response = await FetchService.fetch(url, null, options, (progress) => {
      const { receivedLength: received, contentLength: total } = progress;
      reports.push(received === 1 && total === 1 ? 'end' : `${received / 1e6}/${total / 1e6}`);
    });
    expect(reports).toEqual(expected);
    expect((await response.blob()).size).toBe(6e6);
  }
});

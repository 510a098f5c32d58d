import { onTestFinished, vi } from 'vitest';
import { installLocalFileFetch } from './local-file-fetch';

const fetchFromNetwork = vi.fn(async () => new Response('from the network'));

/** Stands for the web view's request object on a device: the files of the map, and no others. */
function offerFiles(files: Record<string, string>): void {
  class LocalFileRequest {
    status = 0;
    statusText = '';
    response: ArrayBuffer | null = null;
    onload?: () => void;
    onerror?: (event: Event) => void;
    private text: string | undefined;

    open(_method: string, address: string): void {
      this.text = files[address];
    }

    send(): void {
      if (this.text === undefined) {
        this.onerror?.(new ProgressEvent('error'));
        return;
      }
      this.response = new TextEncoder().encode(this.text).buffer;
      this.onload?.();
    }

    getResponseHeader(): null {
      return null;
    }
  }
  const { fetch } = globalThis;
  vi.stubGlobal('XMLHttpRequest', LocalFileRequest);
  globalThis.fetch = fetchFromNetwork;
  installLocalFileFetch();
  onTestFinished(() => {
    globalThis.fetch = fetch;
    vi.unstubAllGlobals();
  });
}

it('reads a local file as callers read any other response', async () => {
  offerFiles({ 'media://data/my file.json?disable-sw=true': '{"a":1}' });
  const response = await fetch('media://data/my%20file.json?disable-sw=true');
  expect(response).toMatchObject({ ok: true, status: 0 });
  expect(response.headers.get('content-type')).toBe('application/json');
  expect((await response.clone().blob()).type).toBe('application/json');
  expect(await response.text()).toBe('{"a":1}');
  expect(await response.json()).toEqual({ a: 1 });
});

it.each([
  ['media://fonts/Title.kvf?disable-sw=true', 'font/ttf'],
  ['file:///fonts/Title.KVO', 'font/otf'],
  ['file:///fonts.v2/Title', null],
])('takes the type of "%s" from its extension', async (address, expected) => {
  offerFiles({ [address]: 'x' });
  const response = await fetch(new Request(address));
  expect(response.headers.get('content-type')).toBe(expected);
});

it('asks for a name with a percent sign in a form that can be decoded', async () => {
  offerFiles({ 'media:///100%25 é %233.svg': 'drawing' });
  const response = await fetch('media:///100%25%20%C3%A9%20%233.svg');
  expect(await response.text()).toBe('drawing');
});

it('fails for a file that can not be read', async () => {
  offerFiles({});
  await expect(fetch('file:///missing.png')).rejects.toMatchObject({ type: 'error' });
});

it('hands everything else to the page as it came', async () => {
  offerFiles({});
  const options = { method: 'POST' };
  await fetch('/api', options);
  expect(fetchFromNetwork).toHaveBeenCalledExactlyOnceWith('/api', options);
});

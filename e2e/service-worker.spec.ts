/*
 * Puts a ten-character text into caches under an address that the host also serves as a picture,
 * then fetches that address to see who answers: the text means a cache, the picture the server.
 * Storing a copy comes first in each test and also waits until the service worker controls the
 * page, as it could not answer before.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { it } from './support/player';

/** Stores the text "0123456789" under an address for which the player's host has a file of its own. */
async function storeCopy(page: Page, ...cacheNames: string[]): Promise<void> {
  await page.waitForFunction(() => navigator.serviceWorker.controller !== null);
  await page.evaluate(async (names) => {
    for (const name of names) {
      await (await caches.open(name)).put('/assets/icon.svg', new Response('0123456789'));
    }
  }, cacheNames);
}

function read(
  page: Page,
  query = '',
  init: { cache?: RequestCache; headers?: Record<string, string> } = {},
): Promise<string> {
  return page.evaluate(
    async ([query, init]) => {
      const response = await fetch(`/assets/icon.svg${query}`, init);
      const text = await response.text();
      const range = response.headers.get('content-range');
      // The empty array vanishes in the flattening, so a range is added just where the answer has
      // one: "234, bytes 2-4/10" against plain "0123456789".
      return text.includes('<svg') ? 'from the server' : [text, range ?? []].flat().join(', ');
    },
    [query, init] as const,
  );
}

it('answers from downloaded content, unless the server itself is asked for', async ({ page }) => {
  // Copies in caches with these names must not be used, although the address matches.
  await storeCopy(page, 'experiences/X1-tmp', 'data/cdk/X1/other', 'binaries/snapshots');
  expect(await read(page)).toBe('from the server');
  await storeCopy(page, 'hcms/assets');
  expect(await read(page, '?Signature=expired')).toBe('0123456789');
  expect(await read(page, '?disable-sw=true&Signature=1')).toBe('from the server');
  expect(await read(page, '', { cache: 'no-cache' })).toBe('from the server');
  expect(await read(page, '', { headers: { authorization: 'Bearer 1' } })).toBe('from the server');
});

it('answers beside a cache that has fallen silent, and waits for a busy one of the address', async ({
  page,
}) => {
  await storeCopy(page, 'experiences/silent');
  const [worker] = page.context().serviceWorkers();
  // Changes the caches object of the worker alone; the page stores its copies through its own,
  // undelayed. A name without a delay gives undefined, which the timer takes as 0.
  await worker.evaluate(() => {
    const open = caches.open.bind(caches);
    const silence = () => new Promise<never>(() => undefined);
    const silent = { match: silence } as unknown as Cache;
    const delays: Record<string, number> = { 'hcms/assets': 1500 };
    caches.open = async (name) => {
      await new Promise((resolve) => setTimeout(resolve, delays[name]));
      return name === 'experiences/silent' ? silent : open(name);
    };
    caches.match = silence;
  });
  expect(await read(page)).toBe('from the server');
  await storeCopy(page, 'hcms/assets');
  expect(await read(page)).toBe('0123456789');
});

it('answers with the range that is asked for', async ({ page }) => {
  await storeCopy(page, 'experiences/assets');
  // Both ends count, an end past the last byte is cut to 9, and a leading minus asks for the last
  // bytes. Two ranges at once get the whole text.
  for (const [range, answer] of [
    ['2-4', '234, bytes 2-4/10'],
    ['7-', '789, bytes 7-9/10'],
    ['8-99', '89, bytes 8-9/10'],
    ['-2', '89, bytes 8-9/10'],
    ['0-1,4-5', '0123456789'],
  ]) {
    expect(await read(page, '', { headers: { range: `bytes=${range}` } })).toBe(answer);
  }
});

it('takes the page over again after a forced reload', async ({ page }) => {
  await storeCopy(page, 'experiences/assets');
  const session = await page.context().newCDPSession(page);
  await Promise.all([
    page.waitForEvent('load'),
    session.send('Page.reload', { ignoreCache: true }),
  ]);
  // A reload past the cache leaves the page without its worker at first, so the answer is polled.
  await expect.poll(() => read(page)).toBe('0123456789');
});

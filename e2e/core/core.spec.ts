import { fileURLToPath } from 'node:url';
import type { Browser } from 'playwright-core';
import { expect, onTestFinished } from 'vitest';
import { serveBundle } from '../../scripts/page-bundle.js';
import { it } from '../support/player';

/** Opens a minified bundle of the core with one small element type. */
async function openLamps(browser: Browser) {
  const server = await serveBundle(fileURLToPath(new URL('lamps.page.ts', import.meta.url)));
  const page = await browser.newPage();
  onTestFinished(async () => {
    await page.close();
    server.close();
  });
  await page.goto(server.address);
  const call = (code: string) =>
    page.evaluate(`import('./main.js').then((lamps) => lamps.${code})`);
  return { page, call };
}

it('reaches and describes declared members when the build has renamed everything', async ({
  browser,
}) => {
  const { call } = await openLamps(browser);
  expect(await call('turn(140)')).toMatchObject({
    functionName: expect.not.stringContaining('Lamp'),
    label: '100',
    metadata: {
      className: 'Lamp',
      brightness: { 'kv:dataType': 'property', 'kv:origin': 'DimmingBehavior' },
      dim: { 'kv:dataType': 'action', 'kv:params': ['level'] },
      raiseTurned: { 'kv:name': 'Turned', 'kv:params': ['angle'] },
    },
  });
});

// The browser can collect an object only when no registry, index or list of listeners holds it.
it('lets go of 10,000 disposed elements with their bindings, animations and listeners', async ({
  browser,
}) => {
  const { page, call } = await openLamps(browser);
  await call('comeAndGo(10000)');
  // The browser itself may hold an object for a moment; what the player holds outlasts every collection.
  const collectAndCount = () => page.requestGC().then(() => call('countObjects()'));
  // Each has a binding; every second one has a converted value too, with a binding of its own.
  await expect.poll(collectAndCount).toEqual({ made: 30_000, alive: 0, registered: 1 });
});

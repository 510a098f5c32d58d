/*
 * Cuts an update off after 0, 1, 2 and more writes, until one run gets through, and checks each
 * time that the player shows the new version whole without its server. Wrappers around the page's
 * storage methods count the writes and throw once the allowance is used up. A second test removes
 * a single cached file and checks that an update fetches just that one.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { signIn } from '../dev/cloud/node/sign-in';
import { type DeviceKind, dataFolders } from '../dev/devices/device';
import { findButton, findCards } from './support/dashboard';
import { useDevice } from './support/device';
import { readTable } from './support/log';
import { it } from './support/player';
import { asset, experience, scene, text } from './support/stored';

/**
 * The object that the init script hangs on the window, declared so that callbacks run in the page
 * can name it.
 */
declare const power: { stepsLeft: number };

/**
 * Lets the page write only so many times more once an update has arrived, neither to its own storage nor to
 * a disk. Nothing of the old version is touched before.
 */
function limitPower(): void {
  // The function is sent to the page as source text, so it may use nothing from outside. It runs
  // anew on every load, which puts the allowance back to Infinity.
  const power = { stepsLeft: Infinity, hasArrived: false };
  const watch = (owner: object, name: string, isStep = (..._values: unknown[]) => true) => {
    const methods = owner as Record<string, (...values: unknown[]) => unknown>;
    const method = methods[name];
    methods[name] = function (...values) {
      // The order matters: writes that are no steps, or come before the arrival, must not lower
      // the count. It stays below zero after the cut, so later steps fail as well.
      if (isStep(...values) && power.hasArrived && --power.stepsLeft < 0) {
        throw new Error('The power is off.');
      }
      // This stands after the check, so the write that records the arrival is not counted itself.
      power.hasArrived ||= Boolean((values[0] as { arrivedUpdate?: object })?.arrivedUpdate);
      // Native methods need their own receiver, hence a plain function above and not an arrow.
      return method.apply(this, values);
    };
  };
  const isDiskWrite = (...values: unknown[]) => /\/disk\/(remove|rename)\b/.test(values.join());
  watch(window, 'fetch', isDiskWrite);
  watch(XMLHttpRequest.prototype, 'open', isDiskWrite);
  watch(Cache.prototype, 'put');
  watch(Cache.prototype, 'delete');
  watch(CacheStorage.prototype, 'delete');
  watch(IDBObjectStore.prototype, 'put', (value) => Object(value).cacheVersion !== undefined);
  // The page gets the same object that the wrappers read, so setting stepsLeft from a test takes
  // effect at once.
  Object.assign(window, { power });
}

/** Its text and its picture tell the version. */
function createVersion(version: number) {
  const name = `Version ${version}`;
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="9" height="9" id="${name}"/>`;
  // The address is the same in all versions; only the content behind it changes. A file left over
  // from an old version would therefore show up.
  const picture = asset('Image', 'Drawing', { properties: { source: 'player://data/drawing' } });
  const items = [text(name, { box: { y: 100 } }), picture];
  return [experience([scene('Home', items)]), { drawing }] as const;
}

async function readVersion(page: Page): Promise<string[]> {
  const picture = page.locator('korvel-image img[src]').first();
  await picture.waitFor({ state: 'attached' });
  // Some devices only let the page read their files.
  const drawing = await picture.evaluate(async ({ src }: HTMLImageElement) =>
    (await fetch(src)).text(),
  );
  // The pattern runs to the last quotation mark, so the id has to remain the last attribute of the
  // drawing.
  return [await page.locator('korvel-text').innerText(), /id="(.*)"/.exec(drawing)![1]];
}

it.for<DeviceKind | 'browser'>(['browser', ...(Object.keys(dataFolders) as DeviceKind[])])(
  'plays one whole version after a power cut at any step of an update (%s)',
  { timeout: 300_000 },
  async (kind, { page, address, cloud, expectedErrors }) => {
    expectedErrors.push(/The power is off|Fail(ed)? to |net::ERR_|Version mismatch/);
    await signIn(page, cloud);
    await page.addInitScript(limitPower);
    if (kind !== 'browser') {
      await useDevice(page, kind);
    }
    const card = findCards(page);
    const openCard = async () => {
      await page.goto(`${address}dashboard?splashscreen=false`);
      await card.tap();
    };
    cloud.storage.publish(...createVersion(0));
    await openCard();
    await findButton(card, 'Download').tap();
    await findButton(card, 'Play').waitFor();

    let isFinished = false;
    // With an allowance of 0 the first write fails, with 1 the second, and so on. The loop ends
    // with the first allowance that covers the whole update.
    for (let steps = 0; !isFinished; steps++) {
      const version = steps + 1;
      cloud.storage.publish(...createVersion(version));
      await openCard();
      // This has to follow the loading of the dashboard, which would reset it.
      await page.evaluate((steps) => void (power.stepsLeft = steps), steps);
      await findButton(card, 'Update').tap();
      const ending = await page.waitForFunction(() => {
        const isDone = /^\W*play_circle/.test(document.querySelector('.actions')!.textContent);
        // False keeps the wait going. A cut is looked for first, so an update that lost a write
        // never counts as finished.
        return power.stepsLeft < 0 ? 'cut off' : isDone && 'finished';
      });
      isFinished = (await ending.jsonValue()) === 'finished';

      const reconnect = cloud.fail('refuse');
      await page.goto(`${address}player?id=xp&splashscreen=false`);
      const expected = `Version ${version}`;
      // The new version is expected even after 0 steps, because it had arrived before the cut. A
      // mixture such as a new text with an old picture fails.
      expect(await readVersion(page), `after ${steps} steps`).toEqual([expected, expected]);
      reconnect();
    }
  },
);

it('offers to bring back what a power cut has taken, and fetches nothing else', async ({
  signedInPage: page,
  cloud,
  address,
}) => {
  const card = findCards(page);
  const [stored, { drawing }] = createVersion(1);
  cloud.storage.publish(stored, { drawing, other: drawing });
  await page.reload();
  await card.tap();
  await findButton(card, 'Download').tap();
  await findButton(card, 'Play').waitFor();
  await page.evaluate(async () => {
    const cache = await caches.open('experiences/xp');
    const keys = await cache.keys();
    // Only this entry is lost; the other file stays in the cache and must not be fetched again.
    await cache.delete(keys.find(({ url }) => url.endsWith('/drawing'))!);
  });

  await findButton(card, 'Play').tap();
  await readVersion(page);
  const readRecord = async () => (await readTable<object>(page, 'Experiences', 'experiences'))[0];
  await expect.poll(readRecord).toMatchObject({ missingResource: true });
  await page.goto(`${address}dashboard?splashscreen=false`);
  await card.tap();
  await findButton(card, 'Play').waitFor();
  // Playing without the file may already have asked for it, so the count starts here and not at
  // zero.
  const before = cloud.requestsTo('drawing').length;
  await findButton(card, 'Update').tap();
  await findButton(card, 'Update').waitFor({ state: 'detached' });
  await findButton(card, 'Play').waitFor();
  expect(cloud.requestsTo('drawing')).toHaveLength(before + 1);
  expect(cloud.requestsTo('other')).toHaveLength(1);
});

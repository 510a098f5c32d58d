/*
 * Follows the player through its start: splash screen, log, features added for lacking engines,
 * and the treatment of iPhones. The `page` fixture has already opened the login screen when a test
 * begins, so tests that change the browser's surroundings add an init script and then reload.
 */
import { expect } from 'vitest';
import { version } from '../package.json';
import { readLog } from './support/log';
import { it } from './support/player';

it('opens as the released version, with the splash screen over the login screen', async ({
  page,
  address,
}) => {
  // Unlike the fixture's address, this one doesn't turn the splash screen off.
  await page.goto(address);
  await page.getByText(`Version ${version}`).waitFor();
  await page.getByText('Version').waitFor({ state: 'detached' });
  await page.getByRole('heading', { name: 'Log in' }).waitFor();
  expect(page.url()).toBe(`${address}login`);
});

it('keeps its log, and what is written to the console, on the device', async ({ page }) => {
  const printed: string[] = [];
  page.on('console', (message) => printed.push(message.text()));
  await page.getByRole('main').waitFor();
  await page.evaluate(() => console.warn('something odd'));
  // Entries reach the database with a delay, and others may lie between these two.
  await expect
    .poll(() => readLog(page))
    .toEqual(
      expect.arrayContaining([
        expect.objectContaining({ origin: 'player', args: ['Initializing application'] }),
        expect.objectContaining({ level: 'warning', origin: 'console', args: ['something odd'] }),
      ]),
    );
  // The warning went to the log instead of the browser's console.
  expect(printed).toEqual([]);
});

it('brings what an engine lacks that knows promises with resolvers', async ({ page }) => {
  await page.addInitScript(() => {
    Reflect.deleteProperty(ArrayBuffer.prototype, 'transferToFixedLength');
  });
  await page.reload();
  await page.getByRole('heading', { name: 'Log in' }).waitFor();
  const hasMember = () => 'transferToFixedLength' in ArrayBuffer.prototype;
  // The member was deleted before the page's own scripts ran, so its presence shows that the
  // player supplied it.
  expect(await page.evaluate(hasMember)).toBe(true);
});

it('keeps its size on iPhones, and begins anew when they show a page again that they have kept', async ({
  page,
}) => {
  await page.addInitScript(() => {
    const phone = { userAgent: 'Mozilla/5.0 (iPhone) AppleWebKit', vendor: 'Apple Computer, Inc.' };
    for (const [name, value] of Object.entries(phone)) {
      // These are getters on the prototype, which an assignment wouldn't replace; an own property
      // hides them.
      Object.defineProperty(navigator, name, { value });
    }
  });
  await page.reload();
  await page.getByRole('heading', { name: 'Log in' }).waitFor();
  expect(await page.locator('meta[name=viewport]').getAttribute('content')).toMatch(
    /maximum-scale=1$/,
  );
  // The wait begins before the events are sent, or a quick reload could be missed.
  const start = page.waitForEvent('load');
  await page.evaluate(() => {
    for (const type of ['pagehide', 'pageshow']) {
      // With `persisted` set, the events look like a page being kept and then restored from the
      // browser's cache.
      dispatchEvent(new PageTransitionEvent(type, { persisted: true }));
    }
  });
  await start;
  await page.getByRole('heading', { name: 'Log in' }).waitFor();
});

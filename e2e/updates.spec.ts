/*
 * Updates an installed experience under good and bad conditions, and checks that the device ends
 * up with one whole version. Each version writes its number into all its files and into the width
 * of its picture, so the files in the browser's cache and the picture on the page both tell where
 * they come from. The long test publishes a version, disturbs the cloud, updates by hand or by
 * job, and compares the device with the last update that reported success.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { signIn } from '../dev/cloud/node/sign-in';
import type { Trouble } from '../dev/cloud/troubles';
import { findButton, findCards } from './support/dashboard';
import { useDevice } from './support/device';
import { giveJob, openPlayer } from './support/jobs';
import { it } from './support/player';
import { asset, experience, scene, text } from './support/stored';

/** All its files name the version, which is also the width of its pictures. */
function createVersion(version: number) {
  const title = `Version ${version}`;
  const drawing = `<svg xmlns="http://www.w3.org/2000/svg" width="${version}" height="9" id="${title}"/>`;
  const picture = asset('Image', 'Drawing', { properties: { source: 'player://data/a.svg' } });
  // Only "a.svg" is shown. The other two files are there to be fetched, and to betray an update
  // that stopped halfway.
  const home = scene('Home', [text(title, { box: { y: 100 } }), picture]);
  return [experience([home]), { 'a.svg': drawing, 'b.svg': drawing, 'c.txt': title }] as const;
}

/** Those that the files on the device name: more than one would be a mixture. */
function readInstalledVersions(page: Page): Promise<number[]> {
  return page.evaluate(async () => {
    const cache = await caches.open('experiences/xp');
    const copies = await Promise.all((await cache.keys()).map((key) => cache.match(key)));
    const texts = await Promise.all(copies.map((copy) => copy!.text()));
    // Equal numbers fall together, so a whole version gives a list of one. A file that names no
    // version adds a NaN, which fails the comparison too.
    return [...new Set(texts.map((text) => Number(/Version (\d+)/.exec(text)?.[1])))];
  });
}

it('shows the new pictures when a device plays an experience again after an update', async ({
  page,
  cloud,
  address,
}) => {
  await signIn(page, cloud);
  await useDevice(page, 'phone');
  cloud.storage.publish(...createVersion(10));
  await page.goto(`${address}dashboard?splashscreen=false`);
  const card = findCards(page);
  const picture = page.locator('korvel-image img[src]').first();
  // The natural width is that of the file and not of its box on the page, so it tells the version:
  // 10 or 20.
  const readWidth = () => picture.evaluate((image: HTMLImageElement) => image.naturalWidth);
  await card.tap();
  await findButton(card, 'Download').tap();
  await findButton(card, 'Play').tap();
  await expect.poll(readWidth).toBe(10);

  await page.goBack();
  await card.waitFor();
  // The same id as before, so this is an update and not a second experience.
  cloud.storage.publish(...createVersion(20));
  await findButton(page, 'Refresh').tap();
  await card.tap();
  await findButton(card, 'Update').tap();
  // The text starts with the name of the icon, then the label. It matches once Play has become the
  // first action.
  await expect.poll(() => card.locator('.actions').innerText()).toMatch(/^\S+\sPlay/);
  await findButton(card, 'Play').tap();
  await page.getByText('Version 20').waitFor();
  await expect.poll(readWidth).toBe(20);
});

it('updates one experience from two tabs at once', async ({
  signedInPage: page,
  cloud,
  address,
}) => {
  cloud.storage.publish(...createVersion(1));
  await page.reload();
  await findCards(page).tap();
  await findButton(findCards(page), 'Download').tap();
  await findButton(findCards(page), 'Play').waitFor();
  cloud.storage.publish(...createVersion(2));
  // Tabs of one context share their storage, so both updates work on the same files.
  const tabs = [page, await page.context().newPage()];
  for (const tab of tabs) {
    await tab.goto(`${address}dashboard?splashscreen=false`);
    await findCards(tab).tap();
  }

  // Half a second for each file makes sure that the two updates overlap.
  cloud.fail({ delay: 500 }, { only: '/Files/' });
  await Promise.all(tabs.map((tab) => findButton(findCards(tab), 'Update').tap()));
  for (const tab of tabs) {
    const actions = findCards(tab).locator('.actions');
    await expect.poll(() => actions.innerText()).toMatch(/^\S+\sPlay/);
  }
  expect(cloud.requestsTo('a.svg')).toHaveLength(2);
  expect(await readInstalledVersions(page)).toEqual([2]);
});

/** What can go wrong, and the button or job that then ends it; without one it ends by itself. */
const troubles: [trouble: Trouble, isEndless?: boolean][] = [
  [{ delay: 100 }],
  ['refuse'],
  ['portal'],
  [{ status: 200, body: { error: 'Busy' } }],
  ['lose reply'],
  ['silence', true],
  [{ status: 500 }],
];
/** The files, one of them, the stored file, and the credentials for all. */
const places = ['/Files/', 'b.svg', '.json', '/experience/'];

/** With "UPDATES=300" it takes a quarter of an hour. A stall that nobody cancels would take a minute more. */
const count = Number(process.env['UPDATES'] ?? 20);

/**
 * The test's name holds both promises: no mixture after a failure, and no success reported for an
 * old version.
 */
const story =
  'leaves one whole version after each update on a bad network, and the newest when it says so';

it(
  story,
  { timeout: count * 10_000 },
  async ({ signedInPage: page, cloud, address, expectedErrors }) => {
    // The troubles make requests fail on purpose, so errors of these kinds must not fail the test.
    expectedErrors.push(/Fail|Request|net::ERR_|status of/);
    const card = findCards(page);
    const done = card.locator('.actions').filter({ hasText: /^\s*play_circle_filled/ });
    const confirm = findButton(page.getByRole('alertdialog'), 'OK');

    async function updateByHand(isEndless?: boolean): Promise<boolean> {
      await findButton(card, 'Update').tap();
      // This trouble does not end by itself. The update is cancelled, and must be on offer again.
      if (isEndless) {
        await findButton(card, 'Cancel').tap();
        await findButton(card, 'Update').waitFor();
        return false;
      }
      // Either the dialog that reports a failure or the Play action ends the update, whichever
      // comes first.
      await confirm.or(done).first().waitFor();
      if (!(await confirm.isVisible())) return true;
      await confirm.tap();
      return false;
    }

    async function updateByJob(isEndless?: boolean): Promise<boolean> {
      const job = giveJob(cloud, 'UPDATE_EXP id=xp');
      if (isEndless) {
        // Cancelled only once the job has been scheduled, so that there is something to cancel.
        await expect.poll(() => job.Status).toBe('SCHEDULED');
        giveJob(cloud, `UPDATE_EXP_CANCEL jobid=${job.JobId}`);
      }
      // The first event of this job whose name starts so is its outcome. A cancelled job has to
      // report one as well.
      const findEnd = () =>
        cloud.monitoring
          .eventsOf(job)
          .map(({ EventName }) => EventName)
          .find((name) => /^pushExperience/.test(name));
      await expect.poll(findEnd).toBeDefined();
      return findEnd() === 'pushExperienceSucceeded';
    }

    // Version 0 is installed without trouble, so that even a first update that fails leaves
    // something to compare with.
    cloud.storage.publish(...createVersion(0));
    await openPlayer(page, cloud, address);
    await card.tap();
    await findButton(card, 'Download').tap();
    await done.waitFor();

    const outcomes = new Set<boolean>();
    for (let version = 1, installed = 0; version <= count; version++) {
      cloud.storage.publish(...createVersion(version));
      await findButton(page, 'Refresh').tap();
      await findButton(card, 'Update').waitFor();
      // Seven troubles and four places have no common factor, so 28 versions meet each pair once.
      // Version 5, for example, gets the silence at "b.svg", and is updated by hand as 5 is no
      // multiple of 3.
      const [trouble, isEndless] = troubles[version % troubles.length];
      const only = places[version % places.length];
      cloud.fail(trouble, { only });
      const isByJob = version % 3 === 0;
      const isUpdated = await (isByJob ? updateByJob : updateByHand)(isEndless);
      // Ends the trouble before the next round, whose refresh has to succeed.
      cloud.recover();
      // A request for credentials outlives its cancel for minutes, and a browser has six lines to a host.
      if (isEndless) cloud.http.closeAllConnections();

      const circumstances = `${JSON.stringify(trouble)} at ${only}, ${isByJob ? 'by job' : 'by hand'}`;
      // Moves on only with a reported success: if 4 succeeds and 5 fails, the device must still
      // hold all of 4.
      if (isUpdated) installed = version;
      expect(await readInstalledVersions(page), `${version}: ${circumstances}`).toEqual([
        installed,
      ]);
      outcomes.add(isUpdated);
    }
    // Both outcomes must have occurred, or the loop would have tested only successes or only
    // failures.
    expect(outcomes.size).toBe(2);
  },
);

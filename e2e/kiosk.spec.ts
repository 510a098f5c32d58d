/*
 * Publishes a small experience, opens it once in the player, and then starts the same page as a
 * kiosk under different conditions. The tests set faults in the served cloud or stop the page's
 * clock, and watch what is shown and which scripts are fetched. The first visit must be finished
 * before any of this, because the later starts rely on what it has left in the browser.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { signIn } from '../dev/cloud/node/sign-in';
import type { ServedCloud } from '../dev/cloud/node/served-cloud';
import { it } from './support/player';
import { watchScripts } from './support/scripts';
import { experience, scene, text } from './support/stored';

async function download(page: Page, address: string, cloud: ServedCloud): Promise<void> {
  // Waits for the text at the end, so the caller does not navigate away or break the cloud while
  // the experience is still loading.
  const { id } = cloud.storage.publish(experience([scene('Home', [text('Welcome')])]));
  await page.goto(`${address}player?id=${id}&local=true&splashscreen=false`);
  await page.getByText('Welcome').waitFor();
}

/** Runs in the page. Each load of an experience makes a view of its own. */
function countOpenings(): void {
  // A set, so an element that is found again at the next change of the document counts once. A
  // view that has been removed still counts.
  const views = new Set<Element>();
  Object.assign(window, { views });
  new MutationObserver(() => {
    document.querySelectorAll('korvel-experience').forEach((view) => views.add(view));
  }).observe(document, { childList: true, subtree: true });
}

it('starts its experience untouched, once, whatever is wrong with the cloud', async ({
  signedInPage: page,
  address,
  cloud,
  expectedErrors,
}) => {
  await download(page, address, cloud);
  // An init script runs in each new document before the page's own scripts. Every start therefore
  // has a fresh set and misses no early view.
  await page.addInitScript(countOpenings);
  expectedErrors.push(/Failed to load resource|Fail to get settings|korvel\.example|^\[?agent/i);
  // The order matters: "nothing" comes first, and its start is the one that passes kiosk=true. The
  // others rely on that having been remembered.
  const troubles = {
    nothing: () => undefined,
    'no connection': () => cloud.fail('refuse'),
    'status 500': () => cloud.fail({ status: 500 }),
    'renewal refused': () => cloud.fail({ status: 401 }, { only: '/license/refresh' }),
    portal: () => cloud.fail('portal'),
    silence: () => cloud.fail('silence'),
    'expired tokens': () => {
      // A negative lifetime lets both tokens expire 400 days before they are issued. The sign-in
      // has to follow, so that the page receives such tokens.
      cloud.tokens.lifetimes.session = cloud.tokens.lifetimes.refresh = -400 * 86_400;
      return signIn(page, cloud);
    },
  };
  for (const [name, begin] of Object.entries(troubles)) {
    // Ends the previous trouble, so that each one acts alone.
    cloud.recover();
    await begin();
    // It is told only once that it is a kiosk.
    await page.goto(name === 'nothing' ? `${address}?kiosk=true` : address);
    // The whole text of the page is compared, so a message beside the experience would fail as
    // well.
    await expect.poll(() => page.locator('body').innerText(), { message: name }).toBe('Welcome');
    expect(await page.evaluate('views.size'), name).toBe(1);
  }
});

it('fetches the code of the player while it waits for the cloud, and none of the dashboard', async ({
  signedInPage: page,
  address,
  cloud,
}) => {
  await download(page, address, cloud);
  // The guard's patience never ends.
  await page.clock.install();
  const readNewScripts = await watchScripts(page);
  await page.clock.pauseAt(Date.now() + 60_000);
  cloud.fail('hold');
  // Each reading gives only the scripts that are new, so they are gathered here and a later mark
  // can be sought in all of them.
  const scripts: string[] = [];
  const hasFetched = async (mark: string) => {
    scripts.push(...(await readNewScripts()));
    return scripts.some((script) => script.includes(mark));
  };
  await page.goto(`${address}?kiosk=true`);
  // The marks are texts in the code itself. The dashboard's is sought only after the player's has
  // arrived, while the cloud still holds its answers and no player is on the page.
  await expect.poll(() => hasFetched('Loading experience')).toBe(true);
  expect(await page.locator('korvel-player').count()).toBe(0);
  expect(await hasFetched('korvel-screen-panel')).toBe(false);
  await page.clock.resume();
  cloud.recover();
  await page.getByText('Welcome').waitFor();
});

it('leads to the dashboard by a long touch on the band of the splash screen', async ({
  signedInPage: page,
  address,
  cloud,
  touch,
}) => {
  await download(page, address, cloud);
  // The splash screen stays until the finger has come, however busy the machine is.
  await page.clock.install();
  await page.clock.pauseAt(Date.now() + 60_000);
  await page.goto(`${address}?kiosk=true`);
  const isShown = async (selector: string) => {
    // The clock stands still between polls and gets 10 milliseconds with each, just enough to
    // bring up the splash screen step by step.
    await page.clock.runFor(10);
    return (await page.locator(selector).count()) > 0;
  };
  await expect.poll(() => isShown('korvel-scene')).toBe(true);
  await touch.press({ x: 1200, y: 680 });
  // The finger rests for a full second of the page's time, however long that takes in real time.
  await page.clock.runFor(1000);
  await page.clock.resume();
  // Attached is enough here, as the finger is still down and is lifted only after the dashboard
  // has come.
  await page.locator('korvel-dashboard').waitFor({ state: 'attached' });
  await touch.release();
});

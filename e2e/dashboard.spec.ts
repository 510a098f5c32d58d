/*
 * Drives the dashboard through its list, downloads, search, keyboard, updates and layout, mostly
 * while the cloud or the network misbehaves. The fixture open signs in and publishes a number of
 * exhibits, and a test then changes the cloud's behaviour and looks at which cards, alerts and
 * buttons are left. Failures are switched on after the page has loaded, so that the tests start
 * from a complete list. The layout tests sign in with the staff account instead and measure boxes
 * in several window sizes.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { signIn } from '../dev/cloud/node/sign-in';
import { demoAccount, staffAccount } from '../dev/cloud/services/accounts';
import { Census } from './support/census';
import { findButton, findCard, findCards, findList, publishExhibits } from './support/dashboard';
import { useDevice } from './support/device';
import { tapKeys } from './support/keyboard';
import { it as playerTest } from './support/player';

/**
 * Signs in once, and leaves the number of exhibits to the test. A call returns when the first card
 * has its picture, so the list is loaded by then. Settings that must hold from the first load have
 * to be made before the call.
 */
const it = playerTest.extend<{ open: (exhibits: number) => Promise<void> }>({
  open: async ({ page, cloud, address }, use) => {
    await signIn(page, cloud);
    await use(async (exhibits) => {
      publishExhibits(cloud, exhibits);
      await page.goto(`${address}dashboard?splashscreen=false`);
      await findCard(page, 'Exhibit 0').locator('img[src^="blob:"]').waitFor();
    });
  },
});

/**
 * The fields of a DOMRect are getters that would be lost on the way out of the page; toJSON makes
 * plain values of them, with right and bottom included.
 */
const readBox = (page: Page, selector: string) =>
  page.locator(selector).evaluate((node) => node.getBoundingClientRect().toJSON() as DOMRect);
const readNames = (page: Page) => findCards(page).locator('.bar span').allInnerTexts();
const networkErrors = [/net::ERR_/, /Fail to /];

/**
 * The buttons of a card are reached by tapping it first. Play takes the place of Download when the
 * files are there, so waiting for it means waiting for the end of the download.
 */
async function download(page: Page, name: string): Promise<void> {
  const card = findCard(page, name);
  await card.tap();
  await findButton(card, 'Download').tap();
  await findButton(card, 'Play').waitFor();
}

it('lists and plays what is downloaded while the cloud refuses connections', async ({
  page,
  cloud,
  open,
  expectedErrors,
}) => {
  expectedErrors.push(...networkErrors);
  await open(3);
  await download(page, 'Exhibit 0');
  cloud.fail('refuse');
  await page.reload();

  const card = findCard(page, 'Exhibit 0');
  const picture = card.locator('img[src^="blob:"]');
  // The natural width is 0 until the picture is decoded, so 600 proves more than the presence of
  // the element.
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBe(600);
  expect(await readNames(page)).toEqual(['Exhibit 0']);
  await page.getByRole('alert').getByText('Code: 20303').waitFor();
  await card.tap();
  await findButton(card, 'Play').tap();
  await page.getByText('Leave').waitFor();
  expect(await page.getByRole('alert').count()).toBe(0);
});

it('lists what is downloaded when the cloud never answers', async ({ page, cloud, open }) => {
  // Installed before the page loads, so that the page's timers run on the clock that is moved
  // forward below.
  await page.clock.install();
  await open(2);
  await download(page, 'Exhibit 1');
  // A held request gets no answer, as opposed to a refused one, which fails at once.
  cloud.fail('hold', { only: '/experiences' });
  await page.reload();
  await expect.poll(() => readNames(page)).toEqual(['Exhibit 1']);
  const refresh = findButton(page, 'Refresh');
  expect(await refresh.isDisabled()).toBe(true);
  // Jumps over the time limit of the request instead of waiting for it. The error then appears and
  // Refresh can be pressed again.
  await page.clock.fastForward(30_000);
  await page.getByText('Code: 20303').waitFor();
  expect(await refresh.isDisabled()).toBe(false);
  // Nobody presses Refresh after this: the complete list has to come by itself.
  cloud.recover();
  await expect.poll(() => readNames(page)).toEqual(['Exhibit 0', 'Exhibit 1']);
});

it('keeps its list when the cloud fails while a search hides it', async ({
  page,
  cloud,
  open,
  expectedErrors,
}) => {
  expectedErrors.push(/status of 500/);
  await open(3);
  await download(page, 'Exhibit 1');
  await page.getByPlaceholder('Search').fill('nothing');
  await expect.poll(() => readNames(page)).toEqual([]);
  // The failure arrives while the search leaves no card on screen.
  cloud.fail({ status: 500 }, { only: '/experiences' });
  await findButton(page, 'Refresh').tap();
  await page.getByText('Code: 20303').waitFor();
  await page.getByPlaceholder('Search').fill('');
  // All three are back, not just the downloaded one, so the failed refresh has not replaced the
  // list that was already known.
  await expect.poll(() => readNames(page)).toEqual(['Exhibit 0', 'Exhibit 1', 'Exhibit 2']);
});

it('does what the first press asks for, however often one presses', async ({
  page,
  cloud,
  open,
  touch,
}) => {
  // Slow enough for the second and third press to fall into the running download.
  cloud.storage.secondsPerDownload = 3;
  await open(1);
  const card = findCard(page, 'Exhibit 0');
  await card.tap();
  // The place is measured once, since the button changes after the first press. The later taps hit
  // whatever stands there by then, and must not cancel the download.
  const download = (await findButton(card, 'Download').boundingBox())!;
  for (let count = 0; count < 3; count++) {
    await touch.tap({ x: download.x + download.width / 2, y: download.y + download.height / 2 });
  }
  await findButton(card, 'Play').waitFor();

  // The place of Delete is noted while the card is open, and Details closes the card again. The
  // first press of the double click then opens it, and the second lands where Delete appears. Play
  // can be tapped afterwards only if nothing was deleted.
  const { x, y, width, height } = (await findButton(card, 'Delete').boundingBox())!;
  await findButton(card, 'Details').tap();
  await findButton(card, 'Delete').waitFor({ state: 'detached' });
  await page.mouse.dblclick(x + width / 2, y + height / 2, { delay: 50 });
  await findButton(card, 'Play').tap();
  await page.getByText('Leave').waitFor();
});

it('keeps its list without a network, says so once, and refreshes when it is back', async ({
  page,
  cloud,
  open,
  expectedErrors,
}) => {
  expectedErrors.push(...networkErrors);
  await open(1);
  await page.context().setOffline(true);
  await page.getByText('You are offline').waitFor();
  await findButton(page, 'Refresh').tap();
  await findButton(page, 'Refresh').tap();
  // Two presses of Refresh without a network must leave one alert, not two.
  await expect.poll(() => page.getByText('Code: 20302').count()).toBe(1);
  expect(await readNames(page)).toEqual(['Exhibit 0']);

  // Published while the page is offline, so the new card can appear only through a refresh after
  // the network is back, which no one asks for by hand.
  publishExhibits(cloud, 2);
  await page.context().setOffline(false);
  await findCard(page, 'Exhibit 1').waitFor();
  await expect.poll(() => page.getByRole('alert').count()).toBe(0);
});

it('offers to retry a failed download, and then marks the card', async ({
  page,
  cloud,
  open,
  expectedErrors,
}) => {
  expectedErrors.push(/status of 500/, /Fail to /);
  await open(1);
  const card = findCard(page, 'Exhibit 0');
  // Limits the failure to the files with this ending, so the list and its pictures are not
  // affected.
  cloud.fail({ status: 500 }, { only: '.kvx' });
  await card.tap();
  await expect.poll(() => card.innerText()).toContain('05-03-2024 - 14:07 (UTC)');
  await findButton(card, 'Download').tap();
  // The first failure is dismissed, which puts the mark on the card. The second one is retried
  // from the dialog, after the cloud has recovered.
  await findButton(page, 'OK').tap();
  await card.getByText('Error download').waitFor();
  await findButton(card, 'Download').tap();
  await findButton(page, 'Retry').waitFor();
  cloud.recover();
  await findButton(page, 'Retry').tap();
  await findButton(card, 'Play').waitFor();
});

it('draws few of 1,000 experiences, and keeps a download whose card was away', async ({
  page,
  cloud,
  open,
}) => {
  await open(1000);
  const first = findCard(page, 'Exhibit 0');
  // Long enough for the download to be still running after the whole list has been scrolled.
  cloud.storage.secondsPerDownload = 100;
  await first.tap();
  await findButton(first, 'Download').tap();
  // A first digit from 1 to 9 excludes a progress of 0, so the download is really moving.
  await first.getByText(/Downloading [1-9]/).waitFor();

  // Collects in the page, because cards that are drawn and removed between two calls from outside
  // would be missed. It returns the names of the cards seen and the highest number present at one
  // time.
  const { drawn, most } = await findList(page).evaluate(async (list) => {
    const names = new Set<string | null>();
    let most = 0;
    const note = () => {
      const cards = list.querySelectorAll('korvel-experience-item');
      cards.forEach((card) => names.add(card.ariaLabel));
      most = Math.max(most, cards.length);
    };
    // Takes the cards that are there already; the observer reports later changes only.
    note();
    new MutationObserver(note).observe(list, { childList: true, subtree: true });
    // Jumps by a tenth of the height, so step 10 reaches the end. Further steps stay there, since
    // the browser limits scrollTop, and give the last card time to appear.
    for (let step = 1; !names.has('Exhibit 999'); step++) {
      list.scrollTop = (step * list.scrollHeight) / 10;
      await new Promise((resolve) => setTimeout(resolve, 100));
    }
    return { drawn: [...names], most };
  });
  await findCard(page, 'Exhibit 999').locator('img[src^="blob:"]').waitFor();
  expect(most).toBeLessThanOrEqual(40);
  const asked = cloud.requests.flatMap(
    ({ url }) => /thumbnails\/exhibit-(\d+)/.exec(url)?.[1] ?? [],
  );
  expect(drawn.length).toBeLessThan(500);
  // A picture may be asked for only if its card was drawn, so the asked numbers must be among the
  // drawn names.
  expect(drawn).toEqual(expect.arrayContaining(asked.map((index) => `Exhibit ${index}`)));

  await findList(page).evaluate((list) => list.scrollTo(0, 0));
  // The card was removed while the list stood at its end, and has to show the running progress
  // again when it returns.
  await first.getByText(/Downloading [1-9]/).waitFor();
  // On the smallest card, the progress stands above the button.
  await page.setViewportSize({ width: 320, height: 568 });
  await expect.poll(async () => (await first.boundingBox())?.width).toBeLessThan(140);
  const [card, progress] = [await first.boundingBox(), await first.locator('b').boundingBox()];
  // A smaller value would put the progress above the upper edge of the card.
  expect(progress!.y).toBeGreaterThanOrEqual(card!.y);
  await findButton(first, 'Cancel').tap();
  await findButton(first, 'Download').waitFor();
  // Cancelling is no failure, so no dialog may offer to retry.
  expect(await page.getByRole('alertdialog').count()).toBe(0);
});

it('works by the keyboard alone, and remembers the columns', async ({ page, open }) => {
  await open(3);
  const press = async (...keys: string[]) => {
    for (const key of keys) await page.keyboard.press(key, { delay: 30 });
  };
  // Presses Tab at least once, so asking for the name that has the focus moves on to the next
  // control of that name. The open quote makes it a match of the beginning, which lets names with
  // further text pass.
  const tabTo = async (name: string) => {
    const isThere = async () => (await page.locator(':focus').ariaSnapshot()).includes(`"${name}`);
    do await press('Tab');
    while (!(await isThere()));
  };
  // The picture must not be announced as an image, since the card is named already.
  expect(await findCard(page, 'Exhibit 0').getByRole('img').count()).toBe(0);
  await expect
    .poll(() => page.getByRole('tab').allInnerTexts())
    .toEqual(['My Experiences\n3', 'Shared\n0']);

  await tabTo('Newest');
  await press('Enter');
  await expect.poll(() => readNames(page)).toEqual(['Exhibit 2', 'Exhibit 1', 'Exhibit 0']);
  await tabTo('Columns');
  await press('ArrowLeft');
  expect(await page.evaluate(() => localStorage.getItem('nbExperienceColumns'))).toBe('3');
  // Coming from the toolbar, the first Details belongs to the first card, which is Exhibit 2 in
  // the order just chosen. That is the one downloaded here and left by the filter below.
  await tabTo('Details');
  // Enter opens the card, Tab moves to its first button, and the second Enter starts the download.
  await press('Enter', 'Tab', 'Enter');
  await findButton(page, 'Play').waitFor();

  await findButton(page, 'Filter').press('Enter');
  // Keys pressed before the focus has reached the checkbox would go to another control.
  await page.locator(':focus[type=checkbox]').waitFor();
  await press('Space', 'Tab', 'Space', 'Escape');
  await expect.poll(() => readNames(page)).toEqual(['Exhibit 2']);
  await tabTo('Details');
  await press('Enter');
  await tabTo('Play');
  await press('Enter');
  await page.getByText('Leave').waitFor();
});

it('is searched with the on-screen keyboard of a signage player', async ({
  page,
  cloud,
  open,
  touch,
}) => {
  await useDevice(page, 'brightsign');
  cloud.settings.set(demoAccount, 'keyboard', true);
  // Thirteen exhibits are numbered 0 to 12, so 't 12' fits the last one alone.
  await open(13);
  await page.getByPlaceholder('Search').tap();
  await tapKeys(page, touch, 't 12');
  await expect.poll(() => readNames(page)).toEqual(['Exhibit 12']);
  await tapKeys(page, touch, ['{enter}']);
  await page.locator('korvel-default-virtual-keyboard').waitFor({ state: 'detached' });
});

it('lets the desktop shell download a newer player, until it is cancelled', async ({
  page,
  cloud,
  open,
}) => {
  const device = await useDevice(page, 'desktop');
  cloud.versions.releases.push({ version: '99.0.0', url: 'https://files.example/99/setup.exe' });
  await open(1);
  await findButton(page, 'Check Update').tap();
  await findButton(page.getByRole('alertdialog'), 'Update').tap();
  // The shell gets the folder of the release, without the file name setup.exe.
  await expect
    .poll(() => device.calls)
    .toContainEqual(['update-player', 'https://files.example/99/']);
  await device.emit('update-player-started');
  // 30 of 120 transferred makes the 25 per cent that the progress bar has to state.
  await device.emit('update-player-progress', {}, { transferred: 30, total: 120 });
  await expect.poll(() => page.getByRole('progressbar').getAttribute('aria-valuenow')).toBe('25');
  // Pressed without moving the focus first, so the control that cancels must have it already.
  await page.keyboard.press('Enter');
  await expect.poll(() => device.calls).toContainEqual(['cancel-update-player']);
  await findButton(page, 'About Player').tap();
  await page.getByRole('dialog').getByText(demoAccount.email).waitFor();
});

it('shows a picture that was in view a moment ago without asking for it again', async ({
  page,
  cloud,
  open,
}) => {
  await open(3);
  await expect.poll(() => page.locator('img[src^="blob:"]').count()).toBe(3);
  await page.getByPlaceholder('Search').fill('2');
  await expect.poll(() => readNames(page)).toEqual(['Exhibit 2']);
  // From here a new request for a picture would stay unanswered, so the three pictures can come
  // back only from what the page has kept.
  cloud.fail('hold', { only: 'thumbnails' });
  await page.getByPlaceholder('Search').fill('');
  await expect.poll(() => page.locator('img[src^="blob:"]').count()).toBe(3);
});

it('is covered neither by the environment panel nor by the logs that staff switch on', async ({
  page,
  cloud,
  address,
}) => {
  await signIn(page, cloud, staffAccount);
  await page.goto(`${address}dashboard?splashscreen=false`);
  await findButton(page, 'Player Settings').tap();
  await findButton(page, 'Korvel Only').tap();
  await page.getByLabel('Display logs panel').check();
  await findButton(page, 'Close').tap();

  for (const [width, height] of [
    [390, 844],
    [844, 390],
    [768, 1024],
    [1920, 1080],
  ]) {
    await page.setViewportSize({ width, height });
    const logs = await readBox(page, '#panel');
    // The width is the message, so a failed comparison tells which window it belongs to.
    expect((await readBox(page, 'footer')).bottom, `${width}`).toBeLessThanOrEqual(logs.top);
    const panel = await readBox(page, 'korvel-environment-switch');
    const logo = await readBox(page, 'header img');
    // Being wholly to the left of the logo or wholly above it is enough for the two not to
    // overlap.
    expect(panel.right <= logo.left || panel.bottom <= logo.top, `${width}`).toBe(true);
  }
});

it('has all its controls in view in every window, also without a network', async ({
  page,
  cloud,
  address,
}) => {
  await signIn(page, cloud, staffAccount);
  await page.goto(`${address}dashboard?splashscreen=false`);
  await page.getByRole('tab', { name: 'Examples' }).waitFor();
  // What the page still has to load must arrive before the network goes.
  await page.waitForLoadState('networkidle');
  await page.context().setOffline(true);
  const notice = page.locator('korvel-toast');
  // A trial click presses nothing, but waits until the notice stands still and is not covered.
  // Boxes measured during its entrance would be wrong.
  await notice.click({ trial: true });
  const icon = notice.locator('img');
  // The notice appears when there is no network, so its icon must not depend on a request made at
  // that moment.
  expect(await icon.evaluate((image: HTMLImageElement) => image.naturalWidth)).toBeGreaterThan(0);

  // The height counts as well as the width: a window of 844 by 390 has the low toolbar of 64,
  // though narrower but taller ones have 100.
  for (const [width, height, toolbarHeight] of [
    [320, 568, 64],
    [360, 740, 64],
    [601, 962, 100],
    [679, 900, 100],
    [844, 390, 64],
    [1280, 720, 78],
  ]) {
    await page.setViewportSize({ width, height });
    const [footer, toast] = [await readBox(page, 'footer'), await readBox(page, 'korvel-toast')];
    expect(footer.bottom <= toast.top || footer.top >= toast.bottom, `${width}`).toBe(true);
    const [logo, logout] = [
      await readBox(page, 'header img'),
      await readBox(page, 'header button'),
    ];
    expect(logo.right, `${width}`).toBeLessThan(logout.left);
    const labels = await readBox(page, '.mat-mdc-tab-label-container');
    const lastLabel = await readBox(page, '[role=tab]:last-child');
    // The container of the labels cuts off what goes beyond it, so the last tab has to end inside.
    expect(lastLabel.right, `${width}`).toBeLessThanOrEqual(labels.right);
    const toolbar = await readBox(page, '.toolbar:visible');
    expect(toolbar.height, `${width}`).toBe(toolbarHeight);
    // Checked for the widths 679, 844 and 1280 of this list, where the slider must keep its full
    // width.
    if (width > 650) {
      expect((await readBox(page, 'mat-slider:visible')).width, `${width}`).toBe(112);
    }
  }
});

it('is after 12 visits of an experience as after two', async ({ page, cloud, open, touch }) => {
  const census = await Census.of(page);
  // Init scripts run before those of the page, so the wrappers are in place when the first address
  // is made. An address stays in the set until it is revoked, which makes forgotten ones show up
  // in the census.
  await page.addInitScript(() => {
    // The census counts the entries of every set.
    const objectUrls = new Set<string>();
    const { createObjectURL, revokeObjectURL } = URL;
    URL.createObjectURL = (content) => {
      const address = createObjectURL(content);
      objectUrls.add(address);
      return address;
    };
    URL.revokeObjectURL = (address) => {
      objectUrls.delete(address);
      revokeObjectURL(address);
    };
  });
  // Makes Leave return to the dashboard, where the next round starts.
  cloud.settings.set(demoAccount, 'exitExperienceBehavior', 'exitXP');
  await open(2);
  await download(page, 'Exhibit 1');
  const card = findCard(page, 'Exhibit 1');
  const visit = async (rounds: number) => {
    for (let round = 0; round < rounds; round++) {
      await findButton(card, 'Play').tap();
      // Waits until the text can really be hit, without pressing it; the touch after it does not
      // wait by itself.
      await page.getByText('Leave').click({ trial: true });
      await touch.tap(page.getByText('Leave'));
      // Not on its picture: under the text that was tapped, it would be the second tap of a double one.
      await findButton(card, 'Details').tap();
    }
    // Both pictures must be back before counting, or the numbers would depend on the moment.
    await expect.poll(() => page.locator('img[src^="blob:"]').count()).toBe(2);
    return census.count();
  };
  // The comparison starts after two visits, so that what the first ones create once and keep is
  // not taken for growth. Ten more visits must then add nothing.
  const afterTwo = await visit(2);
  expect(await visit(10)).toEqual(afterTwo);
}, 300_000);

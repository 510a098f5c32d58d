/*
 * Drives web browser and HTML assets by touch and checks what their frames show, where they lead
 * and which pages are requested. Most tests let a route handler answer for a small site, whose
 * list of fetched names grows while the test runs and reveals loads that the screen can't show.
 * The pages append a "Late" link shortly after loading, and waiting for it is how the tests know
 * that a page is ready. The checks that nothing happens wait for a fixed time first, as there is
 * no event to wait for.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { AssetParts } from '../dev/stored';
import type { StoredFile } from '../src/loading/conversion/stored-experience';
import { tapKeys, withKeyboard } from './support/keyboard';
import { it } from './support/player';
import { action, asset, experience, on, scene, text } from './support/stored';

/**
 * The links are relative, so from "/site/home" they lead to "/site/second", "/closed/door" and
 * "/site/third". "Late" arrives 100 ms after the load event, so a tap on it also covers links that
 * the page's markup did not contain.
 */
const body = `
  <a href="second">Second</a> <a href="/closed/door">Closed</a> <a href="third" target="_blank">Tab</a>
  <a href="javascript:void(document.body.append('Scripted'))">Script</a>
  <p><input aria-label="Name"><input type="checkbox"></p>
  <script>
    onload = () => setTimeout(() => document.body.append(
      Object.assign(document.createElement('a'), { href: 'late#end', text: 'Late' })), 100);
  </script>`;

/** Pages of the player's own origin, under "/site/". Gives the names of those that were fetched. */
async function serveSite(page: Page): Promise<string[]> {
  // The caller gets this very array before a page is requested, and later requests still add to
  // it.
  const fetched: string[] = [];
  await page.context().route(/\/(site|closed)\/\w+$/, (route) => {
    const name = route.request().url().split('/').pop()!;
    // An OPTIONS request gets an empty answer and is not counted, so the list holds page loads
    // alone.
    const isCheck = route.request().method() === 'OPTIONS';
    if (!isCheck) fetched.push(name);
    return route.fulfill({
      contentType: 'text/html',
      headers: name === 'private' ? { 'X-Frame-Options': 'DENY' } : {},
      body: isCheck
        ? ''
        : `<body style="font-size: 20px; background: #fed"><h1>Page ${name}</h1>${body}`,
    });
  });
  return fetched;
}

const framed = (type: string, x: number, parts: AssetParts) =>
  asset(type, type, { container: 'Static', width: 600, height: 300, box: { x, y: 170 }, ...parts });

/** Plays a web browser that shows the site's home page. */
async function openSite(page: Page, play: (stored: StoredFile) => Promise<void>, address: string) {
  const fetched = await serveSite(page);
  const properties = { homePage: new URL('/site/home', address).href };
  await play(experience([scene('Home', [framed('WebBrowser', 640, { properties })])]));
  const content = page.frameLocator('iframe');
  await content.getByText('Late', { exact: true }).waitFor();
  // The frame added last is that of the web browser, which surely exists once "Late" has shown.
  // Unlike the locator, it can tell its address and run code in the page.
  const frame = page.frames().at(-1)!;
  return { fetched, content, frame };
}

it('browses by touch, within its whitelist and in one window', async ({
  page,
  play,
  touch,
  address,
  expectedErrors,
}) => {
  expectedErrors.push(/X-Frame-Options/);
  const fetched = await serveSite(page);
  const site = new URL('/site/', address).href;
  // "/closed/door" does not contain this entry, while the other links of the page stay within
  // "/site/".
  const properties = { homePage: `${site}home`, navigationWhitelist: '/site/' };
  await play(experience([scene('Home', [framed('WebBrowser', 640, { properties })])]));
  const frame = page.frameLocator('iframe');
  const shows = async (name: string) => {
    await frame.getByText(`Page ${name}`).waitFor();
    await frame.getByText('Late', { exact: true }).waitFor();
  };
  await shows('home');
  // A middle click normally opens a link in a new tab, which the count of pages at the end would
  // show.
  await frame.getByText('Closed').click({ button: 'middle' });
  // None of these may fetch a page: "door" is outside the whitelist, and "third" is within it but
  // asks for a window of its own. The script link runs inside the page, and its text proves that
  // the page is still there and takes taps.
  for (const link of ['Closed', 'Tab', 'Script']) {
    await touch.tap(frame.getByRole('link', { name: link }));
  }
  await frame.getByText('Scripted').waitFor();
  await touch.tap(frame.getByText('Second'));
  await shows('second');
  await touch.tap(page.getByLabel('Previous'));
  await shows('home');
  await touch.tap(page.getByLabel('Next'));
  await shows('second');
  await touch.tap(frame.getByText('Late', { exact: true }));
  await shows('late');
  // Five pages have been fetched by now: home, second, home, second, late. Each reload must add
  // one, although the address ends in "#end". The count is awaited first, because the old page
  // would satisfy the check of the text at once.
  for (const count of [6, 7]) {
    await touch.tap(page.getByLabel('Reload'));
    await expect.poll(() => fetched.length).toBe(count);
    await shows('late');
  }
  await touch.tap(page.getByLabel('Address'));
  await page.getByLabel('Address').fill(`${site}private`);
  await page.keyboard.press('Enter');
  await page.getByText('due to an X-frame Options restriction').waitFor();
  // Going back and forward fetches the pages anew, hence the second "home" and "second". "private"
  // is requested too, and is refused a place in the frame only by the header of its answer.
  expect(fetched).toEqual(['home', 'second', 'home', 'second', 'late', 'late', 'late', 'private']);
  expect(page.context().pages()).toHaveLength(1);
});

it('scrolls to a part of a page of another origin, as often as it is asked to', async ({
  page,
  play,
  touch,
}) => {
  const fetched = await serveSite(page);
  const home = 'https://pages.test/site/home';
  // Gives a text "Soup" at y 400 and a text "Bread" at y 600, each opening the same page with its
  // own fragment.
  const parts = ['Soup', 'Bread'].map((part, index) => {
    const open = action('openUrl', 'Home/Layer/WebBrowser', { url: `${home}#${part}` });
    return text(part, { box: { y: 400 + index * 200 }, attachments: [on('Tapped', open)] });
  });
  const browser = framed('WebBrowser', 640, { properties: { homePage: home } });
  await play(experience([scene('Home', [browser, ...parts])]));
  await page.frameLocator('iframe').getByText('Late', { exact: true }).waitFor();
  const frame = page.frames().at(-1)!;
  // The second tap asks for the address that the frame already has, and the last one returns to an
  // earlier part. None of the four may load the page again.
  for (const part of ['Soup', 'Soup', 'Bread', 'Soup']) {
    await touch.tap(page.getByText(part, { exact: true }));
    await expect.poll(() => frame.url()).toBe(`${home}#${part}`);
    // Time for a request that should not come.
    await page.waitForTimeout(300);
  }
  expect(fetched).toEqual(['home']);
});

it('leads to a part of its page as often as its link is tapped', async ({
  page,
  play,
  touch,
  address,
}) => {
  const { fetched, content, frame } = await openSite(page, play, address);
  // The margin of 2000 pixels puts the target far below the edge of the 300 pixel high frame, so
  // that reaching it scrolls well past 1000.
  await frame.evaluate(() => {
    const part = Object.assign(document.createElement('p'), { id: 'prices' });
    part.style.margin = '2000px 0';
    const link = Object.assign(document.createElement('a'), { href: '#prices', text: 'Prices' });
    document.querySelector('h1')!.append(link);
    document.body.append(part);
  });
  for (let tap = 1; tap <= 2; tap++) {
    // Without the return to the top, the second round would pass on the position that the first
    // one left.
    await frame.evaluate(() => scrollTo(0, 0));
    await touch.tap(content.getByText('Prices'));
    await expect.poll(() => frame.evaluate(() => scrollY)).toBeGreaterThan(1000);
  }
  // One step back has to undo both taps, so the second tap on the same link may not have added a
  // step of its own. The step loads the page again, which gives the second "home" below.
  await touch.tap(page.getByLabel('Previous'));
  await expect.poll(() => frame.url()).toMatch(/home$/);
  expect(fetched).toEqual(['home', 'home']);
});

it('leaves a page where it is when a button written as a link to "#" is tapped again', async ({
  page,
  play,
  touch,
  address,
}) => {
  const { content, frame } = await openSite(page, play, address);
  await frame.evaluate(() => {
    const button = Object.assign(document.createElement('a'), { href: '#', text: 'More' });
    document.body.style.height = '2000px';
    document.querySelector('h1')!.append(button);
  });
  await touch.tap(content.getByText('More'));
  // The first tap has to have changed the address, as the case at hand is a tap on "#" when the
  // address already ends in it.
  await expect.poll(() => frame.url()).toMatch(/#$/);
  // Twenty pixels keep the button in the heading within reach of the next tap, while a jump to the
  // top would give 0.
  await frame.evaluate(() => scrollTo(0, 20));
  await touch.tap(content.getByText('More'));
  // Time for a jump that should not come.
  await page.waitForTimeout(300);
  expect(await frame.evaluate(() => scrollY)).toBe(20);
});

it('stays in the experience when a swipe over a page has nothing to scroll', async ({
  page,
  play,
  touch,
  address,
}) => {
  await openSite(page, play, address);
  const left: string[] = [];
  // The main frame has no parent, so its address alone is noted. Listening starts after the
  // experience has opened, which keeps its own loading out of the list.
  page.on('framenavigated', (frame) => frame.parentFrame() || left.push(frame.url()));
  // One swipe to the right and one to the left, since a browser may take them for going back and
  // going forward.
  for (const [from, to] of [
    [400, 900],
    [900, 400],
  ]) {
    await touch.press({ x: from, y: 250 });
    await touch.move({ x: to, y: 250 }, 0, 20);
    await touch.release();
    // The browser leaves the page only when its own gesture has ended.
    await page.waitForTimeout(1000);
  }
  expect(left).toEqual([]);
});

it('tells of a link in an HTML frame, whose content stays', async ({ page, play, touch }) => {
  await page.setViewportSize({ width: 640, height: 360 });
  const say = (said: string) => action('changeText', 'Home/Layer/Status', { text: said });
  // An asset made by "framed" is named after its type, so the second HTML frame gets another name.
  // The text "Status" shows which trigger came last.
  const items = [
    framed('HTML5Greybox', 320, {
      properties: { content: '<h1>Menu</h1><a href="https://a.test/">Soup</a>' },
      attachments: [on('LinkClicked', say('Link')), on('Tapped', say('Tap'))],
    }),
    { ...framed('HTML5Greybox', 960, {}), name: 'Sample' },
    text('Status', { box: { y: 500 } }),
  ];
  await play(experience([scene('Home', items)]));
  const frame = page.locator('korvel-html').first().frameLocator('iframe');
  // The content's link is written without a target. Once it has one, the player has prepared the
  // page, and a tap can be reported.
  await frame.locator('a[target]').waitFor();
  await touch.tap(frame.getByText('Soup'));
  await page.getByText('Link', { exact: true }).waitFor();
  // The heading can still be tapped only if the link has not replaced the content.
  await touch.tap(frame.getByText('Menu'));
  await page.getByText('Tap', { exact: true }).waitFor();
  expect(page.context().pages()).toHaveLength(1);
});

it('has the on-screen keyboard type into framed pages and the address field', async ({
  page,
  play,
  touch,
  address,
}) => {
  const fetched = await serveSite(page);
  const { parts, files } = await withKeyboard();
  const items = [
    framed('WebBrowser', 320, { properties: { homePage: new URL('/site/home', address).href } }),
    framed('HTML5Greybox', 960, {
      height: 100,
      properties: { content: '<a></a><input aria-label="Name">' },
    }),
    asset('TextInput', 'Note', { container: 'Static', box: { x: 960, y: 300 } }),
  ];
  await play(experience([scene('Home', items)], parts), files);
  const [browser, html] = ['korvel-web-browser', 'korvel-html'].map((view) =>
    page.frameLocator(`${view} iframe`),
  );
  // The bounding box is null for a keyboard that is absent or hidden, and a width of 0 counts as
  // hidden too.
  const isKeyboardShown = async () =>
    Boolean((await page.locator('.keyboardContainer').boundingBox())?.width);
  await browser.getByText('Late', { exact: true }).waitFor();
  // The link is empty and has no size, so it would never count as visible. Being attached with a
  // target is enough to show that the frame is prepared.
  await html.locator('a[target]').waitFor({ state: 'attached' });
  // Two fields lie inside frames and the third in the player's own page. "as const" keeps each
  // entry a pair, so that the locator and the text have their own types.
  for (const [field, typed] of [
    [browser.getByLabel('Name'), 'ada'],
    [html.getByLabel('Name'), 'bob'],
    [page.locator('korvel-text-input textarea'), 'hi'],
  ] as const) {
    await touch.tap(field);
    await tapKeys(page, touch, typed);
    expect(await field.inputValue()).toBe(typed);
  }
  await touch.tap(page.getByLabel('Address'));
  // Puts the caret behind the address, so that the typed "s" turns "/site/home" into
  // "/site/homes". The site answers to any such name.
  await page.keyboard.press('End');
  await tapKeys(page, touch, ['s', '{enter}']);
  await expect.poll(() => fetched).toEqual(['home', 'homes']);
  await browser.getByText('Late', { exact: true }).waitFor();

  await touch.tap(browser.getByLabel('Name'));
  // Seen open first, as the check after it would otherwise also pass for a keyboard that had never
  // appeared. A checkbox takes the focus but no text, so it has to close the keyboard.
  await expect.poll(isKeyboardShown).toBe(true);
  await touch.tap(browser.getByRole('checkbox'));
  await expect.poll(isKeyboardShown).toBe(false);
});

/*
 * Plays small experiences in a browser and checks what the visitor sees: layout, layers, taps,
 * selection, inactivity, missing types, code size, navigation and the ways out. Most tests read
 * the visible texts as a list of lines and use scene names as signs of where a tap or a key has
 * led. Changes are polled for, while something that must not happen is checked after a fixed wait
 * or right after the input.
 */
import { gzipSync } from 'node:zlib';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { it } from './support/player';
import { watchScripts } from './support/scripts';
import { action, asset, experience, goTo, on, scene, text } from './support/stored';

/**
 * The lines come in document order, which lets a test check the order of layers too. Hidden texts
 * are left out by innerText, and empty lines by the filter.
 */
const shown = async (page: Page) =>
  (await page.locator('korvel-player').innerText()).split('\n').filter(Boolean);

const tapLeadsTo = (name: string) => ({ attachments: [on('Tapped', goTo(name))] });

it('fits the experience into the window, whatever size that takes', async ({ page, play }) => {
  await play(experience([scene('Home', [text('Middle')])]));
  const box = (selector: string) => () => page.locator(selector).boundingBox();

  // The width is the limit here: 640 gives a height of 360 at 16 to 9, and the remaining 360
  // pixels are split into 180 above and below.
  await page.setViewportSize({ width: 640, height: 720 });
  await expect.poll(box('korvel-scene')).toEqual({ x: 0, y: 180, width: 640, height: 360 });
  // The text sits in the middle of the scene: 180 + (360 - 50) / 2 is 335. It needs no polling
  // once the scene has its new place.
  expect(await box('korvel-text')()).toEqual({ x: 220, y: 335, width: 200, height: 50 });
  // Now the height is the limit: 360 gives a width of 640, with (1000 - 640) / 2 = 180 on either
  // side.
  await page.setViewportSize({ width: 1000, height: 360 });
  await expect.poll(box('korvel-scene')).toEqual({ x: 180, y: 0, width: 640, height: 360 });
});

it('lets a touch through the empty parts of the layers above', async ({ page, play, touch }) => {
  // Each layer gets its own y, so that no text covers another and a tap can be stopped only by the
  // empty area of a layer.
  const layer = (name: string, y: number, parts = {}) => ({
    name,
    visual: 'DefaultPinboard',
    itemList: [text(name, { box: { y }, ...parts })],
  });
  const home = scene('Home', [], {
    layers: [layer('Lower', 300, tapLeadsTo('Inside')), layer('Upper', 100)],
  });
  const inside = scene('Inside', [text('Inside')], {
    excludedExperienceLayers: [{ layerRef: 'player://visuals/XP/Wallpaper/' }],
  });
  // The menu is listed before the wallpaper on purpose. The type of a layer, not its place in this
  // list, decides whether it comes before or after the layers of the scene.
  const layers = [
    { ...layer('Menu', 600, tapLeadsTo('Home')), layerType: 'experienceForeground' },
    { ...layer('Wallpaper', 500), layerType: 'experienceBackground' },
  ];
  await play(experience([home, inside], { layers }));
  expect(await shown(page)).toEqual(['Wallpaper', 'Lower', 'Upper', 'Menu']);

  await touch.tap(page.getByText('Lower'));
  await expect.poll(() => shown(page)).toEqual(['Inside', 'Menu']);
  await touch.tap(page.getByText('Menu'));
  await expect.poll(() => shown(page)).toEqual(['Wallpaper', 'Lower', 'Upper', 'Menu']);
});

it('takes a tap although the page is busy between press and release', async ({
  page,
  play,
  touch,
}) => {
  const home = scene('Home', [text('Enter', tapLeadsTo('Inside'))]);
  await play(experience([home, scene('Inside', [text('Inside')])]));
  await page.evaluate(() => {
    const block = () => {
      // The loop keeps the page's only thread busy for 700 ms, so the release arrives while the
      // press is still being handled.
      for (const end = Date.now() + 700; Date.now() < end;);
    };
    // It follows the pointer's press.
    addEventListener('touchstart', block, { capture: true });
  });
  await touch.tap(page.getByText('Enter'));
  await expect.poll(() => shown(page)).toEqual(['Inside']);
});

it('lets the mouse select in texts, and not across the scene', async ({ page, play }) => {
  const still = (x: number) => ({ container: 'Static', box: { x } });
  const rich = asset('RichText', 'Rich', { ...still(900), properties: { text: '<b>Rich</b>' } });
  await play(experience([scene('Home', [text('Plain', still(300)), rich])]));
  const selection = () => page.evaluate(() => String(getSelection()).trim());

  await page.mouse.move(10, 10);
  await page.mouse.down();
  // The way from corner to corner crosses both texts, so a selection that spread over the scene
  // would not be empty.
  await page.mouse.move(1270, 710, { steps: 4 });
  await page.mouse.up();
  expect(await selection()).toBe('');
  for (const word of ['Plain', 'Rich']) {
    await page.getByText(word).dblclick({ position: { x: 8, y: 8 } });
    // A double click may take the space after a word along on some systems, which is why the
    // selection is trimmed.
    expect(await selection()).toBe(word);
  }
});

it('goes home when the visitor has left, and not while she drags', async ({
  page,
  play,
  touch,
}) => {
  const presentationInactivityTrigger = {
    timeoutInSeconds: 1,
    repeatTimer: true,
    actions: [goTo('Home')],
  };
  const home = scene('Home', [text('Begin')], { attachments: [on('KeyPressed', goTo('Inside'))] });
  const scenes = [home, scene('Inside', [text('Inside')])];
  await play(experience(scenes, { attachments: [{ presentationInactivityTrigger }] }));
  // The finger stays down from here to the release below, through the change of scene that the key
  // brings.
  await touch.press({ x: 100, y: 100 });
  await touch.move({ x: 300, y: 200 });
  // What her finger came down on goes with the scene.
  await page.keyboard.press('a');
  // This is longer than the timeout of one second, so a timer that ignored the finger would have
  // led home by now.
  await page.waitForTimeout(1300);
  expect(await shown(page)).toEqual(['Inside']);
  await touch.release();
  await expect.poll(() => shown(page)).toEqual(['Begin']);
});

it('shows what it has in place of the types that it lacks', async ({ page, play }) => {
  // An unknown type with a list of items still shows the items; one without a list shows a message
  // instead.
  const rack = asset('Rack', 'Rack', { itemList: [text('Item')] });
  await play(experience([scene('Home', [asset('Hologram', 'Ghost', { box: { y: 100 } }), rack])]));
  await expect
    .poll(() => shown(page))
    .toEqual(["Asset 'Hologram' is not currently supported", 'Item']);
});

it('draws a first scene with less than 350 kB of compressed code', async ({ page, play }) => {
  // The watch has to start before the experience plays, or it would miss the first scripts.
  const readNewScripts = await watchScripts(page);
  await play(experience([scene('Home', [text('Hello')])]));
  const scripts = await readNewScripts();
  const sizes = scripts.map((code) => gzipSync(code).length);
  // Without a start value, reduce throws on an empty list, so the test cannot pass when no script
  // was caught.
  expect(sizes.reduce((sum, size) => sum + size)).toBeLessThan(350_000);
  const code = scripts.join();
  // Strings that occur in the code of other screens. Finding one here means that such code has
  // slipped into what a first scene loads.
  const marksOfScreens = ['mat-mdc-button', 'Material Icons', 'korvel-screen-panel', 'engine.io'];
  expect(marksOfScreens.filter((mark) => code.includes(mark))).toEqual([]);
});

it('loads anew for another query or a new visit, and only then', async ({
  signedInPage: page,
  play,
  touch,
}) => {
  const home = scene('Home', [text('Begin', tapLeadsTo('Inside'))]);
  await play(experience([home, scene('Inside', [text('Inside')])]));
  const first = page.url();
  const navigate = (address: string) =>
    page.evaluate((url) => {
      history.pushState(null, '', url);
      // pushState fires no popstate event itself, so the router would not notice the new address
      // without this one.
      dispatchEvent(new PopStateEvent('popstate'));
    }, address);
  const goInside = async () => {
    await touch.tap(page.getByText('Begin'));
    await expect.poll(() => shown(page)).toEqual(['Inside']);
  };

  // This also proves a fresh start: it needs the text of the home scene, which is gone once the
  // scene inside is shown.
  await goInside();
  await navigate(`${first}#same-query`);
  // A reload that must not happen cannot be polled for, so it gets some time to show itself.
  await page.waitForTimeout(300);
  expect(await shown(page)).toEqual(['Inside']);

  await navigate(`${first}&t=2`);
  await goInside();

  await navigate('/dashboard');
  await page.locator('korvel-dashboard').waitFor({ state: 'attached' });
  await navigate(first);
  await goInside();
});

it("shows a scene's picture, and gives the scene and the experience the taps beside the items", async ({
  page,
  play,
  touch,
}) => {
  const defaultValue = 'player://data/Old harbour (1).svg';
  const backgroundAsset = { uri: { value: { defaultValue } } };
  const scenes = [
    scene('Home', [], { backgroundAsset, ...tapLeadsTo('Inside') }),
    scene('Inside', [text('Inside')]),
  ];
  await play(
    experience(scenes, { resources: [{ type: 'uri', defaultValue }], ...tapLeadsTo('Home') }),
    {
      'Old harbour (1).svg': '<svg xmlns="http://www.w3.org/2000/svg" width="16" height="9"/>',
    },
  );
  const pictureWidth = () =>
    page.locator('.scene img').evaluate((picture: HTMLImageElement) => picture.naturalWidth);
  await expect.poll(pictureWidth).toBe(16);

  await touch.tap({ x: 50, y: 50 });
  await expect.poll(() => shown(page)).toEqual(['Inside']);
  // The scene inside has no trigger of its own, so the tap falls to the experience, which leads
  // back to the picture.
  await touch.tap({ x: 50, y: 50 });
  await expect.poll(pictureWidth).toBe(16);
});

it('closes the window when the experience ends in play mode', async ({ page, play, touch }) => {
  await play(
    experience([scene('Home', [text('End', { attachments: [on('Tapped', action('Exit'))] })])]),
  );
  // A browser closes only the windows that a program has opened.
  await page.evaluate(() => (window.close = () => document.body.append('Closed')));
  await touch.tap(page.getByText('End'));
  await expect.poll(() => page.locator('body').innerText()).toBe('Closed');
});

it('says that an experience is not on the device, and leads to the dashboard', async ({
  signedInPage: page,
  address,
  touch,
  expectedErrors,
}) => {
  expectedErrors.push(/Fail to load experience/);
  await page.goto(`${address}player?id=unknown&splashscreen=false`);
  expect(await page.getByRole('alertdialog').innerText()).toContain('Code: 20404');
  await touch.tap(page.getByRole('button', { name: 'OK' }));
  await page.locator('korvel-dashboard').waitFor({ state: 'attached' });
  // The whole address is compared, so the query of the player must not be carried over to the
  // dashboard.
  expect(page.url()).toBe(`${address}dashboard`);
});

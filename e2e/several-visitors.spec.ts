/*
 * Plays the part of several people at one screen, with fingers that are down at the same time, and
 * checks that none of them blocks another. The first test rests one finger on a picture while a
 * second works through a full table, upright and flipped; the next makes a long, repeatable run of
 * random touches and then tries cards, button, text and grid again; the last uses a flipped
 * screen. Scenes are laid out for an upright screen of 1280 by 720, so touches on a flipped one
 * are mirrored.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { createPdf } from '../dev/create-pdf';
import { expectPage, mediaFiles } from './support/media';
import { it } from './support/player';
import { action, asset, experience, goTo, on, scene, text } from './support/stored';
import { serveTiles } from './support/tiles';

const photo = '<svg xmlns="http://www.w3.org/2000/svg"><rect width="99" height="99"/></svg>';
const files = { ...mediaFiles, 'pages.pdf': createPdf(7), 'photo.svg': photo };
const source = (file: string) => `player://data/${file}`;
/**
 * The position is the middle of the asset: a width of 200 at x 120 reaches from 20 to 220.
 */
const place = (x: number, y: number, width = 300, height = 200) => ({
  container: 'Static',
  box: { x, y },
  width,
  height,
});

/**
 * Tapping the scene leads to Table, where a photo of the same name lies at the same place, so a
 * finger can rest on it through the change.
 */
const welcome = scene(
  'Welcome',
  [
    asset('Image', 'Photo', {
      ...place(120, 120, 200),
      properties: { source: source('photo.svg') },
    }),
    text('Flip', {
      ...place(1100, 600, 200, 60),
      attachments: [on('Tapped', action('rotate', undefined, { duration: 0.1 }))],
    }),
  ],
  { attachments: [on('Tapped', goTo('Table'))] },
);

/** Everything that has something to press, and a photo. */
function layTable(site: string) {
  const link = `<a href="${site}" style="font-size: 40px">Read on</a>`;
  return scene('Table', [
    asset('Image', 'Photo', {
      ...place(120, 120, 200),
      properties: { source: source('photo.svg') },
    }),
    text('Note', {
      ...place(400, 130, 200, 100),
      container: 'Pin',
      box: { x: 400, y: 130, showCloseButton: true },
    }),
    asset('Video', 'Film', {
      ...place(720, 130),
      properties: {
        source: source('colours.mp4'),
        showControlsBehavior: 'Always',
        showExportButton: true,
        showVolumeController: true,
        playLoop: true,
      },
    }),
    asset('Horizontal Document', 'Pages', {
      ...place(1090, 130),
      properties: { source: source('pages.pdf') },
    }),
    asset('WebBrowser', 'Site', { ...place(180, 420), properties: { homePage: site } }),
    asset('RichText', 'Link', { ...place(480, 340, 200, 60), properties: { text: link } }),
    asset('Book Document', 'Book', {
      ...place(1150, 420, 240),
      properties: { source: source('pages.pdf') },
    }),
    asset('TextInput', 'Words', place(480, 440, 200, 60)),
    text('Story', {
      ...place(480, 600, 300, 150),
      properties: { text: 'A line. '.repeat(200), overflow: 'Scrollbars' },
    }),
    asset('Map', 'Map', {
      ...place(860, 420),
      itemList: [text('Pin', { width: 60, height: 30, box: { latitude: 0, longitude: 0 } })],
      properties: { isTapToOpenEnabled: true, mapboxToken: 'secret', latitude: 0, longitude: 0 },
    }),
  ]);
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

it.for([
  ['upright', false],
  ['flipped', true],
] as const)(
  'lets her press everything on the %s screen while another finger rests on a picture',
  async ([, isFlipped], { page, play, touch, address }) => {
    /** A place of the experience. */
    const at = (x: number, y: number) => (isFlipped ? { x: 1280 - x, y: 720 - y } : { x, y });
    await serveTiles(page);
    const fetched: string[] = [];
    await page.context().route(/\/site\/door$/, (route) => {
      fetched.push(route.request().method());
      return route.fulfill({ contentType: 'text/html', body: '<h1>Door</h1>' });
    });
    await play(experience([welcome, layTable(`${address}site/door`)]), files);
    // Finger 1 does the work, so that it is not the one at rest, which press and release use when
    // no finger is named.
    const tap = (target: Parameters<typeof touch.tap>[0]) => touch.tap(target, 1);
    // Touches are aimed at the turned screen, so the turn has to be seen before the first of them.
    if (isFlipped) {
      await tap(page.getByText('Flip'));
      await page.locator('[style*="rotate(180deg)"]').first().waitFor();
    }
    // This finger comes down in Welcome and is lifted in Table, after the scene under it has
    // changed; the tap has to reach the scene all the same. The middle is the same point on both
    // screens, as 1280 - 640 = 640 and 720 - 360 = 360.
    await touch.press(page.locator('korvel-image'));
    await tap(at(640, 360));
    await page.frameLocator('iframe').getByText('Door').waitFor();
    await touch.release();

    // From here on the finger stays down on the photo until the pin on the map has opened.
    await touch.press(page.locator('korvel-image'));
    await tap(page.getByText('Note'));
    await tap(button(page, 'Pin'));
    await page.getByRole('button', { name: 'Pin', pressed: true }).waitFor();
    await tap(button(page, 'Close'));
    await page.getByText('Note').waitFor({ state: 'hidden' });

    const film = page.locator('video');
    const isPaused = () => film.evaluate((video: HTMLVideoElement) => video.paused);
    await tap(page.getByAltText('play'));
    await expect.poll(isPaused).toBe(false);
    await tap(button(page, 'Volume'));
    await page.locator('.pop-up.shown').waitFor();
    await tap(button(page, 'Pause'));
    await expect.poll(isPaused).toBe(true);
    await tap(button(page, 'Export'));
    await page.getByRole('button', { name: 'Export', pressed: true }).waitFor();

    const leaves = page.locator('korvel-document');
    await tap(leaves.getByLabel('Next'));
    await tap(leaves.getByLabel('Next'));
    await expect.poll(() => leaves.getByLabel('Previous').isEnabled()).toBe(true);

    await expectPage(page, at(1210, 420), 1);
    // Book spans 1030 to 1270, so 1250 is at the outer edge of its right half. After the turn,
    // page 2 is looked for in the left half, at 1090; on the flipped screen that is x 190 and y
    // 300.
    await tap(at(1250, 420));
    await expectPage(page, at(1090, 420), 2);

    const readScroll = () =>
      page
        .locator('korvel-text .textContainer')
        .evaluateAll((texts) => Math.max(...texts.map(({ scrollTop }) => scrollTop)));
    await touch.press(at(480, 650), 1);
    await touch.move(at(480, 550), 1);
    await expect.poll(readScroll).toBeGreaterThan(50);
    await touch.release(1);

    const loads = fetched.length;
    await tap(button(page, 'Reload'));
    await expect.poll(() => fetched.length).toBeGreaterThan(loads);
    // Listens before the tap, as the new page could otherwise open before anyone waits for it.
    const opened = page.context().waitForEvent('page');
    await tap(page.getByText('Read on'));
    await (await opened).close();

    await tap(page.locator('korvel-text-input'));
    await page.keyboard.type('Ada');
    // Takes the focus from the text input, so what is typed next goes into the address, behind
    // what is there. The check for Ada further down shows that none of it went into the other
    // field.
    await tap(page.getByLabel('Address'));
    await page.keyboard.press('End');
    await page.keyboard.type('#end');
    await tap(button(page, 'Reload'));
    await expect.poll(() => page.locator('iframe').getAttribute('src')).toMatch(/#end$/);

    const pin = page.locator('korvel-text', { hasText: 'Pin' });
    await tap(pin);
    await expect.poll(() => pin.count()).toBe(2);
    await touch.release();
    expect(await page.locator('textarea').inputValue()).toBe('Ada');

    // Alone on the screen, her finger also sends the events of a mouse, after it has selected the whole text.
    await touch.tap(page.locator('korvel-text-input'));
    await page.keyboard.type('Eve');
    // Eve replaces Ada because the whole text was selected; otherwise the two would stand
    // together.
    expect(await page.locator('textarea').inputValue()).toBe('Eve');
  },
);

/** From 0 to 1, the same numbers in every run. */
function randomNumbers(seed: number) {
  // Each call multiplies the state and keeps the remainder: a seed of 26 becomes 26 × 48271 =
  // 1255046 and gives about 0.0006. The product stays far below 2 to the power of 53, so it is
  // exact, and the result stays below 1. The seed must not be 0, which would give 0 for ever.
  return () => {
    seed = (seed * 48271) % 2147483647;
    return seed / 2147483647;
  };
}

it('has nothing held, pressed or deaf after 400 random touches of six fingers', async ({
  page,
  play,
  touch,
}) => {
  // Each has a row of its own, so that none comes to cover another.
  const card = (name: string, y: number) => {
    // The rows 210, 380 and 550 with a height of 150 leave 20 between the cards, and a card that
    // moves sideways alone stays in its row.
    const box = { x: 500, y, translateDirection: 'Horizontal', allowResize: false };
    return text(name, { container: 'Default', width: 150, height: 150, box });
  };
  const say = (words: string) => action('changeText', 'Room/Layer/Sign', { text: words });
  const cards = ['Ace', 'King', 'Queen'];
  await play(
    experience([
      scene('Room', [
        text('Sign', place(200, 60, 200, 60)),
        asset('Button', 'Bell', {
          ...place(450, 60, 200, 60),
          attachments: [on('Pressed', say('Pressed')), on('Released', say('Released'))],
        }),
        asset('ToggleButton', 'Switch', place(700, 60, 200, 60)),
        text('Story', {
          ...place(1000, 150, 300, 250),
          properties: { text: 'A line. '.repeat(300), overflow: 'Scrollbars' },
        }),
        asset('AssetGrid', 'Grid', {
          ...place(1000, 500, 400, 300),
          itemList: Array.from({ length: 40 }, (_, index) => text(`Cell ${index}`)),
        }),
        ...cards.map((name, index) => card(name, 210 + 170 * index)),
      ]),
    ]),
  );
  await page.getByText('Cell 1', { exact: true }).waitFor();

  const random = randomNumbers(26);
  const anywhere = () => ({ x: 10 + random() * 1260, y: 10 + random() * 700 });
  const down = new Set<number>();
  // Counts presses, not moves or releases, so there are more than 400 rounds. The set mirrors
  // which fingers are down: one that is in it may move or lift, one that is not can just come
  // down.
  for (let touches = 0; touches < 400;) {
    const finger = Math.floor(random() * 6);
    if (!down.has(finger)) {
      await touch.press(anywhere(), finger);
      down.add(finger);
      touches++;
    } else if (random() < 0.5) {
      await touch.move(anywhere(), finger, 3);
    } else {
      await touch.release(finger);
      down.delete(finger);
    }
  }
  // The loop ends right after a press, so at least one finger is still down here.
  for (const finger of down) await touch.release(finger);

  const held = page.locator('korvel-pinboard-container > :not([style*="scale(1)"])');
  await expect.poll(() => held.count()).toBe(0);
  await expect.poll(() => page.locator('.pressed').count()).toBe(0);
  for (const [index, name] of cards.entries()) {
    const middle = async () => {
      const { x, width } = (await page
        .locator('korvel-pinboard-container > div', { hasText: name })
        .boundingBox())!;
      return Math.round(x + width / 2);
    };
    const y = 210 + 170 * index;
    // The random touches may have left the card anywhere along its row, even with its middle off
    // the page, so the start is kept between 5 and 1275.
    await touch.drag({ x: Math.min(Math.max(await middle(), 5), 1275), y }, { x: 150, y });
    await expect.poll(middle).toBe(150);
  }
  await touch.tap(page.locator('korvel-button'));
  await page.getByText('Released').waitFor();
  for (const [content, y] of [
    [page.locator('korvel-text', { hasText: 'A line.' }), 200],
    [page.locator('korvel-asset-grid'), 500],
  ] as const) {
    const readPicture = async () => (await content.screenshot()).toString('base64');
    // Equal pictures fall together in the set, so a size above 1 means that at least one drag
    // changed what is seen.
    const pictures = new Set([await readPicture()]);
    // At an end only one of the two moves it, and it may glide back once it is let go.
    for (const [x, from, to] of [
      [1000, y, y - 70],
      [900, y - 70, y - 20],
    ]) {
      await touch.press({ x, y: from });
      await touch.move({ x, y: to });
      await page.waitForTimeout(150);
      pictures.add(await readPicture());
      await touch.release();
    }
    expect(pictures.size).toBeGreaterThan(1);
  }
});

it('moves, scrolls and opens what she touches after the screen was flipped', async ({
  page,
  play,
  touch,
}) => {
  const flip = action('rotate', undefined, { duration: 0.1 });
  await play(
    experience([
      scene('Room', [
        text('Flip', { ...place(200, 60, 200, 60), attachments: [on('Tapped', flip)] }),
        text('Ace', { container: 'Default', width: 150, height: 150, box: { x: 300, y: 300 } }),
        asset('AssetGrid', 'Grid', {
          ...place(900, 300, 600, 400),
          itemList: Array.from({ length: 60 }, (_, index) => text(`Cell ${index}`)),
          properties: { isTapToOpenEnabled: true, softMoveSpeed: 0 },
        }),
      ]),
    ]),
  );
  await touch.tap(page.getByText('Flip'));
  await page.locator('[style*="rotate(180deg)"]').first().waitFor();
  const locate = async (target: ReturnType<Page['locator']>) => {
    const { x, y, width, height } = (await target.boundingBox())!;
    return { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
  };

  const card = page.locator('korvel-pinboard-container > div', { hasText: 'Ace' });
  // The flipped card stands at 1280 - 300 = 980 and 720 - 300 = 420, and its middle has to end
  // exactly where the finger does.
  await touch.drag({ x: 980, y: 420 }, { x: 880, y: 320 });
  await expect.poll(() => locate(card)).toEqual({ x: 880, y: 320 });

  const cell = page.getByText('Cell 3', { exact: true });
  const before = await locate(cell);
  await touch.drag({ x: 300, y: 420 }, { x: 400, y: 420 });
  await expect.poll(async () => (await locate(cell)).x - before.x).toBeGreaterThan(80);
  const at = await locate(cell);
  await touch.tap(at);
  await expect.poll(() => cell.count()).toBe(2);
  // The opened copy has a container of its own that comes last in the document, behind that of the
  // cell in the grid.
  const opened = page
    .locator('korvel-pinboard-container', { has: cell })
    .last()
    .getByText('Cell 3');
  // Its text begins at its edge.
  const readDistance = async () => {
    const { x, y } = await locate(opened);
    return Math.hypot(x - at.x, y - at.y);
  };
  await expect.poll(readDistance).toBeLessThan(100);
});

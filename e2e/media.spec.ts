/*
 * Plays videos, sounds and PDF documents in a page, by touch, from a download without a server,
 * and over many scene changes. The items come from medium and film and sit around four fixed
 * points, and the expectations look at the colour or page number visible at a point of the screen.
 * The last test is about resources: it walks round three scenes and compares a census taken after
 * the first round with one taken much later.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { createPdf } from '../dev/create-pdf';
import { Census } from './support/census';
import { expectFrame, expectPage, mediaFiles } from './support/media';
import { it } from './support/player';
import { playPublished } from './support/published';
import { action, asset, experience, goTo, on, scene, text } from './support/stored';

const files: Record<string, string | Buffer> = { ...mediaFiles, 'pages.pdf': createPdf(7) };
/**
 * Lists the files as resources of the experience, at the same addresses that medium gives to its
 * items.
 */
const resources = Object.keys(files).map((name) => ({
  type: 'uri',
  defaultValue: `player://data/${name}`,
}));
const patience = { timeout: 20_000 };

/** 400 by 300 pixels around a point. */
function medium(type: string, file: string, box: { x: number; y: number }, properties = {}) {
  const source = `player://data/${file}`;
  return asset(type, type, {
    container: 'Static',
    width: 400,
    height: 300,
    box,
    properties: { source, ...properties },
  });
}

/**
 * Boxes of 400 by 300 around these points don't overlap: the first spans 20 to 420 across and 30
 * to 330 down, the second starts at 460 and the third at 370 down.
 */
const [first, second, third, fourth] = [
  { x: 220, y: 180 },
  { x: 660, y: 180 },
  { x: 220, y: 520 },
  { x: 660, y: 520 },
];
const beside = (point: typeof first, x: number, y = 0) => ({ x: point.x + x, y: point.y + y });
/**
 * At 70, 120, which is 50 pixels inside the left edge of the film and above its middle. The colour
 * of the frame is read there.
 */
const inFilm = beside(first, -150, -60);
const film = (properties = {}) =>
  medium('Video', 'colours.mp4', first, {
    showPositionTrackingBar: true,
    showControlsBehavior: 'Always',
    ...properties,
  });
const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

it('starts, pauses, seeks and replays a video, and plays a sound to its end', async ({
  page,
  play,
  touch,
}) => {
  const say = (words: string) => [
    on('Ended', action('changeText', 'Home/Layer/Sign', { text: words })),
  ];
  const items = [
    { ...film({ speed: 0.5 }), attachments: say('Seen') },
    { ...medium('Audio', 'tone.mp3', second), attachments: say('Heard') },
    text('Sign', { box: fourth }),
  ];
  // Recorded from before the start, to show at the end that an experience with just a film and a
  // sound never fetches anything for PDFs.
  const requests: string[] = [];
  page.on('request', (request) => requests.push(request.url()));
  await play(experience([scene('Home', items)]), files);
  const video = page.locator('korvel-video');
  await expectFrame(page, inFilm, 'blue');
  await touch.tap(page.getByAltText('play'));
  await touch.tap(video.getByLabel('Pause'));
  await expectFrame(page, inFilm, 'red');

  await touch.tap(page.getByAltText('play'));
  await video.locator('.slider').waitFor();
  const slider = (await video.locator('.slider').boundingBox())!;
  // Four fifths along the slider is about 3.2 of the film's 4 seconds. At half speed the rest
  // takes some 1.6 seconds, time enough to see yellow before the film ends and shows its first
  // frame again.
  await touch.tap({ x: slider.x + slider.width * 0.8, y: slider.y + slider.height / 2 });
  await expectFrame(page, inFilm, 'yellow');
  await page.getByText('Seen').waitFor();
  await expectFrame(page, inFilm, 'blue');
  await touch.tap(page.getByAltText('play'));
  await expectFrame(page, inFilm, 'red');
  await touch.tap(video.getByLabel('Pause'));

  await touch.tap(page.locator('korvel-audio').getByLabel('Play'));
  await page.getByText('Heard').waitFor();
  const listHeard = (sound: HTMLAudioElement) => [
    sound.played.start(0),
    Math.floor(sound.played.end(0)),
    sound.muted,
  ];
  // The first range has to reach from 0 into the last second. A sound that was cut short or had
  // jumped would end that range sooner.
  expect(await page.locator('audio').evaluate(listHeard)).toEqual([0, 3, false]);

  expect(requests.filter((address) => /pdf/.test(address))).toEqual([]);
  expect(await page.evaluate(() => 'pdfjsLib' in window)).toBe(false);
});

it('pans through documents, and turns books in both directions', async ({ page, play, touch }) => {
  const items = [
    medium('Horizontal Document', 'pages.pdf', first),
    medium('Vertical Document', 'pages.pdf', second),
    medium('Book Document', 'pages.pdf', third),
    {
      ...medium('Book Document', 'pages.pdf', fourth, { readingDirection: 'RightToLeft' }),
      name: 'Other',
    },
  ];
  await play(experience([scene('Home', items)]), files);
  // The numbers are half the way of the drag: 260 pixels to the left in the one document, 190
  // upwards in the other.
  for (const [middle, x, y] of [
    [first, 130, 0],
    [second, 0, 95],
  ] as const) {
    await expectPage(page, middle, 1);
    await touch.drag(beside(middle, x, y - 10), beside(middle, -x, -y - 10));
    // Page 2 is looked for at two far corners, so a pan that stopped between two pages fails.
    await expectPage(page, beside(middle, -100, -145), 2);
    await expectPage(page, beside(middle, 100, 125), 2);
  }
  // The sign of x is the reading direction. Page 1 lies on the side of x, and turning it brings
  // page 2 to the other side. The drag then leads to pages 4 and 5, and a tap on the side of page
  // 4 goes back to 3. The second book does the same mirrored.
  for (const [middle, x] of [
    [third, 120],
    [fourth, -120],
  ] as const) {
    await expectPage(page, beside(middle, x), 1);
    await touch.tap(beside(middle, x));
    await expectPage(page, beside(middle, -x), 2);
    await touch.drag(beside(middle, x), beside(middle, -x));
    await expectPage(page, beside(middle, -x), 4);
    await expectPage(page, beside(middle, x), 5);
    await touch.tap(beside(middle, -x));
    await expectPage(page, beside(middle, x), 3);
  }
});

it('seeks in a downloaded video and leafs through a downloaded PDF, while their server is gone', async ({
  signedInPage: page,
  cloud,
  touch,
  expectedErrors,
}) => {
  const items = [film({ speed: 0.5 }), medium('Horizontal Document', 'pages.pdf', second)];
  const address = await playPublished(page, cloud, experience([scene('Home', items)]), files);
  // The server may only go once the service worker is active, since the page is loaded again
  // without it. The void keeps the registration, which can't be passed out of the page, from being
  // returned.
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));

  expectedErrors.push(/net::ERR_|Failed to fetch/);
  cloud.fail('refuse');
  await page.goto(address);
  await expectFrame(page, inFilm, 'blue');
  await expectPage(page, second, 1);
  await touch.tap(button(page, 'Next'));
  await expectPage(page, second, 2);
  await touch.tap(page.getByAltText('play'));
  await page.locator('.slider').waitFor();
  const slider = (await page.locator('.slider').boundingBox())!;
  await touch.tap({ x: slider.x + slider.width * 0.8, y: slider.y + slider.height / 2 });
  const readPosition = () =>
    page.locator('video').evaluate((video: HTMLVideoElement) => video.played.length);
  // One range from the start and another from the place that was sought. Were the film still
  // playing on from the start, or had it begun again, there would be one.
  await expect.poll(readPosition).toBe(2);
  await expectFrame(page, inFilm, 'yellow');
});

it(
  'is after 50 changes between scenes with media as after two',
  { timeout: 240_000 },
  async ({ page, play }) => {
    // Both rooms hold the same four media and differ in autoReset. The key leads from the hall to
    // the kept room, on to the unloaded one and back.
    const room = (name: string, next: string, autoReset: boolean) => {
      const playing = { autoplay: true, playLoop: true };
      const items = [
        film(playing),
        medium('Audio', 'tone.mp3', second, playing),
        medium('Horizontal Document', 'pages.pdf', third),
        medium('Book Document', 'pages.pdf', fourth),
        text(name, { box: { x: 1060 } }),
      ];
      return scene(name, items, { autoReset, attachments: [on('KeyPressed', goTo(next))] });
    };
    const hall = scene('Hall', [text('Hall')], { attachments: [on('KeyPressed', goTo('Kept'))] });
    const census = await Census.of(page);
    await play(
      experience([hall, room('Kept', 'Unloaded', false), room('Unloaded', 'Hall', true)], {
        resources,
      }),
      files,
    );
    // Lives in the page and remembers media elements even after they have left the document, where
    // a query no longer finds them.
    const media = await page.evaluateHandle(() => new Set<HTMLMediaElement>());

    const goRound = async (rounds: number) => {
      for (let round = 0; round < rounds; round++) {
        for (const name of ['Kept', 'Unloaded', 'Hall']) {
          await page.keyboard.press('a');
          await page.getByText(name).waitFor();
          // The next key waits until a room's film and sound both play and its documents have
          // drawn at least four canvases, so that a change hits media in full use. In the hall
          // nothing may play.
          await page.waitForFunction(
            ([seen, count]) => {
              const players = [...document.querySelectorAll<HTMLMediaElement>('audio, video')];
              players.forEach((player) => seen.add(player));
              const drawn = document.querySelectorAll('canvas:first-child:not([width="0"])').length;
              return players.filter(({ paused }) => !paused).length === count && drawn >= count * 2;
            },
            [media, name === 'Hall' ? 0 : 2] as const,
          );
        }
      }
      const countLoaded = (seen: Set<HTMLMediaElement>) => {
        const count = [...seen].filter(({ paused, src }) => src || !paused).length;
        // The set would keep the elements from being collected, and the census would then count
        // them.
        seen.clear();
        return count;
      };
      expect(await media.evaluate(countLoaded)).toBe(0);
      const countWorkers = () =>
        page.workers().filter((worker) => worker.url().includes('pdf')).length;
      // Those of the scene that is kept.
      await expect.poll(countWorkers, patience).toBe(2);
      return census.count();
    };
    const early = await goRound(1);
    // A round is three changes, so this compares the state after 3 with the state after 48 more.
    // Both are taken in the hall.
    expect(await goRound(16)).toEqual(early);
  },
);

/*
 * Plays an experience once so that it is downloaded, cuts off the storage it came from, loads the
 * player again and checks that picture, font and film still arrive whole. One map of files answers
 * the intercepted requests, and the experience refers to the same names, so a name changed in one
 * place has to change in the other. Their spaces, brackets, per cent and hash signs put the
 * encoding of addresses to the test.
 */
import { readFileSync } from 'node:fs';
import { expect } from 'vitest';
import { deploymentSettings } from '../src/core/environment/deployment-settings';
import { it as itOnPlayer } from './support/player';
import { experience, scene, text } from './support/stored';

// Only under "https" does the player encode the names of files.
const it = itOnPlayer.extend({
  keptAddresses: async ({}, use) => use([deploymentSettings.scenarioStorage]),
});

const storage = `${deploymentSettings.scenarioStorage}/vrk/xp`;
const font = '../node_modules/pdfjs-dist/standard_fonts/LiberationSans-Bold.ttf';

const files: Record<string, Buffer> = {
  '100% sun & sky, #1.svg': Buffer.from(
    '<svg xmlns="http://www.w3.org/2000/svg" width="32" height="18"/>',
  ),
  'Brand (1).ttf': readFileSync(new URL(font, import.meta.url)),
  'film.wav': recordSilence(600),
};

/** A video element loads it as it loads a film, and it needs no encoder. */
function recordSilence(seconds: number): Buffer {
  const rate = 8000;
  // 128 is the silent middle of unsigned 8-bit samples. At 8,000 bytes a second, 600 seconds make
  // 4,800,000 bytes after the 44 of the header.
  const file = Buffer.alloc(44 + seconds * rate, 128);
  file.write('RIFF....WAVEfmt ');
  file.write('data', 36);
  const oneChannel = 0x10001;
  const eightBits = 0x80001;
  // Two 16-bit fields share each combined number. Written little-endian, 0x10001 puts format 1
  // (PCM) at offset 20 and one channel at 22; 0x80001 puts a block size of one byte at 32 and
  // eight bits at 34.
  const fields = { 4: file.length - 8, 16: 16, 20: oneChannel, 24: rate, 28: rate, 32: eightBits };
  for (const [offset, value] of Object.entries({ ...fields, 40: seconds * rate })) {
    file.writeUInt32LE(value, Number(offset));
  }
  return file;
}

function describeExperience() {
  const address = (name: string) => `player://data/${name}`;
  const background = (name: string) => ({ uri: { value: { defaultValue: address(name) } } });
  const fontFaces = [{ style: 'normal', weight: '400', stretch: 'normal' }];
  const home = scene('Home', [text('Welcome')], {
    backgroundAsset: background('100% sun & sky, #1.svg'),
  });
  return experience([home], {
    backgroundAsset: { ...background('film.wav'), properties: [{ name: 'autoplay' }] },
    resources: [
      { type: 'uri', defaultValue: address('100% sun & sky, #1.svg') },
      { type: 'uri', defaultValue: address('film.wav') },
      {
        type: 'font',
        defaultValue: 'Brand',
        dependencies: [{ URI: address('Brand (1).ttf'), fontFaces }],
      },
    ],
  });
}

it('plays a downloaded experience after a reload, while its server is gone', async ({
  signedInPage: page,
  address,
}) => {
  let isServerGone = false;
  const lostRequests: string[] = [];
  await page.context().route(`${storage}/**`, (route) => {
    const url = route.request().url();
    if (isServerGone) {
      lostRequests.push(url);
      return route.abort();
    }
    // The path holds the name encoded, the keys of the map are plain. A name that the map lacks
    // gets the experience itself.
    const name = decodeURIComponent(new URL(url).pathname.split('/').at(-1)!);
    return route.fulfill({
      body: files[name] ?? JSON.stringify(describeExperience()),
      contentType: name.endsWith('.svg') ? 'image/svg+xml' : undefined,
      headers: { 'access-control-allow-origin': '*' },
    });
  });
  // The mode for recorded scenarios downloads what it plays.
  await page.goto(`${address}player?id=xp&quillon=true&splashscreen=false`);
  await page.getByText('Welcome').waitFor();
  // The worker has to be active before the storage goes. Void keeps the registration, which cannot
  // be serialised, inside the page.
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));

  isServerGone = true;
  await page.goto(`${address}player?id=xp&splashscreen=false`);
  await page.getByText('Welcome').waitFor();

  const picture = page.locator('img.background');
  await expect
    .poll(() => picture.evaluate((image: HTMLImageElement) => image.naturalWidth))
    .toBe(32);
  const listFonts = () => [...document.fonts].map(({ family, status }) => `${family} ${status}`);
  await expect.poll(() => page.evaluate(listFonts)).toContain('Brand loaded');

  const video = page.locator('video');
  await expect.poll(() => video.evaluate((film: HTMLVideoElement) => film.duration)).toBe(600);
  const position = await video.evaluate(async (film: HTMLVideoElement) => {
    // The listener still comes in time, because the event is fired from a later task. The film may
    // play on, so the position can lie past 590.
    film.currentTime = 590;
    await new Promise((resolve) => film.addEventListener('seeked', resolve));
    return film.currentTime;
  });
  expect(position).toBeGreaterThanOrEqual(590);
  expect(lostRequests).toEqual([]);
});

import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { createPdf } from '../dev/create-pdf';
import { mediaFiles } from './support/media';
import { it } from './support/player';
import { asset, experience, scene, text } from './support/stored';
import { serveTiles } from './support/tiles';

const photo = '<svg xmlns="http://www.w3.org/2000/svg"><rect width="99" height="99"/></svg>';
const files = { ...mediaFiles, 'pages.pdf': createPdf(7), 'photo.svg': photo };
const place = (x: number, y: number, width = 300, height = 200) => ({
  container: 'Static',
  box: { x, y },
  width,
  height,
});

/** Everything that has something to press, and a photo. */
function layTable(site: string) {
  const link = `<a href="${site}" style="font-size: 40px">Read on</a>`;
  const source = (file: string) => `player://data/${file}`;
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
    asset('TextInput', 'Words', place(480, 440, 200, 60)),
    asset('Map', 'Map', {
      ...place(860, 420),
      itemList: [text('Pin', { width: 60, height: 30, box: { latitude: 0, longitude: 0 } })],
      properties: { isTapToOpenEnabled: true, mapboxToken: 'secret', latitude: 0, longitude: 0 },
    }),
  ]);
}

const button = (page: Page, name: string) => page.getByRole('button', { name, exact: true });

it('lets her press everything while another finger rests on a picture', async ({
  page,
  play,
  touch,
  address,
}) => {
  await serveTiles(page);
  const fetched: string[] = [];
  await page.context().route(/\/site\/door$/, (route) => {
    fetched.push(route.request().method());
    return route.fulfill({ contentType: 'text/html', body: '<h1>Door</h1>' });
  });
  await play(experience([layTable(`${address}site/door`)]), files);
  await page.frameLocator('iframe').getByText('Door').waitFor();
  const tap = (target: Parameters<typeof touch.tap>[0]) => touch.tap(target, 1);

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

  const loads = fetched.length;
  await tap(button(page, 'Reload'));
  await expect.poll(() => fetched.length).toBeGreaterThan(loads);
  const opened = page.context().waitForEvent('page');
  await tap(page.getByText('Read on'));
  await (await opened).close();

  await tap(page.locator('korvel-text-input'));
  await page.keyboard.type('Ada');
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
});

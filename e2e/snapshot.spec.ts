/*
 * Taps texts that take a snapshot, first of one asset and then of the whole scene, and checks each
 * result by the pixels inside the picture and by its place on the page. The order counts: the
 * second snapshot is told from the first by its position among the matches.
 */
import type { Locator } from 'playwright-core';
import { expect } from 'vitest';
import { it } from './support/player';
import { action, asset, experience, on, scene, text } from './support/stored';

const flag = `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 4 1">
  <path d="M0 0h2v1H0z" fill="red"/><path d="M2 0h2v1H2z" fill="blue"/></svg>`;
const [red, blue, white] = ['255,0,0,255', '0,0,255,255', '255,255,255,255'];

/** The picture's size, and its colours at some fractions of its width, half-way down. */
function describePicture(picture: Locator, fractions: number[]): Promise<unknown[]> {
  return picture.evaluate((image: HTMLImageElement, places) => {
    const { naturalWidth: width, naturalHeight: height } = image;
    const context = new OffscreenCanvas(width, height).getContext('2d');
    context?.drawImage(image, 0, 0);
    // Of a picture 640 pixels wide, the fraction 0.4 reads column 256.
    const colorAt = (x: number) => context?.getImageData(x * width, height / 2, 1, 1).data.join();
    return [width, height, ...places.map(colorAt)];
  }, fractions);
}

it('lays snapshots of an asset and of the scene on the scene', async ({ page, play, touch }) => {
  const shutter = (name: string, x: number, target: string) =>
    text(name, { box: { x, y: 50 }, attachments: [on('Tapped', action('takeSnapshot', target))] });
  const picture = (name: string, y: number) =>
    asset('Image', name, { box: { y }, properties: { source: `player://data/${name}.svg` } });
  const items = [
    shutter('Take the flag', 200, 'Home/Layer/Flag'),
    shutter('Take all', 1000, 'Home'),
    picture('Flag', 360),
    picture('Damaged', 650),
  ];
  // A lone `<` can't be decoded as a picture, so the snapshot of the scene has to succeed beside
  // an asset that fails.
  await play(experience([scene('Home', items)]), { 'Flag.svg': flag, 'Damaged.svg': '<' });
  await page.setViewportSize({ width: 640, height: 720 });
  await page.locator('img.shown').waitFor();
  // The sizes expected below rest on a scene 640 pixels wide, so no tap may come before the resize
  // has taken effect.
  await expect.poll(() => page.locator('korvel-scene').boundingBox()).toMatchObject({ width: 640 });
  const snapshots = page.locator('img.shown[src^="data:image/png"]');

  await touch.tap(page.getByText('Take the flag'));
  expect(await describePicture(snapshots.first(), [0.1, 0.9])).toEqual([200, 50, red, blue]);
  expect(await snapshots.boundingBox()).toEqual({ x: 225, y: 340, width: 200, height: 50 });

  await touch.tap(page.getByText('Take all'));
  const whole = snapshots.nth(1);
  // This reads columns 64, 256 and 384. The first snapshot spans 225 to 425 and changes colour at
  // 325, hence red, then blue.
  expect(await describePicture(whole, [0.1, 0.4, 0.6])).toEqual([640, 360, white, red, blue]);
  expect(await whole.boundingBox()).toEqual({ x: 160, y: 270, width: 320, height: 180 });
});

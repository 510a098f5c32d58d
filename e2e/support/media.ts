/*
 * Supplies media files to tests and tells from the colour of one pixel in a screenshot which film
 * frame or PDF page is showing. Both checks poll, since playing and drawing take time.
 */
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { findPageByColor } from '../../dev/create-pdf';
import type { Point } from './touch-screen';

const read = (name: string) =>
  readFileSync(new URL(`../../src/testing/media/${name}`, import.meta.url));

/** Red, lime, blue and yellow for a second each, and a tone of three seconds. */
export const mediaFiles = { 'colours.mp4': read('colours.mp4'), 'tone.mp3': read('tone.mp3') };

const filmColors: Record<string, string> = {
  '1,0,0': 'red',
  '0,1,0': 'lime',
  '0,0,1': 'blue',
  '1,1,0': 'yellow',
};
const patience = { timeout: 20_000 };

/** As the screen shows it. */
async function readPixel(page: Page, point: Point): Promise<number[]> {
  const picture = await page.screenshot();
  return page.evaluate(
    async ({ bytes, x, y }) => {
      const context = new OffscreenCanvas(1, 1).getContext('2d')!;
      // The picture is shifted so that the wanted point lands on the canvas's single pixel.
      context.drawImage(await createImageBitmap(await (await fetch(bytes)).blob()), -x, -y);
      return [...context.getImageData(0, 0, 1, 1).data.slice(0, 3)];
    },
    { bytes: `data:image/png;base64,${picture.toString('base64')}`, ...point },
  );
}

export function expectFrame(page: Page, point: Point, color: string): Promise<void> {
  // Rounding each part to 0 or 1 forgives small errors of the video's coding: 250, 10, 3 becomes
  // "1,0,0", red. A mixture that isn't listed gives undefined, and polling continues.
  const readFrame = async () =>
    filmColors[String((await readPixel(page, point)).map((part) => Math.round(part / 255)))];
  return expect.poll(readFrame, patience).toBe(color);
}

/** A page of `createPdf`. */
export function expectPage(page: Page, point: Point, number: number): Promise<void> {
  return expect
    .poll(async () => findPageByColor(await readPixel(page, point)), patience)
    .toBe(number);
}

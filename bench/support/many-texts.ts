import { writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import type { ServedCloud } from '../../dev/cloud/node/served-cloud';
import { signIn } from '../../dev/cloud/node/sign-in';
import { action, experience, on, scene, text } from '../../e2e/support/stored';
import type { Surroundings } from './surroundings';

export const textCounts = [1000, 4000];

/** However many they are, the boxes fill the same area. */
function layOut(count: number) {
  const shrinking = Math.sqrt(Math.max(count / 1000, 1));
  const [width, height, columns] = [32 / shrinking, 28 / shrinking, Math.round(40 * shrinking)];
  const places = Array.from({ length: count }, (_, index) => ({
    left: (index % columns) * width,
    top: Math.floor(index / columns) * height,
  }));
  return { width, height, places };
}

/** Two pages that show the same boxes, with an element "korvel-text" in each. */
export interface ManyTexts {
  page: Page;
  cloud: ServedCloud;
  /** Of an experience on the device, already converted. */
  playerAddress: string;
  plainAddress: string;
}

/** With `isBound`, each key that is pressed becomes the text of all boxes. */
export async function prepareManyTexts(
  surroundings: Surroundings,
  { isBound = false, count = 1000 } = {},
): Promise<ManyTexts> {
  const cloud = await surroundings.serveCloud();
  const player = await surroundings.servePlayer(cloud);
  const page = await (await surroundings.openProfile()).newPage();
  const playerAddress = `${player}player?id=xp&splashscreen=false`;
  await page.goto(`${player}login`);
  await signIn(page, cloud);
  await page.goto(playerAddress);
  // The player has made its databases when it says that the experience is not there.
  await page.getByRole('alertdialog').waitFor();
  await page.evaluate(install, JSON.stringify(createExperience(isBound, count)));
  await page.goto(playerAddress);
  await page.locator('korvel-text').first().waitFor();

  const folder = surroundings.makeFolder();
  writeFileSync(join(folder, 'index.html'), createPlainPage(count));
  return { page, cloud, playerAddress, plainAddress: await surroundings.serveFolder(folder) };
}

function createExperience(isBound: boolean, count: number) {
  const { width, height, places } = layOut(count);
  const texts = places.map(({ left, top }, index) =>
    text(`T${index}`, {
      width,
      height,
      box: { x: left + width / 2, y: top + height / 2 },
      properties: {
        fontSize: 12,
        ...(isBound && index > 0 && { text: 'player://visuals/XP/Home/Layer/T0/View/Text' }),
      },
    }),
  );
  const type = action('changeText', 'Home/Layer/T0');
  type.serviceArgumentParameter = [{ paramName: 'text', argumentName: 'keys' }];
  return experience([scene('Home', texts, { attachments: [on('KeyPressed', type)] })]);
}

/**
 * The aims were set against this page. It is no measure for 4,000 changes: with `overflow: hidden` the
 * browser's layout then takes 40 times as long as for 1,000, and with `overflow: clip` 6 times.
 */
function createPlainPage(count: number): string {
  const { width, height, places } = layOut(count);
  const boxes = places.map(
    ({ left, top }, index) =>
      `<korvel-text style="left: ${left}px; top: ${top}px">T${index}</korvel-text>`,
  );
  return `<!doctype html>
    <style>
      korvel-text { position: absolute; width: ${width}px; height: ${height}px; overflow: hidden; font-size: 12px }
    </style>
    ${boxes.join('')}
    <script>
      const texts = [...document.querySelectorAll('korvel-text')].map((box) => box.firstChild);
      onkeydown = ({ key }) => requestAnimationFrame(() => texts.forEach((text) => (text.data = key)));
    </script>`;
}

/** Runs in the page, and leaves the experience as a download would. */
async function install(file: string): Promise<void> {
  const experiencePath = `${location.origin}/xp`;
  const cache = await caches.open('experiences/xp');
  await cache.put(`${experiencePath}/kvx.json`, new Response(file));
  const names = (await indexedDB.databases()).map(({ name }) => name ?? '');
  const opening = indexedDB.open(names.find((name) => name.startsWith('Experiences')) ?? '');
  await new Promise((resolve) => (opening.onsuccess = resolve));
  const transaction = opening.result.transaction('experiences', 'readwrite');
  const experienceInfo = { id: 'xp', name: 'XP' };
  transaction
    .objectStore('experiences')
    .put({ experienceId: 'xp', experiencePath, experienceInfo });
  await new Promise((resolve) => (transaction.oncomplete = resolve));
  opening.result.close();
}

/*
 * Measures how long a PDF's first page takes to appear in two kinds of document view, with 300
 * pages and with 3. Each file gets a folder, an experience and an authoring tool of its own, while
 * one browser page opens them in turn. A script that runs at the start of each document watches
 * for the view and then for the first page's colour, and open collects its result.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { playAddress, startAuthoringTool } from '../dev/authoring-tool/authoring-tool';
import { createPdf, pageColor } from '../dev/create-pdf';
import { asset, experience, scene } from '../e2e/support/stored';
import { compare } from './support/compare';
import type { Surroundings } from './support/surroundings';

export default async function (surroundings: Surroundings): Promise<void> {
  const player = await surroundings.servePlayer();
  const page = await (await surroundings.openProfile()).newPage();
  // Has to be registered before the first address is opened, and gets the colour as an argument
  // because the function can't reach Node's variables.
  await page.addInitScript(watchFirstPage, pageColor(1));
  const serve = async (type: string, pageCount: number) => {
    const folder = surroundings.makeFolder();
    const properties = { source: 'player://data/pages.pdf' };
    const item = asset(type, 'Pages', { width: 1000, height: 700, properties });
    mkdirSync(join(folder, 'Files'));
    writeFileSync(join(folder, 'Files', 'pages.pdf'), createPdf(pageCount));
    writeFileSync(join(folder, 'kvx.json'), JSON.stringify(experience([scene('Home', [item])])));
    const tool = await startAuthoringTool(folder);
    surroundings.atEnd(tool.close);
    return playAddress(player, tool.port);
  };
  for (const type of ['Horizontal Document', 'Book Document']) {
    const [long, short] = [await serve(type, 300), await serve(type, 3)];
    await compare({
      title: `${type}: from its empty view to the painted first page`,
      aim: 'at most 2 × that of 3 pages',
      runs: 5,
      warmUps: 1,
      contenders: { '300 pages': () => open(page, long), '3 pages': () => open(page, short) },
    });
  }
}

async function open(page: Page, address: string): Promise<number> {
  // Takes the last run's view off the screen before the next one is opened.
  await page.goto('about:blank');
  await page.goto(address);
  // Evaluating waits for the promise, so it doesn't matter whether the first page has been painted
  // already.
  return page.evaluate<number>('window.firstPage');
}

/** Runs in the page. A frame is painted when the first task after its callbacks begins. */
function watchFirstPage(color: number[]): void {
  const firstPage = new Promise<number>((resolve) => {
    let start: number | undefined;
    const look = () => {
      const view = document.querySelector('korvel-document, korvel-book');
      // Keeps the first moment at which the view was there; later frames leave it as it is.
      start ??= view ? performance.now() : undefined;
      const canvas = view?.querySelector('canvas');
      // A canvas without width has no pixels to read and is passed over until a later frame.
      const pixel = canvas?.width
        ? canvas.getContext('2d')?.getImageData(9, 9, 1, 1).data
        : undefined;
      // Each part may differ by less than 4, so 200 matches 203 but not 204. Until the colour
      // fits, the next frame looks again.
      if (pixel && color.every((part, index) => Math.abs(part - pixel[index]) < 4)) {
        setTimeout(() => resolve(performance.now() - start!));
      } else {
        requestAnimationFrame(look);
      }
    };
    requestAnimationFrame(look);
  });
  Object.assign(window, { firstPage });
}

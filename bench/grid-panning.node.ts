/*
 * Measures what a frame costs while a finger pans a grid of 10,000 items, compared with one of
 * 200. Each grid is a stored experience whose rows come from an Excel file, written to a folder
 * that an authoring tool serves to the player. A pan inside the page gives both figures, the time
 * of the scripts and the time until the frame is painted, and each comparison takes one of them.
 */
import { mkdirSync, writeFileSync } from 'node:fs';
import { dirname, join } from 'node:path';
import { utils, write } from '@e965/xlsx';
import type { Page } from 'playwright-core';
import { playAddress, startAuthoringTool } from '../dev/authoring-tool/authoring-tool';
import {
  dataFeed,
  excelAsset,
  external,
  interfaceAssets,
  itemData,
} from '../dev/stored-interface-assets';
import { asset, experience, scene, text } from '../e2e/support/stored';
import { checkCount, compare } from './support/compare';
import type { Surroundings } from './support/surroundings';

const frames = 120;
const pixelsPerFrame = 30;

export default async function (surroundings: Surroundings): Promise<void> {
  const player = await surroundings.servePlayer();
  const [many, few] = [
    await openGrid(surroundings, player, 10_000),
    await openGrid(surroundings, player, 200),
  ];
  for (const figure of ['script', 'painted'] as const) {
    const measure = async (page: Page) => {
      // A page in the background may get no animation frames, and the pan would wait for them
      // without end.
      await page.bringToFront();
      const result = await page.evaluate(pan, { frames, pixelsPerFrame });
      // 120 frames of 30 pixels make 3,600; a smaller distance would mean that the grid didn't
      // follow the finger or came to its end.
      checkCount('panned pixels', result.distance, frames * pixelsPerFrame);
      return result[figure];
    };
    await compare({
      title: `A frame of a grid that is panned, ${figure === 'script' ? 'its scripts' : 'until it is painted'}`,
      aim: figure === 'script' ? 'under 4 ms, and at most 1.5 × the time of 200' : undefined,
      runs: 1,
      warmUps: 1,
      contenders: { '10,000 items': () => measure(many), '200 items': () => measure(few) },
    });
  }
}

async function openGrid(surroundings: Surroundings, player: string, count: number): Promise<Page> {
  const rows = Array.from({ length: count }, (_, index) => ({ Name: `Item ${index}` }));
  const workbook = utils.book_new(utils.json_to_sheet(rows), 'Items');
  const { parts, files } = interfaceAssets(excelAsset('Items', 'Items.xlsx', 'Items'));
  const grid = asset('AssetGrid', 'Grid', {
    container: 'Static',
    width: 1000,
    height: 700,
    properties: { rows: 4, softMoveSpeed: 0 },
    ...dataFeed(
      external('Items', 'Rows'),
      text('Cell', { properties: { text: itemData('Name') } }),
    ),
  });
  const folder = surroundings.makeFolder();
  writeFileSync(
    join(folder, 'kvx.json'),
    JSON.stringify(experience([scene('Home', [grid])], parts)),
  );
  const contents = { ...files, 'Items.xlsx': write(workbook, { type: 'buffer' }) as Uint8Array };
  for (const [path, content] of Object.entries(contents)) {
    const file = join(folder, 'Files', path);
    // A path can lie in folders of its own, which have to exist before the file is written.
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, content);
  }
  const tool = await startAuthoringTool(folder);
  surroundings.atEnd(tool.close);
  const page = await (await surroundings.openProfile()).newPage();
  await page.goto(playAddress(player, tool.port));
  // The rows have arrived and are shown once this item is there. The match is exact, so that "Item
  // 400" doesn't count as well.
  await page.getByText('Item 40', { exact: true }).waitFor();
  return page;
}

/** Runs in the page: pans out and back, and gives the medians of the frames. */
async function pan({ frames, pixelsPerFrame }: { frames: number; pixelsPerFrame: number }) {
  const viewport = document.querySelector('.viewport') as HTMLElement;
  // The finger's events are made by hand, so x may leave the screen: 120 steps to the left take it
  // from 600 to -3,000.
  let clientX = 600;
  const send = (type: string) => {
    const finger = { pointerId: 7, pointerType: 'touch', isPrimary: true, bubbles: true };
    viewport.dispatchEvent(
      new PointerEvent(type, { ...finger, clientX, clientY: 300, buttons: 1 }),
    );
  };
  const scripts: number[] = [];
  const paintings: number[] = [];
  // Of the frame's callbacks ours are the first and the last; it is painted when the next task begins.
  const move = (by: number) =>
    new Promise<void>((resolve) => {
      let frameStart = 0;
      // Asked for before the event is sent, so it runs ahead of a callback that the page requests
      // while handling it. The one below is asked for afterwards and runs behind it.
      requestAnimationFrame(() => (frameStart = performance.now()));
      const start = performance.now();
      clientX += by;
      send('pointermove');
      // The event is handled before the frame begins, so its time is taken apart and added to both
      // figures; the waiting in between isn't counted.
      const input = performance.now() - start;
      requestAnimationFrame(() => {
        scripts.push(input + performance.now() - frameStart);
        setTimeout(() => {
          paintings.push(input + performance.now() - frameStart);
          resolve();
        });
      });
    });
  send('pointerdown');
  for (let frame = 0; frame < frames; frame++) await move(-pixelsPerFrame);
  // Read at the turning point, as the way back takes the grid to its start again.
  const distance = viewport.scrollLeft;
  for (let frame = 0; frame < frames; frame++) await move(pixelsPerFrame);
  send('pointerup');
  // Of the 240 times this is the one at index 120, the upper of the two in the middle.
  const median = (times: number[]) => times.sort((a, b) => a - b)[times.length >> 1];
  return { distance, script: median(scripts), painted: median(paintings) };
}

import { expect } from 'vitest';
import { readScrollPosition } from './support/collections';
import { it } from './support/player';
import { asset, experience, scene, text } from './support/stored';

const cards = (count: number) =>
  Array.from({ length: count }, (_, index) =>
    text(`Card ${index}`, { width: 150, height: 100, box: { x: 100 + index * 200, y: 100 } }),
  );

const show = (type: string, properties: Record<string, unknown>, orientation = 0) =>
  experience([
    scene('Home', [
      asset(type, 'Cards', {
        container: 'Static',
        width: 600,
        height: 300,
        box: { orientation },
        properties,
        itemList: cards(20),
      }),
    ]),
  ]);

// The page is half as large as the experience, whose middle is at 320, 180.
const halfSize = { width: 640, height: 360 };

it('moves a turned grid by drag, flick and button, and lets an item out', async ({
  page,
  play,
  touch,
}) => {
  await page.setViewportSize(halfSize);
  await play(show('AssetGrid', { isDragDropToOpenEnabled: true }, 90));
  const grid = page.locator('korvel-asset-grid');
  const offset = async () => (await readScrollPosition(grid))[0];
  await grid.getByText('Card 3').waitFor();
  await touch.drag({ x: 320, y: 240 }, { x: 320, y: 140 });
  await expect.poll(offset).toBe(100);
  await touch.tap(grid.locator('.previous'));
  await expect.poll(offset).toBeLessThan(19);
  await touch.drag({ x: 320, y: 140 }, { x: 520, y: 140 });
  await expect.poll(() => page.getByText('Card 1', { exact: true }).count()).toBe(2);
  await touch.flick({ x: 300, y: 300 }, { x: 300, y: 100 });
  await expect.poll(offset).toBeGreaterThan(240);
});

it('moves a canvas both ways', async ({ page, play, touch }) => {
  await page.setViewportSize(halfSize);
  await play(show('ScrollableGroupCollection', {}));
  await page.getByText('Card 1', { exact: true }).waitFor();
  await touch.drag({ x: 400, y: 200 }, { x: 300, y: 180 });
  await expect.poll(() => readScrollPosition(page.locator('korvel-scroll'))).toEqual([100, 20]);
});

it.for(['AssetGrid', 'ScrollableGroupCollection'])(
  'keeps a locked %s still',
  async (type, { page, play, touch }) => {
    await play(show(type, { allowScroll: false }));
    await page.getByText('Card 1', { exact: true }).waitFor();
    await touch.drag({ x: 800, y: 360 }, { x: 500, y: 360 });
    expect(await readScrollPosition(page.locator('korvel-scene'))).toEqual([0, 0]);
  },
);

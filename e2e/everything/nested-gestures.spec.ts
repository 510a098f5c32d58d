/*
 * Checks which item gets a touch when collections and movable items lie within each other. The
 * fixture starts the experience right in the scene "Collections" and hands each test a visitor who
 * already stands there. The tests then compare positions, scroll offsets and the focus of the
 * carousel before and after a gesture.
 */
import { expect, onTestFinished } from 'vitest';
import { readScrollPosition } from '../support/collections';
import { it as itOnPlayer } from '../support/player';
import { createEverything } from './experience';
import { noSerialPorts, serveEverything } from './outside';
import { pinTray } from './visit';
import { Visitor } from './visitor';

const it = itOnPlayer.extend<{ visitor: Visitor }>({
  visitor: async ({ page, cloud, play, touch, expectedErrors }, use) => {
    expectedErrors.push(noSerialPorts);
    const { rest } = await serveEverything(page, cloud);
    onTestFinished(rest.close);
    const { stored, files } = await createEverything(rest.address);
    // Must agree with the scene given to the visitor below, who works out all cell positions from
    // it.
    stored.presentation.startUpSpaceName = 'Collections';
    await play(stored, files);
    const visitor = new Visitor(page, touch, 'Collections');
    await visitor.goTo('Collections');
    await visitor.sees('Carousel focus').toBe('1');
    await use(visitor);
  },
});

it('takes a pan over a carousel for the movable item around it, until that is pinned', async ({
  visitor,
  page,
  touch,
}) => {
  const findHandle = async () => (await page.getByText('Handle').boundingBox())?.x;
  // If the handle is missing, NaN makes the comparisons below fail instead of passing by chance.
  const start = (await findHandle()) ?? NaN;
  await touch.drag(visitor.at('Tray', -50, 30), visitor.at('Tray', 50, 30));
  // A precision of -1 allows a difference of less than 5 pixels.
  await expect.poll(findHandle).toBeCloseTo(start + 100, -1);
  await visitor.sees('Carousel focus').toBe('1');

  await pinTray(visitor);
  // The tray now lies 100 pixels further right, so 150 to 50 here is 50 to -50 as seen from its
  // own middle.
  await touch.drag(visitor.at('Tray', 150, 30), visitor.at('Tray', 50, 30));
  await visitor.sees('Carousel focus').toBe('2');
  expect(await findHandle()).toBeCloseTo(start + 100, -1);
});

it('takes a pan over a cell for the grid, and a tap for the cell', async ({
  visitor,
  page,
  touch,
}) => {
  const grid = page.locator('korvel-asset-grid');
  await grid.locator('video.loaded').nth(1).waitFor();
  await touch.tap(visitor.at('Films', -90));
  await visitor.seesNews('Film 1');
  // The pan starts over the second film. The news must still say "Film 1" afterwards, or the pan
  // has counted as a tap.
  await touch.drag(visitor.at('Films', 100), visitor.at('Films', -100));
  await expect.poll(() => readScrollPosition(grid)).toEqual([200, 0]);
  await visitor.seesNews('Film 1');
  // 20 right of the middle is 170 within the grid. With 200 scrolled that makes 370, and at 150
  // per film this is the third.
  await touch.tap(visitor.at('Films', 20));
  await visitor.seesNews('Film 3');
  expect(await readScrollPosition(grid)).toEqual([200, 0]);
});

it('follows two visitors in two collections at once, and the tap of a third', async ({
  visitor,
  page,
  touch,
}) => {
  await pinTray(visitor);
  await touch.press(visitor.at('Tray', 50, 30), 1);
  await touch.press(visitor.at('Canvas', 50), 2);
  // The two fingers take turns in small steps, so that both gestures are under way at the same
  // time.
  for (const right of [25, 0, -25, -50]) {
    await touch.move(visitor.at('Tray', right, 30), 1, 2);
    await touch.move(visitor.at('Canvas', right), 2, 2);
  }
  await visitor.tap('Tickets');
  await visitor.sees('Tickets').toBe('1');
  await page.waitForTimeout(150);
  await touch.release(1);
  await visitor.sees('Carousel focus').toBe('2');

  await touch.move(visitor.at('Canvas', -80), 2);
  await page.waitForTimeout(150);
  await touch.release(2);
  // The second finger went from 50 to -80, which makes 130 and no drift after the release.
  await expect.poll(() => readScrollPosition(page.locator('korvel-scroll'))).toEqual([130, 0]);
});

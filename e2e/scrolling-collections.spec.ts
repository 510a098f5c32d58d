/*
 * Drives scrolling collections by touch and reads back how far they have moved or what they have
 * opened. The tests for moving, opening and locking share one experience, a collection of twenty
 * cards with a button whose text is also the name of its action; those for dropping and for a long
 * text build their own. Positions are polled, as a movement can go on after the finger is up,
 * except where a locked collection has to stay at zero.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { type Values, reference } from '../dev/stored';
import { readScrollPosition } from './support/collections';
import { it } from './support/player';
import { action, asset, experience, on, scene, text } from './support/stored';

/**
 * The cards are placed 200 apart and are 150 wide; the last of 20 is at 100 + 19 × 200 = 3900,
 * within the extended width of 4200 that the canvas gets below.
 */
const cards = (count: number) =>
  Array.from({ length: count }, (_, index) =>
    text(`Card ${index}`, { width: 150, height: 100, box: { x: 100 + index * 200, y: 100 } }),
  );

/** A text that makes the collection do what it says. */
const button = (name: string, x: number) =>
  text(name, {
    container: 'Static',
    width: 200,
    box: { x, y: 60 },
    attachments: [on('Tapped', action(name, 'Home/Layer/Cards'))],
  });

const show = (type: string, properties: Values, orientation = 0) =>
  experience([
    scene('Home', [
      button(type === 'AssetGrid' ? 'GoToFirst' : 'ScrollToLeft', 110),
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

/** For a flick of 100 pixels. It is repeated: on a busy machine the release can come too late for a glide. */
async function expectGlide(
  page: Page,
  readOffset: () => Promise<number>,
  flick: () => Promise<void>,
) {
  // Each poll flicks anew and measures from where the collection then stands. The finger accounts
  // for 100, so more than 120 means that the collection went on by itself; the vanished scrollbar
  // marks the end of that movement.
  const measure = async () => {
    const before = await readOffset();
    await flick();
    await page.locator('korvel-scrollbar').first().waitFor({ state: 'detached' });
    return (await readOffset()) - before;
  };
  await expect.poll(measure).toBeGreaterThan(120);
}

// The page is half as large as the experience, whose middle is at 320, 180.
const halfSize = { width: 640, height: 360 };

it('moves a turned grid by drag, flick, button and action, and lets an item out', async ({
  page,
  play,
  touch,
}) => {
  await page.setViewportSize(halfSize);
  await play(show('AssetGrid', { isDragDropToOpenEnabled: true }, 90));
  const grid = page.locator('korvel-asset-grid');
  const offset = async () => (await readScrollPosition(grid))[0];
  await grid.getByText('Card 3').waitFor();
  // The grid is turned by 90, so a finger that goes 100 up the page moves it by 100 along its own
  // first axis.
  await touch.drag({ x: 320, y: 240 }, { x: 320, y: 140 });
  await expect.poll(offset).toBe(100);
  await touch.tap(grid.locator('.previous'));
  await expect.poll(offset).toBeLessThan(19);
  // Across the direction of scrolling, a drag takes the card out instead. One copy then lies
  // outside while the grid keeps its own, hence the two; without the exact match, Card 10 to 19
  // would count too.
  await touch.drag({ x: 320, y: 140 }, { x: 520, y: 140 });
  await expect.poll(() => page.getByText('Card 1', { exact: true }).count()).toBe(2);
  await expectGlide(page, offset, () => touch.flick({ x: 300, y: 300 }, { x: 300, y: 200 }));
  await touch.tap(page.getByText('GoToFirst'));
  await expect.poll(offset).toBe(0);
});

it('opens the tapped item of a grid', async ({ page, play, touch }) => {
  await page.setViewportSize(halfSize);
  await play(show('AssetGrid', { isTapToOpenEnabled: true }));
  const card = page.getByText('Card 2', { exact: true });
  await touch.tap(card);
  await expect.poll(() => card.count()).toBe(2);
});

it('moves a canvas by drag, flick and action', async ({ page, play, touch }) => {
  await page.setViewportSize(halfSize);
  await play(show('ScrollableGroupCollection', { extendedWidth: 4200 }));
  await page.getByText('Card 1', { exact: true }).waitFor();
  // The content follows the finger, so 100 to the left and 20 up give the offsets 100 and 20. The
  // action at the end brings back the first alone and leaves the 20.
  await touch.drag({ x: 400, y: 200 }, { x: 300, y: 180 });
  const position = () => readScrollPosition(page.locator('korvel-scroll'));
  await expect.poll(position).toEqual([100, 20]);
  const offset = async () => (await position())[0];
  await expectGlide(page, offset, () => touch.flick({ x: 400, y: 200 }, { x: 300, y: 200 }));
  await touch.tap(page.getByText('ScrollToLeft'));
  await expect.poll(position).toEqual([0, 20]);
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

it.for(['AssetGrid', 'Carousel', 'AssetFlow', 'Swap'])(
  'drops an item of a %s on its target',
  async (type, { page, play, touch }) => {
    // The target named by the event has to equal the reference to Bin, so a drop elsewhere would
    // leave Bin visible and the wait below would fail.
    const isBin = {
      operator: 'Equal' as never,
      leftOperand: { argumentParameter: { argumentName: 'DropTarget' } },
      rightOperand: { valueParameter: { value: reference('Home/Layer/Bin') } },
    };
    const { eventTrigger } = on('DroppedOver', action('Hide', 'Home/Layer/Bin'));
    const conditions = { comparisonCondition: [isBin] };
    const paper = text('Paper', {
      attachments: [{ eventTrigger: { ...eventTrigger, conditions } }],
    });
    const fixed = { container: 'Static', width: 600, height: 300 };
    await page.setViewportSize(halfSize);
    await play(
      experience([
        scene('Home', [
          text('Bin', { container: 'Static', box: { y: 60 } }),
          asset(type, 'Tray', { ...fixed, properties: { showControls: false }, itemList: [paper] }),
        ]),
      ]),
    );
    await touch.drag(page.locator('korvel-text', { hasText: 'Paper' }), { x: 320, y: 30 });
    await page.getByText('Bin').waitFor({ state: 'hidden' });
    expect(await page.getByText('Paper').count()).toBe(1);
  },
);

it('scrolls a long text', async ({ page, play, touch }) => {
  const properties = { text: 'A line. '.repeat(600), fontSize: 30, overflow: 'Scrollbars' };
  await play(
    experience([scene('Home', [text('Long', { container: 'Static', height: 500, properties })])]),
  );
  await page.getByText('A line.').waitFor();
  await touch.drag({ x: 640, y: 550 }, { x: 640, y: 150 });
  // Takes the largest offset among all the elements inside, so it does not matter which of them
  // scrolls.
  const scrolled = () =>
    page
      .locator('korvel-text *')
      .evaluateAll((nodes) => Math.max(...nodes.map((node) => node.scrollTop)));
  await expect.poll(scrolled).toBeGreaterThan(300);
});

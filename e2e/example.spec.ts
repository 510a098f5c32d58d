/*
 * Walks through the planetarium example as a visitor would: the puzzle, the jump, the star
 * pictures, the postcards, the Moon room and the rocket. The helpers find items by their exact
 * text or picture file and poll until movements and transitions have settled, so the tests need no
 * fixed pauses. Each test plays the example anew and depends on no other.
 */
import type { Locator, Page } from 'playwright-core';
import { expect } from 'vitest';
import { it } from './support/player';
import type { TouchScreen } from './support/touch-screen';

const example = new URL('../dev/examples/planetarium/', import.meta.url);

const text = (page: Page, shown: string) => page.getByText(shown, { exact: true });
/**
 * Matches the end of the address, as the path before it is up to the player. The slash keeps out
 * files whose names merely end alike.
 */
const picture = (page: Page, name: string) => page.locator(`img[src$="/${name}.svg"]`);

async function middleOf(item: Locator) {
  // Throws if the item is not on screen, so callers wait for it first or poll.
  const { x, y, width, height } = (await item.boundingBox())!;
  return { x: Math.round(x + width / 2), y: Math.round(y + height / 2) };
}

/** Completes when the transition is over, and only this scene is left. */
async function expectScene(page: Page, firstLine: string) {
  // During a transition two scenes are present and the list has two entries, so it cannot equal
  // the one expected.
  const shown = async () =>
    (await page.locator('korvel-scene').allInnerTexts()).map((lines) => lines.split('\n')[0]);
  await expect.poll(shown).toEqual([firstLine]);
}

async function expectToRestAt(item: Locator, { x, y }: { x: number; y: number }) {
  // Measured afresh each time, because the item may still be gliding. Less than 2 pixels leaves
  // room for rounding.
  const distance = async () => {
    const middle = await middleOf(item);
    return Math.hypot(middle.x - x, middle.y - y);
  };
  await expect.poll(distance).toBeLessThan(2);
}

/**
 * Lets go 10 pixels right of and below the middle of the target. An item that then rests right on
 * the middle has been drawn there and was not just dropped there.
 */
async function carry(touch: TouchScreen, item: Locator, target: Locator) {
  const { x, y } = await middleOf(target);
  await touch.press(item);
  await touch.move({ x, y: y + 30 }, 0, 3);
  await touch.move({ x: x + 10, y: y + 10 }, 0, 2);
  await touch.release();
}

/** How much of a picture shows through the boxes around it. */
const opacityOf = (item: Locator) => () =>
  item.evaluate((image) => {
    // Opacity multiplies down the tree: a picture at 1 in a box at 0.5 within another at 0.5 shows
    // at 0.25. The style of the picture alone would say 1.
    let opacity = 1;
    for (let node: Element | null = image; node; node = node.parentElement) {
      opacity *= Number(getComputedStyle(node).opacity);
    }
    return opacity;
  });

it('lets a visitor solve the planet puzzle', async ({ page, play, touch }) => {
  await play(example);
  await touch.tap(text(page, 'Planet puzzle'));
  await expectScene(page, 'Planet puzzle');

  const mars = picture(page, 'Mars');
  const seat = await middleOf(mars);
  // Place 7 is wrong for Mars, so it has to glide back to its seat and must not be counted.
  await carry(touch, mars, text(page, '7'));
  await expectToRestAt(mars, seat);
  await text(page, '0 of 8 in orbit').waitFor();

  const order = ['Mercury', 'Venus', 'Earth', 'Mars', 'Jupiter', 'Saturn', 'Uranus', 'Neptune'];
  const praise = page.getByText('Well done!');
  for (const [index, name] of order.entries()) {
    // Checked before each planet, the eighth included, so the praise cannot come early.
    expect(await praise.isVisible()).toBe(false);
    // The places are taken in document order, which has to be the order of the planets from the
    // Sun.
    const place = picture(page, 'place').nth(index);
    await carry(touch, picture(page, name), place);
    await text(page, `${index + 1} of 8 in orbit`).waitFor();
    await expectToRestAt(picture(page, name), await middleOf(place));
  }
  await praise.waitFor();
  await page.getByText('The winds of Neptune').waitFor();
  // Each name follows its planet, through bindings.
  const { x, y } = await middleOf(mars);
  await expectToRestAt(text(page, 'Mars'), { x, y: y + 75 });
});

it('leads by keys and buttons to the jump, the stars and home', async ({ page, play, touch }) => {
  await play(example);
  expect(await picture(page, 'home').isVisible()).toBe(false);
  for (const title of ['Planet puzzle', 'Space jump']) {
    await page.keyboard.press('ArrowRight');
    await expectScene(page, title);
  }

  await text(page, '0.5').waitFor();
  await touch.tap(text(page, 'Moon'));
  await text(page, '3.0').waitFor();
  // Choosing the Moon has to release the choice before it.
  expect(await page.getByRole('button', { pressed: true }).count()).toBe(1);
  const astronaut = async () => (await middleOf(picture(page, 'astronaut'))).y;
  // y grows downwards, so the astronaut first rises above 300 and then comes back below 350.
  await expect.poll(astronaut).toBeLessThan(300);
  await expect.poll(astronaut).toBeGreaterThan(350);

  await touch.tap(picture(page, 'next'));
  await expectScene(page, 'Star pictures');
  expect(await text(page, 'Orion').isVisible()).toBe(false);
  for (const name of ['Names', 'Lines', 'City lights']) await touch.tap(text(page, name));
  await text(page, 'Orion').waitFor();
  // The lines have to fade in completely, and the city lights have to hide the Milky Way
  // completely.
  await expect.poll(opacityOf(picture(page, 'lines'))).toBe(1);
  await expect.poll(opacityOf(picture(page, 'milky-way'))).toBe(0);

  await touch.tap(picture(page, 'home'));
  await expectScene(page, 'The Little Planetarium');
  const earth = () => picture(page, 'earth').boundingBox();
  // The inner call takes one position first, and the polling then waits for a different one, so
  // the Earth is moving.
  await expect.poll(earth).not.toEqual(await earth());
});

it('goes home after a minute alone, and tidies up for the next visitor', async ({
  page,
  play,
  touch,
}) => {
  // Before the example loads, so that its timers run on this clock from the start.
  await page.clock.install();
  await play(example);
  await touch.tap(text(page, 'Planet puzzle'));
  await expectScene(page, 'Planet puzzle');
  await page.clock.fastForward(30_000);
  await carry(touch, picture(page, 'Earth'), text(page, '3'));
  await text(page, '1 of 8 in orbit').waitFor();

  // The minute counts from her last touch.
  await page.clock.fastForward(35_000);
  // Time for a wrongly started transition to add a second scene, which the count below would
  // reveal. 65 seconds have passed since the first touch, but only 35 since the last.
  await page.clock.runFor(200);
  expect(await page.locator('korvel-scene').count()).toBe(1);
  await expectScene(page, 'Planet puzzle');
  // 35 + 0.2 + 26 makes 61.2 seconds since the last touch, just over the minute.
  await page.clock.fastForward(26_000);
  await expectScene(page, 'The Little Planetarium');

  await touch.tap(text(page, 'Planet puzzle'));
  // One planet was in orbit before, so the puzzle was reset on the way home.
  await text(page, '0 of 8 in orbit').waitFor();
});

it('leads through the postcards, the Moon room and the rocket', async ({ page, play, touch }) => {
  await play(example);
  await touch.tap(text(page, 'Space postcards'));
  await expectScene(page, 'Space postcards');
  const front = { x: 460, y: 430 };
  await expectToRestAt(picture(page, 'Saturn'), front);
  // A pan along the row brings the next card to the front.
  await touch.drag(front, { ...front, x: 270 });
  await expectToRestAt(picture(page, 'Mars'), front);
  await touch.press(front);
  // Up first and only then aside: a sideways start would move the row, as the drag above does.
  await touch.move({ ...front, y: 350 });
  await touch.move({ x: 760, y: 350 });
  await touch.release();
  // The card pulled out is a second picture of Mars beside the one in the row, and comes last.
  // Closing it leaves one.
  await expectToRestAt(picture(page, 'Mars').last(), { x: 760, y: 350 });
  await touch.tap({ x: 760, y: 350 });
  await touch.tap(page.getByLabel('Close'));
  await expect.poll(() => picture(page, 'Mars').count()).toBe(1);
  await touch.tap(page.getByText('1 of 4'));
  await page.getByText('A day on Venus').waitFor();
  await picture(page, 'nebula').waitFor();

  await touch.tap(picture(page, 'next'));
  await expectScene(page, 'Moon room');
  // A medium can be unpaused and still wait for data, so its time must have advanced as well.
  const isPlaying = (tag: string) => () =>
    page
      .locator(tag)
      .evaluate((medium: HTMLMediaElement) => !medium.paused && medium.currentTime > 0);
  await expect.poll(isPlaying('video')).toBe(true);
  await touch.tap(picture(page, 'play'));
  await expect.poll(isPlaying('audio')).toBe(true);
  // A canvas has width 0 until a page is drawn on it. It only needs to be attached, as it may be
  // out of sight.
  await page.locator('korvel-book canvas:not([width="0"])').first().waitFor({ state: 'attached' });

  await touch.tap(picture(page, 'next'));
  await expectScene(page, 'Your rocket');
  await page.locator('model-viewer.loaded').waitFor();
  await touch.tap(page.locator('textarea'));
  // The keys must reach the field, so its focus comes first. The caption then follows the text
  // through a binding.
  await page.locator('textarea:focus').waitFor();
  await page.keyboard.type('Ada');
  await text(page, 'Captain Ada').waitFor();
  // Waits for a link that has a target, as a sign that the player has prepared the frame's
  // content.
  await touch.tap(page.frameLocator('iframe').locator('a[target]', { hasText: 'Saturn' }));
  await text(page, 'Earth to Saturn, in 7 years').waitFor();
  await picture(page, 'Saturn').waitFor();
});

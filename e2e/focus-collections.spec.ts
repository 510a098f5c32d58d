/*
 * Plays collections of numbered pictures and drives them by touch, then checks which item has the
 * focus. A text bound to the collection's selected index is the readout, and a tap on that text
 * leads back to the first item. Gestures use fixed page coordinates, so most steps wait until the
 * index is right and the pictures are still before the next one starts. One test walks through a
 * ring of scenes instead and compares counts of what is left behind.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { reference } from '../dev/stored';
import { Census } from './support/census';
import { it } from './support/player';
import { action, asset, experience, goTo, on, scene, text } from './support/stored';

const colors = ['#e63946', '#f4a261', '#e9c46a', '#2a9d8f', '#457b9d', '#9d4edd'];
/**
 * The names start at 1 and each picture shows its own number. The index in focus counts from 1 as
 * well, while the asset names start at 0: "Picture 0" shows 1.svg and has the index 1.
 */
const files = Object.fromEntries(
  colors.map((color, index) => [
    `${index + 1}.svg`,
    `<svg xmlns="http://www.w3.org/2000/svg" width="300" height="200"><rect width="300" height="200" fill="${color}"/><text x="120" y="140" font-size="120">${index + 1}</text></svg>`,
  ]),
);
const sources = Object.keys(files).map((name) => `player://data/${name}`);
const resources = sources.map((defaultValue) => ({ type: 'uri', defaultValue }));

/**
 * Places six pictures 400 apart, the last at x 2200, far outside a width of 900. The caller's
 * properties are spread last, so they replace the defaults: the rooms below get items of 150 by
 * 100 instead of 240 by 160.
 */
function collection(
  type: string,
  name: string,
  properties = {},
  box = {},
  [width, height] = [900, 600],
) {
  return asset(type, name, {
    container: 'Static',
    width,
    height,
    box,
    properties: { itemWidth: 240, itemHeight: 160, recenterTime: 0.2, ...properties },
    itemList: sources.map((source, index) =>
      asset('Image', `Picture ${index}`, {
        box: { x: 200 + index * 400, y: 150 },
        properties: { source },
      }),
    ),
  });
}

/** With a text that tells the index in focus, and goes to the first item when tapped. */
function show(type: string, properties = {}, orientation = 0) {
  // Both the binding and the action name the path Home/Layer/Cards, so the scene must stay "Home"
  // and the collection "Cards".
  const index = text('Index', {
    container: 'Static',
    width: 100,
    box: { x: 60, y: 60 },
    properties: { text: reference('Home/Layer/Cards', 'View/SelectedIndex') },
    attachments: [on('Tapped', action('GoToFirst', 'Home/Layer/Cards'))],
  });
  const cards = collection(type, 'Cards', properties, { orientation });
  return experience([scene('Home', [cards, index])], { resources });
}

/** Waits until that item is in focus and nothing moves. */
async function expectIndex(page: Page, index: number) {
  await expect.poll(() => page.locator('korvel-text').innerText()).toBe(String(index));
  // Runs in the page, frame by frame, and ends after six frames in a row in which no picture has
  // moved. One difference sets the count back to zero. The rectangles include CSS transforms, so
  // turning and scaling count as movement too.
  await page.evaluate(async () => {
    const read = () => [...document.images].map((image) => image.getBoundingClientRect().toJSON());
    for (let before = '', stillFrames = 0; stillFrames < 6;) {
      await new Promise(requestAnimationFrame);
      const now = JSON.stringify(read());
      stillFrames = now === before ? stillFrames + 1 : 0;
      before = now;
    }
  });
}

// The page is half as large as the experience.
const halfSize = { width: 640, height: 360 };
/**
 * Touches are given in page pixels: the middle of the page, 320 by 180, is 640 by 360 in the
 * experience.
 */
const middle = { x: 320, y: 180 };

// For each type, step is the length of a drag that moves by one item, front lies on the item in
// focus, and neighbour lies on the item after it.
it.for([
  { type: 'Carousel', step: 150, front: { x: 320, y: 235 }, neighbour: { x: 478, y: 200 } },
  { type: 'AssetFlow', step: 100, front: middle, neighbour: { x: 410, y: 180 } },
])(
  'moves a $type in every way',
  async ({ type, step, front, neighbour }, { page, play, touch }) => {
    await page.setViewportSize(halfSize);
    await play(show(type, { isDragDropToOpenEnabled: true }), files);
    await expectIndex(page, 1);
    // A drag to the left moves ahead, here from 1 to 2.
    await touch.drag(front, { ...front, x: front.x - step });
    await expectIndex(page, 2);
    await touch.tap(neighbour);
    await expectIndex(page, 3);
    await touch.tap(page.locator('.previous'));
    await expectIndex(page, 2);
    await touch.tap(page.locator('korvel-text'));
    await expectIndex(page, 1);
    // How far the flick carries is left open. The test only waits until the scrollbar has gone,
    // then returns to the first item to have a known start again.
    await touch.flick(front, { ...front, x: front.x - step });
    await expect.poll(() => page.locator('korvel-scrollbar').count()).toBe(0);
    await touch.tap(page.locator('korvel-text'));
    await expectIndex(page, 1);
    // Pulls the picture in front upwards, by 175 pixels for the Carousel and 120 for the
    // AssetFlow, to take it out of the collection. The index must still be 1 afterwards, so the
    // pull may not also scroll.
    await touch.press(front);
    await touch.move({ x: 320, y: 60 });
    await touch.release();
    await expect.poll(() => page.locator('korvel-pinboard-container').count()).toBe(3);
    await expectIndex(page, 1);
  },
);

it('moves a turned swap in every way', async ({ page, play, touch }) => {
  await page.setViewportSize(halfSize);
  // Turned by 90 degrees, the collection runs from top to bottom. A tap below the middle therefore
  // moves ahead, as does a flick upwards.
  await play(show('Swap', { isDragDropToOpenEnabled: true }, 90), files);
  await expectIndex(page, 1);
  await touch.tap({ x: 320, y: 330 });
  await expectIndex(page, 2);
  await touch.flick({ x: 320, y: 300 }, { x: 320, y: 60 });
  await expectIndex(page, 3);
  await touch.tap(page.locator('.previous'));
  await expectIndex(page, 2);
  await touch.tap(page.locator('korvel-text'));
  await expectIndex(page, 1);
  // Sideways is across the direction of this turned collection, so the drag takes the picture out
  // instead of scrolling.
  await touch.drag(middle, { x: 560, y: 180 });
  await expect.poll(() => page.locator('korvel-pinboard-container').count()).toBe(3);
});

it.for(['Carousel', 'AssetFlow', 'Swap'])(
  'keeps a locked %s still',
  async (type, { page, play, touch }) => {
    // The lock holds for the finger only: a flick over 400 pixels leaves the index at 1, but the
    // button for the next item still leads to 2.
    await play(show(type, { allowScroll: false }), files);
    await expectIndex(page, 1);
    await touch.flick({ x: 700, y: 360 }, { x: 300, y: 360 });
    await expectIndex(page, 1);
    await touch.tap(page.locator('.next'));
    await expectIndex(page, 2);
  },
);

it('is after 50 changes between scenes with all collections as after two', async ({
  page,
  play,
}) => {
  const types = [
    'AssetGrid',
    'ScrollableGroupCollection',
    'Carousel',
    'AssetFlow',
    'Swap',
    'Ken Burns Effect',
  ];
  // Makes a scene with all six types, which a key press leaves for the next scene. The two rooms
  // differ in autoReset, so both ways of leaving a scene are walked.
  const room = (name: string, next: string, autoReset: boolean) => {
    const collections = types.map((type, index) => {
      // Three columns and two rows. Index 4, for example, comes to x 220 + 420 = 640 and y 200 +
      // 340 = 540.
      const box = { x: 220 + (index % 3) * 420, y: 200 + Math.floor(index / 3) * 340 };
      const properties = {
        autoscroll: true,
        autoscrollFirstTimeDelay: 600,
        itemWidth: 150,
        itemHeight: 100,
      };
      return collection(type, type, properties, box, [400, 300]);
    });
    const title = text(name, { container: 'Static', box: { y: 40 } });
    return scene(name, [...collections, title], {
      autoReset,
      attachments: [on('KeyPressed', goTo(next))],
    });
  };
  // The hall has no collections, so whatever they hold should be gone when it is shown.
  const hall = scene('Hall', [text('Hall')], { attachments: [on('KeyPressed', goTo('Unloaded'))] });
  await page.setViewportSize({ width: 320, height: 180 });
  const census = await Census.of(page);
  const scenes = [hall, room('Unloaded', 'Kept', true), room('Kept', 'Hall', false)];
  await play(experience(scenes, { resources }), files);
  // Counted in the hall, since a slide show never comes to rest.
  const walk = async (rounds: number) => {
    // One round is three changes, from the hall through both rooms and back. The expected names
    // follow from the remainder by 3, so each walk must start in the hall, where it also ends.
    await page.evaluate(async (count) => {
      const find = (selector: string) => document.querySelector(selector);
      for (let change = 0; change < count * 3; change++) {
        const next = ['Unloaded', 'Kept', 'Hall'][change % 3];
        window.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', code: 'KeyA' }));
        // A room counts as reached only when its slide show has a picture too. Without this, the
        // next key could leave the room before its collections have begun their work.
        while (
          find('korvel-text')?.textContent.trim() !== next ||
          (next !== 'Hall' && !find('korvel-ken-burns korvel-image'))
        ) {
          await new Promise(requestAnimationFrame);
        }
      }
    }, rounds);
    return census.count();
  };
  await page.getByText('Hall').waitFor();
  // The first walk makes 3 changes and the second 48 more, so 51 in all.
  const early = await walk(1);
  // A timer of the start may still have been waiting at the first count.
  const late = Object.entries(await walk(16));
  // Only growth fails the test; a count may fall.
  expect(late.filter(([name, count]) => count > early[name])).toEqual([]);
});

it.for(['Carousel', 'AssetFlow', 'Swap'])(
  'takes a tap on the bar of a %s right after a flick',
  async (type, { page, play, touch }) => {
    await play(show(type, { softMoveSpeed: 0 }), files);
    await expectIndex(page, 1);
    await touch.flick({ x: 800, y: 360 }, { x: 580, y: 360 });
    // Checks the index alone. Waiting for stillness with expectIndex would let the flick run out,
    // and the tap has to come right after it.
    await expect.poll(() => page.locator('korvel-text').innerText()).toBe('2');
    await touch.tap(page.locator('.next'));
    await expectIndex(page, 3);
  },
);

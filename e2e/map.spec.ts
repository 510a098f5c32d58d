/*
 * Drives a map item in a browser page and checks that the items it holds stay on their coordinates
 * through gestures, actions and a lost network. The helper show builds the stored experience,
 * readPins measures where the pins are on the screen, and measureError compares that with what
 * project works out from the same places array. Pins and places are matched by index, so the order
 * in the page has to be that of the lattice. Tests poll for the result of a gesture, as it may
 * come some frames later.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { AssetParts } from '../dev/stored';
import { deploymentSettings } from '../src/core/environment/deployment-settings';
import { findExperience, withKeyboard } from './support/keyboard';
import { it } from './support/player';
import { action, asset, experience, on, scene, text } from './support/stored';
import { serveTiles } from './support/tiles';

/** A lattice around latitude 0, longitude 0. */
const places = Array.from({ length: 200 }, (_, index) => ({
  longitude: (index % 20) * 2 - 19,
  latitude: Math.floor(index / 20) * 2 - 9,
}));

/**
 * The box holds a longitude and a latitude here instead of pixels. Pin 110, for one, gets
 * longitude 10 * 2 - 19 = 1 and latitude 5 * 2 - 9 = 1, which puts it near the middle of the map.
 */
const pins = places.map((box, index) =>
  text(`${index}`, { width: 24, height: 14, box, properties: { fontSize: 10 } }),
);

/**
 * Properties are merged apart from the other parts, so a test can change one of them and keep the
 * token, latitude and zoom. The other parts are spread last and replace the defaults, even with
 * undefined.
 */
function show({ properties, ...parts }: AssetParts = {}, experienceParts = {}) {
  const map = asset('Map', 'Map', {
    container: 'Static',
    width: 700,
    height: 600,
    itemList: pins,
    properties: { mapboxToken: 'secret', latitude: 0, zoom: 6, ...properties },
    ...parts,
  });
  const go = action('setMapViewport', 'Home/Layer/Map', { latitude: 3, longitude: 5, zoom: 7 });
  const button = text('Go', {
    container: 'Static',
    width: 100,
    box: { x: 100 },
    attachments: [on('Tapped', go)],
  });
  return experience([scene('Home', [map, button])], experienceParts);
}

function readPins(page: Page) {
  return page.locator('korvel-map-container > div').evaluateAll((boxes) =>
    boxes.map((box) => {
      // Centres are compared because a quarter turn swaps the width and height of a bounding box
      // but leaves its centre alone.
      const { x, y, width, height } = box.getBoundingClientRect();
      return { x: x + width / 2, y: y + height / 2 };
    }),
  );
}

/** The greatest distance of a pin from where it belongs when latitude 0, longitude 0 is at that point. */
async function measureError(page: Page, origin: { x: number; y: number }, zoom: number) {
  const errors = (await readPins(page)).map(({ x, y }, index) => {
    const at = project(places[index], zoom);
    return Math.hypot(origin.x + at.x - x, origin.y + at.y - y);
  });
  // A wrong number of pins has to count as a failure: with none at all, Math.max() would give
  // -Infinity, which passes as less than 2.
  return errors.length === places.length ? Math.max(...errors) : Infinity;
}

function project({ longitude, latitude }: (typeof places)[number], zoom: number) {
  const world = 256 * 2 ** zoom;
  // Web Mercator. At zoom 6 the world is 256 * 64 = 16384 pixels wide, so a degree of longitude
  // takes about 45.5. The result for y is negated because north is up while y grows downwards.
  const northing = Math.asinh(Math.tan((latitude * Math.PI) / 180));
  return { x: (world * longitude) / 360, y: (-world * northing) / (2 * Math.PI) };
}

it.for([1, 0.5])(
  'keeps 200 items on their coordinates at scale %d',
  async (scale, { page, play, touch }) => {
    await page.setViewportSize({ width: 1280 * scale, height: 720 * scale });
    await serveTiles(page);
    await play(show());
    // At half scale the middle is at 320, 180 and the level is 6 + log2(0.5) = 5, since one level
    // less halves the world.
    const [x, y, zoom] = [640 * scale, 360 * scale, 6 + Math.log2(scale)];
    const expectGround = (origin: { x: number; y: number }, level: number) =>
      expect.poll(() => measureError(page, origin, level)).toBeLessThan(2);
    await expectGround({ x, y }, zoom);

    // The first 3 pixels only start the drag: the ground is expected 60 to the right, not 63, and
    // the tolerance of 2 would show the difference.
    await touch.press({ x: x - 3, y });
    await touch.move({ x, y }, 0, 1);
    await touch.move({ x: x + 60, y: y + 40 });
    await touch.release();
    const origin = { x: x + 60, y: y + 40 };
    await expectGround(origin, zoom);

    // The finger at the origin stays, and the other one doubles its distance.
    await touch.press(origin, 0);
    await touch.press({ ...origin, x: origin.x - 87 }, 1);
    await touch.move({ ...origin, x: origin.x - 90 }, 1, 1);
    // Going from 90 to 180 pixels apart is a factor of 2, hence one level more. The step from 87
    // to 90 before it starts the gesture.
    await touch.move({ ...origin, x: origin.x - 180 }, 1, 20);
    await touch.release(1);
    await touch.release(0);
    await expect
      .poll(async () => {
        const shown = await readPins(page);
        // Places 0 and 199 lie opposite each other at -19, -9 and 19, 9, so their midpoint is
        // latitude 0, longitude 0. Taking the origin from the pins themselves leaves the zoom
        // level as the thing under test.
        const [first, last] = [shown[0], shown[199]];
        return measureError(
          page,
          { x: (first.x + last.x) / 2, y: (first.y + last.y) / 2 },
          zoom + 1,
        );
      })
      .toBeLessThan(2);

    // At level 7 the target is about 455 pixels right of and 273 above latitude 0, longitude 0.
    // With the target in the middle, that origin lies as far to the left and below. The level is 7
    // at both scales, unlike the one at the start.
    const target = project({ latitude: 3, longitude: 5 }, 7);
    await touch.tap(page.getByText('Go'));
    await expectGround({ x: x - target.x, y: y - target.y }, 7);
  },
);

it('computes the styles of its items in each frame of a pan, but not of what they hold', async ({
  browser,
  page,
  play,
  touch,
}) => {
  await serveTiles(page);
  await play(show());
  await expect.poll(() => measureError(page, { x: 640, y: 360 }, 6)).toBeLessThan(2);
  await touch.press({ x: 637, y: 360 });
  await touch.move({ x: 640, y: 360 }, 0, 1);
  // Tracing starts after the press and the first small move, so that the counts come from the pan
  // alone.
  await browser.startTracing(page, { categories: ['devtools.timeline'] });
  await touch.move({ x: 740, y: 360 });
  const trace = JSON.parse((await browser.stopTracing()).toString()) as {
    traceEvents: { name: string; args: { elementCount?: number } }[];
  };
  const counts = trace.traceEvents
    .filter(({ name }) => name === 'UpdateLayoutTree')
    .map(({ args }) => args.elementCount ?? 0);
  // The busiest style update must cover 200 to 399 elements. Fewer would mean that not all items
  // were styled, and 400 or more that their contents were styled as well.
  expect(Math.floor(Math.max(...counts) / places.length), 'styles for each item').toBe(1);
});

it.for(['item', 'experience'])(
  'keeps the ground under the finger in a turned %s, and tells of a drag once',
  async (turned, { page, play, touch }) => {
    await serveTiles(page);
    // Each report of a changed viewport shifts the button by 10, so its distance from the start,
    // divided by 10, counts the reports. The distance works in a turned experience too, where the
    // shift goes sideways on the screen.
    const attachments = [
      on('MapViewportChanged', action('translateBy', 'Home/Layer/Go', { x: 0, y: 10 })),
    ];
    const locateButton = async () =>
      (await page.getByText('Go').boundingBox()) ?? { x: NaN, y: NaN };
    if (turned === 'item') {
      await play(show({ box: { orientation: 90 }, attachments }));
    } else {
      // No stored action turns it by a quarter, so a plug-in has to.
      const { parts, files } = await withKeyboard();
      await play(show({ attachments }, parts), files);
      await page.getByText('Go').waitFor();
      await (
        await findExperience(page)
      ).evaluate((xp) => void Object.assign(xp, { orientation: 90 }));
      // The button is 540 pixels left of the middle, so a quarter turn takes it above the upper
      // edge. Until then the start positions would be those of the unturned experience.
      await expect.poll(async () => (await locateButton()).y).toBeLessThan(0);
    }
    await expect.poll(async () => (await readPins(page))[0]?.x).toBeGreaterThan(0);
    const [[before], start] = [await readPins(page), await locateButton()];
    const countMoves = async () => {
      const { x, y } = await locateButton();
      return Math.round(Math.hypot(x - start.x, y - start.y) / 10);
    };
    await touch.press({ x: 637, y: 360 });
    await touch.move({ x: 640, y: 360 }, 0, 1);
    await touch.move({ x: 740, y: 360 });
    await touch.release();
    await expect.poll(countMoves).toBe(1);
    const [after] = await readPins(page);
    expect([after.x - before.x, after.y - before.y]).toEqual([
      expect.closeTo(100, 0),
      expect.closeTo(0, 0),
    ]);
    // The poll above ends at the first report, so a second one that came after it shows up here.
    expect(await countMoves()).toBe(1);
  },
);

it('shows, moves and opens its items without a network', async ({
  page,
  play,
  touch,
  expectedErrors,
}) => {
  expectedErrors.push(/Failed to load resource.*tiles/);
  await page.context().route(`${deploymentSettings.maps.mapboxTiles}/**`, (route) => route.abort());
  await play(
    show({
      properties: { isTapToOpenEnabled: true, mapboxToken: '' },
      attachments: [on('Tapped')],
    }),
  );
  await expect.poll(() => measureError(page, { x: 640, y: 360 }, 6)).toBeLessThan(2);
  await touch.drag({ x: 640, y: 270 }, { x: 640, y: 190 });
  await expect.poll(() => measureError(page, { x: 640, y: 290 }, 6)).toBeLessThan(2);
  // Once tapped, the item is there twice: as a pin in the map and opened. The count must stay 2
  // after the map has gone elsewhere.
  const pin = page.getByText('110', { exact: true });
  await touch.tap(pin);
  await expect.poll(() => pin.count()).toBe(2);
  await touch.tap(page.getByText('Go'));
  await expect.poll(() => measureError(page, { x: 640, y: 290 }, 6)).toBeGreaterThan(100);
  expect(await pin.count()).toBe(2);
});

it('leaves one finger to its item while that is movable', async ({ page, play, touch }) => {
  await serveTiles(page);
  // An undefined container takes away the default 'Static'. The map's left edge starts at 640 -
  // 350 = 290, so more than 370 means that the drag moved the item itself.
  await play(show({ container: undefined, itemList: [] }));
  await page.locator('korvel-map canvas').waitFor();
  await touch.drag({ x: 640, y: 360 }, { x: 740, y: 360 });
  await expect
    .poll(async () => (await page.locator('korvel-map').boundingBox())?.x)
    .toBeGreaterThan(370);
});

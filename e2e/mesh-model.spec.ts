/*
 * Checks a 3D model item in a page: how it turns, zooms, loads, animates and fails. The helper
 * show builds a scene with the model and a column of buttons, one for each action, plus a second
 * scene to leave for. Results are read as shares of blue and red in the rendered picture, or from
 * the camera and state of the model-viewer element. Model files are made by writeGem, and some
 * tests hold back or refuse the request for them to fix the order of events.
 */
import { createRequire } from 'node:module';
import type { Page, Route } from 'playwright-core';
import { expect } from 'vitest';
import { writeGem } from '../dev/gem-model';
import type { AssetParts } from '../dev/stored';
import type { StoredAction } from '../src/loading/conversion/stored-experience';
import { it } from './support/player';
import { action, asset, experience, goTo, on, scene, text } from './support/stored';

const draco = createRequire(import.meta.url)('draco3dgltf') as {
  createEncoderModule(): Promise<unknown>;
};
const gem = 'Home/Layer/Gem';
const middle = { x: 640, y: 360 };

/** The model in a box that is higher than wide, and a button for each action. */
function show({ properties, ...parts }: AssetParts, actions: Record<string, StoredAction> = {}) {
  const button = (name: string, does: StoredAction, y: number) =>
    text(name, {
      container: 'Static',
      width: 200,
      height: 50,
      box: { x: 100, y },
      attachments: [on('Tapped', does)],
    });
  const model = asset('Html3DModel', 'Gem', {
    visual: 'Html3DModel',
    container: 'Static',
    width: 300,
    height: 400,
    properties: { source: 'player://data/Gem.glb', ...properties },
    ...parts,
  });
  // Buttons are 50 high and start 80 apart, at 50, 130, 210 and so on, so they don't overlap.
  const buttons = Object.entries(actions).map(([name, does], row) =>
    button(name, does, 50 + row * 80),
  );
  return experience([
    scene('Home', [model, ...buttons]),
    scene('Away', [button('Back', goTo('Home'), 50)]),
  ]);
}

/** How much of the picture is blue and red, in percent, and a figure that any change of it changes. */
function describePicture(page: Page, selector = 'model-viewer.loaded') {
  return page
    .locator(selector)
    .evaluate(async (node: HTMLImageElement & { toDataURL?(): string }) => {
      // A model-viewer can render itself to a data URL, while the image of a snapshot has its
      // picture in src. Both are drawn at 300 by 400, which makes their figures comparable.
      const image = Object.assign(new Image(), { src: node.toDataURL?.() ?? node.src });
      await image.decode();
      const context = new OffscreenCanvas(300, 400).getContext('2d');
      context?.drawImage(image, 0, 0, 300, 400);
      const data = context?.getImageData(0, 0, 300, 400).data ?? [];
      let [blue, red, sum] = [0, 0, 0];
      for (let at = 0; at < data.length; at += 4) {
        // A pixel counts as blue if its blue exceeds its red by more than 20, so greys count as
        // neither. There are 120,000 pixels, and dividing by 1200 gives percent.
        blue += Number(data[at + 2] > data[at] + 20);
        red += Number(data[at] > data[at + 2] + 20);
        sum += data[at + 1];
      }
      return { blue: Math.round(blue / 1200), red: Math.round(red / 1200), sum };
    });
}

const readBlue = async (page: Page) => (await describePicture(page)).blue;

it('turns, zooms, resets, recolours and frames a model, and has it in a snapshot', async ({
  page,
  play,
  touch,
}) => {
  const actions = {
    Ruby: action('setMaterialVariant', gem, { materialVariant: 'Ruby' }),
    Large: action('changeSource', gem, { source: 'player://data/Large.glb' }),
    Snap: action('takeSnapshot', gem),
  };
  await play(show({}, actions), {
    'Gem.glb': await writeGem(),
    'Large.glb': await writeGem({ radius: 10 }),
  });
  // The baseline is taken once a tenth of the picture is blue, as an element marked as loaded
  // might not have drawn yet.
  await expect.poll(() => readBlue(page)).toBeGreaterThan(10);
  const first = await describePicture(page);
  const reset = async () => {
    await touch.tap(page.getByLabel('Reset'));
    // Compares the green sum too, so a model that is still slightly turned doesn't pass even if
    // the rounded shares agree.
    await expect.poll(() => describePicture(page)).toEqual(first);
  };

  await touch.drag(middle, { x: 660, y: 440 });
  await expect.poll(() => readBlue(page)).toBeGreaterThan(first.blue + 3);
  await reset();

  await touch.press({ x: 600, y: 360 }, 0);
  await touch.press({ x: 680, y: 360 }, 1);
  // The fingers go from 80 to 120 pixels apart. Half as much blue again is asked for.
  await touch.move({ x: 720, y: 360 }, 1, 4);
  await touch.release(1);
  await touch.release(0);
  await expect.poll(() => readBlue(page)).toBeGreaterThan(first.blue * 1.5);
  await touch.tap(page.getByText('Large'));
  await page.waitForFunction(
    `document.querySelector('model-viewer.loaded')?.src.includes('Large')`,
  );
  // The zoom has to outlast the change of source. The reset after it must give the same share of
  // blue as at first, though this model has a radius of 10: the framing follows the size of the
  // model.
  await expect.poll(() => readBlue(page)).toBeGreaterThan(first.blue * 1.5);
  await touch.tap(page.getByLabel('Reset'));
  await expect.poll(() => readBlue(page)).toBe(first.blue);

  await touch.tap(page.getByText('Ruby'));
  await expect
    .poll(() => describePicture(page))
    .toMatchObject({ blue: 0, red: expect.closeTo(first.blue, -1) });
  await touch.tap(page.getByText('Snap'));
  expect((await describePicture(page, 'img.shown')).red).toBeCloseTo(first.blue, -1);
});

it('turns with the finger, also after the screen was flipped', async ({ page, play, touch }) => {
  const flip = action('rotate', undefined, { duration: 0.1 });
  await play(show({}, { Flip: flip }), { 'Gem.glb': await writeGem() });
  await page.locator('model-viewer.loaded').waitFor();
  const readTurn = () =>
    page.evaluate(`document.querySelector('model-viewer').getCameraOrbit().theta`);
  await touch.drag(middle, { x: 700, y: 360 });
  await expect.poll(readTurn).toBeLessThan(-0.1);
  // Without the reset, the turn from the first drag would still be in the angle read after the
  // second.
  await touch.tap(page.getByLabel('Reset'));
  await expect.poll(readTurn).toBeCloseTo(0);
  await touch.tap(page.getByText('Flip'));
  await page.locator('[style*="rotate(180deg)"]').first().waitFor();
  await touch.drag(middle, { x: 700, y: 360 });
  // The same drag on the screen now has to change the angle the other way, because the model is
  // upside down under the finger.
  await expect.poll(readTurn).toBeGreaterThan(0.1);
});

it('shows a compressed file and the default one without asking another host', async ({
  page,
  play,
  touch,
}) => {
  const hosts = new Set<string>();
  // Listens to the whole context and from before the start, so that requests of workers and of the
  // first load are included.
  page.context().on('request', (request) => hosts.add(new URL(request.url()).hostname));
  const compressed = await writeGem({ dracoEncoder: await draco.createEncoderModule() });
  const source = 'player://data/DefaultAssets/DefaultHtml3DObject.obj';
  const change = action('changeSource', gem, { source: 'player://data/Gem.glb' });
  await play(show({ properties: { source } }, { Change: change }), { 'Gem.glb': compressed });
  await expect.poll(() => readBlue(page)).toBeGreaterThan(10);
  await touch.tap(page.getByText('Change'));
  await page.waitForFunction(`document.querySelector('model-viewer.loaded')?.src.includes('Gem')`);
  await expect.poll(() => readBlue(page)).toBeGreaterThan(10);
  // Blob and data URLs have an empty host name. Apart from these, only the local machine may have
  // been asked.
  expect([...hosts].filter((host) => !/^$|localhost$|^127/.test(host))).toEqual([]);
});

it('tells of each run once, also when it was told to play before its file had come', async ({
  page,
  play,
  touch,
}) => {
  // Each report of a finished run moves the button by one pixel, which makes its place a counter.
  const attachments = [on('Looped', action('translateBy', 'Home/Layer/Play', { x: 1, y: 0 }))];
  const stored = show(
    { properties: { isAutoplay: false }, attachments },
    { Play: action('play', gem), Pause: action('pause', gem) },
  );
  let resolve = () => {};
  // Holds the file back until Play has been tapped, so the order to play comes while there is no
  // model yet.
  const isPlaying = new Promise<void>((end) => (resolve = end));
  await page.context().route('**/Gem.glb', (route) => isPlaying.then(() => route.continue()));
  await play(stored, { 'Gem.glb': await writeGem({ spinSeconds: 0.4 }) });
  const readPlace = async () => (await page.getByText('Play').boundingBox())?.x ?? NaN;
  const start = await readPlace();
  await page.locator('model-viewer').evaluate((viewer: HTMLElement) => {
    // A second count, taken from the viewer's own event: one dot in the title for each run.
    viewer.addEventListener('finished', () => (viewer.title += '.'));
  });
  await touch.tap(page.getByText('Play'));
  resolve();
  await expect.poll(readPlace).toBeGreaterThan(start + 2);
  await touch.tap(page.getByText('Pause'));
  // Runs are counted after the animation has stopped, or another one could end between the two
  // readings.
  await page.waitForFunction(`document.querySelector('model-viewer').paused`);
  const runs = (await page.locator('model-viewer').getAttribute('title'))?.length ?? 0;
  await expect.poll(readPlace).toBe(start + runs);
});

it('asks again for a file that has failed, and keeps to its limits', async ({
  page,
  play,
  touch,
  expectedErrors,
}) => {
  expectedErrors.push(/Gem\.glb/);
  await page
    .context()
    .route('**/Gem.glb', (route) =>
      route.fulfill({ status: 404, headers: { 'access-control-allow-origin': '*' } }),
    );
  // Chosen to go beyond the limits. The 90 degrees are cut to 45, a theta of a quarter of pi. The
  // tilt of -30 is kept: phi is measured from the pole, so 90 - 30 = 60 degrees, a third of pi.
  const properties = { yRotation: 90, maxYRotation: 45, xRotation: -30, zoom: 8 };
  await play(show({ properties }, { Leave: goTo('Away') }), { 'Gem.glb': await writeGem() });
  await page.getByText("Can't find Gem").waitFor();
  await page.context().unroute('**/Gem.glb');
  await touch.tap(page.getByText('Leave'));
  // The viewer has to be gone before the way back, so that the return makes a new one, which then
  // asks for the file again.
  await page.locator('model-viewer').waitFor({ state: 'detached' });
  await touch.tap(page.getByText('Back'));
  await page.locator('model-viewer.loaded').waitFor();
  await expect
    .poll(() =>
      page.evaluate(
        `({ ...document.querySelector('model-viewer').getCameraOrbit(), toString: 0 })`,
      ),
    )
    .toMatchObject({
      theta: expect.closeTo(Math.PI / 4),
      phi: expect.closeTo(Math.PI / 3),
      radius: expect.closeTo(0.55, 0),
    });
});

it('loads a file once, also when its scene is left before it has come', async ({
  page,
  play,
  touch,
}) => {
  const requests: Route[] = [];
  // Requests are kept and not answered, so the scene can be left while the file is still on its
  // way.
  await page.context().route('**/Gem.glb*', (route) => void requests.push(route));
  await play(show({}, { Leave: goTo('Away') }), { 'Gem.glb': await writeGem() });
  await expect.poll(() => requests).toHaveLength(1);
  await page.getByText('Leave').tap();
  await page.locator('model-viewer').waitFor({ state: 'detached' });
  // The file arrives while no viewer exists. Back in the scene, the model has to come from that
  // one answer, as a second request would be held here and make the count 2.
  await requests[0].continue();
  await touch.tap(page.getByText('Back'));
  await page.locator('model-viewer.loaded').waitFor();
  expect(requests).toHaveLength(1);
});

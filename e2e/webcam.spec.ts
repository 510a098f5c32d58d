/*
 * Shows webcam assets with the browser's test cameras and compares two views of them: the video
 * elements on the page and the camera tracks that are live. The first test shares, stops and
 * photographs cameras, then leaves the scene and returns to it. The second does the return with a
 * scene whose "autoReset" is off, where a stopped webcam has to stay stopped.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { Values } from '../dev/stored';
import { allowCameras } from './support/cameras';
import { it } from './support/player';
import { action, asset, experience, goTo, on, scene, text } from './support/stored';

const webcam = (name: string, x: number, properties: Values = {}) =>
  asset('Webcam', name, { container: 'Static', box: { x }, height: 300, properties });
const button = (name: string, x: number, ...actions: ReturnType<typeof action>[]) =>
  text(name, { container: 'Static', box: { x, y: 60 }, attachments: [on('Tapped', ...actions)] });

/** The width of each picture that moves. */
const listPictures = (page: Page) =>
  page
    .locator('video')
    .evaluateAll((all: HTMLVideoElement[]) =>
      all.map(({ videoWidth, paused }) => (paused ? 'paused' : videoWidth)),
    );

it('shares cameras, shows them in snapshots and after a return, and turns them off', async ({
  page,
  play,
  touch,
}) => {
  const liveTracks = await allowCameras(page);
  const pictures = () => listPictures(page);
  await play(
    experience([
      scene('Booth', [
        webcam('Left', 220),
        webcam('Middle', 640),
        webcam('Right', 1060, { webcamDeviceName: 'device_1', captureResolution: 'HD' }),
        button('Shoot', 220, action('takeSnapshot', 'Booth/Layer/Left')),
        button('Freeze', 640, action('stop', 'Booth/Layer/Middle')),
        button('Leave', 1060, goTo('Away')),
      ]),
      scene('Away', [button('Return', 220, goTo('Booth'))]),
    ]),
  );
  await expect.poll(pictures).toEqual([640, 640, 1280]);
  // Three pictures but two tracks: "Left" and "Middle" name no device and share the first camera,
  // while "Right" has the second one in HD, 1280 pixels wide.
  expect(await liveTracks()).toEqual(['fake_device_0', 'fake_device_1']);

  await touch.tap(page.getByText('Freeze'));
  // "Left" has to go on, though the webcam stopped beside it uses the same camera.
  await expect.poll(pictures).toEqual([640, 'paused', 1280]);
  await touch.tap(page.getByText('Shoot'));
  const [red, green, blue, alpha] = await page
    .locator('img.shown[src^="data:image/png"]')
    .evaluate((image: HTMLImageElement) => {
      // Reads one pixel near the lower left corner, at 10, 290 of a 400 by 300 canvas. Where the
      // picture doesn't reach, the canvas stays transparent and alpha is 0.
      const context = new OffscreenCanvas(400, 300).getContext('2d')!;
      context.drawImage(image, 0, 0);
      return [...context.getImageData(10, 290, 1, 1).data];
    });
  // The browser's test camera sees a green room.
  expect([green > red + blue + 50, alpha]).toEqual([true, 255]);

  await touch.tap(page.getByText('Leave'));
  await expect.poll(liveTracks).toEqual([]);
  await touch.tap(page.getByText('Return'));
  // "Middle" was stopped before the scene was left, and plays again, as this scene starts afresh.
  await expect.poll(pictures).toEqual([640, 640, 1280]);
});

it('shows the picture in the new views of a scene that has kept its content', async ({
  page,
  play,
  touch,
}) => {
  const liveTracks = await allowCameras(page);
  const leave = button('Leave', 1060, action('stop', 'Booth/Layer/Right'), goTo('Away'));
  await play(
    experience([
      scene('Booth', [webcam('Left', 220), webcam('Right', 640), leave], { autoReset: false }),
      scene('Away', [button('Return', 220, goTo('Booth'))]),
    ]),
  );
  await expect.poll(() => listPictures(page)).toEqual([640, 640]);
  await touch.tap(page.getByText('Leave'));
  // No video element is left, so those found after the return are new ones.
  await expect.poll(() => listPictures(page)).toEqual([]);
  await touch.tap(page.getByText('Return'));
  // The new view of "Right" must still be paused, and the camera must be live for "Left" alone.
  await expect.poll(() => listPictures(page)).toEqual([640, 'paused']);
  expect(await liveTracks()).toEqual(['fake_device_0']);
});

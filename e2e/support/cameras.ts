import type { Page } from 'playwright-core';

/** Before the page is opened. Gives a function that lists the labels of the streams that are still on. */
export async function allowCameras(page: Page): Promise<() => Promise<string[]>> {
  await page.context().grantPermissions(['camera']);
  await page.addInitScript(() => {
    const { mediaDevices } = navigator;
    const open = mediaDevices.getUserMedia.bind(mediaDevices);
    const tracks: MediaStreamTrack[] = [];
    Object.assign(window, { tracks });
    mediaDevices.getUserMedia = async (constraints) => {
      const stream = await open(constraints);
      tracks.push(...stream.getTracks());
      return stream;
    };
  });
  return () =>
    page.evaluate(
      `tracks.filter((one) => one.readyState === 'live').map((one) => one.label).sort()`,
    );
}

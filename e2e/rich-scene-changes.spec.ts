import { expect } from 'vitest';
import type { Values } from '../dev/stored';
import { deploymentSettings } from '../src/core/environment/deployment-settings';
import { allowCameras } from './support/cameras';
import { Census } from './support/census';
import { it } from './support/player';
import { asset, experience, goTo, on, scene, text } from './support/stored';
import { serveVideoService } from './support/video-service';

const door = (name: string, to: string) =>
  text(name, { container: 'Static', box: { y: 60 }, attachments: [on('Tapped', goTo(to))] });

it(
  'holds after 50 changes to and from the assets that show the outside what it held after two',
  { timeout: 300_000 },
  async ({ page, play, touch, address, expectedErrors }) => {
    expectedErrors.push(/The tile service has refused the request/);
    const context = page.context();
    const listLiveCameras = await allowCameras(page);
    await context.route('**/site/home', (route) =>
      route.fulfill({ contentType: 'text/html', body: '<a href="next">Next</a><input>' }),
    );
    await context.route(`${deploymentSettings.maps.bingMetadata}**`, (route) =>
      route.fulfill({ json: { statusCode: 401 } }),
    );
    await serveVideoService(page);
    const census = await Census.of(page);
    const types: Record<string, Values> = {
      WebBrowser: { homePage: new URL('/site/home', address).href },
      HTML5Greybox: { content: '<a href="next">Next</a><input>' },
      Map: { mapProvider: 'Bing', bingMapsKey: 'key' },
      Html3DModel: { source: 'player://data/DefaultAssets/Default3DModel.glb' },
      Webcam: {},
      YouTube: { youtubeURLOrID: 'film', isAutoplay: true },
    };
    const assets = Object.entries(types).map(([type, properties], index) =>
      asset(type, type, {
        ...(type === 'Html3DModel' && { visual: type }),
        container: 'Static',
        width: 200,
        height: 150,
        box: { x: 110 + index * 210 },
        properties,
      }),
    );
    await play(
      experience([
        scene('Hall', [door('Enter', 'Outside')]),
        scene('Outside', [door('Leave', 'Hall'), ...assets]),
      ]),
    );
    const visit = async () => {
      // Waits until it takes touches.
      await page.getByText('Enter').click({ trial: true });
      await touch.tap(page.getByText('Enter'));
      // Without a graphics card, the first 3D picture can take long on a busy machine.
      const patience = { interval: 20, timeout: 90_000 };
      await expect.poll(() => page.evaluate(isEverythingShown), patience).toBe(true);
      await touch.tap(page.getByText('Leave'));
      await expect.poll(() => page.frames().length, { interval: 20 }).toBe(1);
    };
    await visit();
    await visit();
    const before = await census.count();
    for (let count = 0; count < 25; count++) await visit();
    // From run to run, one more element and its container are counted, or not. A leak would add 25.
    before['identifiedObjects'] += 2;
    const listGrowth = async () =>
      Object.entries(await census.count()).filter(([name, count]) => count > before[name]);
    await expect.poll(listGrowth).toEqual([]);
    expect(await listLiveCameras()).toEqual([]);
  },
);

/** Runs in the page. */
function isEverythingShown(): boolean {
  const framed = (view: string) =>
    document.querySelector<HTMLIFrameElement>(`${view} iframe`)?.contentDocument;
  return Boolean(
    framed('korvel-web-browser')?.querySelector('a[target]') &&
    framed('korvel-html')?.querySelector('a[target]') &&
    framed('korvel-youtube')?.body.textContent === 'film playing' &&
    document.querySelector('.ol-viewport') &&
    document.querySelector('model-viewer.loaded') &&
    document.querySelector('video')?.videoWidth,
  );
}

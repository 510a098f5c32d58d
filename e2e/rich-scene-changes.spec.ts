/*
 * Enters and leaves a scene with six assets that show outside content, and compares what the page
 * holds after two such visits with what it holds after 25. The first census comes after two
 * visits, not before them, so that what is loaded once and then kept does not count as growth.
 * Both are taken by the same steps in the same scene, the hall, because a different last click or
 * scene would alter the count by itself.
 */
import { expect } from 'vitest';
import type { Values } from '../dev/stored';
import { allowCameras } from './support/cameras';
import { Census } from './support/census';
import { it } from './support/player';
import { asset, experience, goTo, on, scene, text } from './support/stored';
import { serveTiles } from './support/tiles';
import { serveVideoService } from './support/video-service';

const door = (name: string, to: string) =>
  text(name, { container: 'Static', box: { y: 60 }, attachments: [on('Tapped', goTo(to))] });

it(
  'holds after 50 changes to and from the assets that show the outside what it held after two',
  { timeout: 300_000 },
  async ({ page, play, touch, address }) => {
    const listLiveCameras = await allowCameras(page);
    await page
      .context()
      .route('**/site/home', (route) =>
        route.fulfill({ contentType: 'text/html', body: '<a href="next">Next</a><input>' }),
      );
    await serveTiles(page);
    await serveVideoService(page);
    const census = await Census.of(page);
    const types: Record<string, Values> = {
      WebBrowser: { homePage: new URL('/site/home', address).href },
      HTML5Greybox: { content: '<a href="next">Next</a><input>' },
      Map: { mapboxToken: 'token' },
      Html3DModel: { source: 'player://data/DefaultAssets/Default3DModel.glb' },
      Webcam: {},
      YouTube: { youtubeURLOrID: 'film', isAutoplay: true },
    };
    // Widths of 200 at steps of 210 leave 10 between neighbours, so no asset covers another; the
    // six stand at 110, 320 and so on to 1160.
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
      // The one frame is the page itself, so this waits until the frames of the assets are gone.
      await expect.poll(() => page.frames().length, { interval: 20 }).toBe(1);
    };
    const takeCensus = async () => {
      // What was clicked last is listened to, and the click after a tap that changes the scene hits either.
      await page.getByText('Enter').click({ trial: true });
      await page.mouse.click(640, 600);
      return census.count();
    };
    await visit();
    await visit();
    const before = await takeCensus();
    // With the two visits above this makes 25, each of two changes, which gives the 50.
    for (let count = 0; count < 23; count++) await visit();
    expect(await takeCensus()).toEqual(before);
    expect(await listLiveCameras()).toEqual([]);
  },
);

/** Runs in the page. */
function isEverythingShown(): boolean {
  // The served links have no target, so finding one further down shows that the framed document
  // has been worked on since, not just loaded.
  const framed = (view: string) =>
    document.querySelector<HTMLIFrameElement>(`${view} iframe`)?.contentDocument;
  return Boolean(
    framed('korvel-web-browser')?.querySelector('a[target]') &&
    framed('korvel-html')?.querySelector('a[target]') &&
    framed('korvel-youtube')?.body.textContent === 'film playing' &&
    document.querySelector('korvel-map canvas') &&
    document.querySelector('model-viewer.loaded') &&
    document.querySelector('video')?.videoWidth,
  );
}

/*
 * Plays a YouTube asset against a video service that the test serves itself, and takes the text
 * inside the asset's frame as proof of what is playing. The first test swaps the source while a
 * film runs. The second cuts the service off before the experience starts, watches the grid around
 * the film scroll on, and then restores the service and enters the scene again.
 */
import { expect } from 'vitest';
import { readScrollPosition } from './support/collections';
import { it } from './support/player';
import { action, asset, experience, goTo, on, scene, text } from './support/stored';
import { serveVideoService } from './support/video-service';

const film = (properties = {}) =>
  asset('YouTube', 'Film', {
    container: 'Static',
    width: 800,
    height: 400,
    properties: { youtubeURLOrID: 'https://youtu.be/first', isAutoplay: true, ...properties },
  });
const button = (name: string, ...actions: ReturnType<typeof action>[]) =>
  text(name, { container: 'Static', box: { y: 60 }, attachments: [on('Tapped', ...actions)] });

it('plays by itself, also after its source has changed', async ({ page, play, touch }) => {
  await serveVideoService(page);
  const change = action('changeContent', 'Home/Layer/Film', { refYoutubeURLOrID: 'second' });
  const empty = { ...film({ youtubeURLOrID: '' }), name: 'Empty' };
  await play(experience([scene('Home', [empty, film(), button('Change', change)])]));
  await page.frameLocator('iframe').getByText('first playing').waitFor();
  // The scene holds two YouTube assets, "Empty" and "Film", but a single frame may exist.
  expect(await page.locator('iframe').count()).toBe(1);
  await touch.tap(page.getByText('Change'));
  await page.frameLocator('iframe').getByText('second playing', { exact: true }).waitFor();
});

it('is left by an autoscroll while the service is out of reach, and plays once it is back', async ({
  page,
  play,
  touch,
  expectedErrors,
}) => {
  expectedErrors.push(/iframe_api/);
  const service = await serveVideoService(page);
  // Set before the experience plays, so that the first attempt to load the service already fails.
  service.isReachable = false;
  const show = asset('AssetGrid', 'Show', {
    container: 'Static',
    width: 800,
    height: 400,
    itemList: [film(), text('After')],
    properties: {
      itemWidth: 800,
      itemHeight: 400,
      autoScroll: true,
      autoScrollFirstTimeDelay: 0,
      autoScrollDisplayItemDuration: 5,
    },
  });
  await play(
    experience([
      scene('Home', [show, button('Leave', goTo('Away'))]),
      scene('Away', [button('Return', goTo('Home'))]),
    ]),
  );
  const start = Date.now();
  const offset = async () => (await readScrollPosition(page.locator('korvel-asset-grid')))[0];
  await expect.poll(offset, { timeout: 60_000 }).toBeGreaterThan(0);
  // The film holds the grid back for more than ten seconds before the scrolling goes on, though an
  // item's display duration is set to 5.
  expect(Date.now() - start).toBeGreaterThan(10_000);
  service.isReachable = true;
  await touch.tap(page.getByText('Leave'));
  await touch.tap(page.getByText('Return'));
  await page.frameLocator('iframe').getByText('first playing').waitFor();
});

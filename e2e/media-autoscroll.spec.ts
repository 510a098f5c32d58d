/*
 * Lets a self-scrolling show of four media run without a touch and checks the order of what
 * appears and that its video is played in full. A script installed in the page before it loads
 * keeps two global lists, shown and playedParts, which the test waits for and reads at the end.
 */
import { expect } from 'vitest';
import { createPdf } from '../dev/create-pdf';
import { mediaFiles } from './support/media';
import { it } from './support/player';
import { asset, experience, scene } from './support/stored';

const files = {
  ...mediaFiles,
  'dot.svg': '<svg xmlns="http://www.w3.org/2000/svg" width="16" height="9"/>',
  'pages.pdf': createPdf(2),
};

/** Runs in the page. Notes what lies on top, and which part of a video has been played at its end. */
function watchShow(): void {
  const shown: string[] = [];
  const playedParts: string[] = [];
  // Called in each frame, but adds an entry only when it differs from the last, so the list holds
  // changes and not frames.
  const note = (entry: string) => entry !== shown.at(-1) && shown.push(entry);
  const onEnded = ({ target }: Event) => {
    const { played } = target as HTMLVideoElement;
    const parts = Array.from({ length: played.length }, (_, at) => [
      played.start(at),
      played.end(at),
    ]);
    // Played ranges are in media time, so double speed still gives '0 to 4'. A skipped part would
    // leave two ranges, such as '0 to 1,3 to 4'.
    playedParts.push(parts.map((part) => part.map(Math.round).join(' to ')).join());
  };
  const look = () => {
    const view = document
      .elementsFromPoint(640, 250)
      .find((node) => node.matches('korvel-video, korvel-image, korvel-document'));
    if (view) note(view.querySelector('media-error') ? 'missing' : view.localName);
    requestAnimationFrame(look);
  };
  // Media events don't bubble, so a listener on the window has to capture them.
  addEventListener('ended', onEnded, true);
  requestAnimationFrame(look);
  Object.assign(window, { shown, playedParts });
}

it(
  'goes round a video, a missing video, a picture and a document unattended',
  { timeout: 180_000 },
  async ({ page, play, expectedErrors }) => {
    expectedErrors.push(/gone\.mp4/, /no supported source/);
    const item = (type: string, file: string, properties = {}) =>
      asset(type, file, { properties: { source: `player://data/${file}`, ...properties } });
    const swap = asset('Swap', 'Show', {
      container: 'Static',
      width: 800,
      height: 450,
      properties: {
        autoScroll: true,
        autoScrollFirstTimeDelay: 0,
        autoScrollDisplayItemDuration: 1,
      },
      itemList: [
        item('Video', 'colours.mp4', { volume: 0, speed: 2 }),
        item('Video', 'gone.mp4', { volume: 0 }),
        item('Image', 'dot.svg'),
        item('Horizontal Document', 'pages.pdf'),
      ],
    });
    await page.addInitScript(watchShow);
    await play(experience([scene('Home', [swap])]), files);
    // The fourth end of the good video falls in the fourth round, so three full rounds, or 12
    // entries, have been noted by then.
    await page.waitForFunction('playedParts.length >= 4', undefined, { timeout: 150_000 });

    const round = ['korvel-video', 'missing', 'korvel-image', 'korvel-document'];
    expect((await page.evaluate<string[]>('shown')).slice(0, 12)).toEqual([
      ...round,
      ...round,
      ...round,
    ]);
    expect(await page.evaluate('playedParts')).toEqual(Array(4).fill('0 to 4'));
  },
);

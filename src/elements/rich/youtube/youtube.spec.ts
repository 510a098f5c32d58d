import { onTestFinished } from 'vitest';
import { Resource } from '../../../core/resources/resource';
import { serve } from '../../../testing/served-value';
import { TestScreen } from '../../../testing/test-screen';
import type { YouTubeModel } from './youtube';
import './youtube-component';

interface Events {
  onReady(): void;
  onStateChange(change: { data: number }): void;
}

/** With a service whose player notes its commands, and reports what the test says. */
async function open(properties = {}, container = {}) {
  const commands: string[] = [];
  let events: Events;
  let frame: HTMLIFrameElement;
  // A plain function, since it is called with new, which an arrow function doesn't allow.
  function Player(place: HTMLElement, options: { videoId: string; events: Events }) {
    ({ events } = options);
    place.replaceWith((frame = document.createElement('iframe')));
    commands.push(`load ${options.videoId}`);
    const noted = ['playVideo', 'stopVideo', 'mute', 'destroy'];
    const answer = (name: string, value?: unknown) => {
      if (noted.includes(name)) commands.push(name);
      // A seek to 0 is not noted, so the lists of commands below say nothing about it.
      if (name === 'seekTo' && value) commands.push(`seekTo ${String(value)}`);
      return name === 'getIframe' ? frame : name === 'getDuration' ? 60 : 0;
    };
    return new Proxy(
      {},
      {
        // Whatever is asked for is a function, so the player has every method; those without an
        // answer of their own give 0.
        get: (_player, name: string) => (value?: unknown) => answer(name, value),
      },
    );
  }
  vi.stubGlobal('YT', { Player });
  onTestFinished(() => void vi.unstubAllGlobals());
  const screen = TestScreen.open({ scale: 0.5 });
  const video = await screen.show<YouTubeModel>({
    type: 'YouTube',
    name: 'Film',
    properties: { source: 'abc', ...properties },
    container,
  });
  events!.onReady();
  screen.triggers.length = 0;
  return {
    screen,
    video,
    commands,
    // Empties the list, so each call tells only what is new. The six characters cut off are the
    // name with its colon and space, "Film: ".
    raised: () =>
      screen.triggers
        .splice(0)
        .map((text) => text.slice(6))
        .filter((name) => !name.includes('Activity')),
    report: (...states: number[]) => states.forEach((data) => events.onStateChange({ data })),
    post: (info: object, source: Window | null = frame.contentWindow) => {
      const data = JSON.stringify({ event: 'infoDelivery', info });
      window.dispatchEvent(new MessageEvent('message', { source, data }));
    },
  };
}

it('takes the identifier from an address', async () => {
  const { video } = await open();
  for (const [given, stored] of [
    ['https://www.youtube.com/watch?v=one&t=10', 'one'],
    ['https://youtu.be/two?si=x', 'two'],
    ['http://host/v/x/embed/three#top', 'three'],
    ['https://host/four', 'https://host/four'],
    ['v/five', 'v/five'],
  ]) {
    video.changeSource(new Resource(given));
    expect(video.source).toBe(stored);
  }
  // The field that it is bound to has been emptied.
  video.source = serve(undefined);
  expect(video.source).toBe('');
});

// At a scale of 0.5 the container measures 400 by 150 on the screen. Fit gives 267 by 150 with 67
// left over at each side; Fill gives 400 by 225, which starts 37.5 above the top.
it.for([
  ['Fit', [67, 0, 267, 150]],
  ['Fill', [0, -37, 400, 225]],
  ['Deform', [0, 0, 400, 150]],
] as const)('places its player by "%s"', async ([fillBehavior, box]) => {
  const { screen } = await open({ fillBehavior }, { width: 800, height: 300 });
  const { x, y, width, height } = screen.find('.youtube-asset-container').getBoundingClientRect();
  // The 0.01 keeps a half that comes out a hair too low, such as -37.5, from being rounded to -38.
  expect([x, y, width, height].map((length) => Math.round(length + 0.01))).toEqual(box);
});

it("follows what a visitor does with the service's own controls", async () => {
  const { video, commands, raised, report, post } = await open({ isLoop: true });
  // The second 1 in a row raises nothing, as the model is playing already. The only playVideo
  // comes from the loop, after the final 0.
  report(-1, 3, 1, 1, 2, 1, 0);
  expect(raised()).toEqual(['Playing', 'Paused', 'Playing', 'Looped']);
  expect([commands, video.duration.totalSeconds]).toEqual([['load abc', 'playVideo'], 60]);
  // The repeated 0.5 is no news, and only the step of 39.5 s to 40 exceeds the rate. The message
  // from another window is ignored.
  for (const currentTime of [0.5, 0.5, 40]) post({ currentTime, playbackRate: 1, volume: 50 });
  post({ currentTime: 3 }, window);
  expect(raised()).toEqual(['ReachedTime', 'ReachedTime', 'TimelineMoved']);
  post({ volume: 20 });
  expect(video.volume).toBe(0.2);
  video.turnOffLoop();
  report(0);
  expect([raised().at(-1), video.playableState]).toEqual(['Ended', 'Stopped']);
});

it.for([
  ['where the visitor has paused it', (_video: YouTubeModel) => {}, undefined],
  ['at its start after a stop', (video: YouTubeModel) => video.stop(), 0],
] as const)('goes on %s, when the pause is reported', async ([, act, start]) => {
  const { video, report } = await open();
  video.play();
  report(1);
  act(video);
  // After a stop the model no longer plays, so this late pause leaves it set to begin from zero.
  report(2);
  const seek = vi.spyOn(video.playableElement!, 'setCurrentTime');
  video.play();
  expect(seek.mock.lastCall?.[0]).toBe(start);
});

it('starts by itself at its stored position', async () => {
  const { commands } = await open({ currentTime: 20, isAutoplay: true });
  expect(commands).toEqual(['load abc', 'seekTo 20', 'playVideo']);
});

it("goes on where the visitor has paused it, also when it was started in the service's own player", async () => {
  const { video, report } = await open();
  video.stop();
  report(1, 2);
  const seek = vi.spyOn(video.playableElement!, 'setCurrentTime');
  video.play();
  expect(seek).not.toHaveBeenCalled();
});

it.for([
  [[], 'Stopped'],
  [[1], 'Playing'],
] as const)('tries a refused play again, then muted; after %j it is %s', async ([states, end]) => {
  const { screen, video, commands, report } = await open();
  video.play();
  // Each fall from 3 to -1 counts as a refusal. The first plays again, the second mutes and plays.
  // A 1 then cancels the timer that would give up after 2 s.
  report(3, -1, 3, -1, ...states);
  expect(commands).toEqual(['load abc', 'playVideo', 'playVideo', 'mute', 'playVideo']);
  await screen.clock.advance(20_000);
  // Only the player was muted; the volume of the model stays 1.
  expect([video.playableState, video.volume]).toEqual([end, 1]);
});

it('goes on in a new view, and gives up on a player that stays silent for 15 s', async () => {
  const { screen, video, commands, report } = await open();
  video.play();
  report(1);
  await screen.remakeViews(() => {
    expect(video.playableElement).toBeNull();
    video.setVolume(0);
    video.mediaVolumeElement?.setVolume(0);
  });
  // The second player is never said to be ready, so it gets no playVideo, and the volume set
  // between the views reaches neither player.
  expect(commands).toEqual(['load abc', 'playVideo', 'destroy', 'load abc']);
  // The new view starts its own wait of 15 s: at 14 s the video still counts as playing, at 15.1 s
  // it has been given up.
  await screen.clock.advance(14_000);
  expect(video.playableState).toBe('Playing');
  await screen.clock.advance(1100);
  expect(video.playableState).toBe('Stopped');
  // An empty source makes no player, and the frame of the old one has to go.
  video.changeSource('');
  await screen.clock.settle();
  expect(screen.findAll('iframe')).toEqual([]);
});

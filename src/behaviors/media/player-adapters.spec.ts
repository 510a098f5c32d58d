import { Subject } from 'rxjs';
import { MediaElementPlayerAdapter } from './media-element-player-adapter';
import { MeshModelPlayerAdapter, type ModelViewer } from './mesh-model-player-adapter';
import { type EmbeddedVideoPlayer, YouTubePlayerAdapter } from './youtube-player-adapter';

const changeDetector = { detectChanges: () => undefined };

it.each([
  ['NotAllowedError', 1],
  // A pause, for one, came before the start.
  ['AbortError', 0],
])('a media element whose start ends with %s tells %i failures', async (name, failures) => {
  // Besides keeping the output quiet, the spy counts: a failure is logged exactly as often as it
  // is told to the listener.
  const logged = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  const element = new Audio();
  element.play = () => Promise.reject(new DOMException('', name));
  const adapter = new MediaElementPlayerAdapter(element, changeDetector);
  const onError = vi.fn();
  adapter.listenToErrorEvent(onError);
  adapter.play();
  // The rejection reaches the adapter through promise callbacks, so the test gives up its turn
  // twice before it counts.
  await Promise.resolve();
  await Promise.resolve();
  expect(onError).toHaveBeenCalledTimes(failures);
  expect(logged).toHaveBeenCalledTimes(failures);
  logged.mockRestore();
});

it('a 3D model tells the end of its animation unless it loops, and that it has none', () => {
  const viewer = Object.assign(new EventTarget(), {
    availableAnimations: ['walk'],
    currentTime: 0,
    duration: 2,
    paused: true,
    play: () => undefined,
    pause: () => undefined,
    cameraTarget: '',
  }) satisfies ModelViewer;
  const model = { isLoop: false };
  const adapter = new MeshModelPlayerAdapter(viewer, model);
  const heard: string[] = [];
  const onEnded = () => void heard.push('ended');
  const finish = () => viewer.dispatchEvent(new Event('finished'));
  adapter.listenToEndedEvent(onEnded);
  adapter.listenToErrorEvent(() => void heard.push('error'));
  finish();
  // The adapter holds on to this same model object, so the switch takes effect without a new
  // adapter.
  model.isLoop = true;
  finish();
  model.isLoop = false;
  adapter.unlistenToEndedEvent(onEnded);
  finish();
  // With nothing to animate, play() tells the error listeners; this gives the 'error' entry.
  viewer.availableAnimations = [];
  adapter.play();
  expect(heard).toEqual(['ended', 'error']);
});

it('a video of the service plays once the service has arrived, and says why it fails', () => {
  const page = globalThis as { YT?: unknown };
  const heard: string[] = [];
  const note = (text: string) => () => void heard.push(text);
  const player = {
    stateChange: new Subject<{ data: number; target?: object }>(),
    error: new Subject<unknown>(),
    playVideo: note('play'),
    pauseVideo: note('pause'),
    stopVideo: note('stop'),
    seekTo: note('seek'),
    mute: note('mute'),
    unMute: note('unmute'),
    setVolume: (volume: number) => void heard.push(`volume ${volume}`),
    setPlaybackRate: note('rate'),
    getPlayerState: () => 2,
    getCurrentTime: () => 0,
    getDuration: () => 0,
  } satisfies EmbeddedVideoPlayer;
  const adapter = new YouTubePlayerAdapter(player, { isLoop: false }, changeDetector);
  const onReady = note('ready');
  const onEnded = note('ended');
  adapter.play();
  // Until this global exists, play() returns without touching the player, so the first call above
  // leaves no entry.
  page.YT = { Player: class {} };
  onTestFinished(() => {
    delete page.YT;
  });
  adapter.listenIsReadyEvent(onReady);
  adapter.listenToEndedEvent(onEnded);
  adapter.setVolume(0.5);
  adapter.play();
  // The first state change makes the player ready, whatever its code.
  player.stateChange.next({ data: 1 });
  // Code 0 is the end. The target is kept, so the next play() still notes 'play' and only then
  // throws for its error code.
  player.stateChange.next({ data: 0, target: { getVideoData: () => ({ errorCode: 'auth' }) } });
  expect(() => {
    adapter.play();
  }).toThrow('Youtube error: auth');
  expect(heard).toEqual(['unmute', 'volume 50', 'play', 'ready', 'ended', 'play']);
  adapter.unlistenIsReadyEvent(onReady);
  adapter.unlistenToEndedEvent(onEnded);
  // Once both listeners are gone, the shared subscription must be gone too.
  expect(player.stateChange.observed).toBe(false);
});

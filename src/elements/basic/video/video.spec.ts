/*
 * Runs the video element in a real media element and judges it by the colour of the frame on
 * display. The test film is red at its start, blue at the startup position of two seconds and
 * yellow at its end, so a colour tells where the picture comes from. Each test gets a newly served
 * film and a new screen, shows a muted video through show, and then waits for conditions instead
 * of fixed times. The cases cover idle images, ends and replays, changes of source, refused
 * playback, taps, errors and the change of views.
 */
import type { ConfigurationValues, ElementConfiguration } from '../../../core/element-json/records';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { Platform } from '../../../core/platform/platform';
import { ResourceService } from '../../../core/resources/resource-service';
import { readColor, serveBlob, serveMedium } from '../../../testing/test-media';
import { TestScreen } from '../../../testing/test-screen';
import type { Video } from './video';
import './video-component';

let screen: TestScreen;
let source: string;
const media = () => screen.find<HTMLVideoElement>('video');
const until = (condition: () => boolean) => screen.clock.until(condition, 20);
/**
 * A ready state of 2 means that data for the current position is there. While a seek is under way,
 * the old frame could still be read.
 */
const isReady = () => media().readyState >= 2 && !media().seeking;
/**
 * The keys are red, green and blue, each rounded to 0 or 1: a pixel of 250, 10, 5 gives '100' and
 * so red. A mixture that isn't listed gives undefined, and untilShown goes on waiting.
 */
const colors: Record<string, string> = { 100: 'red', '010': 'lime', '001': 'blue', 110: 'yellow' };
const shownColor = () =>
  colors[
    readColor(media())
      .map((part) => Math.round(part / 255))
      .join('')
  ];
const untilShown = (color: string) => until(() => isReady() && shownColor() === color);

async function show(
  properties: ConfigurationValues = {},
  more: Partial<ElementConfiguration> = {},
): Promise<Video> {
  const video = await screen.show<Video>({
    type: 'Video',
    name: 'film',
    // Without real input, only what is muted may play.
    properties: { source, volume: 0, ...properties },
    ...more,
  });
  // Waits until the view has made the medium visible and a frame can be read, so the tests start
  // from a settled picture.
  await until(() => media().style.opacity === '1' && isReady());
  return video;
}

/** The model learns its position only when the clock moves. */
async function playToEnd(video: Video): Promise<void> {
  video.play();
  // The jump waits for real playback, so that it isn't lost in the load that a start may bring.
  await until(() => !media().paused && isReady());
  video.currentTime = 3;
  await until(() => video.playableState === 'Stopped');
  await screen.clock.settle();
}

beforeEach(async () => {
  source = await serveMedium('colours.mp4');
  screen = TestScreen.open();
});

it('rests on its startup frame, and starts from the first one at its speed', async () => {
  const video = await show({ speed: 0.5 });
  // Blue is the frame at two seconds, the default of startupVideoPosition; red below proves that
  // playback starts from zero and not from there.
  await untilShown('blue');
  await screen.visitor.tap(screen.find('korvel-play-button img'));
  await untilShown('red');
  expect([video.playableState, media().playbackRate]).toEqual(['Playing', 0.5]);
  expect(screen.findAll('korvel-play-button')).toEqual([]);
});

it.each([
  ['ShowStartupImage', 'blue'],
  ['ShowLastImage', 'yellow'],
])('with %s it ends on %s, and a stop brings the idle image', async (behaviorWhenEnded, color) => {
  const video = await show({ behaviorWhenEnded, speed: 2 });
  await playToEnd(video);
  await untilShown(color);
  // The state is 'Stopped' already, so this checks the way through the position: yellow has to
  // give way to blue without a change of state.
  video.stop();
  await untilShown('blue');
});

it('starts at its first frame when it is played again at its end', async () => {
  const video = await show();
  // Plays again from within the model's own handling of the end. If the view reset the position
  // and loaded the idle image after that, it would cut the new playback off.
  vi.spyOn(video, 'raiseEnded').mockImplementation(() => video.play());
  video.play();
  video.currentTime = 3;
  await until(() => vi.mocked(video.raiseEnded).mock.calls.length > 0);
  await until(() => isReady() && !media().paused);
  // Less than 2 rules out both a start from the idle frame and one from the old position at 3.
  expect(media().currentTime).toBeLessThan(2);
  expect(video.playableState).toBe('Playing');
});

it.each(['pause', 'stop'] as const)(
  'stays at rest after "play" and at once "%s"',
  async (action) => {
    const video = await show();
    let hasHeardStart = false;
    media().addEventListener('play', () => (hasHeardStart = true));
    video.play();
    video[action]();
    // The browser raises 'play' later than the call, when the model is at rest again. The check
    // has to come after that event, since a late answer to it could set the model playing.
    await until(() => hasHeardStart);
    expect([video.playableState === 'Playing', media().paused]).toEqual([false, true]);
  },
);

it('keeps its idle image when its signature is renewed, and then plays from the new address', async () => {
  const video = await show();
  await untilShown('blue');
  const renewed = await serveMedium('colours.mp4');
  const sign = vi.spyOn(ResourceService, 'signUrl').mockImplementation(() => renewed);
  onTestFinished(() => sign.mockRestore());
  video.isLoop = true;
  await screen.clock.settle();
  // The idle video keeps the old address with its frame, although signing now returns another one.
  expect(media().src).toBe(`${source}#t=2`);

  // The position is set before the change of address, and must survive it: playback goes on from 3
  // and not from zero.
  video.currentTime = 3;
  video.play();
  await until(() => media().currentSrc === renewed && isReady() && !media().paused);
  expect(media().currentTime).toBeGreaterThanOrEqual(3);
});

it('uses the generated poster only for the source that it was made of', async () => {
  const poster = 'assets/images/missing-file.png';
  const video = await show({ generatedPosterFrameUri: poster });
  // With a poster the address carries no '#t=2', even though this picture doesn't exist.
  expect([media().getAttribute('poster'), media().src]).toEqual([poster, source]);
  video.changeSource(await serveMedium('colours.mp4'));
  await untilShown('blue');
  // The source no longer equals the initial one, so the model's poster is empty and the attribute
  // is removed.
  expect(media().poster).toBe('');

  // A picture chosen as idle image isn't bound to a source, so it also serves the changed one.
  Object.assign(video, { idleImageType: 'Image', initialView: 'assets/images/play-icon.svg' });
  await screen.clock.settle();
  expect(media().poster).toContain('play-icon');
});

it.each([
  [Platform.BrightSign, '9.0.1', 'https://files.test/film.mp4', ''],
  [Platform.Tizen, '6.5', 'file:///film.mp4', ''],
  [Platform.Tizen, '6.5', 'https://files.test/film.mp4', '#t=2'],
])('on %s %s asks %s for the idle frame "%s"', async (device, version, address, frame) => {
  const video = await show();
  const { platform, osVersion } = EnvironmentService;
  // The old values are kept and their return is registered before they are overwritten, so a
  // failing test can't leave its platform to the next.
  onTestFinished(() => void Object.assign(EnvironmentService, { platform, osVersion }));
  Object.assign(EnvironmentService, { platform: device, osVersion: version });
  const sign = vi.spyOn(ResourceService, 'signUrl').mockReturnValue(address);
  onTestFinished(() => sign.mockRestore());
  // Replaces the setter, so the invented addresses are recorded but not loaded.
  const load = vi.spyOn(HTMLMediaElement.prototype, 'src', 'set').mockReturnValue();
  onTestFinished(() => load.mockRestore());
  video.changeSource(serveBlob('another'));
  await screen.clock.settle();
  expect(load).toHaveBeenLastCalledWith(address + frame);
});

it('is started by its button after the browser has refused to play it unasked', async () => {
  const report = vi.spyOn(console, 'error').mockReturnValue();
  // Just the first call is refused, as by a browser that wants a touch first; the tap below
  // reaches the real play.
  const play = vi
    .spyOn(HTMLMediaElement.prototype, 'play')
    .mockRejectedValueOnce(new DOMException('No touch yet', 'NotAllowedError'));
  onTestFinished(() => [report, play].forEach((spy) => spy.mockRestore()));
  const video = await show({ isAutoplay: true });
  await screen.clock.settle();
  expect(video.playableState).toBe('Error');
  await screen.visitor.tap(screen.find('korvel-play-button img'));
  await untilShown('red');
  expect([video.playableState, media().paused]).toEqual(['Playing', false]);
});

it('takes the first tap while it plays only to reveal its controls', async () => {
  await show(
    { isAutoplay: true, isLoop: true },
    { triggers: [{ trigger: 'Tapped', actions: [] }] },
  );
  const taps = () => screen.triggers.filter((entry) => entry.includes('Tapped')).length;
  await screen.clock.settle();
  expect(screen.findAll('.bar')).toEqual([]);
  await screen.visitor.tap({ x: 50, y: 50 });
  expect([taps(), screen.findAll('.bar').length]).toEqual([0, 1]);
  // The controls are visible by now, so this press doesn't set the flag and the tap raises its
  // trigger.
  await screen.visitor.tap({ x: 150, y: 50 });
  expect(taps()).toBe(1);
});

it('shows a placeholder for a file that it cannot play, until it gets another', async () => {
  const video = await show();
  const log = vi.spyOn(video, 'logMediaError');
  video.changeSource(serveBlob('no film'));
  await until(() => screen.findAll('media-error').length > 0);
  expect(video.playableState).toBe('Error');
  // One entry also shows that the failure is reported a single time.
  expect(log.mock.calls).toEqual([['film', 'Video', expect.any(MediaError)]]);
  video.changeSource(source);
  await untilShown('blue');
  expect(screen.findAll('media-error')).toEqual([]);
});

it('falls silent with its view, and shows the same in the next one', async () => {
  const video = await show({ isLoop: true });
  video.play();
  const former = media();
  await screen.remakeViews(async () => {
    // The old element has to let go of its medium; an empty network state shows that nothing is
    // loaded there.
    await until(() => former.networkState === former.NETWORK_EMPTY);
    expect(video.playableState).toBe('Stopped');
    video.setVolume(0.5);
    video.setVolume(0);
    // Between the views the model still takes commands, but they must not reach the element that
    // was left behind.
    video.play();
    expect([former.paused, former.getAttribute('src'), former.error]).toEqual([true, null, null]);
    video.stop();
  });
  await untilShown('blue');
  await until(() => screen.findAll('korvel-play-button').length === 1);
});

it('keeps its bar when it plays by itself and is always to show it', async () => {
  await show({ isAutoplay: true, showControlsBehavior: 'Always' });
  await until(() => !media().paused);
  // Ten seconds give a timer that hides the controls ample time to run out.
  await screen.clock.advance(10_000);
  expect(screen.findAll('korvel-media-controls button.pause')).toHaveLength(1);
});

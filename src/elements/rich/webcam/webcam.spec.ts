/*
 * Runs webcam elements on a test screen against fake cameras, whose streams come from painted
 * canvases. useCameras replaces two calls of navigator.mediaDevices and notes each track it hands
 * out, so a test can read from states() which cameras were opened, in what order, and which are
 * still live. By replacing permission, a test decides when, or whether, access is granted.
 */
import { onTestFinished } from 'vitest';
import { EnvironmentService } from '../../../core/environment/environment-service';
import { OS } from '../../../core/platform/os';
import { renderNode } from '../../../runtime/snapshots/page-renderer';
import { recordLog } from '../../../testing/recorded-log';
import { TestScreen } from '../../../testing/test-screen';
import type { WebcamModel } from './webcam';
import './webcam-component';

/** Two cameras that see red on the left and blue on the right. They are nameless until access is granted. */
function useCameras() {
  const opened: { id: string; track: MediaStreamTrack }[] = [];
  const cameras = {
    permission: (): Promise<void> => Promise.resolve(),
    states: () => opened.map(({ id, track }) => `${id} ${track.readyState}`),
  };
  // The microphone shares its label with the second camera, so a search by name that ignored the
  // kind would find the wrong device.
  const devices = [
    { kind: 'audioinput', label: 'Booth cam', deviceId: 'microphone' },
    { kind: 'videoinput', label: 'Built-in', deviceId: 'first' },
    { kind: 'videoinput', label: 'Booth cam', deviceId: 'second' },
  ] as MediaDeviceInfo[];
  vi.spyOn(navigator.mediaDevices, 'enumerateDevices').mockImplementation(async () =>
    devices.map((one) => (opened.length > 0 ? one : { ...one, label: '', deviceId: '' })),
  );
  vi.spyOn(navigator.mediaDevices, 'getUserMedia').mockImplementation(async (constraints) => {
    await cameras.permission();
    const { deviceId } = constraints?.video as { deviceId?: { exact: string } };
    const canvas = document.createElement('canvas');
    const stream = canvas.captureStream();
    const context = canvas.getContext('2d')!;
    for (const [index, fillStyle] of ['red', 'blue'].entries()) {
      // A canvas is 300 by 150 unless told otherwise, so the two squares fill it: red from 0 to
      // 150, blue from 150 to 300.
      Object.assign(context, { fillStyle }).fillRect(index * 150, 0, 150, 150);
    }
    // A request that names no device counts as the first camera. The entry is made only after
    // permission, and from then on enumerateDevices gives the labels.
    opened.push({ id: deviceId?.exact ?? 'first', track: stream.getTracks()[0] });
    return stream;
  });
  onTestFinished(() => void vi.restoreAllMocks());
  return cameras;
}

const show = (screen: TestScreen, properties = {}) =>
  screen.show<WebcamModel>({ type: 'Webcam', name: 'Booth', properties });

it('finds a camera by its name once access is granted, and is mirrored in a snapshot', async () => {
  const cameras = useCameras();
  const screen = TestScreen.open();
  const webcam = await show(screen, { webcamDeviceName: 'Booth' });
  await screen.clock.until(() => screen.triggers.includes('Booth: Started'));
  // Access had to be granted before the name could be looked up, so the first camera was opened
  // and then given up for the second.
  expect(cameras.states()).toEqual(['first ended', 'second live']);

  const request = { width: 300, height: 300, fontRules: '' };
  const picture = new Image();
  let address = '';
  void renderNode(screen.viewOf(webcam), 'png', request).then((given) => (address = given));
  await screen.clock.until(() => address !== '', 30);
  await Object.assign(picture, { src: address }).decode();
  const context = new OffscreenCanvas(300, 300).getContext('2d')!;
  context.drawImage(picture, 0, 0);
  const channels = (x: number, y: number) =>
    [...context.getImageData(x, y, 1, 1).data].map((value) => Math.round(value / 255)).join('');
  // The digits are red, green, blue and opacity: 0011 is blue, now on the left, and 1001 is red.
  // The picture is twice as wide as high and covers rows 75 to 225 of 300, so row 20 is
  // transparent.
  expect([channels(50, 150), channels(250, 150), channels(150, 20)]).toEqual([
    '0011',
    '1001',
    '0000',
  ]);
  expect(screen.findAll('img')).toEqual([]);
});

it('shares a request that is under way, and turns off a camera that comes for nobody', async () => {
  const cameras = useCameras();
  const screen = TestScreen.open();
  let grant = () => {};
  // Keeps the resolver of the latest request only. Were each webcam to make its own, one grant
  // could not answer both.
  cameras.permission = () => new Promise((resolve) => (grant = resolve));
  const [first, second] = [await show(screen), await show(screen)];
  await screen.stage.remove(first);
  grant();
  await screen.clock.until(() => second.webcamStream !== undefined);
  expect(cameras.states()).toEqual(['first live']);

  second.webcamDeviceName = 'Booth';
  await screen.clock.settle();
  await screen.stage.remove(second);
  grant();
  await screen.clock.settle();
  expect(cameras.states()).toEqual(['first ended', 'second ended']);
  // An answer that comes after the removal must not touch the poster.
  expect(second.poster).toBe('assets/loading/loader.svg');
});

it('shows its picture in a new view, standing still if it was stopped', async () => {
  useCameras();
  const screen = TestScreen.open();
  const webcam = await show(screen);
  const video = () => screen.find<HTMLVideoElement>('video');
  const first = video();
  await screen.remakeViews(() => webcam.stop());
  // Paused and yet with a width: the new video was played just long enough to load a frame. That
  // must raise no Started.
  await screen.clock.until(() => video().paused && video().videoWidth > 0);
  expect([first.srcObject, video().srcObject]).toEqual([null, webcam.webcamStream]);
  expect(screen.triggers.at(-1)).toBe('Booth: Stopped');
  await webcam.start();
  expect(screen.triggers.at(-1)).toBe('Booth: Started');
});

it('keeps one camera on at a time on Android', async () => {
  const cameras = useCameras();
  const { os } = EnvironmentService;
  // The system is a static field, which would otherwise stay Android for later tests.
  onTestFinished(() => void (EnvironmentService.os = os));
  EnvironmentService.os = OS.Android;
  const screen = TestScreen.open();
  await show(screen);
  await show(screen, { webcamDeviceName: 'Booth' });
  expect(cameras.states()).toEqual(['first ended', 'second live']);
});

it('gives up after 21 attempts', async () => {
  const cameras = useCameras();
  const screen = TestScreen.open();
  const log = recordLog();
  cameras.permission = () => Promise.reject(new Error('Refused'));
  await show(screen);
  // Refusals are retried by the clock: after 16 s the attempts still go on, and by 16.6 s the last
  // has failed.
  await screen.clock.advance(16_000);
  expect(screen.find<HTMLVideoElement>('video').poster).toContain('loader.svg');
  await screen.clock.advance(600);
  expect(screen.find<HTMLVideoElement>('video').poster).toContain('missing-file.png');
  expect(navigator.mediaDevices.getUserMedia).toHaveBeenCalledTimes(21);
  expect(log.at(-1)?.args.join()).toContain('after 21 retrues');
});

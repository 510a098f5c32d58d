import { onTestFinished, vi } from 'vitest';
import { DisplayCapture } from './display-capture';

/** The user shares a screen of 1920 by 1080 pixels each time she is asked. Gives the shared tracks. */
function shareScreen({ isPainted = true } = {}): MediaStreamTrack[] {
  const tracks: MediaStreamTrack[] = [];
  vi.spyOn(navigator.mediaDevices, 'getDisplayMedia').mockImplementation(async () => {
    const canvas = Object.assign(document.createElement('canvas'), { width: 1920, height: 1080 });
    const stream = canvas.captureStream();
    if (isPainted) {
      const timer = setInterval(() => canvas.getContext('2d')!.fillRect(0, 0, 9, 9), 20);
      onTestFinished(() => clearInterval(timer));
    }
    tracks.push(...stream.getTracks());
    return stream;
  });
  return tracks;
}

async function measure(address: string | null): Promise<number[]> {
  const image = Object.assign(new Image(), { src: address });
  await image.decode();
  return [image.naturalWidth, image.naturalHeight];
}

afterEach(() => {
  vi.useRealTimers();
  vi.restoreAllMocks();
});

it('asks the user once, and again after she has ended the sharing', async () => {
  const tracks = shareScreen();
  const display = new DisplayCapture();
  const [small, full] = await Promise.all([display.capture(0.5, 640), display.capture(0.5)]);
  expect(small).toMatch(/^data:image\/jpeg;base64,/);
  expect(await measure(small)).toEqual([640, 360]);
  expect(await measure(full)).toEqual([1920, 1080]);
  expect(tracks).toHaveLength(1);

  tracks[0].stop();
  expect(await display.capture(0.5)).not.toBeNull();
  expect(tracks).toHaveLength(2);
});

it('gives up on a capture that shows nothing', async () => {
  shareScreen({ isPainted: false });
  const report = vi.spyOn(console, 'error').mockImplementation(() => undefined);
  vi.useFakeTimers();
  const capture = new DisplayCapture().capture(1);
  await vi.advanceTimersByTimeAsync(10_000);
  expect(await capture).toBeNull();
  expect(report).toHaveBeenCalledOnce();
});

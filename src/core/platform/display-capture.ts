import { PromiseUtils } from '../utils/promise-utils';

const firstFrameTimeout = 10_000;

/** Pictures of the page's own tab, taken by the web view. The user is asked once, not for each picture. */
export class DisplayCapture {
  private stream: MediaStream | undefined;
  private lastCapture: Promise<unknown> = Promise.resolve();

  static get isAvailable(): boolean {
    return typeof navigator.mediaDevices?.getDisplayMedia === 'function';
  }

  /**
   * A JPEG as data address, or null when there is none to be had. The quality is between 0 and 1;
   * without a width the picture is as large as the screen.
   */
  capture(quality: number, width?: number): Promise<string | null> {
    // One after the other, so that two callers don't both ask the user.
    const capture = this.lastCapture
      .then(() => this.takePicture(quality, width))
      .catch((failure: unknown) => {
        console.error(`Error: ${String(failure)}`);
        return null;
      });
    this.lastCapture = capture;
    return capture;
  }

  private async takePicture(quality: number, width?: number): Promise<string> {
    // The user can end the sharing at any time.
    if (!this.stream?.active) {
      this.stream = await requestTab();
    }
    const video = document.createElement('video');
    video.muted = true;
    video.srcObject = this.stream;
    try {
      await PromiseUtils.waitUntil(video.play(), firstFrameTimeout);
      const canvas = document.createElement('canvas');
      canvas.width = width || video.videoWidth;
      canvas.height = (video.videoHeight * canvas.width) / video.videoWidth;
      canvas.getContext('2d')!.drawImage(video, 0, 0, canvas.width, canvas.height);
      return canvas.toDataURL('image/jpeg', quality);
    } finally {
      video.pause();
      video.srcObject = null;
    }
  }
}

function requestTab(): Promise<MediaStream> {
  const ratio = devicePixelRatio || 1;
  const options = {
    preferCurrentTab: true,
    audio: false,
    video: { width: screen.width * ratio, height: screen.height * ratio },
  };
  return navigator.mediaDevices.getDisplayMedia(options);
}

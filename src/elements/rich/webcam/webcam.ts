/*
 * Obtains a camera's stream from WebcamStreamRegistry once the element is loaded, and plays it in
 * the video element that the view hands over. Stream and video may come in either order, and
 * #showPicture joins them when both are there. A change of camera gives back the old one before
 * asking for the next, and #request tells which answer still counts. Stopping only pauses the
 * picture; the camera is given back by stopExistingStreams, on a switch or on disposal.
 */
import { FillBehavior } from '../../../behaviors/appearance/fill-behavior';
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { Action } from '../../../core/declaration/action';
import { Asset } from '../../../core/declaration/asset';
import { Computor } from '../../../core/declaration/computor';
import { EElementState } from '../../../core/declaration/element-state';
import { InternalProperty, Property } from '../../../core/declaration/property';
import { Trigger } from '../../../core/declaration/trigger';
import type { ElementConfiguration } from '../../../core/element-json/records';
import { LoggerService } from '../../../core/logging/logger-service';
import { TypeConversionService } from '../../../core/values/type-conversion-service';
import { KorvelElement } from '../../../runtime/element/korvel-element';
import { EWebcamDevice, EWebcamResolution } from './camera';
import { WebcamStreamRegistry } from './webcam-stream-registry';

/**
 * Merges with the class of the same name, which gives it the members of the behaviors in the eyes
 * of the type checker.
 */
export interface WebcamModel extends TapBehavior, GestureDetectedBehavior, FillBehavior {}

/** The live picture of one of the device's cameras. */
@Asset({ name: 'Webcam', behaviors: [TapBehavior, GestureDetectedBehavior, FillBehavior] })
export class WebcamModel extends KorvelElement {
  static override readonly className: string = 'WebcamModel';

  @Property({
    displayName: 'Camera',
    description: 'Specifies the camera to be used by the experience.',
    type: String,
    defaultValue: EWebcamDevice.Default,
  })
  _webcamDeviceName!: string;

  @Property({
    displayName: 'Mirror image',
    description:
      'If selected, the live feed will appear as a mirror image of the item being displayed.',
    type: Boolean,
    defaultValue: true,
  })
  mirrored!: boolean;

  /** Has no effect. */
  @Property({
    displayName: 'Delay',
    description:
      'The time - in tenths of a second - between live action and when that action is displayed in the Webcam asset. Increasing the delay will improve image quality.',
    type: Number,
    defaultValue: 0,
  })
  delay!: number;

  @Property({
    displayName: 'Video resolution',
    description: 'Indicates the resolution of the video feed.',
    type: EWebcamResolution,
    defaultValue: EWebcamResolution.R640x480,
  })
  captureResolution!: EWebcamResolution;

  @InternalProperty({ affectRendering: true }) poster = 'assets/loading/loader.svg';

  webcamStream: MediaStream | undefined;
  /** The camera that is held or awaited. Answers to earlier requests are dropped. */
  #request: { camera: string } | undefined;
  #videoElement: HTMLVideoElement | undefined;
  /**
   * Outlives the view, so a picture that was stopped stands still in the next one too. A newly
   * obtained stream clears it.
   */
  #isStopped = false;

  get webcamDeviceName(): string {
    return this._webcamDeviceName;
  }

  set webcamDeviceName(value: string) {
    const name = TypeConversionService.convert(value, String, this) as string | null | undefined;
    if (name && name !== this._webcamDeviceName) {
      this._webcamDeviceName = name;
      // Before the first request the name is only stored, for displayWebcam to read. After a
      // failed one #request is still set, so a new name tries again.
      if (this.#request) {
        void this.switchWebcamDevice();
      }
    }
  }

  get videoElement(): HTMLVideoElement | undefined {
    return this.#videoElement;
  }

  /** That of the view, for as long as there is one. */
  set videoElement(video: HTMLVideoElement | undefined) {
    this.#clearPicture();
    this.#videoElement = video;
    void this.#showPicture();
  }

  @Trigger({
    name: 'Started',
    displayName: 'Starts capture',
    description: 'Raised when video begins to stream from the webcam.',
  })
  raiseStarted(): void {}

  @Trigger({
    name: 'Stopped',
    displayName: 'Stops capture',
    description: 'Raised when video stops streaming from the webcam.',
  })
  raiseStopped(): void {}

  @Action({ displayName: 'Start capture', description: 'Display video stream from the webcam.' })
  async start(): Promise<void> {
    this.#isStopped = false;
    // Without a stream or a video only the flag changes, and #showPicture comes back here once
    // both exist.
    if (this.webcamStream && this.#videoElement && (await play(this.#videoElement))) {
      this.raiseStarted();
    }
  }

  /** The camera stays on. */
  @Action({
    displayName: 'Stop capture',
    description: 'Stop displaying video stream from the webcam.',
  })
  stop(): void {
    this.#isStopped = true;
    // A play still under way is aborted by the pause, so play() gives false and no Started
    // follows.
    this.#videoElement?.pause();
    this.raiseStopped();
  }

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    const begin = () => {
      this.unsubscribeFromElementStateChanged(EElementState.Loaded, begin);
      void this.switchWebcamDevice();
    };
    if (this.state === EElementState.Loaded) {
      begin();
    } else {
      this.subscribeToElementStateChanged(EElementState.Loaded, begin);
    }
  }

  override dispose(): void {
    // Also drops a request still under way, whose late answer then no longer matches #request.
    this.stopExistingStreams();
    super.dispose();
  }

  async switchWebcamDevice(): Promise<void> {
    // Must come first: it needs the old camera's name from #request, which displayWebcam replaces.
    this.stopExistingStreams();
    await this.displayWebcam();
  }

  async displayWebcam(): Promise<void> {
    const { webcamDeviceName: camera, korvelId, captureResolution: resolution } = this;
    // A new object for each call, compared by identity. After a change from A to B and back to A,
    // the answer to the first A is dropped, though the names are equal.
    const request = (this.#request = { camera });
    const stream = await WebcamStreamRegistry.getStream(camera, korvelId, resolution, this);
    if (request !== this.#request) {
      return;
    }
    this.webcamStream = stream;
    if (!stream) {
      this.poster = 'assets/images/missing-file.png';
      return;
    }
    // A resolution that changed during the wait went unheeded, as followResolution does nothing
    // without a stream.
    if (this.captureResolution !== resolution) {
      this.followResolution();
    }
    this.#isStopped = false;
    await this.#showPicture();
  }

  stopExistingStreams(): void {
    if (this.#request) {
      // The name comes from the request, since the setter has already stored the next camera's
      // name by now.
      WebcamStreamRegistry.stopStream(this.#request.camera, this.korvelId, this);
    }
    this.#request = undefined;
    this.webcamStream = undefined;
    this.#clearPicture();
  }

  @Computor({ inputs: ['captureResolution'] })
  followResolution(): void {
    if (this.webcamStream) {
      void WebcamStreamRegistry.changeResolution(this.webcamDeviceName, this.captureResolution);
    }
  }

  async #showPicture(): Promise<void> {
    const video = this.#videoElement;
    if (!video || !this.webcamStream) {
      return;
    }
    video.srcObject = this.webcamStream;
    try {
      // A stopped picture is played and paused again, unless start() has cleared the flag during
      // the wait.
      if (!this.#isStopped) {
        await this.start();
      } else if ((await play(video)) && this.#isStopped) {
        // A video that has never played shows its poster.
        video.pause();
      }
    } catch (failure) {
      // Logged here, because the setters don't wait for this promise and would leave its rejection
      // unhandled.
      LoggerService.error('WebCam', `Failed to play the picture of '${this.name}'`, failure);
    }
  }

  #clearPicture(): void {
    if (this.#videoElement) {
      // Only the video lets go; the tracks of the stream are left running.
      this.#videoElement.srcObject = null;
    }
  }
}

/** Whether it plays. It is no failure when it is paused, or loses its stream, before that. */
async function play(video: HTMLVideoElement): Promise<boolean> {
  try {
    await video.play();
    return true;
  } catch (failure) {
    if (failure instanceof DOMException && failure.name === 'AbortError') {
      return false;
    }
    // A browser's refusal to play, for example, goes on to the caller: #showPicture logs it, while
    // a direct start() rejects.
    throw failure;
  }
}

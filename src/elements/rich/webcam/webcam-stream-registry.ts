import { EnvironmentService } from '../../../core/environment/environment-service';
import { LoggerService } from '../../../core/logging/logger-service';
import { OS } from '../../../core/platform/os';
import { PromiseUtils } from '../../../core/utils/promise-utils';
import { type EWebcamResolution, applyResolution, closeCamera, openCamera } from './camera';

interface SharedStream {
  stream: MediaStream;
  assetIds: (number | undefined)[];
}

const attempts = 21;

/** Keeps one stream for each camera, shared by all webcams that show it. */
export class WebcamStreamRegistry {
  private static readonly streams = new Map<string, SharedStream>();
  /** Who has asked for a camera and has not let go of it. An opening goes on while there is anybody. */
  private static readonly streamsRequesting = new Map<string, Set<object>>();
  private static readonly openings = new Map<string, Promise<void>>();

  /** Gives nothing when the camera can't be had, or the requester has let go meanwhile. */
  static async getStream(
    camera: string,
    assetId: number | undefined,
    resolution: EWebcamResolution,
    requester: object,
  ): Promise<MediaStream | undefined> {
    if (EnvironmentService.os === OS.Android) {
      // One camera at a time.
      const others = [...this.streams.keys()].filter((other) => other !== camera);
      others.forEach((other) => this.stopStream(other));
    }
    const requesters = this.streamsRequesting.get(camera) ?? new Set();
    this.streamsRequesting.set(camera, requesters.add(requester));
    const isWanted = () => this.streamsRequesting.get(camera)?.has(requester);

    const isFirst = !this.streams.has(camera) && !this.openings.has(camera);
    if (isFirst) {
      this.openings.set(camera, this.open(camera, resolution));
    }
    if (!this.streams.has(camera)) {
      await this.openings.get(camera);
    }
    const shared = this.streams.get(camera);
    if (!shared || !isWanted()) {
      return undefined;
    }
    if (!shared.assetIds.includes(assetId)) {
      shared.assetIds.push(assetId);
    }
    if (!isFirst) {
      await this.changeResolution(camera, resolution);
    }
    return isWanted() ? shared.stream : undefined;
  }

  /** The last holder turns the camera off. Without an asset, it is turned off whoever holds it. */
  static stopStream(camera: string, assetId?: number, requester?: object): void {
    const requesters = this.streamsRequesting.get(camera);
    if (requester && requesters?.delete(requester) && requesters.size === 0) {
      this.streamsRequesting.delete(camera);
    }
    const shared = this.streams.get(camera);
    if (!shared || (assetId !== undefined && !shared.assetIds.includes(assetId))) {
      return;
    }
    shared.assetIds = shared.assetIds.filter((holder) => holder !== assetId);
    if (assetId === undefined || shared.assetIds.length === 0) {
      closeCamera(shared.stream);
      this.streams.delete(camera);
      this.streamsRequesting.delete(camera);
    }
  }

  /** A camera that refuses goes on as it was. */
  static async changeResolution(camera: string, resolution: EWebcamResolution): Promise<void> {
    const shared = this.streams.get(camera);
    if (shared) {
      await applyResolution(shared.stream, resolution).catch((failure: unknown) => {
        LoggerService.warn('WebCam', `Failed to change the resolution to ${resolution}`, failure);
      });
    }
  }

  private static async open(camera: string, resolution: EWebcamResolution): Promise<void> {
    const isWanted = () => this.streamsRequesting.has(camera);
    let stream: MediaStream | undefined;
    for (let attempt = 1; !stream && attempt <= attempts && isWanted(); attempt++) {
      try {
        stream = await openCamera(camera, resolution);
      } catch (failure) {
        LoggerService.warn('WebCam', 'Failed to get media stream with contraints', failure);
        await PromiseUtils.timeout(Math.min(attempt * 100, 1000));
      }
    }
    this.openings.delete(camera);
    if (stream && isWanted()) {
      this.streams.set(camera, { stream, assetIds: [] });
    } else if (stream) {
      // The permission prompt can outlast everybody who asked.
      closeCamera(stream);
    } else if (this.streamsRequesting.delete(camera)) {
      const message = `Failed to get media stream with contraints after ${attempts} retrues`;
      LoggerService.error('WebCam', message);
    }
  }
}

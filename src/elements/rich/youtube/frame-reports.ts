/*
 * Turns the infoDelivery messages of the player's frame into triggers and volume changes of the
 * model, by comparing each time and volume with the last one seen.
 */
import { Time } from '../../../core/values/time';
import type { YouTubeModel } from './youtube';

interface Message {
  event?: string;
  /** Seconds, and a volume from 0 to 100. */
  info?: { currentTime?: number; playbackRate?: number; volume?: number } | null;
}

/** What the visitor does with the service's own timeline and volume is told only in the messages of its frame. */
export class FrameReports {
  #currentTime: number | undefined;
  #currentVolume: number | undefined;

  constructor(private readonly video: YouTubeModel) {}

  read(text: string): void {
    const { event, info } = JSON.parse(text) as Message;
    if (event !== 'infoDelivery') {
      return;
    }
    if (typeof info?.currentTime === 'number') {
      this.#followTime(info.currentTime, info.playbackRate);
    }
    if (typeof info?.volume === 'number') {
      this.#followVolume(info.volume);
    }
  }

  #followTime(seconds: number, rate: number | undefined): void {
    if (seconds !== this.#currentTime) {
      this.video.raiseTimeReached(Time.fromSeconds(seconds));
    }
    const step = Math.abs(seconds - (this.#currentTime ?? 0));
    // A jump is a step longer than the rate: at rate 1, going from 0.5 to 40 counts, from 0 to 0.5
    // doesn't. Without a known duration or rate none is told.
    if (this.video.duration?.totalSeconds && rate && step > rate) {
      this.video.raiseTimelineMoved();
    }
    this.#currentTime = seconds;
  }

  #followVolume(volume: number): void {
    // The first volume is only remembered, as there is nothing yet to compare it with.
    if (this.#currentVolume !== undefined && volume !== this.#currentVolume) {
      this.video.setVolume(volume / 100);
      this.video.raiseVolumeChanged();
    }
    this.#currentVolume = volume;
  }
}

import { ListenerList } from '../../core/observation/listener-list';
import type { ChangeDetector, PlayableElement, VolumeElement } from './playable-element';

/** Plays the video or audio element of a view. */
export class MediaElementPlayerAdapter implements PlayableElement, VolumeElement {
  readonly handlesLoopedTrigger = false;
  /** A refused start is no event of the element. */
  private readonly errorListeners = new ListenerList<[]>();

  constructor(
    private readonly mediaElement: HTMLMediaElement,
    readonly changeDetector: ChangeDetector,
  ) {}

  getCurrentTime(): number {
    return this.mediaElement.currentTime;
  }

  setCurrentTime(seconds: number): void {
    this.mediaElement.currentTime = seconds;
  }

  getDuration(): number {
    return this.mediaElement.duration;
  }

  isPaused(): boolean {
    return this.mediaElement.paused;
  }

  play(): void {
    this.mediaElement.play().catch((failure: unknown) => {
      // A pause, a stop or another source came before the start.
      if (failure instanceof DOMException && failure.name === 'AbortError') {
        return;
      }
      console.error('Error during playing audio : ', failure);
      this.errorListeners.deliver();
    });
  }

  pause(): void {
    this.mediaElement.pause();
  }

  stop(): void {
    this.setCurrentTime(0);
    this.pause();
  }

  setVolume(level: number): void {
    this.mediaElement.volume = level;
  }

  listenIsReadyEvent(listener: () => void): void {
    this.mediaElement.addEventListener('loadedmetadata', listener);
  }

  unlistenIsReadyEvent(listener: () => void): void {
    this.mediaElement.removeEventListener('loadedmetadata', listener);
  }

  listenToEndedEvent(listener: () => void): void {
    this.mediaElement.addEventListener('ended', listener);
  }

  unlistenToEndedEvent(listener: () => void): void {
    this.mediaElement.removeEventListener('ended', listener);
  }

  listenToErrorEvent(listener: () => void): void {
    this.mediaElement.addEventListener('error', listener);
    this.errorListeners.add(listener);
  }

  unlistenToErrorEvent(listener: () => void): void {
    this.mediaElement.removeEventListener('error', listener);
    this.errorListeners.removeAll(listener);
  }

  listenToSeekedEvent(listener: () => void): void {
    this.mediaElement.addEventListener('seeked', listener);
  }

  unlistenToSeekedEvent(listener: () => void): void {
    this.mediaElement.removeEventListener('seeked', listener);
  }
}

import { ListenerList } from '../../core/observation/listener-list';
import type { ChangeDetector, PlayableElement, VolumeElement } from './playable-element';

/** Plays the video or audio element of a view. */
export class MediaElementPlayerAdapter implements PlayableElement, VolumeElement {
  readonly handlesLoopedTrigger = false;
  /** A refused start is no event of the element. */
  private readonly errorListeners = new ListenerList<[]>();
  /** Asked for while the element knew nothing of its medium. */
  private earlyPosition = 0;

  constructor(
    private readonly mediaElement: HTMLMediaElement,
    readonly changeDetector: ChangeDetector,
  ) {}

  getCurrentTime(): number {
    return this.mediaElement.currentTime;
  }

  setCurrentTime(seconds: number): void {
    this.mediaElement.currentTime = seconds;
    if (this.mediaElement.readyState === HTMLMediaElement.HAVE_NOTHING) {
      this.earlyPosition = seconds;
      this.mediaElement.addEventListener('loadedmetadata', this.repeatEarlyPosition);
    }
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
    // A video that has not played since it was loaded shows its idle image, which a seek would take away.
    if (!this.isPaused() || this.mediaElement.played.length > 0) {
      this.setCurrentTime(0);
    }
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

  /** Silences the element and frees its decoder. An empty address would do so with an error. */
  release(): void {
    this.mediaElement.removeEventListener('loadedmetadata', this.repeatEarlyPosition);
    this.mediaElement.removeAttribute('src');
    this.mediaElement.removeAttribute('poster');
    this.mediaElement.load();
  }

  /** A start time in the address wins over it, which is right only for a medium at rest. */
  private readonly repeatEarlyPosition = (): void => {
    this.mediaElement.removeEventListener('loadedmetadata', this.repeatEarlyPosition);
    if (!this.mediaElement.paused) {
      this.mediaElement.currentTime = this.earlyPosition;
    }
  };
}

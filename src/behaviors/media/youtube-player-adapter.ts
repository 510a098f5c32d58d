/*
 * Lets the embedded YouTube component be used like any other player. Commands go straight to the
 * component, though play, pause and stop do nothing until the service's script is there. Ready and
 * ended listeners share one subscription to the state changes, which lasts only while either list
 * has a listener; each error listener has a subscription of its own. Every state change also
 * brings the service's own player, in which play() looks for an error code.
 */
import type { Subscribable, Unsubscribable } from 'rxjs';
import { ListenerList } from '../../core/observation/listener-list';
import type { ChangeDetector, PlayableElement, VolumeElement } from './playable-element';

/** The codes by which the service's player tells its state. */
enum PlayerState {
  Ended = 0,
  Paused = 2,
}

interface StateChange {
  data: number;
  /** The service's own player. */
  target?: { getVideoData?(): { errorCode?: unknown } | undefined };
}

/** What is used of the component that embeds the service's player. */
export interface EmbeddedVideoPlayer {
  readonly stateChange: Subscribable<StateChange>;
  readonly error: Subscribable<unknown>;
  playVideo(): void;
  pauseVideo(): void;
  stopVideo(): void;
  seekTo(seconds: number, allowSeekAhead: boolean): void;
  mute(): void;
  unMute(): void;
  /** From 0 to 100. */
  setVolume(volume: number): void;
  setPlaybackRate(rate: number): void;
  getPlayerState(): number | undefined;
  getCurrentTime(): number;
  getDuration(): number;
}

/** Plays a video of the service in its embedded player. */
export class YouTubePlayerAdapter implements PlayableElement, VolumeElement {
  /**
   * ProgressionWatch reads this and then doesn't raise the looped trigger itself when the position
   * jumps back.
   */
  readonly handlesLoopedTrigger = true;
  private isReady = false;
  /**
   * Undefined until a state change has been followed, so without a listener play() finds no error
   * code.
   */
  private servicePlayer: StateChange['target'];
  private readonly readyListeners = new ListenerList<[]>();
  private readonly endedListeners = new ListenerList<[]>();
  private readonly errorSubscriptions = new Map<() => void, Unsubscribable>();
  private stateSubscription: Unsubscribable | undefined;

  constructor(
    private readonly player: EmbeddedVideoPlayer,
    private readonly model: { isLoop: boolean },
    readonly changeDetector: ChangeDetector,
  ) {}

  getCurrentTime(): number {
    return this.player.getCurrentTime();
  }

  setCurrentTime(seconds: number): void {
    this.player.seekTo(seconds, true);
  }

  getDuration(): number {
    return this.player.getDuration();
  }

  isPaused(): boolean {
    // Only the code for paused counts: an ended video, or one whose state is undefined, is not
    // paused here.
    return this.player.getPlayerState() === PlayerState.Paused;
  }

  play(): void {
    // The request is dropped, not kept for later; the caller has to play again once the script has
    // arrived.
    if (!isServiceLoaded()) {
      return;
    }
    this.player.playVideo();
    // The code comes from the player seen at the last state change, so it can tell of an earlier
    // failure. playVideo() has been called by the time this throws.
    const errorCode = this.servicePlayer?.getVideoData?.()?.errorCode;
    if (errorCode) {
      throw new Error(`Youtube error: ${String(errorCode)}`);
    }
  }

  pause(): void {
    if (isServiceLoaded()) {
      this.player.pauseVideo();
    }
  }

  stop(): void {
    if (isServiceLoaded()) {
      this.player.stopVideo();
    }
  }

  setVolume(level: number): void {
    // Levels run from 0 to 1 and the service's from 0 to 100, so 0.5 becomes 50. Muting is a state
    // apart from the volume, so it must be lifted for the level to be heard.
    if (level > 0) {
      this.player.unMute();
      this.player.setVolume(level * 100);
    } else {
      this.player.mute();
    }
  }

  setSpeed(rate: number): void {
    this.player.setPlaybackRate(rate);
  }

  listenIsReadyEvent(listener: () => void): void {
    this.readyListeners.add(listener);
    this.followState();
  }

  unlistenIsReadyEvent(listener: () => void): void {
    this.readyListeners.removeAll(listener);
    this.followState();
  }

  listenToEndedEvent(listener: () => void): void {
    this.endedListeners.add(listener);
    this.followState();
  }

  unlistenToEndedEvent(listener: () => void): void {
    this.endedListeners.removeAll(listener);
    this.followState();
  }

  listenToErrorEvent(listener: () => void): void {
    // Adding a listener twice would otherwise overwrite its entry in the map, and the first
    // subscription could no longer be ended.
    this.unlistenToErrorEvent(listener);
    this.errorSubscriptions.set(listener, this.player.error.subscribe({ next: listener }));
  }

  unlistenToErrorEvent(listener: () => void): void {
    this.errorSubscriptions.get(listener)?.unsubscribe();
    this.errorSubscriptions.delete(listener);
  }

  /** Only while somebody listens. */
  private followState(): void {
    if (this.readyListeners.size + this.endedListeners.size === 0) {
      this.stateSubscription?.unsubscribe();
      this.stateSubscription = undefined;
    } else {
      // An existing subscription is kept; a second one would handle each change twice.
      this.stateSubscription ??= this.player.stateChange.subscribe({
        next: (change) => {
          this.onStateChanged(change);
        },
      });
    }
  }

  private onStateChanged({ data, target }: StateChange): void {
    // Stored before any listener runs, so one that calls play() at once meets the current player.
    // A change without a target clears it.
    this.servicePlayer = target;
    // A looping video doesn't tell its end.
    if (data === PlayerState.Ended && !this.model.isLoop) {
      this.endedListeners.deliver();
    }
    // Only the first change followed counts as getting ready. If that one is already the end, the
    // ended listeners are told first.
    if (!this.isReady) {
      this.isReady = true;
      this.readyListeners.deliver();
    }
  }
}

/** The service's script arrives some time after the view. */
export function isServiceLoaded(): boolean {
  // The global object alone is not enough: its Player must be there too.
  return Boolean((globalThis as { YT?: { Player?: unknown } }).YT?.Player);
}

import { Subject } from 'rxjs';
import {
  type EmbeddedVideoPlayer,
  isServiceLoaded,
} from '../../../behaviors/media/youtube-player-adapter';
import { requestServiceScript, waitForServiceScript } from './service-script';

export enum EPlayerState {
  Unstarted = -1,
  Ended = 0,
  Playing = 1,
  Paused = 2,
  Buffering = 3,
}

/** The service's own player. Until it is ready, it can only be destroyed and asked for its frame. */
interface ServicePlayer extends Omit<EmbeddedVideoPlayer, 'stateChange' | 'error'> {
  getIframe(): HTMLIFrameElement | null;
  getVideoData?(): { errorCode?: unknown } | undefined;
  destroy(): void;
}

interface StateChange {
  data: EPlayerState;
  target: ServicePlayer;
}

declare const YT: { Player: new (place: HTMLElement, options: object) => ServicePlayer };

/** One video in the service's player, which fills the host. Commands before `ready` are dropped, but for a seek. */
export class EmbeddedPlayer implements EmbeddedVideoPlayer {
  readonly ready = new Subject<void>();
  readonly stateChange = new Subject<StateChange>();
  readonly error = new Subject<unknown>();

  #created: ServicePlayer | undefined;
  /** The same, once it is ready. */
  #player: ServicePlayer | undefined;
  #startTime = 0;
  readonly #stopWaiting = waitForServiceScript(() => this.connect());

  constructor(
    private readonly host: HTMLElement,
    private readonly videoId: string,
  ) {}

  get frameWindow(): Window | null | undefined {
    return this.#created?.getIframe()?.contentWindow;
  }

  /** Makes the service's player, as soon as its script has come. Each call tries for the script again. */
  connect(): void {
    if (this.videoId === '') {
      return;
    }
    if (!isServiceLoaded()) {
      requestServiceScript();
      return;
    }
    // The service puts its frame in the place of the node.
    this.#created ??= new YT.Player(this.host.appendChild(document.createElement('div')), {
      videoId: this.videoId,
      width: '100%',
      height: '100%',
      playerVars: { disablekb: 1, fs: 0, origin: location.origin, playsinline: 1 },
      events: {
        onReady: () => this.#becomeReady(),
        onStateChange: (change: StateChange) => {
          // The first state can come before the service says that it is ready.
          if (!this.#player && change.data === EPlayerState.Unstarted) {
            this.#becomeReady();
          }
          this.stateChange.next(change);
        },
        onError: (failure: unknown) => this.error.next(failure),
      },
    });
  }

  /** Afterwards it reports nothing, and commands do nothing. */
  destroy(): void {
    this.#stopWaiting();
    [this.ready, this.stateChange, this.error].forEach((events) => events.complete());
    this.#created?.destroy();
    this.#created = this.#player = undefined;
    this.host.replaceChildren();
  }

  playVideo(): void {
    this.#player?.playVideo();
  }

  pauseVideo(): void {
    this.#player?.pauseVideo();
  }

  stopVideo(): void {
    this.#player?.stopVideo();
  }

  seekTo(seconds: number, allowSeekAhead: boolean): void {
    this.#startTime = seconds;
    this.#player?.seekTo(seconds, allowSeekAhead);
  }

  mute(): void {
    this.#player?.mute();
  }

  unMute(): void {
    this.#player?.unMute();
  }

  setVolume(volume: number): void {
    this.#player?.setVolume(volume);
  }

  setPlaybackRate(rate: number): void {
    this.#player?.setPlaybackRate(rate);
  }

  getPlayerState(): number | undefined {
    return this.#player?.getPlayerState();
  }

  getCurrentTime(): number {
    return this.#player?.getCurrentTime() ?? this.#startTime;
  }

  getDuration(): number {
    return this.#player?.getDuration() ?? 0;
  }

  #becomeReady(): void {
    if (this.#player) {
      return;
    }
    this.#player = this.#created;
    if (this.#startTime > 0) {
      this.seekTo(this.#startTime, true);
    }
    this.ready.next();
  }
}

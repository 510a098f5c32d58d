import type { ChangeDetector } from '../../../behaviors/media/playable-element';
import { YouTubePlayerAdapter } from '../../../behaviors/media/youtube-player-adapter';
import { EPlayableState } from '../../../behaviors/shared/enumerations';
import { LogLevel } from '../../../core/logging/log-level';
import { LoggerService } from '../../../core/logging/logger-service';
import { Subscriptions } from '../../../views/base/subscriptions';
import { EPlayerState, EmbeddedPlayer } from './embedded-player';
import { FrameReports } from './frame-reports';
import type { YouTubeModel } from './youtube';

/** Milliseconds for which a video that is meant to play waits for the player's first report. */
const silenceLimit = 15_000;
/** Milliseconds between the steps that try to get a video going. */
const recoveryDelay = 2000;

/** Keeps the model and the service's player in step, for one source in one view. */
export class Playback {
  readonly #subscriptions = new Subscriptions();
  readonly #player: EmbeddedPlayer;
  readonly #adapter: YouTubePlayerAdapter;
  #hasReported = false;
  #hasBuffered = false;
  #recoveryAttempts = 0;
  #ignoresNextPlaying = false;
  #ignoresNextPaused = false;
  #silenceTimer: ReturnType<typeof setTimeout> | undefined;
  #recoveryTimer: ReturnType<typeof setTimeout> | undefined;

  constructor(
    private readonly video: YouTubeModel,
    host: HTMLElement,
    changeDetector: ChangeDetector,
  ) {
    const player = (this.#player = new EmbeddedPlayer(host, video.source));
    const adapter = (this.#adapter = new YouTubePlayerAdapter(player, video, changeDetector));
    player.ready.subscribe(() => this.#onReady());
    player.stateChange.subscribe(({ data }) => this.#onStateChange(data));
    video.playableElement = adapter;
    video.mediaVolumeElement = adapter;

    const subscriptions = this.#subscriptions;
    subscriptions.watch(video, 'volume', () => adapter.setVolume(video.volume));
    subscriptions.watch(video, 'speed', () => adapter.setSpeed(video.speed));
    subscriptions.watch(video, 'playableState', () => this.#awaitFirstReport());
    if (video.container) {
      subscriptions.watch(video.container, 'isShown.resultingValue', (isShown: boolean) => {
        if (isShown && video.canAutoplay) {
          this.#start();
        } else if (!isShown && video.pauseWhenHidden) {
          adapter.pause();
        }
      });
    }
    const reports = new FrameReports(video);
    subscriptions.listen<MessageEvent<string>>(window, 'message', ({ source, data }) => {
      if (source && source === player.frameWindow) {
        reports.read(data);
      }
    });
    player.connect();
    this.#awaitFirstReport();
  }

  end(): void {
    this.#subscriptions.end();
    clearTimeout(this.#silenceTimer);
    this.#resetRecovery();
    // The next view of an element that has moved is there before this one goes.
    if (this.video.playableElement === this.#adapter) {
      this.video.playableElement = null;
    }
    this.video.releaseVolumeElement(this.#adapter);
    this.#player.destroy();
  }

  get #isPlaying(): boolean {
    return this.video.playableState === EPlayableState.PLAYING;
  }

  /** Without a network nothing is ever reported, and an autoscroll would wait here for good. */
  #awaitFirstReport(): void {
    clearTimeout(this.#silenceTimer);
    if (this.#isPlaying && !this.#hasReported) {
      this.#silenceTimer = setTimeout(() => this.#giveUp(), silenceLimit);
      this.#player.connect();
    }
  }

  #onReady(): void {
    const { video } = this;
    this.#adapter.setVolume(video.volume);
    this.#adapter.setSpeed(video.speed);
    if (this.#isPlaying || (video.canAutoplay && video.container?.isShown.resultingValue)) {
      this.#start();
    }
  }

  #start(): void {
    this.video.movePlayerToStart(this.#adapter);
    this.#adapter.play();
  }

  #onStateChange(state: EPlayerState): void {
    const message = `Youtube (${this.video.name}) change state to ${state}`;
    LoggerService.debug(LogLevel.Verbose, 'player', message);
    this.#hasReported = true;
    clearTimeout(this.#silenceTimer);
    switch (state) {
      case EPlayerState.Unstarted:
        if (this.#isPlaying && this.#hasBuffered) {
          this.#hasBuffered = false;
          this.#recover();
        }
        break;
      case EPlayerState.Buffering:
        this.#hasBuffered ||= this.#isPlaying;
        break;
      case EPlayerState.Playing:
        this.#onPlaying();
        break;
      case EPlayerState.Paused:
        this.#onPaused();
        break;
      case EPlayerState.Ended:
        this.#onEnded();
    }
  }

  #onPlaying(): void {
    const { video } = this;
    video.learnDuration(this.#player.getDuration());
    this.#resetRecovery();
    if (!this.#ignoresNextPlaying && !this.#isPlaying) {
      // In its own player the visitor has chosen the place.
      video._requestedStart = undefined;
      video.setPlayedFromUserActivity(true);
      video.playableState = EPlayableState.PLAYING;
      video.raisePlayRequested();
    }
    this.#ignoresNextPlaying = false;
  }

  #onPaused(): void {
    const { video } = this;
    this.#resetRecovery();
    if (!this.#ignoresNextPaused && video.playableState !== EPlayableState.PAUSED) {
      if (this.#isPlaying) {
        // Reported late, after a stop or the end, a pause is no place to go on from.
        video._shouldPlayFromZero = false;
      }
      video.playableState = EPlayableState.PAUSED;
      video.raisePauseRequested();
    }
    this.#ignoresNextPaused = false;
  }

  /** The end of a video that doesn't loop is told by the adapter. */
  #onEnded(): void {
    const { video } = this;
    this.#resetRecovery();
    if (!video.isLoop) {
      return;
    }
    video.raiseLooped();
    video.notifyAutoscroll('looped');
    if (this.#isPlaying) {
      this.#adapter.play();
    } else if (video.playableState === EPlayableState.STOPPED) {
      // The autoscroll has stopped it, and the seek to its start makes the player play for a moment.
      this.#ignoresNextPlaying = this.#ignoresNextPaused = true;
    }
  }

  /** A play that falls back from buffering was refused, mostly because browsers allow no sound unasked. */
  #recover(): void {
    clearTimeout(this.#recoveryTimer);
    this.#recoveryAttempts++;
    if (this.#recoveryAttempts === 1) {
      this.#recoveryTimer = setTimeout(() => this.#playMuted(), recoveryDelay);
      this.video.play();
    } else if (this.#recoveryAttempts === 2) {
      this.#recoveryTimer = setTimeout(() => this.#giveUp(), recoveryDelay);
      this.#playMuted();
    } else {
      this.#giveUp();
    }
  }

  #playMuted(): void {
    // It may have been stopped meanwhile.
    if (this.#isPlaying) {
      this.#adapter.setVolume(0);
      this.video.play();
    }
  }

  #giveUp(): void {
    this.#resetRecovery();
    if (this.#isPlaying) {
      this.video.playableState = EPlayableState.ERROR;
      this.video.stop();
    }
  }

  #resetRecovery(): void {
    clearTimeout(this.#recoveryTimer);
    this.#recoveryAttempts = 0;
  }
}

import { Time } from '../../core/values/time';
import { EPlayableState } from '../shared/enumerations';
import type { PlayableBehavior } from './playable-behavior';
import type { PlayableElement } from './playable-element';

/** Milliseconds between two looks at the player. */
const interval = 500;
/** Seconds by which a player's position may go back although it plays on. */
const waver = 0.1;

/** Follows how far a medium has played. */
export class ProgressionWatch {
  private timer: ReturnType<typeof setInterval> | undefined;
  /** Seconds at the last look, unless the player has been moved since. */
  private position: number | undefined;

  constructor(private readonly media: PlayableBehavior) {}

  start(): void {
    this.stop();
    this.timer = setInterval(() => {
      this.look();
    }, interval);
  }

  stop(): void {
    clearInterval(this.timer);
    this.timer = undefined;
    this.position = undefined;
  }

  forgetPosition(): void {
    this.position = undefined;
  }

  private look(): void {
    const { media } = this;
    const player = media.playableElement;
    if (!player) {
      return;
    }
    if (player.getDuration() > 0 && !player.isPaused()) {
      this.follow(player);
    }
    if (media.playableState === EPlayableState.PLAYING) {
      media.notifyPlayingActivity();
    }
  }

  /** Until it has loaded and been started, a player stands at its start, and not where its medium is to go on. */
  private follow(player: PlayableElement): void {
    const { media } = this;
    const seconds = player.getCurrentTime();
    // At a high speed, neither the last second nor the first need ever be seen.
    const hasLooped = media.isLoop && seconds < (this.position ?? 0) - waver;
    this.position = seconds;
    if (!player.handlesLoopedTrigger && hasLooped) {
      media.raiseLooped();
      media.notifyAutoscroll('looped');
      if (media.playableState !== EPlayableState.PLAYING) {
        // The autoscroll has moved on.
        return;
      }
    }
    const time = Time.fromSeconds(seconds);
    const formerTime = media._currentTime;
    media._currentTime = time;
    if (time.totalIntegerSeconds !== formerTime.totalIntegerSeconds) {
      media.raiseTimeReached(time);
    }
  }
}

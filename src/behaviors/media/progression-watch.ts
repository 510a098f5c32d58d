import { Time } from '../../core/values/time';
import { EPlayableState } from '../shared/enumerations';
import type { PlayableBehavior } from './playable-behavior';

/** Milliseconds between two looks at the player. */
const interval = 500;

/** Follows how far a medium has played. */
export class ProgressionWatch {
  /** Whether the player has told the duration. */
  isDurationKnown = false;
  private timer: ReturnType<typeof setInterval> | undefined;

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
  }

  private look(): void {
    const { media } = this;
    const player = media.playableElement;
    if (!player) {
      return;
    }
    const time = Time.fromSeconds(player.getCurrentTime());
    if (!player.handlesLoopedTrigger && this.hasLooped(time)) {
      media.raiseLooped();
      media.notifyAutoscroll('looped');
      if (media.playableState !== EPlayableState.PLAYING) {
        // The autoscroll has moved on.
        return;
      }
    }
    const formerTime = media._currentTime;
    media._currentTime = time;
    if (time.totalIntegerSeconds !== formerTime.totalIntegerSeconds) {
      media.raiseTimeReached(time);
    }
    media.notifyPlayingActivity();
  }

  /** Whether a looping medium has come from its last second to its first since the last look. */
  private hasLooped(time: Time): boolean {
    const duration = this.media.duration.totalSeconds;
    const formerSeconds = this.media._currentTime.totalSeconds;
    return (
      this.media.isLoop &&
      this.isDurationKnown &&
      duration > 0 &&
      time.totalIntegerSeconds === 0 &&
      time.totalSeconds < formerSeconds &&
      formerSeconds >= duration - 1
    );
  }
}

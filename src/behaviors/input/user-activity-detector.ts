/*
 * Limits how often a container hears that somebody is active. raiseTrigger compares the steady
 * clock with the time of the last activity and passes the news on only when the configured delay
 * is over, while a changed delay wipes that time.
 */
import { Property } from '../../core/declaration/property';
import { isNumber } from '../../core/utils/numbers';
import { SteadyClock } from '../../core/utils/steady-clock';
import { TriggerSetting } from './trigger-setting';

/** What a user-activity trigger is set to. The value may be bound. */
export class ActivityTriggerConfiguration {
  static readonly className = 'ActivityTriggerConfiguration';
  static readonly isBindable = true;

  /** Seconds. */
  @Property({ displayName: 'delayBetweenUserInteractions', type: Number, onlyMetadatas: true })
  delayBetweenUserInteractions!: unknown;
}

/** Tells its container that somebody touches it, at most once in some seconds. */
export class UserActivityDetector extends TriggerSetting {
  static readonly className = 'UserActivityDetector';

  @Property({
    displayName: 'DelayBetweenUserInteractions',
    description: 'Delay between 2 activity triggers.',
    type: Number,
    defaultValue: 10,
  })
  delayBetweenUserInteractions?: number | null;

  /** By the steady clock. */
  #lastActivityTime = -Infinity;

  constructor(
    readonly triggerId: number,
    settings: ActivityTriggerConfiguration,
    readonly behavior: { userActivityDetected(timerId: string): void },
  ) {
    super();
    // Has to follow super(), because the private field that applyChange resets exists only from
    // then on.
    this.applySettings(settings, 'delayBetweenUserInteractions');
  }

  raiseTrigger(): void {
    const delay = this.delayBetweenUserInteractions;
    // With a delay of 10, a touch exactly 10,000 milliseconds after the last is still ignored. The
    // first touch passes because its distance from minus infinity is infinite, and without a
    // numeric delay nothing is raised.
    if (isNumber(delay) && SteadyClock.now() - this.#lastActivityTime > delay * 1000) {
      this.behavior.userActivityDetected(String(this.triggerId));
      this.saveLastActivityTime();
    }
  }

  saveLastActivityTime(): void {
    this.#lastActivityTime = SteadyClock.now();
  }

  resetActivityTime(): void {
    this.#lastActivityTime = -Infinity;
  }

  /**
   * After a new delay the next touch counts at once, however recent the last one was.
   */
  protected override applyChange(): void {
    this.resetActivityTime();
  }
}

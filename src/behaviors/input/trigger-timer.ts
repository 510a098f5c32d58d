import { Property } from '../../core/declaration/property';
import { isPresent } from '../../core/utils/is-present';
import { isNumber } from '../../core/utils/numbers';
import { startInterval } from '../../core/utils/long-timers';
import { TriggerSetting } from './trigger-setting';

/** What a timer trigger is set to. Both values may be bound. */
export class TimerTriggerConfiguration {
  static readonly className = 'TimerTriggerConfiguration';
  static readonly isBindable = true;

  /** Seconds between two ticks. */
  @Property({ displayName: 'interval', type: Number, onlyMetadatas: true })
  interval!: unknown;

  /** After so many ticks the timer stops. */
  @Property({ displayName: 'numberOfTicks', type: Number, onlyMetadatas: true })
  numberOfTicks!: unknown;
}

/** Tells its container each time some seconds have passed, as often as it is set to. */
export class TriggerTimer extends TriggerSetting {
  static readonly className = 'TriggerTimer';

  @Property({
    displayName: 'Interval',
    description: 'Interval of the timer.',
    type: Number,
    defaultValue: 10,
  })
  interval?: number | null;

  @Property({
    displayName: 'NumberOfTicks',
    description: 'Number of repetition',
    type: Number,
    defaultValue: 1,
  })
  numberOfTicks?: number | null;

  #currentTick = 0;
  #stop: (() => void) | undefined;

  constructor(
    readonly timerId: number,
    settings: TimerTriggerConfiguration,
    readonly behavior: { timerHasElapsed(timerId: string): void },
  ) {
    super();
    this.applySettings(settings, 'interval', 'numberOfTicks');
  }

  /** Counts from zero. Without an interval nothing happens; without a number of ticks it goes on. */
  startTimer(): void {
    this.stopTimer();
    const { interval } = this;
    if (isNumber(interval)) {
      this.#stop = startInterval(() => {
        this.#tick();
      }, interval * 1000);
    }
  }

  stopTimer(): void {
    this.#stop?.();
    this.#stop = undefined;
    this.#currentTick = 0;
  }

  override dispose(): void {
    this.stopTimer();
    super.dispose();
  }

  /** Another value counts at once, whether the container is shown or not. */
  protected override applyChange(value: unknown): void {
    this.stopTimer();
    if (isPresent(value)) {
      this.startTimer();
    }
  }

  #tick(): void {
    this.#currentTick++;
    if (isNumber(this.numberOfTicks) && this.#currentTick >= this.numberOfTicks) {
      this.stopTimer();
    }
    this.behavior.timerHasElapsed(String(this.timerId));
  }
}

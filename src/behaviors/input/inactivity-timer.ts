import { Property } from '../../core/declaration/property';
import { isNumber } from '../../core/utils/numbers';
import { startInterval } from '../../core/utils/long-timers';
import { TriggerSetting } from './trigger-setting';

/** What an inactivity trigger is set to. Both values may be bound. */
export class InactivityTriggerConfiguration {
  static readonly className = 'InactivityTriggerConfiguration';
  static readonly isBindable = true;

  /** Seconds. */
  @Property({ displayName: 'inactivityTimeout', type: Number, onlyMetadatas: true })
  inactivityTimeout!: unknown;

  @Property({ displayName: 'repeatInactivityTimer', type: Boolean, onlyMetadatas: true })
  repeatInactivityTimer!: unknown;
}

/** Tells its container that nobody has touched it for some seconds. */
export class InactivityTimer extends TriggerSetting {
  static readonly className = 'InactivityTimer';

  @Property({
    displayName: 'InactivityTimeout',
    description: 'Inactivity timeout in seconds',
    type: Number,
    defaultValue: 20,
  })
  inactivityTimeout?: number | null;

  /** Whether the container hears of it again after each further period. */
  @Property({
    displayName: 'RepeatInactivityTimer',
    description: 'Repeat inactivity timer',
    type: Boolean,
    defaultValue: true,
  })
  repeatInactivityTimer?: boolean | null;

  #stop: (() => void) | undefined;

  constructor(
    readonly triggerId: number,
    settings: InactivityTriggerConfiguration,
    readonly behavior: { hasBeenInactive(timerId: string): void },
  ) {
    super();
    this.applySettings(settings, 'inactivityTimeout', 'repeatInactivityTimer');
  }

  startInactivityTimer(): void {
    this.stopInactivityTimer();
    const { inactivityTimeout } = this;
    if (isNumber(inactivityTimeout)) {
      this.#stop = startInterval(() => {
        if (this.repeatInactivityTimer === false) {
          this.stopInactivityTimer();
        }
        this.behavior.hasBeenInactive(String(this.triggerId));
      }, inactivityTimeout * 1000);
    }
  }

  stopInactivityTimer(): void {
    this.#stop?.();
    this.#stop = undefined;
  }

  override dispose(): void {
    this.stopInactivityTimer();
    super.dispose();
  }

  /** Another value counts at once, whether the container is shown or not. */
  protected override applyChange(): void {
    this.startInactivityTimer();
  }
}

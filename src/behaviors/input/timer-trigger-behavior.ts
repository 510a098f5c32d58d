import { Computor } from '../../core/declaration/computor';
import { Parameter } from '../../core/declaration/parameters';
import { InternalProperty } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import type { TimerTriggerConfiguration } from '../../core/element-json/records';
import { noteUse } from '../../runtime/collections/item-use';
import type { ElementContainer } from '../../runtime/element/element-container';
import { ContainerPresence } from './container-presence';
import { TriggerTimer } from './trigger-timer';

export interface TimerTriggerBehavior extends ElementContainer {}

/**
 * A container that raises a trigger every few seconds, for each of its timer settings. The timers run
 * while the container is shown in the current scene, and count from zero whenever they start.
 */
export class TimerTriggerBehavior {
  static readonly className = 'TimerTriggerBehavior';

  @InternalProperty() timerTriggersConfiguration?: TimerTriggerConfiguration[] | null;
  timers: TriggerTimer[] = [];
  timerPresence: ContainerPresence | null = null;
  /** Whether there were no settings when the timers were set up, so that later ones count. */
  areTimerSettingsAwaited = false;

  initializeTimerTriggerBehavior(): void {
    this.disposeTimerTriggerBehavior();
    this.timerPresence = new ContainerPresence(
      this,
      () => {
        this.initTimers();
      },
      (isPresent) => {
        // Returning to the scene starts them in hidden containers too.
        this.toggleTimers(isPresent);
      },
    );
    this.timerPresence.follow();
  }

  initTimers(): void {
    this.areTimerSettingsAwaited = !this.timerTriggersConfiguration;
    this.createMissingTimers();
  }

  disposeTimerTriggerBehavior(): void {
    this.timerPresence?.dispose();
    this.timerPresence = null;
    this.areTimerSettingsAwaited = false;
    this.timers.forEach((timer) => {
      timer.dispose();
    });
    this.timers = [];
  }

  /** Settings that join others later are left alone. */
  @Computor({ inputs: ['timerTriggersConfiguration'] })
  createLateTimers(): void {
    if (this.areTimerSettingsAwaited) {
      this.createMissingTimers();
    }
  }

  createMissingTimers(): void {
    for (const settings of this.timerTriggersConfiguration ?? []) {
      noteUse(this);
      if (!this.timers.some(({ timerId }) => timerId === settings.korvelId)) {
        const timer = new TriggerTimer(settings.korvelId, settings, this);
        timer.setInheritedBindingContext(this.bindingContext);
        this.timers.push(timer);
      }
    }
    this.toggleTimers(this.timerPresence?.isPresent === true);
  }

  toggleTimers(areOn: boolean): void {
    const configured = new Set(this.timerTriggersConfiguration?.map(({ korvelId }) => korvelId));
    for (const timer of this.timers) {
      if (areOn && configured.has(timer.timerId)) {
        timer.startTimer();
      } else {
        timer.stopTimer();
      }
    }
  }

  @Computor({ inputs: ['bindingContext'] })
  propagateBindingContextToTimers(): void {
    for (const timer of this.timers) {
      timer.setInheritedBindingContext(this.bindingContext);
    }
  }

  @Trigger({
    name: 'TimerHasElapsed',
    displayName: 'Timer Has Elapsed',
    description: 'Raised when the timer has elapsed.',
  })
  timerHasElapsed(
    @Parameter({
      name: 'timerId',
      displayName: 'Timer ID',
      description: 'The timer id.',
      type: String,
    })
    _timerId: string,
  ): void {}
}

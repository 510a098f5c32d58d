/*
 * Measures elapsed time as the distance between the device's clock and a movable start instant,
 * and publishes it as parts, two-digit texts, a `Time` and totals. Starting or setting the time
 * shifts that instant so that the shown time is kept; a timer then recomputes the reading about
 * once a second. Both ticks and `setTime` go through `#show`, which stores the values and raises
 * the triggers for what changed. The shown `time` is therefore also the state from which counting
 * goes on after a pause.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { Time } from '../../core/values/time';
import { KorvelElement } from '../../runtime/element/korvel-element';
import {
  formattedNames,
  timeParts,
  timeTriggers,
  toFourDecimals,
  twoDigits,
} from '../shared/durations';

/** Milliseconds by which a tick may come early, and would else show the same second twice. */
const timerTolerance = 5;

/** Counts the elapsed time. It reads the clock at each tick, so late ticks add up to no error. */
@Asset({ name: 'Chronometer', behaviors: [] })
export class Chronometer extends KorvelElement {
  static override readonly className: string = 'Chronometer';

  @Property({
    displayName: 'Hours',
    description: 'Elapsed hours.',
    type: Number,
    defaultValue: 0,
    readOnly: true,
  })
  hours!: number;

  @Property({
    displayName: 'Minutes',
    description: 'Elapsed minutes.',
    type: Number,
    defaultValue: 0,
    readOnly: true,
  })
  minutes!: number;

  @Property({
    displayName: 'Seconds',
    description: 'Elapsed seconds.',
    type: Number,
    defaultValue: 0,
    readOnly: true,
  })
  seconds!: number;

  @Property({
    displayName: 'Formatted hours',
    description: 'Elapsed hours, formatted with 2 digits.',
    type: String,
    defaultValue: '00',
    readOnly: true,
  })
  formattedHours!: string;

  @Property({
    displayName: 'Formatted minutes',
    description: 'Elapsed minutes, formatted with 2 digits.',
    type: String,
    defaultValue: '00',
    readOnly: true,
  })
  formattedMinutes!: string;

  @Property({
    displayName: 'Formatted seconds',
    description: 'Elapsed seconds, formatted with 2 digits.',
    type: String,
    defaultValue: '00',
    readOnly: true,
  })
  formattedSeconds!: string;

  @Property({
    displayName: 'Time',
    description: 'Current formatted time',
    type: Time,
    defaultValue: 0,
    readOnly: true,
  })
  time!: Time;

  @Property({
    displayName: 'Duration in hours',
    description: 'Elapsed total hours',
    type: Number,
    defaultValue: 0,
    readOnly: true,
  })
  totalHours!: number;

  @Property({
    displayName: 'Duration in minutes',
    description: 'Elapsed total minutes',
    type: Number,
    defaultValue: 0,
    readOnly: true,
  })
  totalMinutes!: number;

  @Property({
    displayName: 'Duration in seconds',
    description: 'Elapsed total seconds',
    type: Number,
    defaultValue: 0,
    readOnly: true,
  })
  totalSeconds!: number;

  /**
   * The instant at which the count would have been 0, in milliseconds. It means something only
   * after `#countFromShownTime` has run.
   */
  #startDate = 0;
  /**
   * Undefined while the chronometer stands still; `start` and `pause` use this to tell whether
   * they have anything to do.
   */
  #timer: ReturnType<typeof setInterval> | undefined;

  @Trigger({
    name: 'started',
    displayName: 'Chronometer is started',
    description: 'Raised when the chronometer is started.',
  })
  started(): void {}

  @Trigger({
    name: 'paused',
    displayName: 'Chronometer is paused',
    description: 'Raised when the chronometer is paused.',
  })
  paused(): void {}

  @Trigger(timeTriggers.hours)
  hoursChanged(): void {}

  @Trigger(timeTriggers.minutes)
  minutesChanged(): void {}

  @Trigger(timeTriggers.seconds)
  secondsChanged(): void {}

  @Trigger(timeTriggers.time)
  timeChanged(
    @Parameter(timeParts.hours) _hours: number,
    @Parameter(timeParts.minutes) _minutes: number,
    @Parameter(timeParts.seconds) _seconds: number,
  ): void {}

  @Action({ displayName: 'Set time', description: 'Set chronometer to the specified time.' })
  setTime(
    @Parameter({ name: 'formattedTime', displayName: 'Time', type: Time, defaultValue: 0 })
    time: unknown,
  ): void {
    // The order matters: `#countFromShownTime` reads the `time` that `#show` has just stored. The
    // timer is left as it is, so a running chronometer runs on from the new time and a paused one
    // stays paused.
    this.#show(Time.convertFrom(time));
    this.#countFromShownTime();
  }

  @Action({ displayName: 'Start', description: 'Start the chronometer.' })
  start(): void {
    // Starting twice must not leave a second timer behind, nor raise `started` again.
    if (this.#timer === undefined) {
      // Moves the start instant past the pause. Without this, the first tick would add all the
      // time spent paused.
      this.#countFromShownTime();
      this.#timer = setInterval(() => {
        this.#tick();
      }, 1000);
      this.started();
    }
  }

  @Action({ displayName: 'Pause', description: 'Pause the chronometer.' })
  pause(): void {
    if (this.#timer !== undefined) {
      this.#stop();
      this.paused();
    }
  }

  @Action({ displayName: 'Reset', description: 'Reset the chronometer.' })
  reset(): void {
    // Goes back to 0 without stopping: a running chronometer counts on from there.
    this.setTime(0);
  }

  override dispose(): void {
    // Stops the timer directly and not through `pause`, so disposal raises no `paused` trigger.
    this.#stop();
    super.dispose();
  }

  #stop(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  #countFromShownTime(): void {
    // With 65 seconds shown and a clock at 1,000,000 ms, the start instant becomes 935,000 ms.
    this.#startDate = Date.now() - this.time.totalMilliseconds;
  }

  #tick(): void {
    // A tick that comes at 1,996 ms is taken as 2,001 ms and shows 2 seconds; without the
    // tolerance it would show 1 again.
    this.#show(
      Time.fromSeconds(Math.floor((Date.now() - this.#startDate + timerTolerance) / 1000)),
    );
  }

  #show(time: Time): void {
    for (const part of ['seconds', 'minutes', 'hours'] as const) {
      // What is no number, or negative, counts as 0, as it does in the totals.
      const value = time[part] > 0 ? time[part] : 0;
      // A part's own trigger is raised only when its value differs, so `minutesChanged` normally
      // comes once in sixty ticks.
      if (value !== this[part]) {
        this[part] = value;
        this[`${part}Changed`]();
        this[formattedNames[part]] = twoDigits(value);
      }
    }
    // The next count starts from this value, as `#countFromShownTime` reads it.
    this.time = Time.fromSeconds(time.totalSeconds);
    // Raised at each call, even if the same time is set again, and with the parts as stored above,
    // never negative.
    this.timeChanged(this.hours, this.minutes, this.seconds);
    // Totals express the whole duration in one unit: 5,400 seconds are 1.5 hours and also 90
    // minutes.
    this.totalHours = toFourDecimals(time.totalSeconds / 3600);
    this.totalMinutes = toFourDecimals(time.totalSeconds / 60);
    this.totalSeconds = toFourDecimals(time.totalSeconds);
  }
}

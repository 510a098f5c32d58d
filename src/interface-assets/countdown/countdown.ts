/*
 * Counts a duration down on a timer and raises triggers as its parts change. `start()` turns the
 * parts into an end date; `#update()` then compares that date with the clock about every ten
 * milliseconds, splits the rest into parts and plans its next run until nothing is left. Seconds,
 * minutes and hours are written through accessors into `#write()`, which keeps their formatted
 * texts and raises their triggers; `#updateTime()` must follow, to bring the time and the totals
 * in line. The phase decides whether `start()` computes the duration afresh or goes on from the
 * rest that `pause()` stored.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { isPresent } from '../../core/utils/is-present';
import { isSameValue } from '../../core/utils/same-value';
import { Time } from '../../core/values/time';
import { KorvelElement } from '../../runtime/element/korvel-element';
import {
  formattedNames,
  timeParts,
  timeTriggers,
  toFourDecimals,
  twoDigits,
} from '../shared/durations';

/**
 * Lets `#change()` turn a difference in one part into a shift of the end date: two minutes more
 * are 2 * 60,000 = 120,000 ms.
 */
const millisecondsOf = { days: 86_400_000, hours: 3_600_000, minutes: 60_000, seconds: 1000 };
/**
 * In milliseconds. It only sets how soon a new second shows: the rest is read from the clock each
 * time, so late timers do not add up to an error.
 */
const updateInterval = 10;

type Part = keyof typeof millisecondsOf;

/** Counts a duration down to zero. Its days take no part in `time` and in the totals. */
@Asset({ name: 'Countdown', behaviors: [] })
export class Countdown extends KorvelElement {
  static override readonly className: string = 'Countdown';

  /**
   * The class writes it through the `seconds` accessor; an assignment to this field itself passes
   * by `#write()`, and so by the trigger and the formatted text.
   */
  @Property({
    displayName: 'Seconds',
    description: 'Current seconds',
    type: Number,
    defaultValue: 10,
  })
  _seconds!: number;

  @Property({
    displayName: 'Minutes',
    description: 'Current minutes',
    type: Number,
    defaultValue: 0,
  })
  _minutes!: number;

  @Property({ displayName: 'Hours', description: 'Current hours', type: Number, defaultValue: 0 })
  _hours!: number;

  @Property({ displayName: 'Days', description: 'Current days', type: Number, defaultValue: 0 })
  days!: number;

  @Property({
    displayName: 'Formatted seconds',
    description: 'Current seconds, formatted with 2 digits',
    type: String,
    defaultValue: '10',
    readOnly: true,
  })
  formattedSeconds!: string;

  @Property({
    displayName: 'Formatted minutes',
    description: 'Current minutes, formatted with 2 digits',
    type: String,
    defaultValue: '00',
    readOnly: true,
  })
  formattedMinutes!: string;

  @Property({
    displayName: 'Formatted hours',
    description: 'Current hours, formatted with 2 digits',
    type: String,
    defaultValue: '00',
    readOnly: true,
  })
  formattedHours!: string;

  @Property({
    displayName: 'Time',
    description: 'Current formatted time',
    type: Time,
    defaultValue: 10,
    readOnly: true,
  })
  time!: Time;

  /**
   * The totals start out from the ten seconds of `_seconds`: 10 / 86,400 gives 0.0001, 10 / 3600
   * gives 0.0028 and 10 / 60 gives 0.1667. A new default there needs new ones here, and for the
   * time and the formatted texts.
   */
  @Property({
    displayName: 'Remaining duration in days',
    description: 'Remaining total days',
    type: Number,
    defaultValue: 0.0001,
    readOnly: true,
  })
  totalDays!: number;

  @Property({
    displayName: 'Remaining duration in hours',
    description: 'Remaining total hours',
    type: Number,
    defaultValue: 0.0028,
    readOnly: true,
  })
  totalHours!: number;

  @Property({
    displayName: 'Remaining duration in minutes',
    description: 'Remaining total minutes',
    type: Number,
    defaultValue: 0.1667,
    readOnly: true,
  })
  totalMinutes!: number;

  @Property({
    displayName: 'Remaining duration in seconds',
    description: 'Remaining total seconds',
    type: Number,
    defaultValue: 10,
    readOnly: true,
  })
  totalSeconds!: number;

  /** At zero it stays "started" until it is reset. */
  #phase: 'stopped' | 'started' | 'paused' = 'stopped';
  /**
   * In milliseconds, on the scale of `Date.now()`. A start from "stopped" or "paused" sets it
   * anew.
   */
  #endDate = 0;
  /**
   * Stored by each `#update()`; after a pause, `start()` builds the new end date from it.
   */
  #remainingMilliseconds = 0;
  /** Those of the very first start; every reset returns to them. */
  #initialValues: Record<Part, number> | undefined;
  #timer: ReturnType<typeof setTimeout> | undefined;

  get seconds(): number {
    return this._seconds;
  }

  set seconds(value: number) {
    this.#write('seconds', value);
  }

  get minutes(): number {
    return this._minutes;
  }

  set minutes(value: number) {
    this.#write('minutes', value);
  }

  get hours(): number {
    return this._hours;
  }

  set hours(value: number) {
    this.#write('hours', value);
  }

  @Trigger({ name: 'started', displayName: 'Countdown started' })
  countdownStarted(): void {}

  @Trigger({ name: 'paused', displayName: 'Countdown paused' })
  countdownPaused(): void {}

  @Trigger({
    name: 'daysChanged',
    displayName: 'Days are changed',
    description: 'Raised when the number of days has changed.',
  })
  daysChanged(): void {}

  @Trigger(timeTriggers.hours)
  hoursChanged(): void {}

  @Trigger(timeTriggers.minutes)
  minutesChanged(): void {}

  @Trigger(timeTriggers.seconds)
  secondsChanged(): void {}

  @Trigger({
    name: 'formattedHoursChanged',
    displayName: 'Formatted hours are changed',
    description: 'Raised when the formatted hours has changed.',
  })
  formattedHoursChanged(): void {}

  @Trigger({
    name: 'formattedMinutesChanged',
    displayName: 'Formatted minutes are changed',
    description: 'Raised when the formatted minutes has changed.',
  })
  formattedMinutesChanged(): void {}

  @Trigger({
    name: 'formattedSecondsChanged',
    displayName: 'Formatted seconds are changed',
    description: 'Raised when the formatted seconds has changed.',
  })
  formattedSecondsChanged(): void {}

  @Trigger(timeTriggers.time)
  timeChanged(
    @Parameter(timeParts.hours) _hours: number,
    @Parameter(timeParts.minutes) _minutes: number,
    @Parameter(timeParts.seconds) _seconds: number,
  ): void {}

  @Action({ displayName: 'Start', description: 'Starts the countdown' })
  start(): void {
    const { seconds, minutes, hours, days } = this;
    if (!this.#initialValues) {
      this.#initialValues = { seconds, minutes, hours, days };
      // With the time already equal to the parts, `#updateTime()` has nothing to announce until
      // one of them changes.
      this.time = new Time(hours, minutes, seconds);
    }
    if (this.#phase === 'stopped') {
      // Days do count here: 1 day and 30 seconds make 86,430,000 ms. A paused countdown skips this
      // step and so keeps its fraction of a second.
      this.#remainingMilliseconds = (((days * 24 + hours) * 60 + minutes) * 60 + seconds) * 1000;
    }
    if (this.#phase !== 'started') {
      this.#phase = 'started';
      this.#endDate = Date.now() + this.#remainingMilliseconds;
      this.#update();
    }
    // Raised by every call, even on a countdown that is already running, where the call does
    // nothing else.
    this.countdownStarted();
  }

  @Action({ displayName: 'Pause', description: 'Pauses the countdown' })
  pause(): void {
    if (this.#phase === 'started') {
      // The phase must change before `#update()` runs, which would otherwise plan another timer.
      // That last update stores the exact rest for the next start.
      this.#phase = 'paused';
      clearTimeout(this.#timer);
      this.#update();
      this.countdownPaused();
    }
  }

  @Action({ displayName: 'Reset', description: 'Resets the countdown' })
  reset(): void {
    // Makes the next `start()` compute its duration from the parts again. Before a first start
    // there is nothing to return to, and the parts stay as they are.
    this.#phase = 'stopped';
    clearTimeout(this.#timer);
    if (this.#initialValues) {
      // The assignment runs the accessors of seconds, minutes and hours, so a part that changes
      // raises its trigger; the time follows once they are all in place.
      Object.assign(this, this.#initialValues);
      this.#updateTime();
    }
  }

  @Action({ displayName: 'Set Seconds' })
  setSeconds(@Parameter(timeParts.seconds) seconds: number): void {
    if (this.#change('seconds', seconds)) {
      this.#updateTime();
    }
  }

  @Action({ displayName: 'Set Minutes' })
  setMinutes(@Parameter(timeParts.minutes) minutes: number): void {
    if (this.#change('minutes', minutes)) {
      this.#updateTime();
    }
  }

  @Action({ displayName: 'Set Hours' })
  setHours(@Parameter(timeParts.hours) hours: number): void {
    if (this.#change('hours', hours)) {
      this.#updateTime();
    }
  }

  @Action({ displayName: 'Set Days' })
  setDays(
    @Parameter({ name: 'days', displayName: 'Days', type: Number, defaultValue: 0 }) days: number,
  ): void {
    if (this.#change('days', days)) {
      // `days` has no accessor to raise its trigger, so that happens here. The time holds no days
      // and needs no update.
      this.daysChanged();
    }
  }

  override dispose(): void {
    // Each update plans the next one, so a pending timer would keep a removed element counting.
    clearTimeout(this.#timer);
    super.dispose();
  }

  /** Moves the end of a running countdown too. Tells whether the part has changed. */
  #change(part: Part, given: number): boolean {
    // A text such as "5" is taken as a number, and null or an empty text as 0. What gives NaN or
    // an infinite number is ignored.
    const value = Number(given);
    if (!Number.isFinite(value) || value === this[part]) {
      return false;
    }
    // Has to come before the assignment, because it needs the old value: from 0 to 2 minutes the
    // end moves by 120,000 ms.
    this.#endDate += (value - this[part]) * millisecondsOf[part];
    this[part] = value;
    return true;
  }

  #write(part: Exclude<Part, 'days'>, value: number): void {
    const before = this[part];
    this[`_${part}`] = value;
    // Compares what the property reads after the write with what it read before. `#update()`
    // writes the same values many times a second, and those must raise nothing.
    if (isSameValue(this[part], before)) {
      return;
    }
    this[`${part}Changed`]();
    const formatted = formattedNames[part];
    // The text has a trigger of its own, raised only when the digits differ. A part without a
    // value leaves the last text standing.
    if (isPresent(this[part]) && twoDigits(this[part]) !== this[formatted]) {
      this[formatted] = twoDigits(this[part]);
      this[`${formatted}Changed`]();
    }
  }

  #update(): void {
    this.#remainingMilliseconds = this.#endDate - Date.now();
    const isRunning = this.#remainingMilliseconds > 0;
    // Whole seconds, rounded down: 86,549,500 ms give 86,549, which split into 1 day, 0 hours, 2
    // minutes and 29 seconds. An end that has passed gives zeros, never negative parts.
    const seconds = isRunning ? Math.floor(this.#remainingMilliseconds / 1000) : 0;
    this.seconds = seconds % 60;
    this.minutes = Math.floor(seconds / 60) % 60;
    this.hours = Math.floor(seconds / 3600) % 24;
    this.days = Math.floor(seconds / 86_400);
    this.#updateTime();
    // The chain of timers ends at zero, or once `pause()` has changed the phase.
    if (isRunning && this.#phase === 'started') {
      this.#timer = setTimeout(() => {
        this.#update();
      }, updateInterval);
    }
  }

  #updateTime(): void {
    const { time, hours, minutes, seconds } = this;
    // Most updates of a run end here: the time, the totals and `timeChanged` move only when one of
    // these three parts does.
    if (time.hours === hours && time.minutes === minutes && time.seconds === seconds) {
      return;
    }
    this.time = new Time(hours, minutes, seconds);
    // Taken from the time, hence without days: 149 seconds give 2.4833 minutes. The trigger comes
    // last, so that its listeners find the totals already in line.
    this.totalSeconds = this.time.totalIntegerSeconds;
    this.totalMinutes = toFourDecimals(this.totalSeconds / 60);
    this.totalHours = toFourDecimals(this.totalSeconds / 3600);
    this.totalDays = toFourDecimals(this.totalSeconds / 86_400);
    this.timeChanged(hours, minutes, seconds);
  }
}

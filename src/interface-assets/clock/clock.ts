/*
 * Reads the device's clock once a second and spreads that instant over numbers, hand angles and
 * localised texts, raising a trigger for each group that changed. A tick first picks the
 * formatters for the current language, zone and hour style, then updates the time, the date and
 * the combined texts, in that order, because later steps use what earlier ones stored. Changes of
 * settings are only stored and take effect at the next tick. Ticking begins once the element is
 * loaded and lasts until `pause` or `dispose`.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { EElementState } from '../../core/declaration/element-state';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import type { ElementConfiguration } from '../../core/element-json/records';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { ClockFormats } from './clock-formats';
import { argument, readings } from './clock-readings';
import { zonesByOffset } from './time-zones';

/** The date and time of the device or of a chosen zone, as numbers, as texts and as angles of hands. */
@Asset({ name: 'Clock', behaviors: [] })
export class Clock extends KorvelElement {
  static override readonly className: string = 'Clock';

  @Property(readings.hours) hours!: number;
  @Property(readings.minutes) minutes!: number;
  @Property(readings.seconds) seconds!: number;
  /**
   * Unlike the other readings this one is a setting: `setAmPm` writes it and `#currentFormats`
   * reads it.
   */
  @Property(readings.amPm) amPm!: boolean;
  @Property(readings.secondsInAngle) secondsInAngle!: number;
  @Property(readings.minutesInAngle) minutesInAngle!: number;
  @Property(readings.hoursInAngle) hoursInAngle!: number;
  @Property(readings.date) date!: string;
  @Property(readings.shortDate) shortDate!: string;
  @Property(readings.time) time!: string;
  @Property(readings.shortTime) shortTime!: string;
  @Property(readings.dateTime) dateTime!: string;
  @Property(readings.dayString) dayString!: string;
  @Property(readings.monthString) monthString!: string;
  @Property(readings.year) year!: number;
  @Property(readings.dayNum) dayNum!: number;
  @Property(readings.monthNum) monthNum!: number;
  @Property(readings.iso8601) iso8601!: string;
  @Property(readings.dateOnlyIso) dateOnlyIso!: string;

  /**
   * `local` stands for the zone of the device; other values are zone names or offsets such as
   * `+05:30`.
   */
  @Property({
    displayName: 'Time Zone',
    description: 'Time Zone.',
    type: String,
    defaultValue: 'local',
  })
  timezone!: string;

  @Property({
    displayName: 'Language',
    description: 'Language.',
    type: String,
    defaultValue: 'en-US',
  })
  language!: string;

  /**
   * Undefined while the clock is paused.
   */
  #timer: ReturnType<typeof setInterval> | undefined;
  /**
   * Replaced as a whole when the key below changes, so formatters for an earlier language or zone
   * are never reused.
   */
  #formats: ClockFormats | undefined;
  /** For what they were made. Those of the device's zone keep the zone in which the device was then. */
  #formatsKey = '';
  #deviceZone = '';
  /** The minute and offset at which the device told its zone. */
  #deviceZoneKey = '';
  /**
   * False until the first tick has given all three hands an angle.
   */
  #hasSetHands = false;

  /** The first tick waits for the configured zone and language, and until its triggers are heard. */
  override initialize(configuration?: ElementConfiguration | null): void {
    // Subscribed before the base class initialises, so that the state cannot be reached unheard in
    // the meantime.
    this.subscribeToElementStateChanged(EElementState.Loaded, () => {
      this.resume();
    });
    super.initialize(configuration);
  }

  @Trigger({ name: 'secondsChanged', displayName: 'Second changed' })
  secondsChanged(
    @argument('seconds') _seconds: number,
    @argument('secondsInAngle') _secondsInAngle: number,
  ): void {}

  @Trigger({ name: 'minutesChanged', displayName: 'Minute changed' })
  minutesChanged(
    @argument('minutes') _minutes: number,
    @argument('minutesInAngle') _minutesInAngle: number,
  ): void {}

  @Trigger({ name: 'hoursChanged', displayName: 'Hours changed' })
  hoursChanged(
    @argument('hours') _hours: number,
    @argument('hoursInAngle') _hoursInAngle: number,
  ): void {}

  @Trigger({ name: 'dayChanged', displayName: 'Day number changed' })
  dayChanged(
    @argument('dayNum') _dayNum: number,
    @argument('dayString') _dayString: string,
  ): void {}

  @Trigger({ name: 'monthChanged', displayName: 'Month number changed' })
  monthChanged(
    @argument('monthNum') _monthNum: number,
    @argument('monthString') _monthString: string,
  ): void {}

  @Trigger({ name: 'yearChanged', displayName: 'Year changed' })
  yearChanged(): void {}

  @Trigger({ name: 'dateChanged', displayName: 'Date changed' })
  dateChanged(
    @argument('date') _date: string,
    @argument('dateTime') _dateTime: string,
    @argument('dateOnlyIso') _dateOnlyIso: string,
    @argument('iso8601') _iso8601: string,
    @argument('shortDate') _shortDate: string,
  ): void {}

  @Trigger({ name: 'timeChanged', displayName: 'Long time changed' })
  timeChanged(
    @argument('hours', 'The new hours value') _hours: number,
    @argument('minutes', 'The new minutes value') _minutes: number,
    @argument('seconds', 'The new seconds value') _seconds: number,
    @argument('time') _time: string,
    @argument('shortTime') _shortTime: string,
    @argument('dateOnlyIso') _dateOnlyIso: string,
    @argument('dateTime') _dateTime: string,
    @argument('iso8601') _iso8601: string,
  ): void {}

  /**
   * Follows each `timeChanged` and carries no arguments.
   */
  @Trigger({ name: 'dateTimeChanged', displayName: 'Date and/or time changed' })
  dateTimeChanged(): void {}

  @Trigger({ name: 'shortTimeChanged', displayName: 'Short time changed' })
  shortTimeChanged(
    @argument('hours', 'The new hours value') _hours: number,
    @argument('minutes', 'The new minutes value') _minutes: number,
    @argument('shortTime') _shortTime: string,
    @argument('dateTime') _dateTime: string,
  ): void {}

  @Action({ displayName: 'Set Time Zone' })
  setTimezone(
    @Parameter({
      name: 'timezone',
      displayName: 'Timezone',
      description: 'The new timezone',
      type: String,
    })
    timezone: string,
  ): void {
    // An offset found in the table is replaced by its zone; any other text is kept as given.
    // Nothing is redrawn here, so a paused clock shows the new zone only after `resume`.
    this.timezone = zonesByOffset.get(timezone) ?? timezone;
  }

  @Action({ displayName: 'Set Language' })
  setLanguage(
    @Parameter({
      name: 'language',
      displayName: 'Language',
      description: 'The new language',
      type: String,
    })
    language: string,
  ): void {
    this.language = language;
  }

  @Action({ displayName: 'Set AM/PM' })
  setAmPm(
    @Parameter({
      name: 'value',
      displayName: 'AM/PM',
      description: 'the new boolean value to use for AM/PM',
      type: Boolean,
    })
    value: boolean,
  ): void {
    this.amPm = value;
  }

  /**
   * Shows the present time at once and not a second later. On a running clock it does nothing, so
   * there is never more than one timer.
   */
  resume(): void {
    if (this.#timer === undefined) {
      // First, so that a tick that fails is tried again.
      this.#timer = setInterval(() => {
        this.#tick();
      }, 1000);
      this.#tick();
    }
  }

  /**
   * The readings keep their last values. After a resume they jump to the current time, since ticks
   * read the device's clock and count nothing themselves.
   */
  pause(): void {
    clearInterval(this.#timer);
    this.#timer = undefined;
  }

  override dispose(): void {
    this.pause();
    super.dispose();
  }

  #tick(): void {
    // One instant serves the whole tick; reading the clock again in a later step could mix two
    // seconds, or two days around midnight.
    const now = new Date();
    // An unknown zone or language does not fail here but at the first text that is asked for,
    // which ends the tick.
    const formats = this.#currentFormats(now);
    this.#showTime(now, formats);
    this.#showDate(now, formats);
    this.#showTexts(now, formats);
  }

  #currentFormats(now: Date): ClockFormats {
    // Both are without value while their bindings wait.
    const language = this.language ?? 'en-US';
    const timezone = this.timezone ?? 'local';
    // A typical key is `en-US,local,false,Asia/Tokyo`. A change in any of the four parts calls for
    // new formatters.
    const key = [language, timezone, this.amPm, this.#findDeviceZone(now)].join();
    if (key !== this.#formatsKey) {
      this.#formatsKey = key;
      this.#formats = new ClockFormats(language, timezone, this.amPm);
    }
    // The cast holds because the key contains commas and so differs from the initial empty one:
    // the first call always makes the formats.
    return this.#formats as ClockFormats;
  }

  /** Each answer takes a formatter. Another zone with the same offset can wait: it shows the same time. */
  #findDeviceZone(now: Date): string {
    // Differs with each new minute, and at once when the offset jumps, as from 300 in New York to
    // -540 in Tokyo.
    const key = `${Math.floor(now.getTime() / 60_000)} ${now.getTimezoneOffset()}`;
    if (key !== this.#deviceZoneKey) {
      this.#deviceZoneKey = key;
      this.#deviceZone = new Intl.DateTimeFormat().resolvedOptions().timeZone;
    }
    return this.#deviceZone;
  }

  #showTime(now: Date, formats: ClockFormats): void {
    // For the device's own zone the getters of `Date` suffice; other zones need their numbers read
    // out of formatted text.
    const [seconds, minutes, hours] =
      formats.timezone === 'local'
        ? [now.getSeconds(), now.getMinutes(), now.getHours()]
        : (['second', 'minute', 'hour'] as const).map((part) => formats.number(part, now));
    // Sixty steps make a full turn, so each is worth 6 degrees.
    this.#moveHand('seconds', seconds, seconds * 6);
    this.#moveHand('minutes', minutes, minutes * 6);
    // Each hour is worth 30 degrees and each minute half a degree: 15:30 gives 3 * 30 + 15 = 105.
    // The remainder makes 12-hour and 24-hour values agree.
    this.#moveHand('hours', hours, (hours % 12) * 30 + minutes / 2);
    this.#hasSetHands = true;
  }

  /** Angles count from 3 o'clock. A hand that starts at 0 needs its angle too. */
  #moveHand(hand: 'seconds' | 'minutes' | 'hours', value: number, degreesFromTop: number): void {
    // Adding 270 turns degrees from the top into degrees from 3 o'clock: 0 becomes 270, and 90, a
    // quarter past, becomes 0.
    const angle = (degreesFromTop + 270) % 360;
    const hasChanged = this.#store({ [hand]: value });
    // A value of 0 equals the property's default and so counts as unchanged. At the first tick the
    // angle is set even so, but no trigger is raised.
    if (hasChanged || !this.#hasSetHands) {
      this[`${hand}InAngle`] = angle;
    }
    if (hasChanged) {
      this[`${hand}Changed`](value, angle);
    }
  }

  #showDate(now: Date, formats: ClockFormats): void {
    // Number and name are stored together, so a new language that names the day differently raises
    // `dayChanged` too, though the number is the same.
    if (
      this.#store({ dayNum: formats.number('day', now), dayString: formats.text('dayName', now) })
    ) {
      this.dayChanged(this.dayNum, this.dayString);
    }
    if (
      this.#store({
        monthNum: formats.number('month', now),
        monthString: formats.text('monthName', now),
      })
    ) {
      this.monthChanged(this.monthNum, this.monthString);
    }
    if (this.#store({ year: formats.number('year', now) })) {
      this.yearChanged();
    }
  }

  #showTexts(now: Date, formats: ClockFormats): void {
    // Already stored by `#showTime` for this same instant.
    const { hours, minutes, seconds } = this;
    // The ISO texts are in UTC whatever zone is chosen. The first ten characters are the date, as
    // in `2026-03-02`.
    const iso8601 = now.toISOString();
    const dateOnlyIso = iso8601.slice(0, 10);
    const dateTime = formats.text('complete', now);
    const time = formats.text('longTime', now);
    const shortTime = formats.text('shortTime', now);
    const shortDate = formats.text('shortDate', now);
    // Needs the `dayString` that `#showDate` stored before, and gives for instance `Monday
    // 3/2/26`.
    const date = `${this.dayString} ${shortDate}`;
    if (this.#store({ dateOnlyIso, date, shortDate })) {
      this.dateChanged(date, dateTime, dateOnlyIso, iso8601, shortDate);
    }
    // The ISO text includes milliseconds, so practically each tick counts as a new time and raises
    // both triggers.
    if (this.#store({ iso8601, time })) {
      this.timeChanged(hours, minutes, seconds, time, shortTime, dateOnlyIso, dateTime, iso8601);
      this.dateTimeChanged();
    }
    // Neither text shows seconds, so this normally happens once a minute, or when the language,
    // zone or hour style changes.
    if (this.#store({ dateTime, shortTime })) {
      this.shortTimeChanged(hours, minutes, shortTime, dateTime);
    }
  }

  /** Whether any of the values is new. */
  #store(values: Partial<Pick<Clock, keyof typeof readings>>): boolean {
    // Compares before anything is written; after the assignment below, no value could differ any
    // more.
    const hasChanged = Object.entries(values).some(
      ([name, value]) => Reflect.get(this, name) !== value,
    );
    // All values are in place before the caller raises its trigger, so listeners that read the
    // properties find the new ones.
    Object.assign(this, values);
    return hasChanged;
  }
}

/*
 * Reads a time span from a number of seconds, a text or a record, and computes its totals and
 * texts once, in the constructor. Only a number is split into hours, minutes and seconds; parts
 * from a text or record are taken as they stand. The fields are read-only, so Zero can be handed
 * out repeatedly.
 */
import { isPresent } from '../utils/is-present';
import type { ValueType } from './value-type';

/** A span of hours, minutes and seconds. */
export class Time {
  static readonly className = 'Time';

  static readonly Zero = Time.fromSeconds(0);
  static readonly One = Time.fromSeconds(1);

  readonly totalSeconds: number;
  readonly totalMilliseconds: number;
  readonly totalIntegerSeconds: number;
  readonly strTime: string;
  readonly strTimeWithoutMilliseconds: string;

  /** Each part that is not a finite number above 0 counts as 0 in the totals and texts. */
  constructor(
    readonly hours: number,
    readonly minutes: number,
    readonly seconds: number,
  ) {
    // The fields keep the values as given; only what is computed from here on uses the cleaned
    // ones. Nothing is carried over: 90 minutes give "00:90:00" and 5400 seconds.
    const [cleanHours, cleanMinutes, cleanSeconds] = [hours, minutes, seconds].map(clean);
    this.totalSeconds = cleanHours * 3600 + cleanMinutes * 60 + cleanSeconds;
    this.totalMilliseconds = this.totalSeconds * 1000;
    this.totalIntegerSeconds = Math.floor(this.totalSeconds);

    // Below a microsecond the number's text would have an exponent.
    const secondsText = cleanSeconds < 1e-6 ? '0' : String(cleanSeconds);
    const [wholeSeconds, fraction] = secondsText.split('.') as [string, string?];
    this.strTimeWithoutMilliseconds = [String(cleanHours), String(cleanMinutes), wholeSeconds]
      .map((part) => part.padStart(2, '0'))
      .join(':');
    this.strTime = this.strTimeWithoutMilliseconds;
    if (fraction) {
      // 1.5 seconds have the fraction "5", written as ".500"; longer fractions keep their digits.
      this.strTime += `.${fraction.padEnd(3, '0')}`;
    }
  }

  static fromSeconds(seconds: number): Time {
    return Time.convertFrom(seconds);
  }

  static canConvertFrom(value: unknown): boolean {
    if (typeof value === 'object' && value !== null) {
      const { hours, minutes, seconds } = value as Record<string, unknown>;
      return isPresent(hours) && isPresent(minutes) && isPresent(seconds);
    }
    return typeof value === 'string' || typeof value === 'number';
  }

  static convertFrom(value: unknown): Time {
    if (typeof value === 'string') {
      // The first part is hours, even when it is the only one. Missing parts come out as
      // not-a-number, which the constructor counts as 0.
      const [hours, minutes, seconds] = value.split(':');
      return new Time(parseInt(hours, 10), parseInt(minutes, 10), parseFloat(seconds));
    }
    if (typeof value === 'object' && value !== null) {
      const { hours, minutes, seconds } = value as Record<string, number>;
      return new Time(hours, minutes, seconds);
    }
    if (Number(value) < 0) {
      return Time.Zero;
    }
    // Whole microseconds, because the remainders of fractions are inexact.
    const total = Math.round(clean(value) * 1e6);
    const hours = Math.floor(total / 3600e6);
    const minutes = Math.floor((total % 3600e6) / 60e6);
    return new Time(hours, minutes, (total % 60e6) / 1e6);
  }

  toString(withoutMilliseconds = false): string {
    return withoutMilliseconds ? this.strTimeWithoutMilliseconds : this.strTime;
  }

  canConvertTo(type: ValueType): boolean {
    return type === String || type === Number || type === Time;
  }

  /**
   * As a number the span is its total seconds, the unit in which convertFrom reads numbers.
   */
  convertTo(type: ValueType): unknown {
    if (type === String) {
      return this.toString();
    }
    return type === Number ? this.totalSeconds : this;
  }
}

function clean(part: unknown): number {
  const value = Number(part);
  return Number.isFinite(value) && value > 0 ? value : 0;
}

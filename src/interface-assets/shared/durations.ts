/**
 * Holds what elements that show a time have in common: the declarations of their triggers and
 * trigger arguments, and helpers for writing and rounding numbers. The tables use the same keys
 * for hours, minutes and seconds, so one key leads to the trigger, the argument and the formatted
 * property of a part.
 */
export const timeTriggers = {
  hours: {
    name: 'hoursChanged',
    displayName: 'Hours are changed',
    description: 'Raised when the number of hours has changed.',
  },
  minutes: {
    name: 'minutesChanged',
    displayName: 'Minutes are changed',
    description: 'Raised when the number of minutes has changed.',
  },
  seconds: {
    name: 'secondsChanged',
    displayName: 'Seconds are changed',
    description: 'Raised when the number of seconds has changed.',
  },
  time: {
    name: 'timeChanged',
    displayName: 'Time changed',
    description: 'Raised when the time has changed.',
  },
};

/** The arguments of the trigger "timeChanged". */
export const timeParts = {
  hours: { name: 'hours', displayName: 'Hours', type: Number, defaultValue: 0 },
  minutes: { name: 'minutes', displayName: 'Minutes', type: Number, defaultValue: 0 },
  seconds: { name: 'seconds', displayName: 'Seconds', type: Number, defaultValue: 0 },
};

/**
 * 7 becomes "07"; a longer number such as 123 is not cut.
 */
export function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}

/**
 * 1.23456 becomes 12345.6, is rounded to 12346, and gives 1.2346.
 */
export function toFourDecimals(value: number): number {
  return Math.round(value * 10_000) / 10_000;
}

/** For each part of a time, the property that shows it with two digits. */
export const formattedNames = {
  hours: 'formattedHours',
  minutes: 'formattedMinutes',
  seconds: 'formattedSeconds',
} as const;

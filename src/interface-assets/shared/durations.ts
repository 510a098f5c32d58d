/** The arguments of the trigger "timeChanged". */
export const timeParts = {
  hours: { name: 'hours', displayName: 'Hours', type: Number, defaultValue: 0 },
  minutes: { name: 'minutes', displayName: 'Minutes', type: Number, defaultValue: 0 },
  seconds: { name: 'seconds', displayName: 'Seconds', type: Number, defaultValue: 0 },
};

export function twoDigits(value: number): string {
  return String(value).padStart(2, '0');
}

export function toFourDecimals(value: number): number {
  return Math.round(value * 10_000) / 10_000;
}

/** For each part of a time, the property that shows it with two digits. */
export const formattedNames = {
  hours: 'formattedHours',
  minutes: 'formattedMinutes',
  seconds: 'formattedSeconds',
} as const;

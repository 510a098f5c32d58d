import { parseDateCode } from './spreadsheet-library';

export const secondsPerDay = 86_400;

/** By the date's reading at UTC. An invalid date gives 0. */
export function dateToSerial(date: Date, is1904: boolean): number {
  const base = is1904 ? Date.UTC(1904, 0, 1) : Date.UTC(1899, 11, 31);
  const days = Math.floor((date.getTime() - base) / 1000) / secondsPerDay || 0;
  // The 1900 system counts a 29 February 1900, which never was.
  return !is1904 && days >= 60 ? days + 1 : days;
}

/** A day alone is midnight at UTC; a day with a time is that time on the local clock. */
export function serialToDate(serial: number, is1904: boolean): Date | undefined {
  const code = parseDateCode(serial, is1904);
  if (!code) {
    return undefined;
  }
  const { y, m, d, H, M, S, u } = code;
  return Number.isInteger(serial)
    ? new Date(Date.UTC(y, m - 1, d))
    : new Date(y, m - 1, d, H, M, S, Math.round(u * 1000));
}

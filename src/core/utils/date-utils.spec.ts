/*
 * Checks the texts made for dates; local parts go in and come out in the same zone, so the
 * machine's zone doesn't matter.
 */
import { onTestFinished, vi } from 'vitest';
import { DateUtils } from './date-utils';

it('writes local and UTC time in one form', () => {
  expect(DateUtils.toLocalTime(new Date(2026, 2, 1, 23, 5, 9, 45))).toBe('2026-03-01T23:05:09.045');
  expect(DateUtils.toUtcTime(new Date('2026-03-01T23:05:09.045Z'))).toBe('2026-03-01T23:05:09.045');
});

it.each([
  [0, 'UTC+00:00'],
  [-330, 'UTC+05:30'],
  [240, 'UTC-04:00'],
])('names the time zone whose offset is %s minutes', (minutes, name) => {
  // The offset counts minutes behind UTC, so -330 gives +05:30.
  const offset = vi.spyOn(Date.prototype, 'getTimezoneOffset').mockReturnValue(minutes);
  onTestFinished(() => {
    offset.mockRestore();
  });
  expect(DateUtils.getTimezone(new Date())).toBe(name);
});

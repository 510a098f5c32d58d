/*
 * Checks how numbers, texts and records become times, and what their texts and totals are.
 */
import { Time } from './time';

// The number 90 means seconds, but the text "90" means hours. Unreadable or negative parts count
// as 0, and 59.9999999 rounds up to a full minute.
it.each([
  [61.5, '00:01:01.500', 61.5],
  [90, '00:01:30', 90],
  ['90', '90:00:00', 324_000],
  ['1:2:3.123456', '01:02:03.123456', 3723.123456],
  ['x:5', '00:05:00', 300],
  [{ hours: 0, minutes: -1, seconds: 7 }, '00:00:07', 7],
  [-5, '00:00:00', 0],
  [3600 + 1e-7, '01:00:00', 3600],
  [62.421, '00:01:02.421', 62.421],
  [59.9999999, '00:01:00', 60],
])('reads %j', (value, text, totalSeconds) => {
  const time = Time.convertFrom(value);
  expect(time.toString()).toBe(text);
  expect(time.totalSeconds).toBeCloseTo(totalSeconds, 9);
});

it('leaves the milliseconds out when asked', () => {
  const time = new Time(0, 0, 5.25);
  expect(time.toString(true)).toBe('00:00:05');
  expect([time.totalMilliseconds, time.totalIntegerSeconds]).toEqual([5250, 5]);
});

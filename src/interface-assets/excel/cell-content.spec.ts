/*
 * Checks what `writeCell()` leaves in a cell for many pairs of cell and value. A value that fits
 * the cell's type is stored in that type, one that does not is kept as a text, and dates are
 * checked in two time zones and from both starting years.
 */
import { Time } from '../../core/values/time';
import { useTimeZone } from '../../testing/test-agent';
import { writeCell } from './cell-content';
import type { Cell } from './spreadsheet-library';

/**
 * The "prepared" cells have a format but no value yet, so their type must come from the format and
 * the value written.
 */
const cells: Record<string, Cell> = {
  text: { t: 's', v: 'a' },
  money: { t: 'n', v: 1, z: '$0.00' },
  date: { t: 'n', v: 45_000, z: 'yyyy-mm-dd' },
  'prepared date': { t: 'z', z: 'yyyy-mm-dd' },
  time: { t: 'n', v: 0.5, z: 'hh:mm' },
  'prepared time': { t: 'z', z: 'hh:mm' },
  minutes: { t: 'n', v: 0.001, z: 'mm:ss' },
  'prepared minutes': { t: 'z', z: 'mm:ss' },
  'prepared seconds': { t: 'z', z: '[ss]' },
  'prepared white date': { t: 'z', z: '[White]d "the" mm' },
  boolean: { t: 'b', v: true },
};

describe('writeCell', () => {
  // Dates are counted in days and times are fractions of one: 18:00 is 0.75. The numbers jump from
  // 59 to 61 because spreadsheets count a 29 February 1900 that never was. "02:10" stays a text
  // under `mm:ss`, since its first part means hours.
  it.each([
    ['text', '42', 42],
    ['text', '01200', '01200'],
    ['text', '123456789012345678', '123456789012345678'],
    ['text', undefined, undefined],
    ['money', '007', 7],
    ['money', '-2.5', -2.5],
    ['money', '', ''],
    ['date', '2024-05-01', 45_413],
    ['date', 'May 1, 2024 18:00', 45_413.75],
    ['date', '1900-02-28', 59],
    ['date', '1900-03-01', 61],
    ['date', 'soon', 'soon'],
    ['prepared date', '2024-05-01', 45_413],
    ['prepared date', 'soon', 'soon'],
    ['prepared date', 'Table 5', 'Table 5'],
    ['prepared date', '08:30', '08:30'],
    ['prepared white date', '08:30', '08:30'],
    ['time', new Time(6, 0, 0), 0.25],
    ['time', '18:00', 0.75],
    ['time', '2024-05-01T18:00:00', 0.75],
    ['prepared time', '18:00', 0.75],
    ['prepared time', '12:30 lunch', '12:30 lunch'],
    ['prepared time', new Time(6, 0, 0), 0.25],
    ['prepared minutes', '00:02:10', 130 / 86_400],
    ['prepared minutes', '02:10', '02:10'],
    ['minutes', '02:10', '02:10'],
    ['minutes', '00:02:10', 130 / 86_400],
    ['prepared seconds', '00:02:10', 130 / 86_400],
    ['prepared white date', '00:02:10', '00:02:10'],
    ['boolean', 'FALSE', false],
  ])('stores in a %s cell %o as %o', (kind, value, stored) => {
    // A copy, because `writeCell()` changes the cell it is given.
    const cell = { ...cells[kind] };
    writeCell(cell, value, false);
    expect(cell.v).toBe(stored);
  });

  it.each([
    ['America/Los_Angeles', 45_808.96875],
    ['Europe/Paris', 45_809.34375],
  ])(
    'holds, in %s, what the local clock reads at a time, and a day as it is',
    async (zone, time) => {
      await useTimeZone(zone);
      const store = (value: unknown) => {
        const cell = { ...cells['date'] };
        writeCell(cell, value, false);
        return cell.v;
      };
      // Los Angeles reads 23:15 on the day before, 23.25 / 24 = 0.96875; Paris reads 08:15, which
      // is 0.34375.
      const instant = '2025-06-01T06:15:00.000Z';
      expect([instant, new Date(instant)].map(store)).toEqual([time, time]);
      expect(store('2025-06-01T08:15:00')).toBe(45_809.34375);
      // A day alone is midnight in UTC, still 31 May in Los Angeles, and must not move there.
      expect(['2025-06-01', new Date('2025-06-01')].map(store)).toEqual([45_809, 45_809]);
    },
  );

  it('counts from 1904 where the workbook does', () => {
    const cell = { ...cells['date'] };
    writeCell(cell, '1904-01-11', true);
    // Day 0 is 1 January 1904 here, so the 11th is 10; the formatted text has to count from the
    // same year.
    expect([cell.v, cell.w]).toEqual([10, '1904-01-11']);
  });
});

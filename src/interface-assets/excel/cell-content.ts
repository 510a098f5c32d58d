import { LogLevel } from '../../core/logging/log-level';
import { LoggerService } from '../../core/logging/logger-service';
import { isPresent } from '../../core/utils/is-present';
import { isValidColorHexaCode, SolidColor } from '../../core/values/color';
import { Time } from '../../core/values/time';
import type { ValueType } from '../../core/values/value-type';
import { toNumber } from '../filtering/row-value';
import { isDay, withLocalReading } from '../shared/local-reading';
import { dateToSerial, secondsPerDay, serialToDate } from './serial-dates';
import { type Cell, formatValue, isDateFormat } from './spreadsheet-library';

/** Engines find a date in nearly any text that ends with a number. */
const startingDay = /^\d{4}[-/.]\d{2}[-/.]\d{2}(?!\d)/;
const wholeTime = /^\d+:\d{2}(:\d{2}(\.\d+)?)?$/;

export function getCellType({ t, v, z }: Cell): ValueType {
  if (t === 'b') {
    return Boolean;
  }
  if (typeof v === 'string') {
    return isValidColorHexaCode(v) ? SolidColor : String;
  }
  if (t !== 'n') {
    return String;
  }
  if (!isDateFormat(z)) {
    return Number;
  }
  return Number(v) > 1 ? Date : Time;
}

/** The value as the experience sees it. */
export function readCell(cell: Cell, is1904: boolean): unknown {
  const { t, v } = cell;
  if (t === 'e' || v === undefined) {
    return null;
  }
  switch (getCellType(cell)) {
    case Date:
      return serialToDate(Number(v), is1904) ?? v;
    case Time:
      // Fractions of a day are not exact: 14:30 would read 14:29:59.99999.
      return Time.fromSeconds(Math.round(Number(v) * secondsPerDay * 1000) / 1000);
    case SolidColor:
      return SolidColor.convertFrom(v);
    default:
      return v;
  }
}

/** A value that fits the cell's type takes that type; any other makes it a number or a text cell. */
export function writeCell(cell: Cell, given: unknown, is1904: boolean): void {
  const type = getWrittenType(cell, given);
  const value = readDigits(given, type);
  const stored = fit(value, type, is1904) ?? toPlainValue(value);
  delete cell.f;
  delete cell.F;
  storeValue(cell, stored, is1904);
}

/** The empty cells of a column of dates, or of times, are prepared for more of them, and take texts too. */
function getWrittenType(cell: Cell, value: unknown): ValueType {
  const [time, seconds] = wholeTime.exec(String(value)) ?? [];
  // The first part is hours: in a column of minutes and seconds, "02:10" would show "10:00".
  if (time && !seconds && shows('s', cell.z) && !shows('h', cell.z)) {
    return String;
  }
  if (cell.v === undefined && isDateFormat(cell.z)) {
    if (value instanceof Date || startingDay.test(String(value))) {
      return Date;
    }
    if (time && (shows('h', cell.z) || shows('s', cell.z))) {
      return Time;
    }
  }
  return getCellType(cell);
}

/** Sets the value with its type letter and its formatted text. */
export function storeValue(cell: Cell, value: Cell['v'], is1904: boolean): void {
  cell.v = value;
  if (value === undefined) {
    cell.t = 'z';
    cell.w = undefined;
    return;
  }
  if (typeof value === 'string') {
    cell.t = 's';
  } else {
    cell.t = typeof value === 'number' ? 'n' : 'b';
  }
  try {
    cell.w = formatValue(value, cell.z ?? 'General', is1904);
  } catch {
    cell.w = String(value);
    const details = [value, `with format '${cell.z}'`];
    LoggerService.debug(LogLevel.Warning, 'player', 'Excel: Fail to format cell value', ...details);
  }
}

/** Postcodes and long codes would lose digits as numbers. */
function readDigits(value: unknown, type: ValueType): unknown {
  if (typeof value !== 'string' || !/^\d+(\.\d+)?$/.test(value)) {
    return value;
  }
  const isCode = /^(0\d+|\d{16,})$/.test(value) && (type === String || type === SolidColor);
  return isCode ? value : Number(value);
}

/** Nothing for a value that the type cannot take. */
function fit(value: unknown, type: ValueType, is1904: boolean): Cell['v'] {
  switch (type) {
    case Number: {
      const number = typeof value === 'object' ? NaN : toNumber(value);
      return Number.isFinite(number) ? number : undefined;
    }
    case Boolean: {
      const text = String(value).toLowerCase();
      return text === 'true' || text === 'false' ? text === 'true' : undefined;
    }
    case Date: {
      const date = typeof value === 'string' ? new Date(value) : value;
      if (!(date instanceof Date) || Number.isNaN(date.getTime())) {
        return undefined;
      }
      return dateToSerial(isDayAlone(value) ? date : withLocalReading(date), is1904);
    }
    case Time: {
      const instant = isTimeOfDay(value) ? undefined : fit(value, Date, is1904);
      if (instant !== undefined) {
        return Number(instant) % 1;
      }
      return typeof value !== 'number' && value !== '' && Time.canConvertFrom(value)
        ? Time.convertFrom(value).totalSeconds / secondsPerDay
        : undefined;
    }
    default:
      return undefined;
  }
}

/** The letters also stand in quoted words, and in names of colours. */
function shows(unit: 'h' | 's', format = ''): boolean {
  const units = format.replace(/"[^"]*"|\\.|\[(?!(h+|s+)\])[^\]]*\]/gi, '');
  return units.toLowerCase().includes(unit);
}

function isTimeOfDay(value: unknown): boolean {
  return /^\d+:/.test(String(value));
}

/** As a text, or as a cell hands it over. */
function isDayAlone(value: unknown): boolean {
  return value instanceof Date ? isDay(value) : /^\d{4}-\d{2}(-\d{2})?$/.test(String(value));
}

/** Only what the file can hold, so that a restart shows the same. */
function toPlainValue(value: unknown): Cell['v'] {
  if (!isPresent(value)) {
    return undefined;
  }
  if (value instanceof SolidColor) {
    return `#${value.alpha}${value.red}${value.green}${value.blue}`;
  }
  if (value instanceof Date && !Number.isNaN(value.getTime())) {
    return value.toISOString().slice(0, isDayAlone(value) ? 10 : undefined);
  }
  return typeof value === 'number' && Number.isFinite(value) ? value : String(value);
}

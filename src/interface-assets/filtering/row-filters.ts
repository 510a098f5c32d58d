/*
 * Decides whether one row passes one filter. The value is looked up by property; a range filter
 * compares it with two bounds, and a value filter picks its test from a map by the text of its
 * operator. The comparisons give a negative, zero or positive number, or NaN where there is no
 * order, and NaN fails every ordering test. Nothing is kept between calls, so the same row can be
 * tested again whenever its value changes.
 */
import type { Wrapper } from '../../core/binding/wrapper';
import { SolidColor } from '../../core/values/color';
import { isDateType, TypeConversionService } from '../../core/values/type-conversion-service';
import { isDay, withLocalReading } from '../shared/local-reading';
import { compare, findValue, getShownText, type RowValue, toNumber, toText } from './row-value';

export enum EFilterType {
  Filter = 'filter',
  RangeFilter = 'rangeFilter',
}

/**
 * The texts on the right are what a filter carries and what the map is keyed by; the names on the
 * left don't count.
 */
enum EFilterOperator {
  Equals = 'Equals',
  NotEquals = 'NotEquals',
  /**
   * The text is "LessThan", so a filter that says "LowerThan" finds no test and matches no row.
   */
  LowerThan = 'LessThan',
  LowerOrEqualTo = 'LowerOrEqualTo',
  LessOrEqual = 'LessOrEqual',
  GreaterThan = 'GreaterThan',
  GreaterOrEqualTo = 'GreaterOrEqualTo',
  GreaterOrEqual = 'GreaterOrEqual',
  Contains = 'Contains',
  ContainsIgnoreCase = 'ContainsIgnoreCase',
}

interface ValueFilter {
  filterType: EFilterType.Filter;
  property: string;
  /** A text that is no `EFilterOperator` matches no row. */
  filterOperator: string;
  value: unknown;
  /**
   * Not read by the tests here; the data source acts on it while adding the filter.
   */
  reset?: boolean;
}

interface RangeFilter {
  filterType: EFilterType.RangeFilter;
  property: string;
  minValue: unknown;
  maxValue: unknown;
  reset?: boolean;
}

export type RowFilter = ValueFilter | RangeFilter;

type Test = (value: RowValue | undefined, wanted: unknown) => boolean;

/**
 * These two must stand before the map, which reads them while the module loads. isEqual can come
 * later because function declarations are hoisted.
 */
const isAtMost: Test = (value, wanted) => compareWith(value, wanted) <= 0;
const isAtLeast: Test = (value, wanted) => compareWith(value, wanted) >= 0;

/**
 * A row that lacks the property takes part with an empty text: it passes NotEquals for any wanted
 * text but the empty one, and Contains for the empty one.
 */
const tests = new Map<string, Test>([
  [EFilterOperator.Equals, isEqual],
  [EFilterOperator.NotEquals, (value, wanted) => !isEqual(value, wanted)],
  [EFilterOperator.LowerThan, (value, wanted) => compareWith(value, wanted) < 0],
  [EFilterOperator.LowerOrEqualTo, isAtMost],
  [EFilterOperator.LessOrEqual, isAtMost],
  [EFilterOperator.GreaterThan, (value, wanted) => compareWith(value, wanted) > 0],
  [EFilterOperator.GreaterOrEqualTo, isAtLeast],
  [EFilterOperator.GreaterOrEqual, isAtLeast],
  [EFilterOperator.Contains, (value, wanted) => getShownText(value).includes(toText(wanted))],
  [
    EFilterOperator.ContainsIgnoreCase,
    (value, wanted) => getShownText(value).toLowerCase().includes(toText(wanted).toLowerCase()),
  ],
]);

export function passes(row: Wrapper, filter: RowFilter): boolean {
  const value = findValue(row, filter.property);
  if (filter.filterType === EFilterType.RangeFilter) {
    return (
      compareWithBound(value, filter.minValue) > 0 && compareWithBound(value, filter.maxValue) < 0
    );
  }
  return tests.get(filter.filterOperator)?.(value, filter.value) ?? false;
}

/**
 * Colors are equal by value, so different spellings match. If the wanted value is no color, the
 * shown texts are compared, exactly and with their case.
 */
function isEqual(value: RowValue | undefined, wanted: unknown): boolean {
  if (value?.getType() === SolidColor && SolidColor.canConvertFrom(wanted)) {
    const color = value.convertTo(SolidColor);
    return color instanceof SolidColor && color.equals(SolidColor.convertFrom(wanted));
  }
  return getShownText(value) === toText(wanted);
}

/**
 * Numbers are compared only if the value's type is Number and the wanted value reads as one. The
 * text "10" against "9" is thus less, by its first character. Dates also go by their shown text
 * here, unlike in ranges.
 */
function compareWith(value: RowValue | undefined, wanted: unknown): number {
  const number = toNumber(wanted);
  return value?.getType() === Number && !Number.isNaN(number)
    ? compare(toNumber(value.convertTo(Number)), number)
    : compare(getShownText(value), toText(wanted));
}

function compareWithBound(value: RowValue | undefined, bound: unknown): number {
  const type = value?.getType();
  if (value && type === Number) {
    // An empty or unreadable bound gives NaN, so no number lies within such a range.
    return compare(toNumber(value.convertTo(Number)), toNumber(bound));
  }
  if (value && type && isDateType(type)) {
    return compare(toReading(value.convertTo(Date)), toReading(bound));
  }
  // Other types let the bound decide: with 9 and 11 as bounds the text "10" passes as a number,
  // while "pear" becomes NaN and fails.
  const boundText = toText(TypeConversionService.convert(bound, String));
  const number = toNumber(boundText);
  return Number.isNaN(number)
    ? compare(getShownText(value), boundText)
    : compare(toNumber(getShownText(value)), number);
}

/** Days and times meet as the local clock reads them, or the first hours of a day would be those of another. */
function toReading(value: unknown): number {
  const date = TypeConversionService.convertToDate(value);
  // A conversion that yields no Date is not shifted and goes to toNumber as it is.
  return toNumber(date instanceof Date && !isDay(date) ? withLocalReading(date) : date);
}

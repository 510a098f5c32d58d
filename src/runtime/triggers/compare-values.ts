/*
 * Compares two values whose types are known only at run time. Each side is unwrapped and paired
 * with its detected type. For equality and order, each side is then brought to a form that depends
 * on the type of the other, which is why the same function is applied twice with the sides
 * swapped. The remaining operators work on the text forms of both sides. Failures, such as an
 * invalid pattern, reach the caller.
 */
import { PropertyWrapper } from '../../core/binding/property-wrapper';
import { EComparisonOperator } from '../../core/element-json/enumerations';
import { PropagatingProperty } from '../../core/observation/propagating-property';
import { Color } from '../../core/values/color';
import { Time } from '../../core/values/time';
import { TypeConversionService, isDateType } from '../../core/values/type-conversion-service';
import type { ValueType } from '../../core/values/value-type';

interface Operand {
  value: unknown;
  type: ValueType;
}

/**
 * Compares as authors expect it of values that come as texts, numbers, dates or whatever the data holds:
 * "5" equals 5, and "10" is greater than "9".
 */
export function compareValues(
  leftValue: unknown,
  rightValue: unknown,
  operator: EComparisonOperator,
): boolean {
  const left = readOperand(leftValue);
  const right = readOperand(rightValue);
  switch (operator) {
    case EComparisonOperator.Equal:
      // The forms are compared strictly, so a record equals itself but not a copy with the same
      // members.
      return comparableForm(left, right) === comparableForm(right, left);
    case EComparisonOperator.NotEqual:
      return comparableForm(left, right) !== comparableForm(right, left);
    case EComparisonOperator.LessThan:
      return isOrdered(left, right, (first, second) => first < second);
    case EComparisonOperator.LessThanOrEqual:
      return isOrdered(left, right, (first, second) => first <= second);
    case EComparisonOperator.GreaterThan:
      return isOrdered(left, right, (first, second) => first > second);
    case EComparisonOperator.GreaterThanOrEqual:
      return isOrdered(left, right, (first, second) => first >= second);
    case EComparisonOperator.EqualOrRightEmpty:
      // Looser than Equal: it is enough that one side, converted to the type of the other, is
      // identical to it. So 1 and true match here, although Equal tells them apart.
      return (
        right.value === '' ||
        left.value === convertLike(right, left) ||
        convertLike(left, right) === right.value
      );
    default:
      return compareTexts(textOf(left), textOf(right), operator);
  }
}

function compareTexts(left: unknown, right: unknown, operator: EComparisonOperator): boolean {
  // What has no text form can't match anything, so DoesNotMatch holds, while the other operators
  // give false, even DoesNotContain.
  if (typeof left !== 'string' || typeof right !== 'string') {
    return operator === EComparisonOperator.DoesNotMatch;
  }
  switch (operator) {
    case EComparisonOperator.Contains:
      return left.includes(right);
    case EComparisonOperator.DoesNotContain:
      return !left.includes(right);
    case EComparisonOperator.StartsWith:
      return left.startsWith(right);
    case EComparisonOperator.DoesNotStartWith:
      return !left.startsWith(right);
    case EComparisonOperator.EndsWith:
      return left.endsWith(right);
    case EComparisonOperator.DoesNotEndWith:
      return !left.endsWith(right);
    case EComparisonOperator.Matches:
      // The pattern may match anywhere in the text unless it has anchors, and case counts.
      return new RegExp(right).test(left);
    case EComparisonOperator.DoesNotMatch:
      return !new RegExp(right).test(left);
    default:
      return false;
  }
}

function isOrdered(
  left: Operand,
  right: Operand,
  test: (first: string | number, second: string | number) => boolean,
): boolean {
  // For '10' and '9' the forms are the numbers 10 and 9, so the first is greater. '10a' and '9'
  // stay texts and are ordered by character, which puts '10a' first. For 5 and 'five' the second
  // becomes NaN, and all four order operators give false.
  const first = comparableForm(left, right);
  const second = comparableForm(right, left);
  return typeof first === 'string' && typeof second === 'string'
    ? test(first, second)
    : test(Number(first), Number(second));
}

/** What stands in for a value gives that value; nothing counts as the empty text. */
function readOperand(given: unknown): Operand {
  let value = given;
  if (value instanceof PropagatingProperty) {
    value = value.resultingValue;
  } else if (value instanceof PropertyWrapper) {
    value = value.wrappedData;
  }
  // Comes after the unwrapping, so that a wrapper that holds null counts as empty too. The values
  // 0 and false are kept.
  value ??= '';
  const type = TypeConversionService.getType(value);
  return { type, value: TypeConversionService.convert(value, type) };
}

function convertLike({ value }: Operand, { type }: Operand): unknown {
  return TypeConversionService.convert(value, type);
}

function textOf({ value }: Operand): unknown {
  return TypeConversionService.convert(value, String);
}

/** One side in the form in which it meets the other one. */
function comparableForm(side: Operand, other: Operand): unknown {
  const { value, type } = side;
  const likeOther = convertLike(side, other);

  // Dates come first and take the ISO form, whose texts sort in the order of time for years of
  // four digits. An invalid Date is still a Date here, and toISOString throws for it.
  if (isDateType(type) && isDate(convertLike(other, side))) {
    return (value as Date).toISOString();
  }
  // The other half of the date case: this side is a text or a number, such as milliseconds, that
  // converts to a Date.
  if (isDateType(other.type) && isDate(likeOther)) {
    return likeOther.toISOString();
  }
  // Two equal colours both give the same fixed text and so meet, as '#ffff0000' and '#ff0000' do.
  if (value instanceof Color) {
    // The text form depends on the format in which a colour was read.
    return value.equals(other.value) ? '' : textOf(side);
  }
  // Times meet in whole seconds, so 90 equals a time of 90.4 seconds.
  if (type === Time || other.type === Time) {
    const time = (type === Time ? value : likeOther) as Partial<Time>;
    return time.totalIntegerSeconds;
  }
  // Both texts must be numeric to be compared as numbers, which makes '5.0' equal '5'. Since each
  // side makes the same test, the two never end up in different forms.
  if (type === String && other.type === String) {
    const [number, otherNumber] = [side, other].map((operand) =>
      TypeConversionService.convert(operand.value, Number),
    );
    return isNumber(number) && isNumber(otherNumber) ? number : value;
  }
  // A text that is no number falls through and stays a text, so it can't equal a number.
  if (type === String && other.type === Number && isNumber(likeOther)) {
    return likeOther;
  }
  // A boolean is written out rather than the text being read, so true equals 'true' but not
  // 'True'.
  return type === Boolean && other.type === String ? textOf(side) : value;
}

/**
 * NaN is a number to typeof, but must not count as one here, or texts that fail to convert would
 * lose their own value.
 */
function isNumber(value: unknown): value is number {
  return typeof value === 'number' && !Number.isNaN(value);
}

function isDate(value: unknown): value is Date {
  return value instanceof Date;
}

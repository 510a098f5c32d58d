/*
 * Tells whether a value can be read as a number, boolean, time or date. Numbers and dates are
 * tried out with TypeConversionService, and NaN in the result means no. For other types, String
 * included, isOfType answers false.
 */
import { Time } from './time';
import { TypeConversionService, isDateType } from './type-conversion-service';
import type { ValueType } from './value-type';

/** Answers whether a value can be read as a type. */
export class TypeUtils {
  static isOfType(type: ValueType, value: unknown): boolean {
    switch (type) {
      case Number:
        return TypeUtils.isNumber(value);
      case Boolean:
        return TypeUtils.isBoolean(value);
      case Time:
        return TypeUtils.isTime(value);
      default:
        return isDateType(type) && TypeUtils.isDate(value);
    }
  }

  /** A blank text counts as a number: it reads as 0. */
  static isNumber(value: unknown): boolean {
    // Objects and undefined come back unconverted and fail the check for a number; "1px" becomes
    // NaN.
    const number = TypeConversionService.convertToNumber(value);
    return value === null || (typeof number === 'number' && !Number.isNaN(number));
  }

  static isBoolean(value: unknown): boolean {
    return (
      typeof value === 'boolean' || (typeof value === 'string' && /^(true|false)$/i.test(value))
    );
  }

  static isDate(value: unknown): boolean {
    if (value instanceof Date) {
      return true;
    }
    // Null comes back as it is and is no Date, while "someday" becomes a Date whose time is NaN.
    const date = TypeConversionService.convertToDate(value);
    return date instanceof Date && !Number.isNaN(date.getTime());
  }

  static isTime(value: unknown): boolean {
    return Time.canConvertFrom(value);
  }
}

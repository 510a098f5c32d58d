import { elementClassOf, isElement } from '../declaration/brands';
import {
  Color,
  canConvertColorFrom,
  canConvertColorTo,
  convertToColor,
  isValidColorHexaCode,
  rgba2hex,
} from './color';
import { Time } from './time';
import type { ConvertibleValue, ValueClass, ValueType } from './value-type';

/** Brings values to the type that the receiving member declares. */
export class TypeConversionService {
  static readonly canConvertColorTo = canConvertColorTo;
  static readonly canConvertColorFrom = canConvertColorFrom;
  static readonly convertToColor = convertToColor;
  static readonly rgba2hex = rgba2hex;
  static readonly isValidColorHexaCode = isValidColorHexaCode;

  /** A value that no rule converts passes through unchanged. */
  static convert(value: unknown, type?: ValueType | null, owner?: unknown): unknown {
    if (!type || isOfPlainType(value, type)) {
      return value;
    }
    if (isConvertible(value) && value.canConvertTo(type)) {
      const converted = value.convertTo(type);
      return value.givesRawData && isReadable(converted, type)
        ? this.convert(converted, type, owner)
        : converted;
    }
    const { canConvertFrom, convertFrom } = type as ValueClass;
    if (convertFrom && canConvertFrom?.call(type, value)) {
      return convertFrom.call(type, value, owner);
    }
    switch (type) {
      case Number:
        return this.convertToNumber(value);
      case Boolean:
        return this.convertToBoolean(value);
      case String:
        return convertToText(value);
      default:
        return isDateType(type) ? this.convertToDate(value) : value;
    }
  }

  static getType(value: unknown): ValueType {
    switch (typeof value) {
      case 'string':
        return String;
      case 'number':
        return Number;
      case 'boolean':
        return Boolean;
      case 'object':
        return value === null ? String : getTypeOfRecord(value);
      default:
        return String;
    }
  }

  static convertToNumber(value: unknown): unknown {
    if (typeof value === 'string' || typeof value === 'boolean') {
      return Number(value);
    }
    return value instanceof Date ? value.getTime() : value;
  }

  static convertToBoolean(value: unknown): unknown {
    if (typeof value === 'string') {
      return this.convertStringToBoolean(value);
    }
    return typeof value === 'number' ? Boolean(value) : value;
  }

  /** Only "false" is false. */
  static convertStringToBoolean(text: string): boolean {
    return text.toLowerCase() !== 'false';
  }

  static convertToDate(value: unknown): unknown {
    return typeof value === 'string' || typeof value === 'number' ? new Date(value) : value;
  }
}

/** The case of nearly every store. */
function isOfPlainType(value: unknown, type: ValueType): boolean {
  return (
    (typeof value === 'number' && type === Number) ||
    (typeof value === 'string' && type === String) ||
    (typeof value === 'boolean' && type === Boolean)
  );
}

/** Records of data may have fields of these names. */
function isConvertible(value: unknown): value is ConvertibleValue {
  if (typeof value !== 'object' || value === null) {
    return false;
  }
  const { canConvertTo, convertTo } = value as Partial<ConvertibleValue>;
  return typeof canConvertTo === 'function' && typeof convertTo === 'function';
}

/** The forms of colours that `SolidColor` reads by their digits. */
const colorDigits = /^#?([\da-f]{3}|[\da-f]{6}|[\da-f]{8})$/i;

/**
 * Whether a text from outside says something in that type. The empty one says nothing. Colours that only CSS
 * reads, such as "red", and numbers with more than digits, such as "20px", reach their member as they are.
 */
function isReadable(data: unknown, type: ValueType): boolean {
  if (typeof data !== 'string' || data === '') {
    return false;
  }
  if (type === Number) {
    return data.trim() !== '' && Number.isFinite(Number(data));
  }
  return !canConvertColorTo(type) || colorDigits.test(data);
}

/** By prototype, because a controlled clock replaces the class, not what it builds. */
export function isDateType(type: ValueType): boolean {
  return type.prototype === Date.prototype;
}

/** Plain records have no text form that says anything; they stay records. */
function convertToText(value: unknown): unknown {
  if (value === null || value === undefined) {
    return value;
  }
  if (value instanceof Date) {
    return value.toISOString();
  }
  const { toString } = value as { toString?: unknown };
  const hasTextForm = typeof toString === 'function' && toString !== Object.prototype.toString;
  return hasTextForm ? String(value) : value;
}

function getTypeOfRecord(value: object): ValueType {
  const record = value as {
    getTime?: unknown;
    totalSeconds?: unknown;
    getType?: () => ValueType;
  };
  if (typeof record.getTime === 'function') {
    return Date;
  }
  if (record.totalSeconds !== undefined && record.totalSeconds !== null) {
    return Time;
  }
  if (value instanceof Color) {
    return Color;
  }
  if (typeof record.getType === 'function') {
    return record.getType();
  }
  return isElement(value) ? (elementClassOf(value) as ValueType) : String;
}

/*
 * Turns design lengths into CSS text, for templates through the pipe and for code through the
 * function that it calls. Numbers and texts go separate ways; a value of another type, such as
 * undefined, comes back untouched.
 */
import { Pipe, type PipeTransform } from '@angular/core';
import { CssUnits } from '../../core/element-json/enumerations';

type Scaled<Value> = Value extends number | string ? string : Value;

/** A length of the design, or a shadow "x y blur colour", as it is drawn at the display scale. */
export function scaleLength<Value>(value: Value, unit: `${CssUnits}`, factor = 1): Scaled<Value> {
  if (typeof value === 'number') {
    return scaleNumber(value, unit, factor) as Scaled<Value>;
  }
  return (typeof value === 'string' ? scaleShadow(value, factor) : value) as Scaled<Value>;
}

@Pipe({ name: 'scale' })
export class ScalePipe implements PipeTransform {
  transform<Value>(value: Value, unit: `${CssUnits}`, factor = 1): Scaled<Value> {
    return scaleLength(value, unit, factor);
  }
}

function scaleNumber(value: number, unit: string, factor: number): string {
  // Only these two grow with the factor: 50 with "%" stays "50%".
  if (unit !== CssUnits.Pixel && unit !== CssUnits.Point) {
    return value + unit;
  }
  const length = value * factor;
  return (Number.isInteger(length) ? length : length.toFixed(2)) + unit;
}

function scaleShadow(text: string, factor: number): string {
  const parts = text.split(' ');
  // Just the first three parts are scaled, each cut to a whole number first: "1.5px" by 2 gives
  // "2px".
  return parts.length === 4
    ? parts.map((part, index) => (index < 3 ? `${parseInt(part) * factor}px` : part)).join(' ')
    : text;
}

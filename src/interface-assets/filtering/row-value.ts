import { Wrapper } from '../../core/binding/wrapper';
import { isPresent } from '../../core/utils/is-present';
import type { ValueType } from '../../core/values/value-type';

/** The wrapper of one value of a row. */
export interface RowValue extends Wrapper {
  getType(): ValueType | undefined;
  convertTo(type: ValueType): unknown;
}

/** Nothing for a name that the row lacks, which filters and sorts like an empty text. */
export function findValue(row: Wrapper, property: string): RowValue | undefined {
  const member = row.getMember(property);
  return member instanceof Wrapper && 'getType' in member && 'convertTo' in member
    ? (member as RowValue)
    : undefined;
}

export function toText(value: unknown): string {
  return isPresent(value) ? String(value) : '';
}

/** What a visitor reads of the value. */
export function getShownText(value: RowValue | undefined): string {
  return toText(value?.convertTo(String));
}

/** An empty text is no number: an emptied filter field would otherwise filter by zero. */
export function toNumber(value: unknown): number {
  return toText(value).trim() === '' ? NaN : Number(value);
}

/** Negative, zero or positive; not-a-number where the two have no order. */
export function compare<Key extends number | string>(first: Key, second: Key): number {
  if (first === second) {
    return 0;
  }
  if (first < second) {
    return -1;
  }
  return first > second ? 1 : NaN;
}

import { dateToSerial, secondsPerDay } from '../serial-dates';
import { errors } from './formula-libraries';

/** Null is an empty cell. */
export type Scalar = number | string | boolean | null | Error;
export type Matrix = Scalar[][];
export type Value = Scalar | Matrix;

/** By the codes under which cells store them. */
export const errorsByCode = new Map<unknown, Error>([
  [0x00, errors.nil],
  [0x07, errors.div0],
  [0x0f, errors.value],
  [0x17, errors.ref],
  [0x1d, errors.name],
  [0x24, errors.num],
  [0x2a, errors.na],
]);

/** Office programs compare and store 15 digits, which makes 0.1 + 0.2 equal to 0.3. */
export function roundToStored(number: number): number {
  return Number.isInteger(number) ? number : Number(number.toPrecision(15));
}

/** Throws the error that the value is, or that it makes. Added rows hold their dates and times as texts. */
export function asNumber(value: Scalar, is1904 = false): number {
  if (value instanceof Error) {
    throw value;
  }
  if (typeof value !== 'string') {
    return Number(value);
  }
  const text = value.trim();
  const number = readAmount(text) ?? readMoment(text, is1904);
  if (number === undefined || Number.isNaN(number)) {
    throw errors.value;
  }
  return number;
}

/** Such as "1.5e3", "$1,234.50" or "20%". */
function readAmount(text: string): number | undefined {
  const [, sign, digits, percent] =
    /^([-+]?)\$?((?:\d{1,3}(?:,\d{3})+(?!\d))?[\d.]*(?:e[-+]?\d+)?)\s*(%?)$/i.exec(text) ?? [];
  return digits ? Number(sign + digits.replaceAll(',', '')) / (percent ? 100 : 1) : undefined;
}

/** Such as "2024-05-01", "14:30" or both. */
function readMoment(text: string, is1904: boolean): number | undefined {
  const [moment, day, hours = 0, minutes = 0, seconds = 0] =
    /^(\d{4}-\d\d-\d\d)?(?:[ T]?(\d+):(\d\d)(?::(\d\d))?)?$/.exec(text) ?? [];
  if (!moment || (day && Number.isNaN(Date.parse(day)))) {
    return undefined;
  }
  const time = (Number(hours) * 3600 + Number(minutes) * 60 + Number(seconds)) / secondsPerDay;
  return time + (day ? dateToSerial(new Date(day), is1904) : 0);
}

export function asText(value: Scalar): string {
  if (value instanceof Error) {
    throw value;
  }
  if (typeof value === 'boolean') {
    return value ? 'TRUE' : 'FALSE';
  }
  return typeof value === 'number' ? String(roundToStored(value)) : (value ?? '');
}

export function asBoolean(value: Scalar): boolean {
  const isWord = typeof value === 'string' && /^(true|false)$/i.test(value);
  return isWord ? value.toLowerCase() === 'true' : asNumber(value) !== 0;
}

export function asMatrix(value: Value): Matrix {
  return Array.isArray(value) ? value : [[value]];
}

const kinds = ['number', 'string', 'boolean'];
const collator = new Intl.Collator('en', { sensitivity: 'accent' });

/** Numbers come before texts, and those before booleans. Letter case doesn't count. */
export function compareValues(first: Scalar, second: Scalar): number {
  const [left, right] = [first ?? emptyLike(second), second ?? emptyLike(first)];
  if (left instanceof Error || right instanceof Error) {
    throw left instanceof Error ? left : (right as Error);
  }
  if (typeof left !== typeof right) {
    return kinds.indexOf(typeof left) - kinds.indexOf(typeof right);
  }
  return typeof left === 'string'
    ? collator.compare(left, right as string)
    : roundToStored(Number(left)) - roundToStored(Number(right));
}

function emptyLike(other: Scalar): Scalar {
  return typeof other === 'string' ? '' : typeof other === 'boolean' ? false : 0;
}

/** A thrown error value is the result. Any other failure means that the formula is beyond us. */
export function attempt<Result>(compute: () => Result): Result | Error {
  try {
    return compute();
  } catch (failure) {
    if (Object.values<unknown>(errors).includes(failure)) {
      return failure as Error;
    }
    throw failure;
  }
}

/** Applies an operation on single values; to areas, place by place. */
export function broadcast(values: Value[], operate: (...scalars: Scalar[]) => Scalar): Value {
  if (!values.some(Array.isArray)) {
    return attempt(() => operate(...(values as Scalar[])));
  }
  const matrices = values.map(asMatrix);
  const height = Math.max(...matrices.map((matrix) => matrix.length));
  const width = Math.max(...matrices.map((matrix) => matrix[0].length));
  const pick = <Item>(items: Item[], index: number) => items.at(items.length === 1 ? 0 : index);
  return Array.from({ length: height }, (_, row) =>
    Array.from({ length: width }, (_, column) => {
      const scalars = matrices.map((matrix) => pick(pick(matrix, row) ?? [], column) ?? null);
      return attempt(() => operate(...scalars));
    }),
  );
}

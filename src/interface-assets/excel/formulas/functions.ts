/*
 * Finds the computation behind a function name and adapts it to values that may be single or whole
 * areas. `findFunction` looks among the functions written here, then among the searches, then in
 * the Formula.js library. A library function with a signature runs item by item on converted
 * arguments; one without gets copies of whole areas. What the library returns passes through
 * `readResult`, which turns dates into serial numbers and refuses a missing result.
 */
import { withLocalReading } from '../../shared/local-reading';
import { dateToSerial, secondsPerDay } from '../serial-dates';
import { formatValue } from '../spreadsheet-library';
import { errors, findLibraryFunction } from './formula-libraries';
import { searches } from './searches';
import {
  asBoolean,
  asMatrix,
  asNumber,
  asText,
  attempt,
  broadcast,
  compareValues,
  roundToStored,
  type Scalar,
  type Value,
} from './values';

type FormulaFunction = (values: Value[], is1904: boolean) => Value;

/**
 * The same day has a serial number higher by this much when counted from 1900: 1 January 1904 is
 * 1462 there and 0 in the 1904 system.
 */
const daysFrom1900To1904 = 1462;

/**
 * Resolved before any look-up, so the tables below need the newer names only.
 */
const aliases = new Map([
  ['RANK', 'RANK.EQ'],
  ['STDEV', 'STDEV.S'],
  ['VAR', 'VAR.S'],
  ['MODE', 'MODE.SNGL'],
  ['PERCENTILE', 'PERCENTILE.INC'],
  ['QUARTILE', 'QUARTILE.INC'],
]);

/**
 * The library's functions of single values, by what each argument must be made first: a text, a number,
 * a date, or "a" for any value.
 */
const signatures = byName({
  t: 'LEN LOWER UPPER TRIM CLEAN CODE',
  tt: 'EXACT',
  tn: 'LEFT RIGHT REPT',
  tnnt: 'REPLACE',
  ttn: 'FIND',
  tttn: 'SUBSTITUTE',
  nnn: 'ABS INT SIGN SQRT MOD POWER DATE ISEVEN ISODD',
  dn: 'YEAR MONTH DAY HOUR MINUTE SECOND WEEKDAY WEEKNUM ISOWEEKNUM EDATE EOMONTH',
  dda: 'DAYS DAYS360 DATEDIF YEARFRAC',
  dd: 'NETWORKDAYS',
  a: 'ISBLANK ISNUMBER ISTEXT ISLOGICAL ISERROR ISERR ISNA',
}).set('WORKDAY', 'dn');

/** They pass over the texts, booleans and empty cells of an area, which the library would read as numbers. */
const numbersOnly = new Set(
  `SUM SUMSQ PRODUCT AVERAGE MIN MAX MEDIAN COUNT STDEV.S STDEV.P VAR.S VAR.P LARGE SMALL RANK.EQ
  RANK.AVG MODE.SNGL PERCENTILE.INC QUARTILE.INC`.split(/\s+/),
);

const ownFunctions: Record<string, FormulaFunction> = {
  // Errors are values and nothing has effects, so both branches can be computed.
  IF: (values) =>
    broadcast(values, (test, then = true, otherwise = false) =>
      asBoolean(test) ? then : otherwise,
    ),
  IFERROR: (values) =>
    broadcast(values, (value, other) => (value instanceof Error ? other : value)),
  // Compares by identity, which works because each error is one shared object.
  IFNA: (values) => broadcast(values, (value, other) => (value === errors.na ? other : value)),
  CONCATENATE: (values) => broadcast(values, (...parts) => parts.map(asText).join('')),
  // Joins all cells of its areas into one text, whereas CONCATENATE above works item by item and
  // can give several.
  CONCAT: (values) => values.flat(2).map(asText).join(''),
  // Empty texts are dropped after the conversion, so a 0 stays as "0": 1, "" and 0 joined by "-"
  // give "1-0".
  TEXTJOIN: ([separator, skipsEmpty, ...parts]) =>
    broadcast([separator, skipsEmpty], (between, skips) =>
      parts
        .flat(2)
        .map(asText)
        .filter((text) => text !== '' || !asBoolean(skips))
        .join(asText(between)),
    ),
  SWITCH: (values) => broadcast(values, (value, ...cases) => chooseCase(value, cases)),
  MID: (values) =>
    broadcast(values, (text, start, length) => {
      // Fractions are cut off before the check. A start of 0 or a negative length is an error, but
      // a length of 0 gives an empty text.
      const [first, count] = [start, length].map((value) => Math.trunc(asNumber(value)));
      return first < 1 || count < 0
        ? errors.value
        : asText(text).slice(first - 1, first - 1 + count);
    }),
  // A letter is raised when neither a letter nor a combining mark precedes it, so accented letters
  // inside a word stay small, and "o'neil" becomes "O'Neil".
  PROPER: (values) =>
    broadcast(values, (text) =>
      asText(text)
        .toLowerCase()
        .replace(/(?<![\p{L}\p{M}])\p{L}/gu, (letter) => letter.toUpperCase()),
    ),
  VALUE: (values, is1904) => broadcast(values, (value) => asNumber(value, is1904)),
  ROUND: rounding(Math.round),
  ROUNDUP: rounding(Math.ceil),
  ROUNDDOWN: rounding(Math.floor),
  TRUNC: rounding(Math.floor),
  TIME: (values) =>
    broadcast(values, (...parts) => {
      // Each step multiplies by 60: TIME(30,0,0) goes 30, 1800, 108,000 seconds. Whole days are
      // then dropped, which leaves 21,600 of 86,400, or 0.25.
      const seconds = parts.reduce<number>((sum, part) => sum * 60 + Math.trunc(asNumber(part)), 0);
      return seconds < 0 ? errors.num : (seconds % secondsPerDay) / secondsPerDay;
    }),
  // Only the fraction of the day is kept, and that is the same in both date systems.
  TIMEVALUE: (values) => broadcast(values, (text) => parseDate(asText(text), false) % 1),
  TEXT: (values, is1904) =>
    broadcast(values, (value, format) => {
      // A text that can't be read as a number is returned as it is, without the format.
      const number = attempt(() => asNumber(value, is1904));
      return number instanceof Error ? asText(value) : formatValue(number, asText(format), is1904);
    }),
  DATEVALUE: (values, is1904) =>
    broadcast(values, (text) => Math.floor(parseDate(asText(text), is1904))),
};

/** Nothing for a function that we lack. */
export function findFunction(givenName: string): FormulaFunction | undefined {
  const name = aliases.get(givenName) ?? givenName;
  if (Object.hasOwn(ownFunctions, name)) {
    return ownFunctions[name];
  }
  if (Object.hasOwn(searches, name)) {
    return (values) => searches[name](...values);
  }
  const compute = findLibraryFunction(name);
  if (!compute) {
    return undefined;
  }
  const signature = signatures.get(name);
  if (signature) {
    return (values, is1904) =>
      broadcast(values, (...scalars) => {
        // The letter at the position of an argument decides its conversion: LEFT, with "tn", gets
        // a text and a number. Fewer arguments than letters are fine, but one beyond the letters
        // makes `prepare` throw.
        const prepared = scalars.map((value, index) => prepare(value, signature.at(index), is1904));
        return readResult(compute(...prepared), is1904) as Scalar;
      });
  }
  return (values, is1904) => {
    const result = readResult(compute(...values.map((value) => copyFor(name, value))), is1904);
    // A #VALUE! that none of the arguments held may only mean that the function can't handle
    // areas. It is therefore a failure here and not a result; an error that came in with the
    // arguments passes through.
    if (result === errors.value && values.some(Array.isArray) && !values.flat(2).includes(result)) {
      throw new Error(`${name} may not be made for areas.`);
    }
    return result;
  };
}

function byName(namesBySignature: Record<string, string>): Map<string, string> {
  return new Map(
    Object.entries(namesBySignature).flatMap(([signature, names]) =>
      names.split(' ').map((name) => [name, signature] as const),
    ),
  );
}

function prepare(value: Scalar, kind: string | undefined, is1904: boolean): Scalar {
  switch (kind) {
    case 't':
      return asText(value);
    case 'n':
      return asNumber(value);
    // Serial numbers of a 1904 workbook are shifted: 1 becomes 1463, still 2 January 1904. A text
    // is read on the 1900 basis at once and needs no shift.
    case 'd':
      // The library counts from 1900.
      return typeof value === 'string'
        ? parseDate(value, false)
        : asNumber(value) + (is1904 ? daysFrom1900To1904 : 0);
    case 'a':
      return value;
    default:
      throw new Error('An argument that is not provided for.');
  }
}

/** Areas are shared between formulas, and some functions sort what they get. */
function copyFor(name: string, value: Value): unknown {
  if (!Array.isArray(value)) {
    return value;
  }
  // Errors stay in the list so that the function can still answer with them. For
  // RANK(2,{1,"",2},1) the empty text goes, and 2 ranks second in 1, 2.
  return numbersOnly.has(name)
    ? value.flat().filter((item) => typeof item === 'number' || item instanceof Error)
    : value.map((row) => [...row]);
}

function readResult(result: unknown, is1904: boolean): Value {
  if (result instanceof Date) {
    return dateToSerial(withLocalReading(result), is1904);
  }
  // Brings the list into rows: a flat [1, 2] becomes the column [[1], [2]].
  if (Array.isArray(result)) {
    return result.map((row) => asMatrix(row as Scalar).flat(2));
  }
  // NaN is no value that a cell could show, so it fails like a missing result, while an infinite
  // number becomes #NUM!.
  if (result === undefined || Number.isNaN(result)) {
    throw new Error('The function gave no result.');
  }
  return typeof result === 'number' && !Number.isFinite(result) ? errors.num : (result as Scalar);
}

/** Rounds the amount as it is written, which binary numbers only come near: 1.005, or 4.35 × 100. */
function rounding(toWhole: (amount: number) => number): FormulaFunction {
  return (values) =>
    broadcast(values, (value, digits = 0) => {
      const number = asNumber(value);
      const factor = 10 ** Math.trunc(asNumber(digits));
      // The sign is set aside so that negatives mirror positives: rounding up leads away from
      // zero. For 1.005 and 2 digits, the product just under 100.5 is first mended to 100.5, then
      // becomes 101, and 1.01 after the division.
      return (Math.sign(number) * toWhole(roundToStored(Math.abs(number) * factor))) / factor;
    });
}

/** Pairs of a value and its result; one more is the result for all others. */
function chooseCase(value: Scalar, [wanted, result, ...further]: Scalar[]): Scalar {
  // No result means that at most one item is left: that one is the default, and with none the
  // answer is #N/A.
  if (result === undefined) {
    return wanted === undefined ? errors.na : wanted;
  }
  return compareValues(value, wanted) === 0 ? result : chooseCase(value, further);
}

function parseDate(text: string, is1904: boolean): number {
  // Number reading comes first, and the date parser of JavaScript gets only what that can't read.
  const serial = attempt(() => asNumber(text, is1904));
  if (typeof serial === 'number') {
    return serial;
  }
  const date = new Date(text);
  if (Number.isNaN(date.getTime())) {
    // Throws the shared error object itself, so that it is still recognised as #VALUE! when
    // caught.
    throw errors.value;
  }
  return dateToSerial(withLocalReading(date), is1904);
}

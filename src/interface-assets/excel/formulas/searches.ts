/*
 * Computes conditional totals and lookups over areas of cells. The conditional functions let
 * select keep the values whose places meet the criteria, then count or reduce them. The lookups
 * reduce their area to a list of keys, and the index that find gives leads to the result. Error
 * values come back either returned or thrown.
 */
import { SanitizerUtils } from '../../../core/utils/sanitizer-utils';
import { errors } from './formula-libraries';
import { binaryOperators } from './operators';
import {
  asBoolean,
  asMatrix,
  asNumber,
  asText,
  attempt,
  broadcast,
  compareValues,
  type Matrix,
  type Scalar,
  type Value,
} from './values';

// The library's searches mind letter case and know no wildcards, so they would store wrong results.

type Test = (value: Scalar) => boolean;

export const searches: Record<string, (...values: Value[]) => Value> = {
  COUNTIF: (range, criterion) => select(range, [range, criterion]).length,
  COUNTIFS: (...conditions) => select(conditions[0], conditions).length,
  // Without a third argument, the tested range is also the one summed.
  SUMIF: (range, criterion, summed = range) => sum(select(summed, [range, criterion])),
  SUMIFS: (summed, ...conditions) => sum(select(summed, conditions)),
  AVERAGEIF: (range, criterion, taken = range) => average(select(taken, [range, criterion])),
  AVERAGEIFS: (taken, ...conditions) => average(select(taken, conditions)),
  MAXIFS: (taken, ...conditions) => extreme(select(taken, conditions), Math.max),
  MINIFS: (taken, ...conditions) => extreme(select(taken, conditions), Math.min),
  SEARCH: (...values) =>
    broadcast(values, (wanted, text, start = 1) =>
      search(asText(wanted), asText(text), Math.trunc(asNumber(start))),
    ),
  INDEX: (table, row, column) => pick(asMatrix(table), row, column),
  // Flattening lets a row and a column serve alike as the list; find counts from 0, the result
  // from 1.
  MATCH: (wanted, list, order = 1) =>
    find(wanted, asMatrix(list).flat(), asNumber(single(order))) + 1,
  VLOOKUP: (wanted, table, column, isSorted = true) =>
    lookUp(wanted, asMatrix(table), column, isSorted),
  // Once transposed, the first row holds the keys, and the row number picks a column.
  HLOOKUP: (wanted, table, row, isSorted = true) =>
    lookUp(wanted, transpose(asMatrix(table)), row, isSorted),
};

function single(value: Value): Scalar {
  if (Array.isArray(value)) {
    throw new Error('Cannot search for several values at once.');
  }
  return value;
}

function transpose(matrix: Matrix): Matrix {
  return matrix[0].map((_, column) => matrix.map((row) => row[column]));
}

function search(wanted: string, text: string, start: number): Scalar {
  // With "b" in "abcb" from 3, the rest "cb" has its match at 1, and 1 + 3 gives position 4. The
  // "s" flag lets wildcards span line breaks.
  const found = text.slice(start - 1).search(new RegExp(toPattern(wanted), 'is'));
  return found < 0 || start < 1 ? errors.value : found + start;
}

/** Position 0 means all. In a single row, a single position counts the columns. */
function pick(table: Matrix, first: Value, second?: Value): Value {
  // A lone 2 on a one-row table becomes row 1, column 2; on a taller table it becomes row 2 with
  // column 0, the whole row.
  const positions = second === undefined && table.length === 1 ? [1, first] : [first, second ?? 0];
  const [row, column] = positions.map((position) => Math.trunc(asNumber(single(position))));
  if (row < 0 || column < 0) {
    return errors.value;
  }
  if (row > table.length || column > table[0].length) {
    return errors.ref;
  }
  const rows = row === 0 ? table : [table[row - 1]];
  const picked = column === 0 ? rows : rows.map((cells) => [cells[column - 1]]);
  // A single cell is unwrapped, so that functions refusing areas, such as those using single,
  // accept it.
  return picked.length === 1 && picked[0].length === 1 ? picked[0][0] : picked;
}

function lookUp(wanted: Value, table: Matrix, column: Value, isSorted: Value): Scalar {
  // The position is checked before the search, so a column out of range gives its own error even
  // when the key is absent too.
  const position = Math.trunc(asNumber(single(column)));
  if (position < 1 || position > table[0].length) {
    return position < 1 ? errors.value : errors.ref;
  }
  const keys = table.map((row) => row[0]);
  // TRUE becomes order 1, the ascending search, and FALSE becomes 0, the exact one. A key that
  // isn't found leaves find as a thrown errors.na.
  return table[find(wanted, keys, Number(asBoolean(single(isSorted))))][position - 1];
}

/** The order of the list is 1 or -1; with 0 only an equal value is found. */
function find(given: Value, list: Scalar[], order: number): number {
  const wanted = single(given);
  if (wanted instanceof Error) {
    throw wanted;
  }
  // An exact search gives the first of several equal values. An empty wanted value skips both
  // searches and ends as errors.na.
  let found = order === 0 && wanted !== null ? list.findIndex(equalTo(wanted)) : -1;
  for (let index = 0; order !== 0 && wanted !== null && index < list.length; index++) {
    // Values of another type are passed over, so a text heading above numbers doesn't end the
    // scan.
    if (typeof list[index] === typeof wanted) {
      // Stops at the first value beyond the wanted one, which relies on a sorted list: 25 in 10,
      // 20, 30 gives index 1. Of equal values the last wins. Order -1 flips the sign for
      // descending lists.
      if (order * compareValues(list[index], wanted) > 0) {
        break;
      }
      found = index;
    }
  }
  if (found < 0) {
    throw errors.na;
  }
  return found;
}

function equalTo(wanted: Scalar): Test {
  if (typeof wanted !== 'string') {
    // The types are compared first because compareValues takes an empty cell for 0, which would
    // make empty cells match a search for 0.
    return (value) => typeof value === typeof wanted && compareValues(value, wanted) === 0;
  }
  const pattern = new RegExp(`^${toPattern(wanted)}$`, 'is');
  return (value) => typeof value === 'string' && pattern.test(value);
}

/** "*" and "?" are wildcards, unless they follow a "~". */
function toPattern(text: string): string {
  // Escaped pairs are tried first, and slice(-1) then drops their "~": "~*" stands for a plain
  // asterisk, while a lone "~" stays itself.
  return text.replace(/~[*?~]|[^]/g, (piece) =>
    piece === '*' ? '.*' : piece === '?' ? '.' : SanitizerUtils.escapeRegex(piece.slice(-1)),
  );
}

/** Such as 5, ">=5", "<>sold" or "A*". */
function readCriterion(criterion: Scalar): Test {
  if (typeof criterion !== 'string') {
    return criterion instanceof Error ? (value) => value === criterion : equalTo(criterion ?? 0);
  }
  // Each part is optional, so the expression matches any text, if only with an empty operator.
  // ">=5" splits into ">=" and "5".
  const [operator] = /^(?:<>|[<>]?=?)/.exec(criterion) as RegExpExecArray;
  const text = criterion.slice(operator.length);
  const number = attempt(() => asNumber(text));
  const word = /^(true|false)$/i.test(text) ? asBoolean(text) : text;
  const wanted = number instanceof Error ? word : number;
  if (/^[<>]=?$/.test(operator)) {
    const holds = binaryOperators.get(operator);
    // Only values of the same type count: compareValues ranks texts above numbers, so ">5" would
    // otherwise take in each text.
    return (value) => typeof value === typeof wanted && holds?.(value, wanted, false) === true;
  }
  const isEqual = equalTo(wanted);
  // An empty cell equals an empty text, so "=" finds empty cells and "<>" the others. "<>sold"
  // turns the result round and thus also accepts numbers and empty cells.
  return (value) => ((value ?? '') === text || isEqual(value)) !== (operator === '<>');
}

/** The values at the places where each range meets the criterion that follows it. */
function select(values: Value, conditions: Value[]): Scalar[] {
  const tests: ((index: number) => boolean)[] = [];
  for (let position = 0; position < conditions.length; position += 2) {
    const range = asMatrix(conditions[position]).flat();
    // One value can't stand for the places of a larger range. This plain Error is no error value,
    // so attempt passes it on instead of making it a result.
    if (range.length > 1 && !Array.isArray(values)) {
      throw new Error('The area is given by its first cell only.');
    }
    const meets = readCriterion(single(conditions[position + 1]));
    // Places past the end of the range are tested as empty cells.
    tests.push((index) => meets(range[index] ?? null));
  }
  return asMatrix(values)
    .flat()
    .filter((_, index) => tests.every((test) => test(index)));
}

function numbersOf(values: Scalar[]): number[] {
  // Texts, booleans and empty cells are dropped, though asNumber would turn true into 1. Errors
  // stay in, so that asNumber throws them.
  return values
    .filter((value) => typeof value === 'number' || value instanceof Error)
    .map((value) => asNumber(value));
}

function sum(values: Scalar[]): number {
  return numbersOf(values).reduce((total, number) => total + number, 0);
}

function extreme(values: Scalar[], choose: (first: number, second: number) => number): number {
  const numbers = numbersOf(values);
  // Starts from the first number, since starting from 0 would make the maximum of -3 and -5 zero.
  // Without numbers the result is 0.
  return numbers.reduce((chosen, number) => choose(chosen, number), numbers.at(0) ?? 0);
}

function average(values: Scalar[]): Scalar {
  const { length } = numbersOf(values);
  // Divides by the count of numbers, not of values: 2, "x" and 4 average 3.
  return length === 0 ? errors.div0 : sum(values) / length;
}

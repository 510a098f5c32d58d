/*
 * Compares values of mixed types by the name of an operator. A comparison of two values first
 * settles missing values and the text tests, then goes on as a chain of two; a chain tests each
 * value against its neighbour. How values are read, as booleans, numbers or texts, is decided once
 * for the whole chain.
 */
import { isPresent } from '../../core/utils/is-present';

export enum ETwoValueComparisonOperator {
  Equal = 'Equal',
  NotEqual = 'NotEqual',
  LessThan = 'LessThan',
  LessThanOrEqual = 'LessThanOrEqual',
  GreaterThan = 'GreaterThan',
  GreaterThanOrEqual = 'GreaterThanOrEqual',
  StartsWith = 'StartsWith',
  DoesNotStartWith = 'DoesNotStartWith',
  EndsWith = 'EndsWith',
  DoesNotEndWith = 'DoesNotEndWith',
  Contains = 'Contains',
  DoesNotContain = 'DoesNotContain',
  Matches = 'Matches',
  DoesNotMatch = 'DoesNotMatch',
}

type Test<Value> = (left: Value, right: Value) => boolean;

const Operator = ETwoValueComparisonOperator;

const orders = new Map<string, Test<string | number>>([
  [Operator.LessThan, (left, right) => left < right],
  [Operator.LessThanOrEqual, (left, right) => left <= right],
  [Operator.GreaterThan, (left, right) => left > right],
  [Operator.GreaterThanOrEqual, (left, right) => left >= right],
]);

/**
 * Each row serves an operator and its negation with one test, so the two always give opposite
 * answers.
 */
const textTests: readonly [operator: string, negation: string, test: Test<string>][] = [
  [Operator.StartsWith, Operator.DoesNotStartWith, (text, part) => text.startsWith(part)],
  [Operator.EndsWith, Operator.DoesNotEndWith, (text, part) => text.endsWith(part)],
  [Operator.Contains, Operator.DoesNotContain, (text, part) => text.includes(part)],
  [Operator.Matches, Operator.DoesNotMatch, (text, pattern) => new RegExp(pattern).test(text)],
];

/** Nothing for an unknown operator. Fails for an order without value, and for a broken pattern. */
export function compareTwo(operator: string, left: unknown, right: unknown): boolean | undefined {
  const isEquality = operator === 'Equal' || operator === 'NotEqual';
  // Must come before the chain: there a number next to a missing value would throw, and false
  // would equal null because neither reads as "true".
  if (isEquality && isPresent(left) !== isPresent(right)) {
    return operator === 'NotEqual';
  }
  for (const [name, negation, test] of textTests) {
    if (operator === name || operator === negation) {
      // A value that is no text fails the test without running it. So 5 "Matches" "5" is false and
      // "DoesNotMatch" is true.
      const holds = typeof left === 'string' && typeof right === 'string' && test(left, right);
      return holds === (operator === name);
    }
  }
  return compareChain(operator, [left, right]);
}

/** Whether all values are equal, or in order. Nothing for any other operator. */
export function compareChain(operator: string, values: readonly unknown[]): boolean | undefined {
  if (operator === 'Equal' || operator === 'NotEqual') {
    // NotEqual means that not all values are equal, not that all differ: 1, 1, 2 gives true.
    return areEqual(values) === (operator === 'Equal');
  }
  const order = orders.get(operator);
  return order && areInOrder(values, order);
}

function areEqual(values: readonly unknown[]): boolean {
  let readings = values.map((value): unknown => value ?? null);
  // One boolean makes all values read as booleans, before numbers are considered. Only "true" in
  // any case counts as true, so 1 does not equal true.
  if (values.some((value) => typeof value === 'boolean')) {
    readings = values.map((value) => String(value).toLowerCase() === 'true');
  } else if (values.some((value) => typeof value === 'number')) {
    // Reads the number a text begins with, so 12 equals "12px". A text without one gives NaN,
    // which equals nothing, not even another NaN.
    readings = values.map(leadingNumber);
  }
  return holdsForNeighbors(readings, (left, right) => left === right);
}

/** Texts count as numbers only when all are written as numbers print: "9" is not below "10.0". */
function areInOrder(values: readonly unknown[], order: Test<string | number>): boolean {
  // Also the check for missing values: it throws here, before any pair is compared.
  const numbers = values.map(leadingNumber);
  if (
    numbers.every((number, at) => !Number.isNaN(number) && String(number) === String(values[at]))
  ) {
    return holdsForNeighbors(numbers, order);
  }
  // Two texts compare letter by letter; any other pair is converted as a whole, so 5 is greater
  // than an empty text, which becomes 0.
  return holdsForNeighbors(values, (left, right) =>
    typeof left === 'string' && typeof right === 'string'
      ? order(left, right)
      : order(Number(left), Number(right)),
  );
}

function leadingNumber(value: unknown): number {
  if (!isPresent(value)) {
    throw new TypeError('An input of the comparison has no value.');
  }
  return Number.parseFloat(String(value));
}

/**
 * The index of the shortened list is that of the left neighbour in the full one. With fewer than
 * two values there is nothing to test, and the result is true.
 */
function holdsForNeighbors<Value>(values: readonly Value[], test: Test<Value>): boolean {
  return values.slice(1).every((value, before) => test(values[before], value));
}

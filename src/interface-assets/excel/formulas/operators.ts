/*
 * Evaluates formula operators on single values, looked up by their sign. Arithmetic turns both
 * operands into numbers, while comparisons only look at the sign of one shared ordering. An
 * operand that is an error value is thrown, but a failed calculation is returned as an error, so
 * callers must expect both.
 */
import { errors } from './formula-libraries';
import { asNumber, asText, compareValues, type Scalar } from './values';

type Operator = (left: Scalar, right: Scalar, is1904: boolean) => Scalar;

function arithmetic(compute: (left: number, right: number) => number | Error): Operator {
  return (left, right, is1904) => {
    const result = compute(asNumber(left, is1904), asNumber(right, is1904));
    // Overflow such as 1e308 * 10 and the not-a-number of (-8) ^ 0.5 both become errors.num.
    return result instanceof Error || Number.isFinite(result) ? result : errors.num;
  };
}

function comparison(holds: (order: number) => boolean): Operator {
  return (left, right) => holds(compareValues(left, right));
}

/** What nearly cancels out is zero, as in office programs: 0.3 - 0.1 - 0.2. */
function add(left: number, right: number): number {
  const sum = left + right;
  return Math.abs(sum) < Math.abs(left) * 1e-15 ? 0 : sum;
}

export const binaryOperators = new Map<string, Operator>([
  ['+', arithmetic(add)],
  ['-', arithmetic((left, right) => add(left, -right))],
  ['*', arithmetic((left, right) => left * right)],
  ['/', arithmetic((left, right) => (right === 0 ? errors.div0 : left / right))],
  ['^', arithmetic((left, right) => left ** right)],
  ['&', (left, right) => asText(left) + asText(right)],
  ['=', comparison((order) => order === 0)],
  ['<>', comparison((order) => order !== 0)],
  ['<', comparison((order) => order < 0)],
  ['<=', comparison((order) => order <= 0)],
  ['>', comparison((order) => order > 0)],
  ['>=', comparison((order) => order >= 0)],
]);

/**
 * Negation subtracts from 0 because a plain minus would turn 0 into -0.
 */
export const unaryOperators = new Map<string, Operator>([
  ['+', (value) => value],
  ['-', (value, _, is1904) => 0 - asNumber(value, is1904)],
  ['%', (value) => asNumber(value) / 100],
]);

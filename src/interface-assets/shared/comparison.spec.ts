/*
 * Tests comparisons of two values and of chains, mainly where the types of the values differ.
 */
import { compareChain, compareTwo } from './comparison';

// "9" is not less than "10.0" because these compare as texts, whereas 5 turns "10 " into a number.
// An unknown operator gives undefined, not false.
it.each<[unknown, string, unknown, boolean | undefined]>([
  ['5', 'LessThan', '10', true],
  ['9', 'LessThan', '10.0', false],
  [5, 'LessThan', '10 ', true],
  [5, 'GreaterThan', '', true],
  [true, 'Equal', 'TRUE', true],
  [1, 'Equal', true, false],
  [12, 'Equal', '12px', true],
  [false, 'Equal', null, false],
  [null, 'Equal', undefined, true],
  ['a', 'NotEqual', 'A', true],
  ['abc', 'Matches', '^a.c$', true],
  [5, 'DoesNotMatch', '5', true],
  ['abc', 'DoesNotEndWith', 'c', false],
  ['a', 'Near', 'a', undefined],
])('%j %s %j gives %s', (left, operator, right, result) => {
  expect(compareTwo(operator, left, right)).toBe(result);
});

// In the second chain 1 and 3 are in order, but 3 and 2 are not, and one such pair is enough.
it('tests each neighbour of a chain, and fails for an order without value', () => {
  expect(compareChain('LessThan', ['2', '10', 11])).toBe(true);
  expect(compareChain('LessThan', [1, 3, 2])).toBe(false);
  expect(() => compareChain('LessThan', [1, null, 2])).toThrow('no value');
});

/*
 * Checks the split into bytes, the change of a first character and the quoting, with absent or
 * empty text among the cases.
 */
import { StringUtils } from './string-utils';

it.each([
  ['A', [65]],
  ['é', [233]],
  ['€!', [172, 32, 33]],
  [undefined, []],
])('gives the bytes of %j', (text, bytes) => {
  // "€" is 0x20AC and gives two bytes, 172 before 32; "é" fits into one.
  expect(StringUtils.getBytes(text)).toEqual(bytes);
});

it('changes the case of the first character only', () => {
  expect(StringUtils.toLowerCaseFirstChar('GoToScene')).toBe('goToScene');
  expect(StringUtils.toUpperCaseFirstChar('goToScene')).toBe('GoToScene');
  expect(StringUtils.toUpperCaseFirstChar(undefined)).toBeNull();
});

it('encloses only names with a blank in quotes', () => {
  expect(['Open Sans', 'Arial', ''].map(StringUtils.encloseWithQuotes)).toEqual([
    '"Open Sans"',
    'Arial',
    '',
  ]);
});

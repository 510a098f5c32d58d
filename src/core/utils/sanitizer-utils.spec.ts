/*
 * Checks what paths and addresses look like after cleaning, and that escaped text is literal in a
 * regular expression.
 */
import { SanitizerUtils } from './sanitizer-utils';

it.each([
  ['https://host/a/../b', 'https://host/b'],
  ['HTTP:\\\\host\\a', 'HTTP://host/a'],
  ['file:///a/./b', 'file:///a/b'],
  ['capacitor://localhost/a//b', 'capacitor://localhost/a/b'],
  ['/a/./b//c', '/a/b/c'],
  ['../a%2F%2e%2e%5Cb', 'b'],
  [' a\u0000&NewLine;/b\u200b ', 'a/b'],
  // A path never leaves its host, nor an absolute one its root.
  ['https://host/../../other/a', 'https://host/other/a'],
  ['file:///../a', 'file:///a'],
  ['/a/../../b', '/b'],
])('cleans the path %j', (path, cleaned) => {
  // For example, `../a%2F%2e%2e%5Cb` reads as `../a/../b`: the first ".." finds nothing to remove,
  // the second removes "a", and "b" is left.
  expect(SanitizerUtils.sanitizePath(path)).toBe(cleaned);
});

it.each([
  ['https://host/a%20b/c%2Fd/é [1].png', 'https://host/a%20b/c%2Fd/é [1].png'],
  ['https://host/a/../b?x=../1&y=2?z', 'https://host/b?x=../1&y=2?z'],
  ['data:image/png;base64,AA%3D%3D', 'data:image/png;base64,AA=='],
  ['data:image/svg+xml;base64,AA', ''],
  ['', 'about:blank'],
  ['javascript:alert(1)', 'about:blank'],
  [' java\nscript:alert(1)', 'about:blank'],
  ['&#106;avascript&#x3a;alert(1)', 'about:blank'],
  ['&#38;#106;avascript:alert(1)', 'about:blank'],
  ['./javascript:alert(1)', 'about:blank'],
  ['VBScript:x?data', 'about:blank?data'],
])('cleans the address %j', (url, cleaned) => {
  // The query is split off first and put back as it was, so `x=../1` keeps its dots. `&#38;#106;`
  // takes two passes: it turns into `&#106;`, and then into "j".
  expect(SanitizerUtils.sanitizeUrl(url)).toBe(cleaned);
});

it('escapes text for use in a regular expression', () => {
  const text = '/-\\^$*+?.()|[]{}';
  expect(SanitizerUtils.escapeRegex(text)).toBe(text.replace(/./g, '\\$&'));
});

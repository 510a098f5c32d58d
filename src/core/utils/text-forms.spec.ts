/*
 * Checks three ways to write a value as text: an address for a style, a name with hyphens, and a
 * duration in units.
 */
import { toCssUrl } from './css-url';
import { DurationFormat } from './duration-format';
import { toKebabCase } from './kebab-case';

it('writes any address so that the page finds it in a style', () => {
  const node = document.createElement('div');
  node.style.backgroundImage = toCssUrl('https://host/my pictures/it\'s "one" (2).png?a=%20b');
  // Read back from the element, since the page drops a value it can't parse. The `%20` of the
  // query is not encoded again.
  expect(node.style.backgroundImage).toBe(
    'url("https://host/my%20pictures/it%27s%20%22one%22%20%282%29.png?a=%20b")',
  );
});

it.each([
  ['ButtonBackgroundColor', 'button-background-color'],
  ['HTMLTitle', 'html-title'],
  ['Display Buttons Fill Color', 'display-buttons-fill-color'],
  ['Font2Size', 'font2-size'],
  ['volumeLevel1Icon', 'volume-level1-icon'],
  ['', ''],
])('writes the name "%s" as "%s"', (name, expected) => {
  // A run of capitals ends before the one that begins a word: "HTML" and "Title".
  expect(toKebabCase(name)).toBe(expected);
});

it.each([
  [0, '0ms'],
  [999, '999ms'],
  [1000, '1s'],
  [1500, '1.500s'],
  [60_000, '1min'],
  [61_000, '1min01s'],
  [3_600_000, '1h'],
  [3_600_005, '1h0min00.005s'],
  [3_660_000, '1h1min'],
  [86_400_000, '1d'],
  [93_784_005, '1d2h3min04.005s'],
])('writes %i milliseconds as "%s"', (duration, expected) => {
  // Units of zero are left out at the end, but not in between, as in `1h0min00.005s`.
  expect(DurationFormat.toReadableString(duration)).toBe(expected);
});

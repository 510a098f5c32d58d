/*
 * Checks through the conversion service that font texts survive reading and writing, and directly
 * that incomplete font records are refused and that paths become absolute addresses.
 */
import { Font } from './font';
import { Path } from './path';
import { TypeConversionService } from './type-conversion-service';

// "Roboto Condensed" stays a family name because the stretch words are matched in lower case only.
// In the row with "normal 700", the stretch is already taken, so "normal" is the style.
it.each([
  ['Open Sans', new Font('Open Sans')],
  ['Open Sans condensed italic 300', new Font('Open Sans', 'condensed', '300', 'italic')],
  ['Arial 75% bold', new Font('Arial', '75%', 'bold')],
  ['Arial ultra-condensed normal 700', new Font('Arial', 'ultra-condensed', '700', 'normal')],
  ['Roboto Condensed', new Font('Roboto Condensed')],
])('reads the font %s and writes it again', (text, font) => {
  expect(TypeConversionService.convert(text, Font)).toEqual(font);
  expect(TypeConversionService.convert(font, String)).toBe(text);
});

it('takes a complete font record only', () => {
  const record = { family: 'Arial', stretch: 'normal', style: 'italic', weight: '400' };
  expect(TypeConversionService.convert(record, Font)).toEqual(
    new Font('Arial', 'normal', '400', 'italic'),
  );
  expect(Font.canConvertFrom({ ...record, weight: '' })).toBe(false);
});

it('resolves a relative path against the page', () => {
  // The URL class puts the scheme in lower case and encodes the space.
  expect(String(new Path('HTTPS://host/a b'))).toBe('https://host/a%20b');
  expect(String(new Path('a/b.png'))).toBe(new URL('a/b.png', location.href).href);
  expect(() => new Path('http://')).toThrow();
});

import { KeyboardLayouts } from './keyboard-layouts';
import { findDualLayout, findLayout, findPad } from './layout-lookup';

it('has 38 layouts of five rows, whose modes agree in their keys per row', () => {
  const layouts = new KeyboardLayouts().get();
  const count = (rows: readonly string[]) => rows.map((row) => row.split(' ').length);
  expect(layouts.size).toBe(38);
  for (const [key, { layout }] of layouts) {
    const expected = count(layout.normal);
    expect(expected, key).toHaveLength(5);
    expected[3] += key.startsWith('Chinese') ? 2 : 0;
    for (const rows of [layout.shift, layout.alt, layout['alt-shift']].filter((mode) => !!mode)) {
      expect(count(rows), key).toEqual(expected);
    }
  }
});

it.each([
  ['en-GB', 'ms-United Kingdom'],
  ['FR-ca', 'ms-French'],
  ['nb-NO', 'ms-Norwegian'],
  ['th', 'ms-Thai Kedmanee'],
  ['el', 'ms-US-International'],
])('gives a browser in %s the layout %s', (language, name) => {
  vi.spyOn(navigator, 'language', 'get').mockReturnValue(language);
  expect(findLayout('Local')?.name).toBe(name);
});

it('trades the tab for an "@", writes decimals as the language does, and puts the pad beside the letters', () => {
  expect(findLayout('USInternational')?.normal[1]).toBe('q w e r t y u i o p [ ] @');
  expect(findLayout('Klingon')).toBeUndefined();
  expect(findPad('Swiss German').normal[4]).toContain('{numpad0} , ');
  expect(findDualLayout('German')?.normal[4]).toContain('{numpad0} {numpaddecimal}');
  expect(findDualLayout('ChineseBopomofo')?.shift).toEqual([]);
});

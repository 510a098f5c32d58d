/*
 * Holds the shapes of the layouts against a table and checks how a language leads to a layout, a
 * pad or both together. The lookups run on the real records, with just the browser's language
 * replaced.
 */
import { KeyboardLayouts } from './keyboard-layouts';
import { findDualLayout, findLayout, findPad } from './layout-lookup';

/** Modes and keys per row of the physical keyboards. */
const shapes = [
  ['normal', '4 4 4 4 4', 'NUMPAD'],
  ['normal shift', '14 14 12 12 3', 'Arabic ThaiPattachote ThaiKedmanee'],
  ['normal shift', '14 14 12 13 3', 'Bulgarian Persian Russian'],
  ['normal alt alt-shift', '14 14 12 10 5', 'ChineseBopomofo ChineseChaJei'],
  ['normal shift alt', '14 14 12 13 5', 'Canadian Dutch Finnish Hebrew Slovak'],
  ['normal shift alt', '14 13 13 13 5', 'Danish French German Greek Hungarian LatinAmerican'],
  ['normal shift alt', '14 13 13 13 5', 'Norwegian Polish Portuguese Spanish Swedish SwissGerman'],
  ['normal shift alt', '14 13 13 14 5', 'PortugueseBrazilian'],
  ['normal shift alt alt-shift', '14 14 12 13 3', 'Croatian'],
  ['normal shift alt alt-shift', '14 14 12 12 5', 'Hindi JapaneseHiragana Korean'],
  ['normal shift alt alt-shift', '14 13 13 13 5', 'Italian Turkish TurkishQ'],
  ['normal shift alt alt-shift', '14 14 12 13 5', 'Lithuanian Romanian UnitedKingdom'],
  ['normal shift alt alt-shift', '14 13 13 12 5', 'USInternational'],
];

it('has 38 layouts, each with the modes and keys of its keyboard', () => {
  const layouts = new KeyboardLayouts().get();
  expect(layouts.size).toBe(38);
  for (const [key, { layout }] of layouts) {
    // A layout that no shape names makes this destructuring throw, so a new one needs its place in
    // the table.
    const [modes, counts] = shapes.find(([, , keys]) => keys.split(' ').includes(key))!;
    for (const mode of ['normal', 'shift', 'alt', 'alt-shift'] as const) {
      // The Chinese layouts have Shift keys only with AltGr.
      const expected = mode === 'normal' ? counts : counts.replace('10', '12');
      // A missing mode yields undefined on both sides, so a mode that the table does not list
      // fails the test as well.
      expect(layout[mode]?.map((row) => row.split(' ').length).join(' '), `${key} ${mode}`).toBe(
        modes.split(' ').includes(mode) ? expected : undefined,
      );
    }
  }
});

// "en-GB" goes by its alias "en-uk", "FR-ca" falls back to "fr", and "nb-NO" to "nb" and from
// there to "no". "el" has no entry, so it gets the default.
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
  // The pad beside the letters keeps its decimal key, even for a language that findPad gives a
  // comma.
  expect(findDualLayout('German')?.normal[4]).toContain('{numpad0} {numpaddecimal}');
  expect(findDualLayout('ChineseBopomofo')?.shift).toEqual([]);
});

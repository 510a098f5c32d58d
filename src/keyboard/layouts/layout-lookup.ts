/*
 * Finds the layout for a language and fits it to the on-screen keyboard, as letters, as the pad or
 * as both side by side. Names lose a blank to match the keys of the records, and "Local" is
 * resolved through the browser's language tag. Changed rows are built anew, so the shared records
 * stay as they were loaded.
 */
import {
  commaDecimalSeparatorLayouts,
  type KeyboardLayout,
  KeyboardLayouts,
  languageLayoutNames,
  numericPad,
} from './keyboard-layouts';

export type DualKeyboardLayout = Record<'normal' | 'shift' | 'alt' | 'altShift', string[]>;

const keyboardLayouts = new KeyboardLayouts();
const languageAliases = new Map([
  ['en-gb', 'en-uk'],
  ['nb', 'no'],
  ['nn', 'no'],
]);

/** By its key, or "Local" for that of the browser's language. Forms need an "@" more than a tab. */
export function findLayout(language: string): KeyboardLayout | undefined {
  const key = toKey(language);
  const layout = keyboardLayouts.get(key === 'Local' ? findLocalKey() : key)?.layout;
  return (
    layout && {
      ...layout,
      normal: replaceTab(layout.normal, '@'),
      shift: layout.shift && replaceTab(layout.shift, '{empty}'),
    }
  );
}

/** The pad, with the decimal sign that is written in the language. */
export function findPad(language = ''): KeyboardLayout {
  return commaDecimalSeparatorLayouts.includes(toKey(language))
    ? { ...numericPad, normal: numericPad.normal.map((row) => row.replace('{numpaddecimal}', ',')) }
    : numericPad;
}

/** The letters with the pad beside them. */
export function findDualLayout(language: string): DualKeyboardLayout | undefined {
  const layout = findLayout(language);
  // Joins rows of the same index, so the pad needs a row for each one of the letters. A mode that
  // the layout lacks becomes an empty list.
  const withPad = (rows: readonly string[] = []) =>
    rows.map((row, index) => `${row} ${numericPad.normal[index]}`);
  return (
    layout && {
      normal: withPad(layout.normal),
      shift: withPad(layout.shift),
      alt: withPad(layout.alt),
      altShift: withPad(layout['alt-shift']),
    }
  );
}

function toKey(language: string): string {
  return language.replace(' ', '');
}

function findLocalKey(): string {
  const tag = navigator.language.toLowerCase();
  const find = (code: string) => languageLayoutNames.get(languageAliases.get(code) ?? code);
  // The whole tag goes first: "en-ca" finds Canadian, where "en" alone would give USInternational.
  return find(tag) ?? find(tag.split('-')[0]) ?? 'USInternational';
}

function replaceTab(rows: readonly string[], lastKey: string): string[] {
  // The new key goes to the end of the row, so the number of keys stays the same. "{empty}" fills
  // the place under Shift without typing anything.
  return rows.map((row) =>
    row.includes('{tab} ') ? `${row.replace('{tab} ', '')} ${lastKey}` : row,
  );
}

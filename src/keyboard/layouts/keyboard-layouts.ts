/*
 * Gives typed access to the layouts in the JSON records and holds two tables about them. One leads
 * from a language code to the key of a record, the other lists the layouts whose pad writes a
 * comma. Both use keys without blanks, so a name has to be brought to that form before it is
 * compared.
 */
import records from './layouts.json';

/** Five rows a mode. Blanks part the keys of a row: characters, and function keys in braces. */
export interface KeyboardLayout {
  /**
   * Not the key of its record: "ms-Thai Kedmanee" stands under "ThaiKedmanee".
   */
  readonly name: string;
  readonly lang?: readonly string[];
  readonly rtl?: boolean;
  readonly normal: readonly string[];
  /**
   * A mode that the keyboard lacks is left out, as on the pad, which has just "normal".
   */
  readonly shift?: readonly string[];
  readonly alt?: readonly string[];
  readonly 'alt-shift'?: readonly string[];
}

interface LayoutRecord {
  readonly layout: KeyboardLayout;
}

export const usInternational = records.USInternational.layout;
export const numericPad = records.NUMPAD.layout;

/** The national layouts and the numeric pad. */
export class KeyboardLayouts {
  readonly layouts: ReadonlyMap<string, LayoutRecord> = new Map(Object.entries(records));

  get(): ReadonlyMap<string, LayoutRecord>;
  get(key: string): LayoutRecord | undefined;
  get(key?: string) {
    return key === undefined ? this.layouts : this.layouts.get(key);
  }
}

/**
 * The codes are in small letters, as findLocalKey lowers the browser's tag before it looks here.
 */
export const languageLayoutNames: ReadonlyMap<string, string> = new Map(
  Object.entries({
    ar: 'Arabic',
    bg: 'Bulgarian',
    da: 'Danish',
    de: 'German',
    en: 'USInternational',
    'en-ca': 'Canadian',
    'en-uk': 'UnitedKingdom',
    es: 'Spanish',
    fa: 'Persian',
    fi: 'Finnish',
    fr: 'French',
    he: 'Hebrew',
    hi: 'Hindi',
    hr: 'Croatian',
    hu: 'Hungarian',
    it: 'Italian',
    ja: 'JapaneseHiragana',
    ko: 'Korean',
    nl: 'Dutch',
    no: 'Norwegian',
    pl: 'Polish',
    pt: 'Portuguese',
    ro: 'Romanian',
    ru: 'Russian',
    sk: 'Slovak',
    sv: 'Swedish',
    th: 'ThaiKedmanee',
    tr: 'Turkish',
    zh: 'ChineseBopomofo',
  }),
);

export const commaDecimalSeparatorLayouts: readonly string[] = [
  'Bulgarian',
  'Croatian',
  'German',
  'French',
  'Greek',
  'Hungarian',
  'Italian',
  'Norwegian',
  'Polish',
  'Portuguese',
  'PortugueseBrazilian',
  'Romanian',
  'Russian',
  'Slovak',
  'Spanish',
  'Swedish',
  'SwissGerman',
  'Turkish',
  'TurkishQ',
];

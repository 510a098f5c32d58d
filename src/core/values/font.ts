/*
 * Reads a font from one line of text or from a record, and writes it back as text with the parts
 * that are set.
 */
import type { ValueType } from './value-type';

const parts = ['family', 'stretch', 'style', 'weight'] as const;

/** Fonts of converted experiences write "ultra-condensed", others "ultracondensed". */
const stretch = '(?:(?:ultra|semi|extra)-?)?(?:normal|condensed|expanded)|\\d{1,3}%';
/**
 * The family is matched lazily, so trailing words go to the other parts where they fit. Stretch is
 * tried first: in "Arial normal" the word is the stretch, not the style or weight. As the other
 * parts are optional, a text of any form matches.
 */
const fontText = new RegExp(
  `^(.*?)(?: (${stretch}))?(?: (normal|italic))?(?: (normal|bold|\\d{3}))?$`,
  's',
);

export class Font {
  static readonly className = 'Font';

  constructor(
    public family?: string,
    public stretch?: string,
    public weight?: string,
    public style?: string,
  ) {}

  /** A text, or a record of all four parts. */
  static canConvertFrom(value: unknown): boolean {
    return typeof value === 'string' || isFontRecord(value);
  }

  static convertFrom(value: unknown): Font {
    if (isFontRecord(value)) {
      return new Font(value.family, value.stretch, value.weight, value.style);
    }
    const [, family, stretch, style, weight] = fontText.exec(String(value)) ?? [];
    // The text has style before weight, but the constructor takes weight before style.
    return new Font(family, stretch, weight, style);
  }

  canConvertTo(type: ValueType): boolean {
    return type === String || type === Font;
  }

  convertTo(type: ValueType): unknown {
    return type === String ? this.toString() : this;
  }

  toString(): string {
    return parts
      .map((part) => this[part])
      .filter(Boolean)
      .join(' ');
  }
}

function isFontRecord(value: unknown): value is Record<(typeof parts)[number], string> {
  return (
    typeof value === 'object' &&
    value !== null &&
    parts.every((part) => Boolean((value as Record<string, unknown>)[part]))
  );
}

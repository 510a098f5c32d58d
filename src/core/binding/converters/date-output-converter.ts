/*
 * Formats a date text in a chosen language, or gives the input back when the format does not
 * apply. The language is prepared first, because that can load it or change the library's default;
 * the text is then read and written by the date library.
 */
import { Parameter } from '../../declaration/parameters';
import { Converter, type Given } from './converter';
import { formatDate, prepareLocale } from './date-library';

/** A word such as "today" is no format, though some of its letters are tokens. */
const plainWord = /^(?=.*[bcefijnpqrtuvy])[a-z]+$/;

export class DateOutputConverter {
  @Converter({ displayName: 'Date Format', description: 'Change how a date is displayed' })
  static async dateOutput(
    @Parameter({
      name: 'input',
      displayName: 'Input',
      description: 'The input value.',
      type: String,
    })
    input: Given<string>,
    @Parameter({
      name: 'format',
      displayName: 'Format',
      description:
        'Specifies the format to use for the conversion. See the next section below for how to specify a format.',
      type: String,
    })
    format?: Given<string>,
    @Parameter({
      name: 'language',
      displayName: 'Language',
      description: 'Language: Specifies the language to be used.',
      type: String,
    })
    language?: Given<string>,
  ): Promise<string | null> {
    let locale: string | undefined;
    try {
      // A missing language is looked up as an empty name, fails like an unknown one and leaves
      // `locale` undefined, so the default applies.
      locale = await prepareLocale(language ?? '');
    } catch {
      console.warn('Locale could not be load.');
    }
    // Null stays null, while an undefined or empty input gives an empty text.
    if (!input) {
      return input === null ? null : '';
    }
    if (!format || plainWord.test(format)) {
      return input;
    }
    const text = formatDate(input, format, locale);
    // A result equal to the format, as for "-", means that no token was replaced, so the input is
    // shown instead.
    return text === format ? input : text;
  }
}

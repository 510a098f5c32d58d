import numeral from 'numeral';
import 'numeral/locales';
import { Parameter } from '../../declaration/parameters';
import { deploymentSettings } from '../../environment/deployment-settings';
import { isPresent } from '../../utils/is-present';
import { Converter, type Given } from './converter';

const help = `${deploymentSettings.help}/converters/number-format`;

const languageAliases: ReadonlyMap<string, string> = new Map([
  ['en-us', 'en'],
  ['be-nl', 'nl-be'],
  ['es-sp', 'es-es'],
]);

export class ComputeOutputConverter {
  @Converter({
    displayName: 'Number Format',
    description: `Format a number. Click [url=${help}]here[/url] for help.`,
  })
  static computeOutput(
    @Parameter({
      name: 'input',
      displayName: 'Input',
      description: 'The input value.',
      type: Number,
    })
    input: Given<number>,
    @Parameter({
      name: 'format',
      displayName: 'Format',
      description: 'Format value.',
      type: String,
      defaultValue: '0.00',
    })
    format?: Given<string>,
    @Parameter({
      name: 'language',
      displayName: 'Language',
      description: 'Language value.',
      type: String,
      defaultValue: 'en-us',
    })
    language?: Given<string>,
  ): string {
    if (!isPresent(input)) {
      return '';
    }
    if (language) {
      selectLocale(languageAliases.get(language) ?? language);
    }
    return format ? numeral(input).format(format, roundShifted) : String(input);
  }
}

/** It stays selected, for numbers without a language too. */
function selectLocale(name: string): void {
  const isKnown = Object.hasOwn(numeral.locales, name.toLowerCase());
  numeral.locale(isKnown ? name : 'en');
}

/**
 * To round to two decimals, the library passes the number as text with "e+2" behind it. Tiny and huge
 * numbers have an exponent already, as in "5.5e-17e+2", and would be shown as "NaN".
 */
function roundShifted(shifted: number | string): number {
  const [digits, ...exponents] = String(shifted).split('e');
  const exponent = exponents.reduce((sum, part) => sum + Number(part), 0);
  return Math.round(Number(`${digits}e${exponent}`));
}

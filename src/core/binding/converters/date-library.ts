import dayjs, { type Dayjs } from 'dayjs';
import advancedFormat from 'dayjs/plugin/advancedFormat';
import isoWeek from 'dayjs/plugin/isoWeek';
import localizedFormat from 'dayjs/plugin/localizedFormat';
import timezone from 'dayjs/plugin/timezone';
import weekOfYear from 'dayjs/plugin/weekOfYear';
import weekYear from 'dayjs/plugin/weekYear';

dayjs.extend(isoWeek);
dayjs.extend(weekOfYear);
dayjs.extend(weekYear);
dayjs.extend(timezone);
dayjs.extend(advancedFormat);
// After the others, because the long forms that it writes out may contain their tokens.
dayjs.extend(localizedFormat);

interface Locale {
  name: string;
  load: () => Promise<unknown>;
}

const spanish: Locale = { name: 'es', load: () => import('dayjs/locale/es') };

/** By the language that authors choose, in lower case. */
const locales: ReadonlyMap<string, Locale> = new Map<string, Locale>([
  ['ar', { name: 'ar', load: () => import('dayjs/locale/ar') }],
  ['ar-ma', { name: 'ar-ma', load: () => import('dayjs/locale/ar-ma') }],
  ['ar-sa', { name: 'ar-sa', load: () => import('dayjs/locale/ar-sa') }],
  ['cs', { name: 'cs', load: () => import('dayjs/locale/cs') }],
  ['da', { name: 'da', load: () => import('dayjs/locale/da') }],
  ['de', { name: 'de', load: () => import('dayjs/locale/de') }],
  ['el', { name: 'el', load: () => import('dayjs/locale/el') }],
  ['en-au', { name: 'en-au', load: () => import('dayjs/locale/en-au') }],
  ['en-ca', { name: 'en-ca', load: () => import('dayjs/locale/en-ca') }],
  ['en-gb', { name: 'en-gb', load: () => import('dayjs/locale/en-gb') }],
  ['en-us', { name: 'en', load: () => import('dayjs/locale/en') }],
  ['es-ar', spanish],
  ['es-es', spanish],
  ['es-mx', { name: 'es-mx', load: () => import('dayjs/locale/es-mx') }],
  ['fi', { name: 'fi', load: () => import('dayjs/locale/fi') }],
  ['fr-ca', { name: 'fr-ca', load: () => import('dayjs/locale/fr-ca') }],
  ['fr-fr', { name: 'fr', load: () => import('dayjs/locale/fr') }],
  ['he', { name: 'he', load: () => import('dayjs/locale/he') }],
  ['hi', { name: 'hi', load: () => import('dayjs/locale/hi') }],
  ['it', { name: 'it', load: () => import('dayjs/locale/it') }],
  ['ja', { name: 'ja', load: () => import('dayjs/locale/ja') }],
  ['ko-kr', { name: 'ko', load: () => import('dayjs/locale/ko') }],
  ['nl', { name: 'nl', load: () => import('dayjs/locale/nl') }],
  ['pt', { name: 'pt', load: () => import('dayjs/locale/pt') }],
  ['pt-br', { name: 'pt-br', load: () => import('dayjs/locale/pt-br') }],
  ['ru-ru', { name: 'ru', load: () => import('dayjs/locale/ru') }],
  ['sv-se', { name: 'sv', load: () => import('dayjs/locale/sv') }],
  ['zh-cn', { name: 'zh-cn', load: () => import('dayjs/locale/zh-cn') }],
  ['zh-hk', { name: 'zh-hk', load: () => import('dayjs/locale/zh-hk') }],
  ['zh-tw', { name: 'zh-tw', load: () => import('dayjs/locale/zh-tw') }],
]);

/**
 * Makes a language ready and gives its name in the library. A language that was ready already becomes
 * the default one, for dates without a language.
 */
export async function prepareLocale(language: string): Promise<string> {
  const locale = locales.get(language.toLowerCase());
  if (!locale) {
    throw new Error(`Unknown language "${language}"`);
  }
  if (locale.name in dayjs.Ls) {
    dayjs.locale(locale.name);
  } else {
    await locale.load();
  }
  return locale.name;
}

/** Without a locale, the default one holds. A text that is no date gives "Invalid Date". */
export function formatDate(text: string, format: string, locale?: string): string {
  const date = readDate(text);
  return (locale ? date.locale(locale) : date).format(format);
}

function readDate(text: string): Dayjs {
  // The library would take the first four digits of these milliseconds for a year.
  if (/^\d{13}$/.test(text)) {
    return dayjs(Number(text));
  }
  const date = dayjs(text);
  if (date.isValid()) {
    return date;
  }
  if (/^\d{1,15}$/.test(text)) {
    return dayjs(Number(text));
  }
  return text.includes('at ') ? dayjs(text.replace('at ', '')) : date;
}

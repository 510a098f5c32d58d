/*
 * Calls the converters that the index registers directly, without bindings, and compares their
 * results. A helper looks each one up by name and converts the arguments as its metadata declares,
 * so the tables can hold raw values as an author would configure them. The number and date
 * libraries keep the language selected last, which makes the order of calls matter in the tests
 * about languages.
 */
import { MetadataService } from '../../declaration/metadata-service';
import type { PositionMap } from '../../declaration/metadata-store';
import { deploymentSettings } from '../../environment/deployment-settings';
import { PropagatingProperty } from '../../observation/propagating-property';
import { TypeConversionService } from '../../values/type-conversion-service';
import type { ValueType } from '../../values/value-type';
import { PropertyWrapper } from '../property-wrapper';
import { ConverterService, type ConverterInfo } from './converter-service';
import './index';

/** Brings the arguments to the declared types, as bindings do. */
function convert(name: string, ...args: unknown[]): unknown {
  // The cast hides a missing converter; a wrong name then fails at this destructuring.
  const { ctor, descriptor } = ConverterService.findConverter(name) as ConverterInfo;
  const types = MetadataService.fetchMetadatasFromProperty(ctor, name)['kv:type'] as
    PositionMap<ValueType> | undefined;
  // Arguments that a case leaves out are not converted and reach the operation as undefined, which
  // is why `add` with 5 alone gives NaN while a null counts as 0.
  return descriptor.value(
    ...args.map((argument, i) => TypeConversionService.convert(argument, types?.[i])),
  );
}

// Some cases need a trace. `substring` counts from 1 and includes both ends, so 2 to 4 of "hello"
// is "ell". `replace` takes a regular expression, so an unescaped "." replaces all five
// characters. `linear` maps 0 to 100 and 10 to 200: 5 gives 150, and 15 gives 250 unless the last
// flag limits it to 200. `valueToColors` halves 255 to 7f, limits inputs beyond the ends, and
// gives the middle color when both ends are equal. The tiny remainder of 0.1 + 0.2 - 0.3 has an
// exponent already and still formats as "0.00".
it.each([
  ['concatenate', ['abc', 'de', 'before'], 'deabc'],
  ['concatenate', ['abc', 'de'], 'abcde'],
  ['concatenate', ['abc', null], 'abc'],
  ['concatenate', [null, 'de'], ''],
  ['enclose', [5, '(', ')'], '(5)'],
  ['enclose', [null, '(', ')'], ''],
  ['replace', ['a.b.c', '.', '-'], '-----'],
  ['replace', ['a.b.c', '\\.', '-'], 'a-b-c'],
  ['replace', ['Jean Luc', '(\\w+) (\\w+)', '$2, $1'], 'Luc, Jean'],
  ['replace', ['null', null, '-'], 'null'],
  ['substring', ['hello', 2, 4], 'ell'],
  ['substring', ['hello', 4, 2], 'l'],
  ['substring', ['hello', 0, 10], 'hello'],
  ['itemAt', ['a;b;c', 'semicolon', '2'], 'b'],
  ['itemAt', ['a;b;c', 'semicolon', 4], ''],
  ['itemAt', ['a;b;c', 'semicolon', 0], undefined],
  ['itemAt', ['a;b;c', 'pipe', 1], 'a;b;c'],
  ['toUpperCase', ['jean-luc  picard', 'properName'], 'Jean-luc  Picard'],
  ['toUpperCase', ['jean-luc picard', 'firstLetter'], 'Jean-luc picard'],
  ['toUpperCase', ['straße', 'all'], 'STRASSE'],
  ['toLowerCase', ['ABC'], 'abc'],
  ['add', [null, 5], 5],
  ['add', ['2', 5], 7],
  ['add', [5], NaN],
  ['divide', [1, 0], Infinity],
  ['absolute', ['-3.5'], 3.5],
  ['linear', [5, 0, 100, 10, 200], 150],
  ['linear', [15, 0, 100, 10, 200], 250],
  ['linear', [15, 0, 100, 10, 200, false, true], 200],
  ['linear', [-5, 0, 100, 10, 200, true, false], 100],
  ['linear', [null, 0, 100, 10, 200], undefined],
  ['not', ['false'], true],
  ['not', [''], false],
  ['not', [null], true],
  ['isEqualTo', [true, 1, '1'], true],
  ['isEqualTo', [true, 'ABC', 'abc'], false],
  ['isEqualTo', [undefined, 'ABC', 'abc'], true],
  ['isEqualTo', [false, new PropagatingProperty({}, 'isShown', true, Boolean), 'True'], true],
  ['isEqualTo', [false, undefined, undefined], true],
  ['valueToColors', [0.5, 0, '#FF000000', 1, '#FFFFFFFF'], '#ff7f7f7f'],
  ['valueToColors', [3, 0, '#FF000000', 1, '#80FF0010'], '#80ff0010'],
  ['valueToColors', [7, 2, '#00000000', 2, '#FFFFFFFF'], '#7f7f7f7f'],
  ['valueToColors', ['a', 2, '#00000000', 2, '#FFFFFFFF'], null],
  ['valueToColors', [0.5, 0, 'red', 1, '#FFFFFFFF'], null],
  ['codeToIcon', [113], `${deploymentSettings.weatherIcons}/Minimalist-White/113.png`],
  ['computeOutput', [3.14159, '0.00'], '3.14'],
  ['computeOutput', [0.1 + 0.2 - 0.3, '0.00'], '0.00'],
  ['computeOutput', [3.5], '3.5'],
  ['computeOutput', [null, '0.00'], ''],
] as const)('%s %j gives %j', (name, args, result) => {
  expect(convert(name, ...args)).toEqual(result);
});

// Wrapped data keeps its own type whatever the parameter declares. A plain + would join '12' and 5
// to "125", so the expected 17 shows that the operation itself brings its arguments to numbers.
it.each([
  ['add', ['12', 5], 17],
  ['linear', ['5', '0', '100', '10', '200'], 150],
  ['concatenate', [5, 3], '53'],
  ['enclose', [2, 1, 3], '123'],
  ['replace', [1.5, '\\.', ','], '1,5'],
  ['substring', [20240305, 1, 4], '2024'],
  ['itemAt', ['a;b', 'semicolon', '2'], 'b'],
  ['toUpperCase', [true], 'TRUE'],
  ['toLowerCase', [0], '0'],
  ['not', ['false'], true],
] as const)('%s takes %j from outside, of whatever type, and gives %j', (name, data, result) => {
  // An object with the wrapper's prototype passes for a wrapper by `instanceof` without running
  // its constructor.
  const wrappers = data.map(
    (wrappedData) =>
      Object.create(PropertyWrapper.prototype, { wrappedData: { value: wrappedData } }) as unknown,
  );
  expect(convert(name, ...wrappers)).toBe(result);
});

it('formats numbers in the language that was asked for last', () => {
  const format = (language?: string) => convert('computeOutput', 1234.5, '0,0.00', language);
  // The elements are evaluated from left to right, each with the selection that the one before
  // left. "be-nl" is an alias of "nl-be" and holds for the next call without a language.
  // "constructor" is inherited by every plain object but is no locale of its own, so English is
  // selected and stays.
  expect([format('be-nl'), format(), format('constructor'), format()]).toEqual([
    '1 234,50',
    '1 234,50',
    '1,234.50',
    '1,234.50',
  ]);
});

describe('dateOutput', () => {
  // Without a zone the text is read as local time, so the expected hours hold wherever the tests
  // run. The milliseconds start with a zero to show the padding of SSS.
  const noon = '2024-03-05T12:07:09.040';

  // The plain word "today" and an empty format give the input back. Thirteen digits are read as
  // milliseconds, which lie in 2020, and not as the year 1590. "13" and "31" count as milliseconds
  // too, which "x" writes out again. The "at " in a written date is removed before a second
  // attempt to read it.
  it.each([
    [noon, 'YYYY', 'fr-FR', '2024'],
    [noon, 'dddd Do MMMM [à] HH[h]mm', 'fr-FR', 'mardi 5 mars à 12h07'],
    [
      noon,
      'Do, LL, Q, w, ww, wo, WW, gggg, GGGG, k, SSS',
      'en-US',
      '5th, March 5, 2024, 1, 10, 10, 10th, 10, 2024, 2024, 12, 040',
    ],
    [noon, 'today', 'en-US', noon],
    [noon, '', 'en-US', noon],
    [null, 'YYYY', 'en-US', null],
    [undefined, 'YYYY', 'en-US', ''],
    ['1590000000000', 'YYYY', 'en-US', '2020'],
    ['13', 'x', 'en-US', '13'],
    ['31', 'x', 'en-US', '31'],
    ['March 5, 2024 at 3:07 PM', 'HH:mm', 'en-US', '15:07'],
    ['soon', 'YYYY', 'en-US', 'Invalid Date'],
  ])('of %j as %j in %s gives %j', async (input, format, language, result) => {
    expect(await convert('dateOutput', input, format, language)).toBe(result);
  });

  it('uses the default language, the one asked for again last, in place of an unknown one', async () => {
    const warn = vi.spyOn(console, 'warn').mockReturnValue();
    const month = (language?: string) => convert('dateOutput', noon, 'MMMM', language);
    // Each call is awaited before the next. The first "it" loads the language without making it
    // the default, so the unknown "tlh" falls back to English. The second "it" finds it ready and
    // makes it the default, which the call without a language then uses.
    expect([await month('it'), await month('tlh'), await month('it'), await month()]).toEqual([
      'marzo',
      'March',
      'marzo',
      'marzo',
    ]);
    // One warning is for "tlh" and one for the missing language, which is looked up like an
    // unknown one.
    expect(warn.mock.calls).toEqual(Array(2).fill(['Locale could not be load.']));
    // Makes English the default again, since the library would keep Italian for later dates.
    await month('en-US');
    warn.mockRestore();
  });
});

it('builds the address of an avatar, with what was given', () => {
  const avatar = `${deploymentSettings.avatars}/avatar/0bc83cb571cd1c50ba6f3e8a78ef1346`;
  const email = 'myemailaddress@example.com';
  // An "&" in the fallback image is escaped so that it does not begin another parameter. Null,
  // empty and false options are left out, and without an email there is no address at all.
  expect([
    convert('getAvatar', email, 80),
    convert('getAvatar', email, 80, 'a&b', true),
    convert('getAvatar', email, null, '', false),
    convert('getAvatar', null),
  ]).toEqual([`${avatar}?s=80`, `${avatar}?s=80&d=a%26b&f=y`, `${avatar}?`, null]);
});

it('shortens the whole address, and fails when the service does', async () => {
  const request = vi
    .spyOn(globalThis, 'fetch')
    .mockResolvedValueOnce(new Response('https://s.example/1'));
  expect(await convert('shortenURL', 'https://a.example/?b=1&c=2#d')).toBe('https://s.example/1');
  // Unescaped, the "&" would end the parameter and the "#" would cut off the rest, so the service
  // would get a shorter address.
  expect(request).toHaveBeenCalledWith(
    `${deploymentSettings.urlShortener}/api-create.php?url=https%3A%2F%2Fa.example%2F%3Fb%3D1%26c%3D2%23d`,
  );
  // The body of a failed response is text as well, so the status must be checked before the body
  // is taken for an address.
  request.mockResolvedValueOnce(new Response('Error', { status: 500 }));
  await expect(convert('shortenURL', 'https://a.example')).rejects.toThrow('500');
  // No answer is queued any more: a request for the empty address would go to the real `fetch`.
  expect(await convert('shortenURL', '')).toBe('');
  request.mockRestore();
});

it('evaluates the code of an author with the input in it', async () => {
  const log = vi.spyOn(console, 'error').mockReturnValue();
  // The text "true" arrives in the code as a boolean. Quotes must survive as part of the text, and
  // "$&" must not act as a replacement pattern; that input has 8 characters. A missing input
  // becomes the empty text.
  const results = await Promise.all([
    convert('eval', 'true', 'INPUT === true ? "yes" : "no"'),
    convert('eval', 'say "$&"', 'INPUT + INPUT.length'),
    convert('eval', undefined, 'INPUT === ""'),
    convert('eval', 'a', 'missing(INPUT)'),
    convert('eval', 'a', ''),
  ]);
  expect(results).toEqual(['yes', 'say "$&"8', true, null, null]);
  // Empty code gives null without an error, so the single log entry comes from the call to the
  // undefined function.
  expect(log).toHaveBeenCalledExactlyOnceWith(
    'Error in EvalConverter: ',
    expect.any(ReferenceError),
  );
  log.mockRestore();
});

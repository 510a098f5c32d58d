/*
 * Answers yes-or-no questions about bound values: the negation of one, and the equality of two.
 * Both rely on TypeConversionService, except that the case-sensitive comparison leaves conversion
 * to JavaScript's own ==.
 */
import { Parameter } from '../../declaration/parameters';
import { TypeConversionService } from '../../values/type-conversion-service';
import { Converter, type Given } from './converter';

export class NotConverter {
  @Converter({ displayName: 'Not' })
  static not(
    @Parameter({
      name: 'input',
      displayName: 'Input',
      description: 'The input value.',
      type: Boolean,
    })
    input: Given<boolean>,
  ): boolean {
    return !TypeConversionService.convertToBoolean(input);
  }
}

export class IsEqualToConverter {
  @Converter({ displayName: 'IsEqualTo', description: 'Compare two values' })
  static isEqualTo(
    @Parameter({
      name: 'caseSensitive',
      displayName: 'Case Sensitive',
      description: 'Boolean to know if the comparison should be case sensitive.',
      type: Boolean,
    })
    caseSensitive: Given<boolean>,
    @Parameter({ name: 'input', displayName: 'Input', description: 'The text to use.' })
    input: unknown,
    @Parameter({
      name: 'valueToTest',
      displayName: 'Value To Test',
      description: 'The value to compare to the input.',
    })
    valueToTest: unknown,
  ): boolean {
    // An absent flag counts as false, so letter case matters only when that is asked for.
    if (caseSensitive) {
      // Loose on purpose: the number 1 and the text "1" are the same to an author.
      return input == valueToTest;
    }
    // Both sides become lower-case text, so Yes equals YES. The outer String is needed because
    // toLowerCase would throw on a conversion result that is not text.
    const [first, second] = [input, valueToTest].map((value) =>
      String(TypeConversionService.convert(value, String)).toLowerCase(),
    );
    return first === second;
  }
}

/*
 * Offers bindings operations on text: joining, replacing, cutting out and changing case. Each
 * method works on its arguments alone and returns its result without keeping anything. Absent
 * arguments go through toText, which makes them empty text, so that null and undefined do not show
 * up as words. Positions in the text count from 1 for authors and are shifted to JavaScript's
 * count from 0.
 */
import { Parameter, type ParameterOptions } from '../../declaration/parameters';
import { isPresent } from '../../utils/is-present';
import { Converter, type Given } from './converter';

/**
 * Only Before is compared with; an absent or unknown position acts like After.
 */
export enum ConcatenatePosition {
  Before = 'before',
  After = 'after',
}

/**
 * All has no case of its own in toUpperCase and falls under the default there, as an absent or
 * unknown value does.
 */
export enum UpperCaseApplyTo {
  All = 'all',
  FirstLetter = 'firstLetter',
  /** The first letter of each word. */
  ProperName = 'properName',
}

/**
 * Separators are chosen by name. A name that is not listed, even "," itself, finds no character,
 * and itemAt then leaves the text whole.
 */
const separators: ReadonlyMap<Given<string>, string> = new Map([
  ['blank', ' '],
  ['comma', ','],
  ['semicolon', ';'],
  ['dash', '-'],
  ['pipe', '|'],
  ['underscore', '_'],
]);

const textInput: ParameterOptions = {
  name: 'input',
  displayName: 'Input',
  description: 'The text to use.',
  type: String,
};

export class ConcatenateConverter {
  @Converter({
    displayName: 'Concatenate',
    description: 'Concatenates the original text with the new text below.',
  })
  static concatenate(
    @Parameter({ ...textInput, description: 'The input to concatenate.' })
    input: Given<string>,
    @Parameter({
      name: 'text',
      displayName: 'Text',
      description: 'Text to concatenate.',
      type: String,
    })
    text: Given<string>,
    @Parameter({
      name: 'position',
      displayName: 'Position',
      description: 'To position of the text to concatenate.',
      type: ConcatenatePosition,
    })
    position?: Given<string>,
  ): string {
    // An absent input gives empty text even if there is text to add, so the addition never stands
    // alone.
    if (!isPresent(input)) {
      return '';
    }
    const added = toText(text);
    return position === ConcatenatePosition.Before ? added + input : input + added;
  }
}

export class EncloseConverter {
  @Converter({
    displayName: 'Enclose',
    description: 'Encloses the original text between the texts specified below.',
  })
  static enclose(
    @Parameter({ ...textInput, description: 'The input to enclose.' })
    input: Given<string>,
    @Parameter({
      name: 'before',
      displayName: 'Before',
      description: 'The text to use before the input.',
      type: String,
    })
    before: Given<string>,
    @Parameter({
      name: 'after',
      displayName: 'After',
      description: 'The text to use after the input.',
      type: String,
    })
    after: Given<string>,
  ): string {
    // An absent before or after adds nothing, but an absent input drops both: x between ( and )
    // gives (x), null gives empty text.
    return isPresent(input) ? toText(before) + input + toText(after) : '';
  }
}

export class ReplaceConverter {
  @Converter({
    displayName: 'Replace',
    description: 'Replaces all instances of found text with new text.',
  })
  static replace(
    @Parameter(textInput)
    input: Given<string>,
    @Parameter({
      name: 'oldText',
      displayName: 'Old Text',
      description: 'The text to replace.',
      type: String,
    })
    oldText: Given<string>,
    @Parameter({
      name: 'newText',
      displayName: 'New Text',
      description: 'The text to apply.',
      type: String,
    })
    newText: Given<string>,
  ): string {
    const text = toText(input);
    // oldText is the source of a regular expression, so a dot matches nearly any character and
    // newText can refer to groups as $1. Without oldText the text passes unchanged.
    return text && isPresent(oldText)
      ? text.replace(new RegExp(oldText, 'g'), toText(newText))
      : text;
  }
}

export class SubstringConverter {
  @Converter({
    displayName: 'Substring',
    description: 'Extracts a substring from the original text.',
  })
  static substring(
    @Parameter(textInput)
    input: Given<string>,
    @Parameter({
      name: 'startIndex',
      displayName: 'Start Index',
      description: 'The index of the first character to extract',
      type: Number,
    })
    startIndex: number,
    @Parameter({
      name: 'endIndex',
      displayName: 'End Index',
      description: 'The index of the last character to extract.',
      type: Number,
    })
    endIndex: number,
  ): string {
    // Both indexes count from 1 and the end is included, hence only the start is lowered: 2 and 4
    // on Hello give substring(1, 4), which is ell.
    return toText(input).substring(startIndex - 1, endIndex);
  }
}

export class ItemAtConverter {
  @Converter({ displayName: 'ItemAt', description: 'Gets the item at the specified index.' })
  static itemAt(
    @Parameter(textInput)
    input: Given<string>,
    @Parameter({
      name: 'separator',
      displayName: 'Separator',
      description: 'The separator to use to split input.',
      type: String,
    })
    separator: Given<string>,
    @Parameter({
      name: 'index',
      displayName: 'Index',
      description: 'The index of the item in the input.',
      type: Number,
    })
    index: number,
  ): string | undefined {
    const text = toText(input);
    // Empty text is answered before the index is looked at, so here even an unusable index gives
    // empty text.
    if (!text) {
      return '';
    }
    const position = index - 1;
    // Catches 0, negative, fractional and absent indexes; undefined has become not-a-number by
    // now, and null -1.
    if (!Number.isInteger(position) || position < 0) {
      return undefined;
    }
    const character = separators.get(separator);
    const items = character ? text.split(character) : [text];
    // For a,b,c split at comma, index 2 reads items[1], which is b. Index 4 is past the end and
    // gives empty text.
    return items[position] ?? '';
  }
}

export class ToUpperCaseConverter {
  @Converter({
    displayName: 'ToUpperCase',
    description: 'Converts the original text to uppercase letters.',
  })
  static toUpperCase(
    @Parameter(textInput)
    input: Given<string>,
    @Parameter({
      name: 'applyTo',
      displayName: 'Apply To',
      description: 'Uppercase Behavior.',
      type: UpperCaseApplyTo,
    })
    applyTo?: Given<string>,
  ): string {
    const text = toText(input);
    switch (applyTo) {
      case UpperCaseApplyTo.FirstLetter:
        return capitalize(text);
      case UpperCaseApplyTo.ProperName:
        // Splitting at single spaces keeps runs of spaces intact: the empty pieces between them
        // pass through capitalize unchanged and are joined again.
        return text.split(' ').map(capitalize).join(' ');
      default:
        return text.toUpperCase();
    }
  }
}

export class ToLowerCaseConverter {
  @Converter({
    displayName: 'ToLowerCase',
    description: 'Converts the original text to lowercase letters.',
  })
  static toLowerCase(
    @Parameter(textInput)
    input: Given<string>,
  ): string {
    return toText(input).toLowerCase();
  }
}

function toText(argument: unknown): string {
  return isPresent(argument) ? String(argument) : '';
}

/**
 * The rest of the text keeps its case, so mcCoy becomes McCoy. Empty text stays empty, as charAt
 * does not fail on it.
 */
function capitalize(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1);
}

/*
 * Applies one text operation at a time to `text` and puts the result into `output`. The operations
 * read the text through `#source` and hand their result to `#publish`, which stores and tells it
 * and, if asked to overwrite, passes it on to `setText`. Thus several operations can be chained by
 * overwriting, while without it each starts from the same text. The separator of `itemAt` is the
 * one thing remembered between calls.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { isPresent } from '../../core/utils/is-present';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { separatorCharacters } from '../shared/list-separators';

const overwriting = {
  name: 'overwrite',
  displayName: 'Overwrite',
  description: 'Overwrite text.',
  type: Boolean,
};

/**
 * The keys are the patterns that `toUpperCase` accepts. For "hELLO wORLD" they give "HELLO WORLD",
 * "Hello world" and "Hello World". Splitting at single spaces yields empty words between double
 * ones, so joining restores the spacing.
 */
const capitalizations = new Map<string, (text: string) => string>([
  ['all', (text) => text.toUpperCase()],
  ['firstLetter', capitalize],
  ['properName', (text) => text.split(' ').map(capitalize).join(' ')],
]);

/** Joins, replaces, cuts and splits one text. A text without value counts as empty. */
@Asset({ name: 'TextManipulation', behaviors: [] })
export class TextManipulation extends KorvelElement {
  static override readonly className: string = 'TextManipulation';

  @Property({
    displayName: 'text',
    description: 'The text value to manipulate.',
    type: String,
    defaultValue: '',
  })
  text!: string | undefined;

  @Property({
    displayName: 'output',
    description: 'The ouput value.',
    type: String,
    defaultValue: '',
  })
  output!: string | undefined;

  /** Stays from one "ItemAt" to the next. */
  #itemSeparator = ' ';

  get #source(): string {
    return this.text ?? '';
  }

  @Trigger({ name: 'textChanged', displayName: 'Text Changed' })
  textChanged(): void {}

  @Trigger({ name: 'outputChanged', displayName: 'Output Changed' })
  outputChanged(@Parameter({ name: 'output', displayName: 'Output' }) _output: unknown): void {}

  @Action({ displayName: 'Set text' })
  setText(
    @Parameter({ name: 'value', displayName: 'Value', description: 'The value.', type: String })
    value: string | undefined,
  ): void {
    // Raises the trigger even when the new text equals the old one.
    this.text = value;
    this.textChanged();
  }

  @Action({ displayName: 'Concatenate' })
  concatenate(
    @Parameter({ name: 'text', displayName: 'Text', description: 'The text.', type: String })
    text: string | undefined,
    @Parameter(overwriting) overwrite?: boolean,
  ): void {
    this.#publish(this.#source + (text ?? ''), overwrite);
  }

  /** The old text is a pattern, and the new one may name its groups with "$". */
  @Action({ displayName: 'Replace' })
  replace(
    @Parameter({
      name: 'oldText',
      displayName: 'Old text',
      description: 'The old text to replace.',
      type: String,
    })
    oldText: string | undefined,
    @Parameter({
      name: 'newText',
      displayName: 'New text',
      description: 'The new text to apply.',
      type: String,
    })
    newText: string | undefined,
    @Parameter(overwriting) overwrite?: boolean,
  ): void {
    // Without an old text the source is published unchanged, so the output and its trigger still
    // come. The "g" flag replaces each match, not just the first. A pattern that cannot be parsed
    // throws here, before the output is touched.
    const result = isPresent(oldText)
      ? this.#source.replace(new RegExp(oldText, 'g'), newText ?? '')
      : this.#source;
    this.#publish(result, overwrite);
  }

  /** Counts from 1, and includes both ends. */
  @Action({ displayName: 'Substring' })
  substring(
    @Parameter({
      name: 'startIndex',
      displayName: 'Start Index',
      description: 'The start index to use for substring.',
      type: Number,
    })
    startIndex: number,
    @Parameter({
      name: 'endIndex',
      displayName: 'End Index',
      description: 'The index to use to stop substring.',
      type: Number,
    })
    endIndex: number | undefined,
    @Parameter(overwriting) overwrite?: boolean,
  ): void {
    // Only the start is shifted: an end that counts from 1 and is included equals an offset from 0
    // that is excluded, so 2 to 4 of "abcdef" cuts from 1 to 4, "bcd". A null end must become
    // undefined, since `substring` reads null as 0 and 2 to null would give "a" instead of
    // "bcdef".
    this.#publish(this.#source.substring(startIndex - 1, endIndex ?? undefined), overwrite);
  }

  @Action({ displayName: 'ItemAt' })
  itemAt(
    @Parameter({
      name: 'separator',
      displayName: 'Separator',
      description: 'The separator we have to use.',
      type: String,
    })
    separator: string,
    @Parameter({
      name: 'index',
      displayName: 'Index',
      description: 'The index of the word we want to get.',
      type: Number,
    })
    index: number,
    @Parameter(overwriting) overwrite?: boolean,
  ): void {
    // A name that the table does not know keeps the separator of the former call, or the space if
    // there was none.
    this.#itemSeparator = separatorCharacters.get(separator) ?? this.#itemSeparator;
    // Counts from 1. Of "a,b,,c" split at commas, item 3 is the empty text, while items 0 and 5 do
    // not exist and publish undefined.
    this.#publish(this.#source.split(this.#itemSeparator)[index - 1], overwrite);
  }

  @Action({ displayName: 'Clear' })
  clear(): void {
    // Always overwrites, so text and output are both emptied and both triggers are raised.
    this.#publish('', true);
  }

  @Action({ displayName: 'ToLowerCase' })
  toLowerCase(@Parameter(overwriting) overwrite?: boolean): void {
    this.#publish(this.#source.toLowerCase(), overwrite);
  }

  @Action({ displayName: 'ToUpperCase' })
  toUpperCase(
    @Parameter({
      name: 'pattern',
      displayName: 'Pattern',
      description: 'Pattern to use to change text.',
      type: String,
    })
    pattern: string,
    @Parameter(overwriting) overwrite?: boolean,
  ): void {
    const change = capitalizations.get(pattern);
    // An unknown pattern does nothing at all: the output stays and no trigger is raised.
    if (change) {
      this.#publish(change(this.#source), overwrite);
    }
  }

  /**
   * The output is stored before its trigger, and the text changes last, so whoever reacts to
   * `outputChanged` still finds the old text. An undefined result is published like others, and
   * overwriting with it leaves the text without value, which `#source` then reads as empty.
   */
  #publish(result: string | undefined, overwrite?: boolean): void {
    this.output = result;
    this.outputChanged(result);
    if (overwrite) {
      this.setText(result);
    }
  }
}

/**
 * Lowers the rest of the text as well. The empty text stays empty, because `charAt` gives an empty
 * text beyond the end.
 */
function capitalize(text: string): string {
  return text.charAt(0).toUpperCase() + text.slice(1).toLowerCase();
}

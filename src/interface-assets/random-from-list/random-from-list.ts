/*
 * Keeps a set of choices as a single delimited text and publishes one of them, picked at random,
 * as the output. Actions and direct writes both go through the accessors, which store the new text
 * or separator and call `generate` only when the stored value differs. `generate` splits the text
 * afresh on the current character, so the text and that character are all the state a draw depends
 * on.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { isPresent } from '../../core/utils/is-present';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { EListSeparator, separatorCharacters } from '../shared/list-separators';

/** Draws one item from a list that is written as one text, and again whenever the list changes. */
@Asset({ name: 'RandomFromList', behaviors: [] })
export class RandomFromList extends KorvelElement {
  static override readonly className: string = 'RandomFromList';

  @Property({
    displayName: 'Possible values',
    description: 'List of possible values.',
    type: String,
    defaultValue: '',
  })
  _possibilities!: string;

  @Property({
    displayName: 'Separator',
    description: 'Separator to use in the list of possible values.',
    type: String,
    defaultValue: EListSeparator.Comma,
  })
  _separator!: string;

  @Property({
    displayName: 'Result',
    description: 'Current generated RandomFromList value.',
    type: String,
    defaultValue: '',
    readOnly: true,
  })
  output!: string;

  /**
   * Has to fit the default separator, because the setter looks up a character only when the name
   * differs from the stored one.
   */
  #separatorCharacter = ',';

  get possibilities(): string {
    return this._possibilities;
  }

  set possibilities(given: string | null | undefined) {
    const text = TypeConversionService.convert(given, String);
    // Writing the same text again draws nothing; a fresh draw from an unchanged list takes a call
    // of `generate`.
    if (text !== this._possibilities) {
      this._possibilities = typeof text === 'string' ? text : '';
      this.generate();
    }
  }

  get separator(): string {
    return this._separator;
  }

  /** An unknown name keeps the character. */
  set separator(name: string) {
    const before = this._separator;
    this._separator = name;
    if (this._separator !== before) {
      // The character has to change before the draw, which splits with it. The text itself is not
      // rewritten: after a switch from comma to semicolon, 'a;b' is two items instead of one.
      this.#separatorCharacter =
        separatorCharacters.get(this._separator) ?? this.#separatorCharacter;
      this.generate();
    }
  }

  get #items(): string[] {
    // An empty text still splits into one empty item, so a draw from a cleared list gives ''
    // instead of undefined.
    return this.possibilities.split(this.#separatorCharacter);
  }

  @Trigger({ name: 'outputChanged', displayName: 'Output changed' })
  outputChanged(
    @Parameter({
      name: 'output',
      displayName: 'output',
      description: 'New output value',
      type: String,
    })
    _output: string,
  ): void {}

  @Action({ displayName: 'Set Possible Values' })
  setPossibilities(
    @Parameter({ name: 'value', displayName: 'Values', type: String }) value: string,
  ): void {
    this.possibilities = value;
  }

  @Action({ displayName: 'Set Separator' })
  setSeparator(
    @Parameter({ name: 'value', displayName: 'Separator', type: String }) value: string,
  ): void {
    this.separator = value;
  }

  /** Separator and item are written one after the other, so it draws twice. */
  @Action({
    displayName: 'Add an item',
    description: 'Adds a new item to the list of possible values',
  })
  addItemInPossibilities(
    @Parameter({ name: 'item', displayName: 'New item', type: String }) item: string | undefined,
  ): void {
    // Items are compared as texts, so the number 5 is already known in '4,5'. On an empty list ''
    // is known too, since that list reads as one empty item.
    if (!isPresent(item) || this.#items.includes(String(item))) {
      return;
    }
    // The first item of an empty list needs no separator and so draws once. Otherwise the text is
    // 'a;b;' between the two writes, and the first draw picks among 'a', 'b' and ''.
    if (this.possibilities !== '') {
      this.possibilities += this.#separatorCharacter;
    }
    this.possibilities += item;
  }

  @Action({
    displayName: 'Clear the list',
    description: 'Empties the list of all possible values.',
  })
  clearPossibilities(): void {
    this.possibilities = '';
  }

  /** Not declared, but experiences call it by name. */
  generate(): void {
    const items = this.#items;
    // Math.random stays below 1, so the index stays inside the list: with three items, 0.5 gives
    // 1.5 and so index 1.
    this.output = items[Math.floor(items.length * Math.random())];
    // Raised after the output is stored, and also when the same item is drawn again.
    this.outputChanged(this.output);
  }
}

/*
 * Holds the text of an entry field and decides which texts it takes. An assignment to `text` is
 * converted, stripped of line breaks where lines do not wrap, checked for length and characters,
 * and only then stored and announced. The inherited editing part runs the course of focus and
 * calls `isTextValid` for the verdict on the whole text. While a record is being read, the given
 * text is also kept aside and read again at the end, since the properties that decide about it may
 * come later.
 */
import { Action } from '../../core/declaration/action';
import { Inject } from '../../core/declaration/behavior-injection';
import { EElementState } from '../../core/declaration/element-state';
import { LifeCycleHook } from '../../core/declaration/life-cycle-hook';
import { Parameter } from '../../core/declaration/parameters';
import { InternalProperty, Property } from '../../core/declaration/property';
import { LoggerService } from '../../core/logging/logger-service';
import { isPresent } from '../../core/utils/is-present';
import { Color } from '../../core/values/color';
import { Font } from '../../core/values/font';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { TextBehavior } from './text-behavior';
import { TextEditing } from './text-editing';
import {
  ECharacterType,
  EInputType,
  type TextInputFormat,
  textInputFormats,
} from './text-input-formats';

/** The layout of the on-screen keyboard. */
export enum EKeyboardType {
  /**
   * The value is the word 'UNDEFINED', so a test for an absent keyboard does not catch it.
   */
  None = 'UNDEFINED',
  Alphanumeric = 'ALPHANUMERIC',
  Numpad = 'NUMPAD',
  Dualkeyboard = 'DUALKEYBOARD',
}

export enum EHideInstructionMode {
  WhenEnterEditState = 'WhenEnterEditState',
  WhenCharacterIsTyped = 'WhenCharacterIsTyped',
}

/**
 * An element in which visitors type text. It refuses what does not fit while they type, and judges the
 * whole text when they leave.
 */
export interface TextInputBehavior extends TextBehavior, Pick<KorvelElement, 'state'> {}
/**
 * `TextEditing` comes by inheritance and `TextBehavior` by injection. The merged interface above
 * only tells TypeScript of the injected members. Properties that both declare, such as
 * `textMargin` and `isLineWrap`, take their defaults from here.
 */
@Inject({ behaviors: [TextBehavior] })
export class TextInputBehavior extends TextEditing {
  static override readonly className: string = 'TextInputBehavior';

  /**
   * Holds the value behind `text`. Writing to it directly skips the checks and the trigger, which
   * `readTextAgain` does on purpose.
   */
  @Property({
    displayName: 'Text',
    description: 'Indicates the text to display.',
    type: String,
    defaultValue: '',
  })
  _text!: string;

  @Property({
    displayName: 'Edit fill color',
    description: 'Indicates the fill color of the element while editing.',
    type: Color,
    defaultValue: '#cfcfcf',
  })
  editFillColor!: Color;

  @Property({
    displayName: 'Edit outline color',
    description: 'Indicates the outline color of the element while editing.',
    type: Color,
    defaultValue: '#c6c7c8',
  })
  editOutlineColor!: Color;

  @Property({
    displayName: 'Edit outline thickness',
    description: 'Indicates the outline thickness of the element while editing.',
    type: Number,
    defaultValue: 5,
  })
  editOutlineThickness!: number;

  @Property({
    displayName: 'Edit radius',
    description: 'Indicates the radius of the element while editing.',
    type: Number,
    defaultValue: 0,
  })
  editRadius!: number;

  @Property({ displayName: 'Margin', description: 'Margin', type: Number, defaultValue: 4 })
  textMargin!: number;

  @Property({
    displayName: 'Caret color',
    description: 'Indicates the color of the caret.',
    type: Color,
    defaultValue: '#000000',
  })
  caretColor!: Color;

  @Property({
    displayName: 'Selection area color',
    description: 'Indicates the color of the selection area.',
    type: Color,
    defaultValue: '#595959',
  })
  selectionAreaColor!: Color;

  @Property({
    displayName: 'Line wrap',
    description: 'Indicates line is wrap.',
    type: Boolean,
    defaultValue: false,
  })
  isLineWrap!: boolean;

  @Property({
    displayName: 'Min characters',
    description: 'Indicates minimum number of characters in this field.',
    type: Number,
    defaultValue: 0,
  })
  minCharacterNumber!: number;

  @Property({
    displayName: 'Max characters',
    description: 'Indicates maximum number of characters in this field.',
    type: Number,
    defaultValue: 500,
  })
  maxCharacterNumber!: number;

  @Property({
    displayName: 'Instruction Text',
    description: 'Indicates the instruction text.',
    type: String,
    defaultValue: '',
  })
  instructionText!: string;

  @Property({ displayName: 'Font', description: 'Font.', type: Font, defaultValue: '' })
  instructionFont!: Font;

  @Property({
    displayName: 'Font size',
    description: 'Font size.',
    type: Number,
    defaultValue: 25,
    minValue: 0,
  })
  instructionFontSize!: number;

  @Property({
    displayName: 'Font color',
    description: 'Font color.',
    type: Color,
    defaultValue: '#858585',
  })
  instructionFontColor!: Color;

  @Property({ displayName: 'Bold', description: 'Bold.', type: Boolean, defaultValue: false })
  instructionBold!: boolean;

  @Property({ displayName: 'Italic', description: 'Italic.', type: Boolean, defaultValue: true })
  instructionItalic!: boolean;

  @Property({
    displayName: 'Hide instruction',
    description: 'Indicates when the instruction will be hidden.',
    type: EHideInstructionMode,
    defaultValue: EHideInstructionMode.WhenEnterEditState,
  })
  hideInstruction!: EHideInstructionMode;

  @Property({
    displayName: 'Mask',
    description: 'Indicates if password mode is enabled.',
    type: Boolean,
    defaultValue: false,
  })
  isPasswordModeEnabled!: boolean;

  @Property({
    displayName: 'Mask character',
    description: 'Indicates the replacement char for password.',
    type: String,
    defaultValue: '*',
  })
  passwordReplacementChar!: string;

  @Property({
    displayName: 'Visibility time (ms)',
    description:
      'Indicates the elapsed time (in milliseconds) when we display password replacement char.',
    type: Number,
    defaultValue: 2000,
  })
  passwordReplacementCharDisplayTime!: number;

  /**
   * Setting the default value again is no change for the setter, so `textInputFormat` and
   * `inputType` then stay absent.
   */
  @Property({
    displayName: 'Expected format',
    description: 'Indicates the expected character type in this field.',
    type: ECharacterType,
    defaultValue: ECharacterType.Alphanumeric,
  })
  _characterType!: ECharacterType;

  /**
   * Records the latest verdict. `judgeText` writes it through the accessor below, and the choice
   * between the two closing triggers depends on it.
   */
  @Property({
    displayName: 'Text Validated',
    description: 'Text Validated.',
    type: Boolean,
    defaultValue: false,
    readOnly: true,
  })
  _isTextValidated!: boolean;

  @Property({
    displayName: 'Use custom regular expression',
    description: 'Indicates if we use custom regex to validate this field.',
    type: Boolean,
    defaultValue: false,
  })
  useCustomRegex!: boolean;

  @Property({
    displayName: 'Regular expression',
    description: 'Indicates the regex to validate this field.',
    type: String,
    defaultValue: '^([^0-9]*)$',
  })
  _customCharacterTypeRegExp!: string;

  @Property({
    displayName: 'Specific keyboard layout',
    description: 'Indicates if we force, look Keyboard property.',
    type: Boolean,
    defaultValue: false,
  })
  forceKeyboard!: boolean;

  @Property({
    displayName: 'Keyboard layout',
    description: 'Type of keyboard.',
    type: EKeyboardType,
    defaultValue: EKeyboardType.None,
  })
  keyboard!: EKeyboardType;

  @InternalProperty() inputType?: EInputType;

  /** Absent, so that every text fits, until another character type than the default one is set. */
  textInputFormat?: TextInputFormat;
  /**
   * Absent while the default expression stands, and after one that cannot be compiled; the format
   * then judges alone.
   */
  customExpression?: RegExp;
  /** As it was given, by the record or by a binding, while the record is read. */
  textToRead?: string;

  get text(): string {
    return this._text;
  }

  /** A text that is too long, or has a character that does not fit, is refused as a whole. */
  set text(value: string) {
    // The cast does not prove that a string came out, which is why `fitToLines` and `acceptsText`
    // look at the type again.
    const given = TypeConversionService.convert(value, String, this) as string;
    // Kept even if the checks below refuse it now, since a later property of the record may make
    // it acceptable.
    if (this.state !== EElementState.Loaded) {
      this.textToRead = given;
    }
    // Comes before the comparison: without line wrap, 'one\ntwo' given to a field that holds
    // 'onetwo' is no change and raises nothing.
    const text = this.fitToLines(given);
    const formerText = this._text;
    // The comparison stands first because `acceptsText` raises triggers; an unchanged text must
    // not be reported again.
    if (text !== formerText && this.acceptsText(text)) {
      // Stored before the trigger is raised, so that whoever reacts to it already reads the new
      // text.
      this._text = text;
      this.raiseTextChanged(formerText, text);
    }
  }

  get characterType(): ECharacterType {
    return this._characterType;
  }

  set characterType(given: ECharacterType) {
    // Converted before the comparison, since the type may also come from a served value and not as
    // a plain string.
    const type = TypeConversionService.convert(given, String) as ECharacterType;
    if (type !== this._characterType) {
      this._characterType = type;
      const format = textInputFormats.get(type);
      this.inputType = format?.inputType ?? EInputType.Text;
      // A type without an entry in the map gets a plain text field but keeps the former format.
      // The text already held is not checked here; a new format counts from the next assignment or
      // verdict.
      this.textInputFormat = format ?? this.textInputFormat;
    }
  }

  get isTextValidated(): boolean {
    return this._isTextValidated;
  }

  set isTextValidated(isValid: boolean) {
    this._isTextValidated = isValid;
  }

  get customCharacterTypeRegExp(): string {
    return this._customCharacterTypeRegExp;
  }

  /** The default expression is only a suggestion: it does not count until it is replaced. */
  set customCharacterTypeRegExp(expression: string) {
    // Giving the default expression explicitly is no change either, so it stays uncompiled and
    // does not judge.
    if (expression !== this._customCharacterTypeRegExp) {
      this._customCharacterTypeRegExp = expression;
      this.customExpression = compile(expression);
    }
  }

  @Action({
    displayName: 'Enable font size adaptation',
    description: 'Enable the adapt font size behavior.',
  })
  enableAdaptFontSize(): void {
    this.isAdaptFontSize = true;
  }

  @Action({
    displayName: 'Disable font size adaptation',
    description: 'Disable the adapt font size behavior.',
  })
  disableAdaptFontSize(): void {
    this.isAdaptFontSize = false;
  }

  @Action({
    displayName: 'Toggle font size adaptation',
    description: 'Enable the adapt font size behavior if disabled, disable if enabled.',
  })
  toggleAdaptFontSize(): void {
    this.isAdaptFontSize = !this.isAdaptFontSize;
  }

  @Action({ displayName: 'Empty text field', description: 'Empty text field.' })
  emptyField(): void {
    // Goes through the setter, so a field that had text raises TextChanged. The minimum length
    // does not prevent it, since that is a matter for the verdict.
    this.text = '';
  }

  @Action({ displayName: 'Set text', description: 'Set text.' })
  changeText(
    @Parameter({
      name: 'text',
      displayName: 'New text',
      description: 'New text.',
      type: String,
    })
    text: string,
  ): void {
    // The setter applies its rules here as well: without line wrap, 'one\ntwo' ends up as
    // 'onetwo'.
    this.text = text;
  }

  @Action({
    displayName: 'Set minimum size for font size adaptation',
    description: 'Change the minimum font size for the adapt font size behavior.',
  })
  setMinFontSize(
    @Parameter({
      name: 'value',
      displayName: 'Minimum font size',
      description: 'Minimum font size.',
      type: Number,
    })
    value: number,
  ): void {
    this.minFontSize = value;
  }

  /** Only when all of the record is read is it known whether the text keeps its line breaks, and how long it may be. */
  @LifeCycleHook({ hookType: 'element:applyConfiguration' })
  readTextAgain(): void {
    const { textToRead } = this;
    // Cleared in any case, so that a later run of the hook cannot bring back an old text.
    this.textToRead = undefined;
    if (typeof textToRead === 'string' && this.state !== EElementState.Loaded) {
      // Starts from the text as it was given, not from `_text`, which may already have lost its
      // line breaks. With `isLineWrap: true` after the text, the setter stored 'onetwo' and this
      // step restores 'one\ntwo'.
      const text = this.fitToLines(textToRead);
      if (this.acceptsText(text)) {
        // Bypasses the setter, so that reading a record does not count as a change of text. If the
        // text is refused, `_text` keeps what it had.
        this._text = text;
      }
    }
  }

  /**
   * Uses `isLineWrap` as it is at the moment of the call; switching it later does not alter a text
   * that is already stored.
   */
  fitToLines(text: string): string {
    return typeof text === 'string' && !this.isLineWrap ? text.replaceAll('\n', '') : text;
  }

  /** Tells of each character that does not fit. */
  acceptsText(text: string): boolean {
    // What is not a string has no length or characters to check and passes as it is.
    if (typeof text !== 'string') {
      return true;
    }
    // Checked before the characters, so a text that is too long is refused silently, even if it
    // also has misfits.
    if (text.length > this.maxCharacterNumber) {
      return false;
    }
    const character = this.textInputFormat?.character;
    const misfits = character ? Array.from(text).filter((typed) => !character.test(typed)) : [];
    // One trigger for each misfit: '12ab' in a numeric field raises two.
    misfits.forEach(() => {
      this.raiseInvalidCharacterEntered();
    });
    return misfits.length === 0;
  }

  isTextValid(): boolean {
    // Needs a text that is present; `judgeText` makes sure of that before it calls.
    const { length } = this._text;
    // The minimum is checked here and not in `acceptsText`, because a text being typed has to pass
    // through the shorter lengths. The maximum is checked again, since it may have been lowered
    // after the text was stored.
    if (length < this.minCharacterNumber || length > this.maxCharacterNumber) {
      return false;
    }
    // A custom expression replaces the format when it is switched on and could be compiled; the
    // two are not combined. With the switch on and '^A', 'Bar' fails. With the switch on but no
    // compiled expression, the `wholeText` of the format decides.
    const expression =
      (this.useCustomRegex && this.customExpression) || this.textInputFormat?.wholeText;
    // Without any expression the length alone decides. A custom expression counts as fulfilled
    // when it matches somewhere in the text, so one that is meant for the whole needs its own ^
    // and $.
    return !expression || expression.test(this._text);
  }
}

function compile(expression: string): RegExp | undefined {
  try {
    // An absent expression is no error: it gives undefined without a log entry.
    return isPresent(expression) ? new RegExp(expression) : undefined;
  } catch (failure) {
    // Logged and not thrown, so that an expression such as '([a-z' does not stop the element from
    // loading. The setter has already stored the string, which therefore stays readable as it was
    // given.
    LoggerService.error('player', `Fail to read the regular expression '${expression}'.`, failure);
    return undefined;
  }
}

import { Action } from '../../core/declaration/action';
import { Parameter } from '../../core/declaration/parameters';
import { InternalProperty } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { isPresent } from '../../core/utils/is-present';

/**
 * The course of an edit, from the focus to the verdict, and what is told of it. It comes with
 * `TextInputBehavior`, which holds the text and judges it.
 */
export abstract class TextEditing {
  static readonly className: string = 'TextEditing';

  /** Listeners hear of the focus at once: the field and the keyboard follow before the edit goes on. */
  @InternalProperty({ notifyChangesSync: true, affectRendering: true }) _isFocused?: boolean;
  /** Whether the text is being edited, also while the field has lost the focus by accident. */
  @InternalProperty({ notifyChangesSync: true }) keepFocus?: boolean;

  abstract text: string;
  abstract isTextValidated: boolean;

  get isFocused(): boolean | undefined {
    return this._isFocused;
  }

  set isFocused(isFocused: boolean | undefined) {
    if (isFocused === this._isFocused) {
      return;
    }
    this._isFocused = isFocused;
    if (isFocused && !this.keepFocus) {
      this.raiseStartEditing();
      this.keepFocus = true;
    } else if (isPresent(this.text)) {
      this.judgeText();
      // Absent before the first edit.
      if (this.keepFocus === false) {
        this.raiseStopEditing();
        if (this.isTextValidated) {
          this.raiseTextValidated();
        } else {
          this.raiseInvalidTextEntered();
        }
      }
    }
  }

  @Trigger({
    name: 'EnterKeyPressed',
    displayName: 'Enter key pressed',
    description: 'Raised when the Enter key is pressed.',
  })
  raiseEnterKeyPressed(): void {}

  @Trigger({
    name: 'StartEditing',
    displayName: 'Is given focus',
    description: 'Raised when this Text Input asset is selected for text entry.',
  })
  raiseStartEditing(): void {}

  @Trigger({
    name: 'StopEditing',
    displayName: 'Loses focus',
    description: 'Raised when focus moves to a different asset in the scene.',
  })
  raiseStopEditing(): void {}

  @Trigger({
    name: 'TextChanged',
    displayName: 'Text is updated',
    description: 'Raised every time a character is typed into this Text Input asset.',
  })
  raiseTextChanged(
    @Parameter({ name: 'firstParam', displayName: 'Old Value', type: String })
    _formerText: string,
    @Parameter({ name: 'secondParam', displayName: 'New Value', type: String })
    _text: string,
  ): void {}

  @Trigger({
    name: 'TextValidated',
    displayName: 'Validates the entered text',
    description: 'Raised when this Text Input asset loses focus and the text is found to be valid.',
  })
  raiseTextValidated(): void {}

  @Trigger({
    name: 'InvalidCharacterEntered',
    displayName: 'Identifies an invalid character',
    description:
      'Raised as soon as a user types a character outside the scope of the regular expression or expected character format.',
  })
  raiseInvalidCharacterEntered(): void {}

  @Trigger({
    name: 'InvalidTextEntered',
    displayName: 'Identifies invalid text',
    description:
      'Raised when this Text Input asset loses focus. Occurs when overall text violates expected character format or length presets.',
  })
  raiseInvalidTextEntered(): void {}

  @Action({ displayName: 'Enter editing mode', description: 'Enter editing mode.' })
  startEdition(): void {
    this.isFocused = true;
  }

  @Action({ displayName: 'Exit editing mode', description: 'Exit editing mode.' })
  stopEdition(): void {
    this.keepFocus = false;
    this.isFocused = false;
  }

  /** Raises nothing, since the edit may go on. */
  judgeText(): void {
    if (isPresent(this.text)) {
      this.isTextValidated = this.isTextValid();
    }
  }

  abstract isTextValid(): boolean;
}

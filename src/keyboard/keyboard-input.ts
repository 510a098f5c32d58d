/*
 * Carries the tokens of pressed keys into whatever asked for the keyboard, behind one interface
 * with two implementations. toKeyboardInput chooses between an element of the experience and a
 * plain field of a page. For an element, the new text is worked out from its drawn field, given to
 * the element and then copied back to the field. A page's field is left to one FieldEditor, which
 * keeps its state from key to key until release.
 */
import type { KeyboardTriggerBehavior } from '../behaviors/input/keyboard-trigger-behavior';
import { EKeyboardType, type TextInputBehavior } from '../behaviors/text/text-input-behavior';
import { ECharacterType } from '../behaviors/text/text-input-formats';
import type { KorvelElement } from '../runtime/element/korvel-element';
import type { KeyboardRequestor } from '../runtime/experience/virtual-keyboard';
import { writeFieldValue } from '../views/shared/text/field-value';
import { applyKey, FieldEditor, isEnterKey, type TextField } from './field-editor';
import { revealCaret } from './reveal-caret';

type TextInput = KorvelElement & TextInputBehavior & KeyboardTriggerBehavior;

/** What the keyboard types into. */
export interface KeyboardInput {
  readonly requestor: KeyboardRequestor;
  /** Absent for a field of a page. */
  readonly element?: KorvelElement;
  readonly kind: EKeyboardType;
  /** Whether the pad needs a minus key. */
  readonly takesSign?: boolean;
  press(token: string): void;
  release?(): void;
}

/** Fields of pages come from other documents, where `instanceof` fails. */
export function toKeyboardInput(requestor: KeyboardRequestor): KeyboardInput {
  return requestor.subscribeToPropertyChanged
    ? new ElementInput(requestor as TextInput)
    : new PageInput(requestor as TextField);
}

class ElementInput implements KeyboardInput {
  constructor(readonly element: TextInput) {}

  get requestor(): KeyboardRequestor {
    return this.element;
  }

  get kind(): EKeyboardType {
    const { forceKeyboard, keyboard, characterType } = this.element;
    if (forceKeyboard) {
      return keyboard;
    }
    return characterType === ECharacterType.Numeric
      ? EKeyboardType.Numpad
      : EKeyboardType.Alphanumeric;
  }

  press(token: string): void {
    const { element } = this;
    if (isEnterKey(token)) {
      if (element.isLineWrap) {
        // An edit begins with all of the text selected, which Enter must not wipe out.
        this.#edit('\n', { keepsSelection: true });
      }
      element.raiseEnterKeyPressed();
    } else {
      this.#edit(token);
    }
    element.raiseKeyPressed(element.getTriggerKeyName(token));
  }

  /** The field follows at once, not a frame later: the next key may come sooner, and needs its caret. */
  #edit(token: string, { keepsSelection = false } = {}): void {
    const { element } = this;
    const field =
      element.snapshotableComponent?.querySelector<HTMLTextAreaElement>('textarea.text');
    const text = element.text ?? '';
    if (!field) {
      // With no field drawn there is no caret, so applyKey edits at the end of the text.
      element.text = applyKey(token, text)?.text ?? text;
      return;
    }
    writeFieldValue(field, text);
    const { value, selectionStart, selectionEnd } = field;
    // Enter with "abc" selected from 0 to 3 passes 3 for both ends, which gives "abc" and a line
    // break, with the caret at 4.
    const edit = applyKey(
      token,
      value,
      keepsSelection ? selectionEnd : selectionStart,
      selectionEnd,
    );
    if (!edit) {
      return;
    }
    element.text = edit.text;
    // If the element holds on to another text, the field and its caret are left as they are.
    if (element.text === edit.text) {
      field.value = edit.text;
      field.setSelectionRange(edit.caret, edit.caret);
      revealCaret(field);
    }
  }
}

class PageInput implements KeyboardInput {
  readonly #editor: FieldEditor;

  constructor(readonly requestor: TextField) {
    this.#editor = new FieldEditor(requestor);
  }

  get kind(): EKeyboardType {
    // The editor's type stays "number" while the field itself is "text" for something like "12.",
    // so a layout chosen at that moment is still the pad.
    return this.#editor.type === 'number' ? EKeyboardType.Numpad : EKeyboardType.Alphanumeric;
  }

  get takesSign(): boolean {
    // A min of 0 gives false and one of -5 true. Without a min, parseFloat gives NaN, which fails
    // the comparison, so the minus key is offered.
    return !(parseFloat(this.requestor.getAttribute('min') ?? '') >= 0);
  }

  press(token: string): void {
    if (isEnterKey(token)) {
      this.requestor.dispatchEvent(new KeyboardEvent('keyup', { key: 'Enter' }));
      // If the field has the focus, this makes the editor end an open edit, which sends "change"
      // when the text differs.
      this.requestor.blur();
    } else if (this.#editor.press(token)) {
      revealCaret(this.requestor);
    }
  }

  release(): void {
    this.#editor.release();
  }
}

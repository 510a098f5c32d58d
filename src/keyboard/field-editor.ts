export type TextField = HTMLInputElement | HTMLTextAreaElement;

const completeNumber = /^(-?(\d+|\d*\.\d+)(e[-+]?\d+)?)?$/i;
const functionKeyTexts = new Map([
  ['{space}', ' '],
  ['{numpaddecimal}', '.'],
]);

export function isEnterKey(token: string): boolean {
  return token === '{enter}' || token === '{numpadenter}';
}

/** What a key makes of a text whose selection lies from `start` to `end`, and where the caret then stands. */
export function applyKey(
  token: string,
  text: string,
  start = text.length,
  end = start,
): { text: string; caret: number } | undefined {
  const replace = (from: number, typed: string) => ({
    text: text.slice(0, from) + typed + text.slice(end),
    caret: from + typed.length,
  });
  if (token === '{numpadclear}') {
    return { text: '', caret: 0 };
  }
  if (token === '{bksp}' || token === '{backspace}') {
    // A character may take two code units.
    const lastLength = [...text.slice(0, start)].pop()?.length ?? 0;
    return replace(start < end ? start : start - lastLength, '');
  }
  const typed = /^\{\w+\}$/.test(token)
    ? (functionKeyTexts.get(token) ?? /^\{numpad(\d)\}$/.exec(token)?.[1])
    : token;
  return typed ? replace(start, typed) : undefined;
}

/** Types into a text field, which may belong to another document, so that its page hears what it would of real keys. */
export class FieldEditor {
  /** The field's own type, while it is a "text" field in order to show what is no number yet. */
  #ownType: string | undefined;
  #valueBeforeEdit: string | undefined;
  readonly #onBlur = () => this.release();

  constructor(readonly field: TextField) {}

  get type(): string {
    return this.#ownType ?? this.field.type;
  }

  /** Answers whether the key has changed the text. Types without a selection are edited at their end. */
  press(token: string): boolean {
    const { field } = this;
    const { value, maxLength } = field;
    const hasSelection = !this.#ownType && field.selectionStart !== null;
    const selection = hasSelection ? [field.selectionStart ?? 0, field.selectionEnd ?? 0] : [];
    const edit = applyKey(
      this.type === 'number' && token === ',' ? '.' : token,
      value,
      ...selection,
    );
    if (
      !edit ||
      field.readOnly ||
      (maxLength >= 0 && edit.text.length > Math.max(maxLength, value.length))
    ) {
      return false;
    }
    this.#write(edit.text);
    if (field.selectionStart !== null) {
      field.setSelectionRange(edit.caret, edit.caret);
    }
    if (edit.text === value) {
      return false;
    }
    this.#valueBeforeEdit ??= value;
    field.addEventListener('blur', this.#onBlur, true);
    this.#dispatch('input');
    return true;
  }

  /** Ends an edit, as leaving the field does. */
  release(): void {
    const { field } = this;
    const valueBeforeEdit = this.#valueBeforeEdit;
    this.#valueBeforeEdit = undefined;
    field.removeEventListener('blur', this.#onBlur, true);
    if (this.#ownType === 'number') {
      // Else the browser would throw all of "12." away.
      this.#write(field.value.replace(/\.$/, ''));
    }
    this.#restoreType();
    if (valueBeforeEdit !== undefined && valueBeforeEdit !== field.value) {
      this.#dispatch('change');
    }
  }

  #write(text: string): void {
    const { field, type } = this;
    const isValid = type !== 'number' || completeNumber.test(text);
    if (!isValid) {
      this.#ownType = type;
      field.setAttribute('type', 'text');
    }
    // Past the setter that some frameworks put on a field, which would make them ignore the "input" event.
    Reflect.set(Object.getPrototypeOf(field) as object, 'value', text, field);
    if (isValid) {
      this.#restoreType();
    }
  }

  #restoreType(): void {
    if (this.#ownType) {
      this.field.setAttribute('type', this.#ownType);
      this.#ownType = undefined;
    }
  }

  #dispatch(type: 'input' | 'change'): void {
    this.field.dispatchEvent(new Event(type, { bubbles: true }));
  }
}

/*
 * Wraps a simple-keyboard instance so that its keys switch between up to four sets of rows and
 * report presses to a listener as tokens. `show` stores the rows and draws the default mode;
 * releasing a modifier looks up the next mode in a table, and `setMode` draws it if it has rows.
 * Each drawing hands over the rows of the current mode and then marks the modifier keys anew.
 */
import { SimpleKeyboard } from 'simple-keyboard/build/index.modern.esm.js';

type Mode = 'default' | 'shift' | 'alt' | 'altShift';
/** The rows of each mode. A mode without rows can't be reached. */
export type KeyboardModes = Partial<Record<Mode, readonly string[]>>;
export type KeyboardTheme = 'theme' | 'numpad-theme' | 'dual-theme';

interface KeyListener {
  onKeyPress(token: string): void;
  onKeyReleased?(token: string): void;
}

const ACTIVATED_CSS_CLASS = 'activatedKey';
const DISABLED_CSS_CLASS = 'disabledKey';

/**
 * Shift and Alt are independent: each table changes one and keeps the other. From `alt`, Shift
 * leads to `altShift`, and a second Shift leads back to `alt`.
 */
const afterShift: Record<Mode, Mode> = {
  default: 'shift',
  shift: 'default',
  alt: 'altShift',
  altShift: 'alt',
};
const afterAlt: Record<Mode, Mode> = {
  default: 'alt',
  shift: 'altShift',
  alt: 'default',
  altShift: 'shift',
};
const modifiers = new Map([
  ['{shift}', afterShift],
  ['{lock}', afterShift],
  ['{alt}', afterAlt],
]);

/**
 * Draws keys, switches their modes and reports presses; `keyboard-widget.css` is its look. The library's
 * own text and caret are not used: a second copy of the field's would fall behind it.
 */
export class KeyboardWidget {
  readonly #keyboard: SimpleKeyboard;
  #modes: KeyboardModes = {};
  #mode: Mode = 'default';

  /** The library knows the area by its first class. */
  constructor(area: HTMLElement, listener: KeyListener) {
    this.#keyboard = new SimpleKeyboard(area, {
      theme: 'keyboardWidget',
      layout: { default: [] },
      mergeDisplay: true,
      display: { '{shift}': '⇧', '{alt}': 'Alt', '{numpadclear}': 'clear', '{empty}': ' ' },
      buttonTheme: [
        { class: 'numpadColumn1', buttons: '{numpad1} {numpad4} {numpad7}' },
        { class: 'numpadColumn2', buttons: '{numpad2} {numpad5} {numpad8}' },
        { class: 'numpadColumn3', buttons: '{numpad3} {numpad6} {numpad9}' },
      ],
      disableButtonHold: true,
      disableCaretPositioning: true,
      preventMouseDownDefault: true,
      stopMouseDownPropagation: true,
      // The library still collects text from the presses, so it is emptied on each change.
      onChange: () => this.#keyboard.clearInput(),
      onKeyPress: (token: string) => listener.onKeyPress(token),
      onKeyReleased: (token: string) => {
        const mode = modifiers.get(token)?.[this.#mode];
        if (mode) {
          this.setMode(mode);
        }
        listener.onKeyReleased?.(token);
      },
    });
  }

  show(modes: KeyboardModes, theme: KeyboardTheme): void {
    this.#modes = modes;
    // Bypasses `setMode`, which would draw nothing when the mode is already `default`, although
    // the rows are new.
    this.#draw('default', { theme: `keyboardWidget ${theme}` });
  }

  setMode(mode: Mode): void {
    // Without the check for rows, a modifier could lead to a blank keyboard with no key to get
    // back.
    if (mode !== this.#mode && this.#hasRows(mode)) {
      this.#draw(mode);
    }
  }

  destroy(): void {
    this.#keyboard.destroy();
  }

  #draw(mode: Mode, options?: { theme: string }): void {
    this.#mode = mode;
    this.#keyboard.setOptions({
      ...options,
      layoutName: mode,
      layout: { [mode]: [...(this.#modes[mode] ?? [])] },
    });
    // Comes after `setOptions`, which draws the buttons that are marked here.
    this.#mark('{shift}', mode === 'shift' || mode === 'altShift', afterShift[mode]);
    this.#mark('{alt}', mode === 'alt' || mode === 'altShift', afterAlt[mode]);
  }

  #mark(token: string, isActivated: boolean, target: Mode): void {
    // The library gives nothing, one element, or an array when a token occurs more than once, such
    // as Shift on both sides; `flat` makes a list of each.
    for (const key of [this.#keyboard.getButtonElement(token) ?? []].flat()) {
      key.classList.toggle(ACTIVATED_CSS_CLASS, isActivated);
      key.classList.toggle(DISABLED_CSS_CLASS, !this.#hasRows(target));
    }
  }

  #hasRows(mode: Mode): boolean {
    return Boolean(this.#modes[mode]?.length);
  }
}

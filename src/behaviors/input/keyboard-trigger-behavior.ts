import { Parameter } from '../../core/declaration/parameters';
import { EPropagationMode } from '../../core/declaration/tree-event';
import { Trigger, type TriggerOptions } from '../../core/declaration/trigger';

/** The names of special keys in "KeyPressed". */
export enum ETriggerKeyName {
  Space = 'Space',
  Enter = 'Return',
  Backspace = 'Back',
  ArrowLeft = 'Left',
  ArrowRight = 'Right',
  ArrowUp = 'Up',
  ArrowDown = 'Down',
  Home = 'Home',
  End = 'End',
  PageUp = 'PageUp',
  PageDown = 'Next',
}

/** What is read of a key event. Browsers send some without a key when they fill in a form. */
export interface KeyPress {
  readonly key?: string;
  readonly ctrlKey?: boolean;
  readonly shiftKey?: boolean;
  readonly altKey?: boolean;
}

/** From the keys' names in page events, and in braces those of the on-screen keyboard. */
const triggerKeyNames = new Map<string, string>([
  [' ', ETriggerKeyName.Space],
  ['{space}', ETriggerKeyName.Space],
  ['Enter', ETriggerKeyName.Enter],
  ['{enter}', ETriggerKeyName.Enter],
  ['{numpadenter}', ETriggerKeyName.Enter],
  ['Backspace', ETriggerKeyName.Backspace],
  ['{bksp}', ETriggerKeyName.Backspace],
  ['{backspace}', ETriggerKeyName.Backspace],
  ['Left', ETriggerKeyName.ArrowLeft],
  ['ArrowLeft', ETriggerKeyName.ArrowLeft],
  ['{arrowleft}', ETriggerKeyName.ArrowLeft],
  ['Right', ETriggerKeyName.ArrowRight],
  ['ArrowRight', ETriggerKeyName.ArrowRight],
  ['{arrowright}', ETriggerKeyName.ArrowRight],
  ['Up', ETriggerKeyName.ArrowUp],
  ['ArrowUp', ETriggerKeyName.ArrowUp],
  ['{arrowup}', ETriggerKeyName.ArrowUp],
  ['Down', ETriggerKeyName.ArrowDown],
  ['ArrowDown', ETriggerKeyName.ArrowDown],
  ['{arrowdown}', ETriggerKeyName.ArrowDown],
  ['Home', ETriggerKeyName.Home],
  ['{home}', ETriggerKeyName.Home],
  ['End', ETriggerKeyName.End],
  ['{end}', ETriggerKeyName.End],
  ['PageUp', ETriggerKeyName.PageUp],
  ['{pageup}', ETriggerKeyName.PageUp],
  ['PageDown', ETriggerKeyName.PageDown],
  ['{pagedown}', ETriggerKeyName.PageDown],
  ['Dead', '^'],
  ...['é', 'è', 'ù', 'à', 'ç', 'Tab', 'Escape'].map((key) => [key, key] as const),
]);

const keyPressed: TriggerOptions = {
  name: 'KeyPressed',
  displayName: 'Keyboard key(s) pressed',
  description: 'Raised when the specified key or keyboard shortcut is pressed.',
};

const KeysParameter = Parameter({
  name: 'keys',
  displayName: 'Key or keyboard shortcut',
  description: 'Key or keyboard shortcut.',
  type: String,
});

/** An element that tells which keys are pressed. */
export class KeyboardTriggerBehavior {
  static readonly className = 'KeyboardTriggerBehavior';

  @Trigger(keyPressed)
  raiseKeyPressed(@KeysParameter _keys: string): void {}

  @Trigger({ ...keyPressed, propagationMode: EPropagationMode.UntilUsed })
  raiseKeyPressedBubbling(@KeysParameter _keys: string): void {}

  /** A modifier alone raises nothing. With `bubbling`, the parents hear of what the element does not use. */
  raiseKeyboardTrigger(keyPress: KeyPress, bubbling = false): void {
    const { key } = keyPress;
    if (!key || /^(control|shift|alt)$/i.test(key)) {
      return;
    }
    const modifiers = [
      keyPress.ctrlKey ? 'Ctrl+' : '',
      keyPress.shiftKey ? 'Shift+' : '',
      keyPress.altKey ? 'Alt+' : '',
    ].join('');
    const keys = modifiers + this.getTriggerKeyName(key);
    if (bubbling) {
      this.raiseKeyPressedBubbling(keys);
    } else {
      this.raiseKeyPressed(keys);
    }
  }

  getTriggerKeyName(key: string): string {
    return triggerKeyNames.get(key) ?? key.toUpperCase();
  }
}

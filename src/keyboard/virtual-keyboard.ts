import { Asset } from '../core/declaration/asset';
import { InternalProperty } from '../core/declaration/property';
import type { Color } from '../core/values/color';
import { KorvelElement } from '../runtime/element/korvel-element';
import type { KeyboardRequestor } from '../runtime/experience/virtual-keyboard';

/** What the on-screen keyboard's service and view share. As an element, it is moved like any other. */
@Asset({ name: 'VirtualKeyboard', behaviors: [] })
export class VirtualKeyboard extends KorvelElement {
  static override readonly className: string = 'VirtualKeyboard';

  /** The name of a language, or "Local" for that of the device. */
  @InternalProperty() keyboardLanguage?: string;
  @InternalProperty() backgroundColor?: Color;
  /** Where key presses go. */
  @InternalProperty() input?: KeyboardRequestor;
  @InternalProperty() isShown = false;
  /** Whether it is being moved or turned. */
  @InternalProperty() isManipulated = false;
  /** The display scale, for the keys. */
  @InternalProperty() containerScale = 1;

  /** Its own `isShown` only shares the name with the visibility that layers hand down. */
  override setInheritedProperty(name: string, value: unknown): void {
    if (name === 'isShown') {
      this.container?.setInheritedProperty(name, value);
    } else {
      super.setInheritedProperty(name, value);
    }
  }
}

/*
 * Gives an element a pressed state, a switch for enabling it and triggers for press and release.
 * The actions change the same fields that the view can read, and simulateTap runs through a whole
 * press in one call. The enable flag is only stored here; no method checks it.
 */
import { Action } from '../../core/declaration/action';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { Color, SolidColor } from '../../core/values/color';

/** An element that can be pressed. Its view tells it when a visitor does so. */
export class ButtonBehavior {
  static readonly className = 'ButtonBehavior';

  @Property({
    displayName: 'Enable',
    description: 'Enable the button.',
    type: Boolean,
    defaultValue: true,
  })
  enable!: boolean;

  @Property({
    displayName: 'Pressed color',
    description: 'Indicates the color of the veil when button is pressed.',
    type: Color,
    defaultValue: SolidColor.DarkTransparentBlack,
  })
  pressedColor!: Color;

  @Property({
    displayName: 'isPressed',
    description: 'Indicates when button is pressed.',
    type: Boolean,
    defaultValue: false,
  })
  isPressed!: boolean;

  /**
   * The body is empty because the decorator does the work: calling the method raises the trigger.
   */
  @Trigger({
    name: 'Pressed',
    displayName: 'Is pressed',
    description: 'Raised when the button is pressed.',
  })
  raiseButtonPressed(): void {}

  @Trigger({
    name: 'Released',
    displayName: 'Is released',
    description: 'Raised when the button is released.',
  })
  raiseButtonReleased(): void {}

  @Action({ displayName: 'Disable' })
  disableButton(): void {
    // A press under way is not ended by this: isPressed keeps its value and no release is raised.
    this.enable = false;
  }

  @Action({ displayName: 'Enable' })
  enableButton(): void {
    this.enable = true;
  }

  /** Works on a disabled button too. */
  @Action({ displayName: 'Simulate a tap' })
  simulateTap(): void {
    // isPressed is true while Pressed is raised and false again before Released, so a handler of
    // either reads the matching state.
    this.isPressed = true;
    this.raiseButtonPressed();
    this.isPressed = false;
    this.raiseButtonReleased();
  }
}

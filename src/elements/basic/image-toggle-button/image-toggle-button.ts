/*
 * Declares the model of a toggle button with one picture for each combination of checked and
 * pressed. The behaviors supply the state and the view selects the matching picture. Each picture
 * has a default and can be cleared, so an empty value is kept and shows nothing.
 */
import { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { ButtonBehavior } from '../../../behaviors/buttons/button-behavior';
import { FillBehavior } from '../../../behaviors/appearance/fill-behavior';
import { type EHorizontalAlignment, TextBehavior } from '../../../behaviors/text/text-behavior';
import { ToggleButtonBehavior } from '../../../behaviors/buttons/toggle-button-behavior';
import { Asset } from '../../../core/declaration/asset';
import { KorvelElement } from '../../../runtime/element/korvel-element';
import { CenteredAlignmentProperty } from '../shared/button-properties';
import { PictureProperty } from '../shared/picture-property';

/**
 * Merged with the class to type what the behaviors add; change it along with the decorator's list.
 */
export interface ImageToggleButton
  extends
    TextBehavior,
    BackgroundOutlineBehavior,
    ButtonBehavior,
    ToggleButtonBehavior,
    FillBehavior {}

/** A toggle button that shows its state by one of four pictures. */
@Asset({
  name: 'ImageToggleButton',
  behaviors: [
    TextBehavior,
    BackgroundOutlineBehavior,
    ButtonBehavior,
    ToggleButtonBehavior,
    FillBehavior,
  ],
})
export class ImageToggleButton extends KorvelElement {
  static override readonly className: string = 'ImageToggleButton';

  /**
   * Declared here so that the shared decorator for buttons applies to it.
   */
  @CenteredAlignmentProperty horizontalAlignment!: EHorizontalAlignment;

  /**
   * Shown at rest after a toggle to checked. With canBeCleared, assigning an empty string removes
   * the picture instead of keeping the earlier one.
   */
  @PictureProperty({
    displayName: 'ReleasedCheckedImage',
    description: 'Image displayed when the button is checked',
    defaultValue: 'assets/defaultAssets/toggle-button-checked.png',
    canBeCleared: true,
  })
  releasedCheckedImage!: string;

  /**
   * Shown only while a checked button is held down; on release the button becomes unchecked and
   * its released picture takes over.
   */
  @PictureProperty({
    displayName: 'PressedCheckedImage',
    description: 'Image displayed when the button is checked and pressed',
    defaultValue: 'assets/defaultAssets/toggle-button-checked-pressed.png',
    canBeCleared: true,
  })
  pressedCheckedImage!: string;

  /**
   * The picture a new button starts with, as long as it is neither checked nor pressed.
   */
  @PictureProperty({
    displayName: 'ReleasedUncheckedImage',
    description: 'Image displayed when the button is idle',
    defaultValue: 'assets/defaultAssets/toggle-button-released.png',
    canBeCleared: true,
  })
  releasedUncheckedImage!: string;

  /**
   * Shown during the press that leads from unchecked to checked. If it is cleared, the button has
   * no picture during that press, as the view does not fall back to the released one.
   */
  @PictureProperty({
    displayName: 'PressedUncheckedImage',
    description: 'Image displayed when the button is pressed',
    defaultValue: 'assets/defaultAssets/toggle-button-pressed.png',
    canBeCleared: true,
  })
  pressedUncheckedImage!: string;
}

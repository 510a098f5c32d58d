/*
 * Declares the image button's model: two pictures, a text and its alignment, on top of the members
 * that behaviors supply. The view reads these together with the pressed state to choose what to
 * show.
 */
import { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { ButtonBehavior } from '../../../behaviors/buttons/button-behavior';
import { FillBehavior } from '../../../behaviors/appearance/fill-behavior';
import { type EHorizontalAlignment, TextBehavior } from '../../../behaviors/text/text-behavior';
import { Asset } from '../../../core/declaration/asset';
import { Property } from '../../../core/declaration/property';
import { KorvelElement } from '../../../runtime/element/korvel-element';
import { CenteredAlignmentProperty } from '../shared/button-properties';
import { PictureProperty } from '../shared/picture-property';

/**
 * Type side of the behaviors listed in the decorator; a behavior named in only one of the two
 * places is either untyped or not attached.
 */
export interface ImageButton
  extends BackgroundOutlineBehavior, TextBehavior, ButtonBehavior, FillBehavior {}

/** A button that shows one picture at rest and another while it is pressed. */
@Asset({
  name: 'ImageButton',
  behaviors: [BackgroundOutlineBehavior, TextBehavior, ButtonBehavior, FillBehavior],
})
export class ImageButton extends KorvelElement {
  static override readonly className: string = 'ImageButton';

  /**
   * Empty by default, so a new button shows its picture alone.
   */
  @Property({
    displayName: 'Text',
    description: 'Indicates the text to display.',
    type: String,
    defaultValue: '',
  })
  text!: string;

  @CenteredAlignmentProperty horizontalAlignment!: EHorizontalAlignment;

  /**
   * Without the canBeCleared option, assigning an empty picture keeps the one already set.
   */
  @PictureProperty({ displayName: 'Released image', description: 'Released image' })
  releasedImage!: string;

  /**
   * May stay unset: the view then shows the released picture during a press too.
   */
  @PictureProperty({ displayName: 'Pressed image', description: 'Pressed image' })
  pressedImage!: string;
}

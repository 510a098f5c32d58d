/*
 * Declares the model of a button. It has no logic of its own: the box, the text and the pressing
 * come from behaviors, and the class adds a corner radius and its own declarations of alignment
 * and outline thickness.
 */
import { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { ButtonBehavior } from '../../../behaviors/buttons/button-behavior';
import { type EHorizontalAlignment, TextBehavior } from '../../../behaviors/text/text-behavior';
import { Asset } from '../../../core/declaration/asset';
import { Property } from '../../../core/declaration/property';
import { KorvelElement } from '../../../runtime/element/korvel-element';
import { CenteredAlignmentProperty, ThinOutlineProperty } from '../shared/button-properties';

export interface Button extends BackgroundOutlineBehavior, TextBehavior, ButtonBehavior {}

/** A box with a text, darkened while it is pressed. */
@Asset({ name: 'Button', behaviors: [BackgroundOutlineBehavior, TextBehavior, ButtonBehavior] })
export class Button extends KorvelElement {
  static override readonly className: string = 'Button';

  /**
   * Given before scaling: at scale 2, the default of 10 is drawn as 20 pixels.
   */
  @Property({
    displayName: 'Radius',
    description: 'Radius of the border.',
    type: Number,
    defaultValue: 10,
  })
  radius!: number;

  @CenteredAlignmentProperty horizontalAlignment!: EHorizontalAlignment;

  @ThinOutlineProperty outlineThickness!: number;
}

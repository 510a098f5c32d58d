/*
 * Declares the model of the toggle button: its text, box, press and checked state come from
 * behaviours, and the class itself declares the outline thickness and the horizontal alignment
 * through decorators from the shared button properties.
 */
import { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { ButtonBehavior } from '../../../behaviors/buttons/button-behavior';
import { type EHorizontalAlignment, TextBehavior } from '../../../behaviors/text/text-behavior';
import { ToggleButtonBehavior } from '../../../behaviors/buttons/toggle-button-behavior';
import { Asset } from '../../../core/declaration/asset';
import { KorvelElement } from '../../../runtime/element/korvel-element';
import { CenteredAlignmentProperty, ThinOutlineProperty } from '../shared/button-properties';

/**
 * Gives the class the members of its behaviours at compile time. Asset receives the same list for
 * run time, so a change to one needs the other.
 */
export interface ToggleButton
  extends TextBehavior, BackgroundOutlineBehavior, ButtonBehavior, ToggleButtonBehavior {}

/** A box with a text, which takes another colour while it is checked. */
@Asset({
  name: 'ToggleButton',
  behaviors: [TextBehavior, BackgroundOutlineBehavior, ButtonBehavior, ToggleButtonBehavior],
})
export class ToggleButton extends KorvelElement {
  static override readonly className: string = 'ToggleButton';

  @ThinOutlineProperty outlineThickness!: number;

  @CenteredAlignmentProperty horizontalAlignment!: EHorizontalAlignment;
}

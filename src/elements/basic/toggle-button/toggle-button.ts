import { BackgroundOutlineBehavior } from '../../../behaviors/background-outline-behavior';
import { ButtonBehavior } from '../../../behaviors/button-behavior';
import { EHorizontalAlignment, TextBehavior } from '../../../behaviors/text-behavior';
import { ToggleButtonBehavior } from '../../../behaviors/toggle-button-behavior';
import { Asset } from '../../../core/declaration/asset';
import { Property } from '../../../core/declaration/property';
import { KorvelElement } from '../../../runtime/element/korvel-element';

export interface ToggleButton
  extends TextBehavior, BackgroundOutlineBehavior, ButtonBehavior, ToggleButtonBehavior {}

/** A box with a text, which takes another colour while it is checked. */
@Asset({
  name: 'ToggleButton',
  behaviors: [TextBehavior, BackgroundOutlineBehavior, ButtonBehavior, ToggleButtonBehavior],
})
export class ToggleButton extends KorvelElement {
  static override readonly className: string = 'ToggleButton';

  @Property({
    displayName: 'Outline thickness',
    description: 'Indicates the thickness of the border.',
    type: Number,
    defaultValue: 1,
    minValue: 0,
  })
  outlineThickness!: number;

  @Property({
    displayName: 'Horizontal alignment',
    description: 'Indicates the horizontal alignment of the text.',
    type: EHorizontalAlignment,
    defaultValue: EHorizontalAlignment.CENTER,
  })
  horizontalAlignment!: EHorizontalAlignment;
}

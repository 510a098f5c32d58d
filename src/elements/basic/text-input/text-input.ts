/*
 * Declares the text input as an asset: its own frame properties, joined with three behaviours for
 * typing, background and outline, and keyboard triggers. The fields have no initialisers, since
 * their default values are given to the decorators.
 */
import { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { KeyboardTriggerBehavior } from '../../../behaviors/input/keyboard-trigger-behavior';
import { TextInputBehavior } from '../../../behaviors/text/text-input-behavior';
import { Asset } from '../../../core/declaration/asset';
import { Property } from '../../../core/declaration/property';
import { Color, SolidColor } from '../../../core/values/color';
import { KorvelElement } from '../../../runtime/element/korvel-element';

/**
 * Gives the class the behaviours' members for the type checker only. The `behaviors` list in the
 * decorator names the same three, and the two have to be changed together.
 */
export interface TextInputModel
  extends TextInputBehavior, BackgroundOutlineBehavior, KeyboardTriggerBehavior {}

/** A framed field in which visitors type. */
@Asset({
  name: 'TextInput',
  behaviors: [TextInputBehavior, BackgroundOutlineBehavior, KeyboardTriggerBehavior],
})
export class TextInputModel extends KorvelElement {
  static override readonly className: string = 'TextInputModel';

  @Property({
    displayName: 'Fill color',
    description: 'Indicates the fill color of the input text.',
    type: Color,
    defaultValue: SolidColor.InputTextBackground,
  })
  backgroundColor!: Color;

  @Property({
    displayName: 'Outline color',
    description: 'Indicates the outline color of the input text.',
    type: Color,
    defaultValue: SolidColor.InputTextOutline,
  })
  outlineColor!: Color;

  /**
   * Zero is the least thickness that is declared; the radius below has no such bound.
   */
  @Property({
    displayName: 'Outline thickness',
    description: 'Indicates the thickness of the border.',
    type: Number,
    defaultValue: 1,
    minValue: 0,
  })
  outlineThickness!: number;

  @Property({
    displayName: 'Radius',
    description: 'Radius of the border.',
    type: Number,
    defaultValue: 0,
  })
  radius!: number;
}

/*
 * Declares the ellipse element purely by composition: outline, background, tap and gesture support
 * come from behaviors, and the class adds only its name.
 */
import { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { Asset } from '../../../core/declaration/asset';
import { KorvelElement } from '../../../runtime/element/korvel-element';

/**
 * Gives the class the members of its behaviors for type checking; the decorator's list must name
 * the same ones.
 */
export interface Ellipse extends BackgroundOutlineBehavior, TapBehavior, GestureDetectedBehavior {}

/** The ellipse that fits into its box; it has no use for a radius. */
@Asset({
  name: 'Ellipse',
  behaviors: [BackgroundOutlineBehavior, TapBehavior, GestureDetectedBehavior],
})
export class Ellipse extends KorvelElement {
  static override readonly className: string = 'Ellipse';
}

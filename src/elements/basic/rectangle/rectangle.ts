/*
 * Declares the Rectangle element: behaviours bring its background, outline, taps and gestures, and
 * the class adds a radius with an action to set it.
 */
import { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { Action } from '../../../core/declaration/action';
import { Asset } from '../../../core/declaration/asset';
import { Parameter } from '../../../core/declaration/parameters';
import { Property } from '../../../core/declaration/property';
import { KorvelElement } from '../../../runtime/element/korvel-element';

/**
 * Merges with the class of the same name, which extends only KorvelElement, and gives it the types
 * of the behaviours' members. Keep it in step with `behaviors` in the decorator, since the
 * compiler does not compare the two.
 */
export interface Rectangle
  extends BackgroundOutlineBehavior, TapBehavior, GestureDetectedBehavior {}

/** A filled box, whose corners can be round. */
@Asset({
  name: 'Rectangle',
  behaviors: [BackgroundOutlineBehavior, TapBehavior, GestureDetectedBehavior],
})
export class Rectangle extends KorvelElement {
  static override readonly className: string = 'Rectangle';

  @Property({
    displayName: 'Radius',
    description: 'Radius of the border.',
    type: Number,
    defaultValue: 0,
  })
  radius!: number;

  @Action({ displayName: 'Set radius', description: 'Set the radius of the rectangle.' })
  changeRadius(
    @Parameter({
      name: 'radius',
      displayName: 'Radius',
      description: 'The radius of the rectangle to set.',
      type: Number,
    })
    radius: number,
  ): void {
    // The radius is kept in lengths of the design. The view scales it: 20 is drawn as 40px at a
    // display scale of 2.
    this.radius = radius;
  }
}

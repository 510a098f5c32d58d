/*
 * Declares the text element for the asset system; what it can do comes from the three behaviours
 * handed to Asset, and the class body adds a vertical alignment that starts at the top.
 */
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { EVerticalAlignment, TextBehavior } from '../../../behaviors/text/text-behavior';
import { Asset } from '../../../core/declaration/asset';
import { Property } from '../../../core/declaration/property';
import { KorvelElement } from '../../../runtime/element/korvel-element';

/**
 * Merges with the class of the same name for the compiler alone, so this list has to match the
 * behaviours given to Asset.
 */
export interface Text extends TextBehavior, TapBehavior, GestureDetectedBehavior {}

/** Plain text in one style. It also stands in for assets of unknown types. */
@Asset({ name: 'Text', behaviors: [TextBehavior, TapBehavior, GestureDetectedBehavior] })
export class Text extends KorvelElement {
  static override readonly className: string = 'Text';

  @Property({
    displayName: 'Vertical alignment',
    description: 'Indicates the vertical alignment of the text.',
    type: EVerticalAlignment,
    defaultValue: EVerticalAlignment.TOP,
  })
  verticalAlignment!: EVerticalAlignment;
}

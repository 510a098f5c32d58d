/*
 * Declares the image element, which is made entirely of behaviors. The class holds only its name;
 * the source that the view reads and the method that changes it are inherited or attached.
 */
import { FillBehavior } from '../../../behaviors/appearance/fill-behavior';
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { ShareableBehavior } from '../../../behaviors/sharing/shareable-behavior';
import { SourceBehavior } from '../../../behaviors/media/source-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { ToolsBarBehavior } from '../../../behaviors/items/tools-bar-behavior';
import { Asset } from '../../../core/declaration/asset';
import { KorvelElement } from '../../../runtime/element/korvel-element';

/**
 * Lets code use the behaviors' members on an Image with types. It creates nothing at run time, so
 * the decorator must list the same behaviors.
 */
export interface Image
  extends
    SourceBehavior,
    TapBehavior,
    FillBehavior,
    GestureDetectedBehavior,
    ToolsBarBehavior,
    ShareableBehavior {}

/** A picture. */
@Asset({
  name: 'Image',
  behaviors: [
    SourceBehavior,
    TapBehavior,
    FillBehavior,
    GestureDetectedBehavior,
    ToolsBarBehavior,
    ShareableBehavior,
  ],
})
export class Image extends KorvelElement {
  static override readonly className: string = 'Image';
}

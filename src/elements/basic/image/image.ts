import { FillBehavior } from '../../../behaviors/fill-behavior';
import { GestureDetectedBehavior } from '../../../behaviors/gesture-detected-behavior';
import { ShareableBehavior } from '../../../behaviors/shareable-behavior';
import { SourceBehavior } from '../../../behaviors/source-behavior';
import { TapBehavior } from '../../../behaviors/tap-behavior';
import { ToolsBarBehavior } from '../../../behaviors/tools-bar-behavior';
import { Asset } from '../../../core/declaration/asset';
import { KorvelElement } from '../../../runtime/element/korvel-element';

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

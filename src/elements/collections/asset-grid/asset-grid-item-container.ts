/*
 * Gives a grid's cells their container: sizing comes from `SizedItemContainer`, while opening,
 * drag-and-drop triggers and autoscroll are mixed in as behaviors.
 */
import { AutoscrollItemBehavior } from '../../../behaviors/autoscroll/autoscroll-item-behavior';
import { DragDropTriggerBehavior } from '../../../behaviors/input/drag-drop-trigger-behavior';
import { OpenItemBehavior } from '../../../behaviors/opening/open-item-behavior';
import { Inject } from '../../../core/declaration/behavior-injection';
import { SizedItemContainer } from '../../../runtime/containers/sized-item-container';

export interface AssetGridItemContainer
  extends OpenItemBehavior, DragDropTriggerBehavior, AutoscrollItemBehavior {}

/** A cell of a grid, which the view places. */
@Inject({ behaviors: [OpenItemBehavior, DragDropTriggerBehavior, AutoscrollItemBehavior] })
export class AssetGridItemContainer extends SizedItemContainer {
  static override readonly className: string = 'AssetGridItemContainer';

  override position = 'absolute';

  /** Cells are neither scaled nor turned. */
  override computeTransform(): void {}
}

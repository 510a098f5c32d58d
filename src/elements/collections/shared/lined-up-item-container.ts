import { AutoscrollItemBehavior } from '../../../behaviors/autoscroll/autoscroll-item-behavior';
import { FocusableItemBehavior } from '../../../behaviors/collections/focusable-item-behavior';
import { DragDropTriggerBehavior } from '../../../behaviors/input/drag-drop-trigger-behavior';
import { OpenItemBehavior } from '../../../behaviors/opening/open-item-behavior';
import { Inject } from '../../../core/declaration/behavior-injection';
import { InternalProperty } from '../../../core/declaration/property';
import { SizedItemContainer } from '../../../runtime/containers/sized-item-container';
import { defineInitialValues } from '../../../runtime/element/initial-values';

export interface LinedUpItemContainer
  extends
    FocusableItemBehavior,
    OpenItemBehavior,
    DragDropTriggerBehavior,
    AutoscrollItemBehavior {}

/** Holds an item that its collection's view places around the one in focus. */
@Inject({
  behaviors: [
    FocusableItemBehavior,
    OpenItemBehavior,
    DragDropTriggerBehavior,
    AutoscrollItemBehavior,
  ],
})
export class LinedUpItemContainer extends SizedItemContainer {
  static override readonly className: string = 'LinedUpItemContainer';

  /** Follows `allowScroll` of the collection. */
  @InternalProperty() isAllowScrollEnabled!: boolean;

  override position = 'absolute';

  /** The view writes the transform. */
  override computeTransform(): void {}

  /** Where nothing may be scrolled, only what is in focus takes touches. */
  override computeTouchTransparency(): void {
    if (this.isAllowScrollEnabled || this.isFocused) {
      super.computeTouchTransparency();
    } else {
      this.pointerEvents = 'none';
    }
  }
}

defineInitialValues(LinedUpItemContainer, { isAllowScrollEnabled: true });

/*
 * Holds one item of a swap, counting the transitions it is part of and building its transform from
 * rotation and scale. SwapComponent reads `isAnimating` to keep drawing an item that is no longer
 * pointed at, so each raise of the count needs one matching decrease.
 */
import { AutoscrollItemBehavior } from '../../../behaviors/autoscroll/autoscroll-item-behavior';
import { FocusableItemBehavior } from '../../../behaviors/collections/focusable-item-behavior';
import { DragDropTriggerBehavior } from '../../../behaviors/input/drag-drop-trigger-behavior';
import { OpenItemBehavior } from '../../../behaviors/opening/open-item-behavior';
import { Inject } from '../../../core/declaration/behavior-injection';
import { FillingItemContainer } from '../shared/filling-item-container';

/**
 * Merges with the class below to give it the behaviors' members as types; the list must match the
 * one given to `Inject`.
 */
export interface SwapItemContainer
  extends
    OpenItemBehavior,
    FocusableItemBehavior,
    DragDropTriggerBehavior,
    AutoscrollItemBehavior {}

@Inject({
  behaviors: [
    OpenItemBehavior,
    FocusableItemBehavior,
    DragDropTriggerBehavior,
    AutoscrollItemBehavior,
  ],
})
export class SwapItemContainer extends FillingItemContainer {
  static override readonly className: string = 'SwapItemContainer';

  /** How many it takes part in: quick moves overlap. */
  transitions = 0;

  get isAnimating(): boolean {
    return this.transitions > 0;
  }

  override computeTransform(): void {
    this.transform = `rotateY(${this.yRotation}deg) scale(${this.scale})`;
  }
}

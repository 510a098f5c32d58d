/*
 * Places an item on the canvas and declares the triggers for its coming and going. computeLeft and
 * computeTop turn the centre into edges through edgeOf, using the collection's origin. The
 * collection compares those edges with its viewport and calls the two trigger methods, whose
 * bodies are empty because the call itself raises the trigger.
 */
import { Computor } from '../../../core/declaration/computor';
import { EPropagationMode } from '../../../core/declaration/tree-event';
import { Trigger } from '../../../core/declaration/trigger';
import { VisualAssetContainer } from '../../../runtime/containers/visual-asset-container';
import type { ScrollableGroupCollection } from './scrollable-group-collection';

/** Its position is the item's centre, measured from the origin of the canvas. */
export class ScrollItemContainer extends VisualAssetContainer {
  static override readonly className: string = 'ScrollItemContainer';

  override position = 'absolute';

  @Trigger({
    name: 'IsDisplayedInViewport',
    displayName: 'Is moved into the viewport',
    description: "Raised when this item is moved into the Scroll collection's viewport.",
    propagationMode: EPropagationMode.Standard,
  })
  raiseIsDisplayedInViewport(): void {}

  @Trigger({
    name: 'IsHiddenFromViewport',
    displayName: 'Is moved out of the viewport',
    description: "Raised when this item is moved out of the Scroll collection's viewport.",
    propagationMode: EPropagationMode.Standard,
  })
  raiseIsHiddenFromViewport(): void {}

  @Computor({ inputs: ['x', 'width'] })
  computeLeft(): void {
    this.left = edgeOf(this.collection?.originPointX, this.x, this.width) ?? this.left;
  }

  @Computor({ inputs: ['y', 'height'] })
  computeTop(): void {
    this.top = edgeOf(this.collection?.originPointY, this.y, this.height) ?? this.top;
  }

  /**
   * Two steps up: the container belongs to an item, and the item to the collection.
   */
  private get collection(): ScrollableGroupCollection | undefined {
    return this.parent?.parent as ScrollableGroupCollection | undefined;
  }
}

/**
 * Origin 0, centre 800 and size 100 give 750. Without a collection the origin becomes NaN, and the
 * undefined returned makes the caller keep its former edge.
 */
function edgeOf(origin: number | undefined, centre: number, size: number): number | undefined {
  const edge = Number(origin) + centre - size / 2;
  return Number.isFinite(edge) ? edge : undefined;
}

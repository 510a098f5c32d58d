/*
 * Gives the items of a collection one common width and height by writing them to the containers.
 * The setters update the containers of the visible items at once, and the hook does the same for
 * each item that is given a container later. Both ways are needed, since neither reaches the items
 * of the other.
 */
import { LifeCycleHook } from '../../core/declaration/life-cycle-hook';
import { Property } from '../../core/declaration/property';
import { itemSizeProperties } from '../../runtime/collections/item-size-properties';
import type { KorvelCollection } from '../../runtime/collections/korvel-collection';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { CollectionBehavior } from './collection-behavior';

/** A collection whose items all have one size, in pixels of the experience. */
export class ItemSizeBehavior extends CollectionBehavior {
  static override readonly className: string = 'ItemSizeBehavior';

  @Property(itemSizeProperties.width)
  _itemWidth!: number;

  @Property(itemSizeProperties.height)
  _itemHeight!: number;

  /**
   * Only declared here. Unlike the two sizes it is not passed to the containers.
   */
  @Property({
    displayName: 'Item spacing',
    description: 'Item spacing.',
    type: Number,
    defaultValue: 15,
    minValue: 0,
  })
  itemSpacing!: number;

  get itemWidth(): number {
    return this._itemWidth;
  }

  set itemWidth(width: number) {
    this._itemWidth = width;
    for (const { containerAsAny: container } of this.visibleItems) {
      // Reads the stored member again instead of using the argument, because the property may have
      // converted it: the text '200' reaches the containers as the number 200.
      container.itemWidth = this._itemWidth;
    }
  }

  get itemHeight(): number {
    return this._itemHeight;
  }

  set itemHeight(height: number) {
    this._itemHeight = height;
    for (const { containerAsAny: container } of this.visibleItems) {
      container.itemHeight = this._itemHeight;
    }
  }

  @LifeCycleHook({ hookType: 'collection:setContainerToItem' })
  setContainerItemSizeHook(item: KorvelElement): void {
    const container = item.containerAsAny;
    // Sets both sizes whatever the container held before, so nothing remains from an earlier use
    // of it.
    container.itemWidth = this.itemWidth;
    container.itemHeight = this.itemHeight;
  }
}

export interface ItemSizeBehavior extends Pick<KorvelCollection, 'visibleItems'> {}

/*
 * Keeps the items of a collection as large as the collection itself. An item is fitted when it
 * receives its container, and the visible ones are fitted again when the collection's container is
 * replaced or its applied size changes.
 */
import type { ElementConfiguration } from '../../../core/element-json/records';
import { KorvelCollection } from '../../../runtime/collections/korvel-collection';
import type { ElementContainer } from '../../../runtime/element/element-container';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { FillingItemContainer } from './filling-item-container';

/** A looping collection that holds all its items, each in a `FillingItemContainer`. */
export class FilledCollection extends KorvelCollection {
  static override readonly className: string = 'FilledCollection';

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    Object.assign(this, { isLoopingCollection: true });
    // Set after the base class has initialized, so these values are the ones that stay: the
    // request starts at the first item.
    this._requestedStartIndex = 0;
    this._requestedItemsCount = -1;
  }

  override setContainerToItem(item: KorvelElement): void {
    super.setContainerToItem(item);
    fit(item);
  }

  override handleContainerChanged(
    former: ElementContainer | null,
    container: ElementContainer | null,
  ): void {
    // Either container may be null. The former one is unsubscribed, or it would go on resizing
    // items of a collection it no longer holds.
    super.handleContainerChanged(former, container);
    for (const size of ['appliedWidth', 'appliedHeight']) {
      former?.unsubscribeFromPropertyChanged(size, this.#fitItems);
      container?.subscribeToPropertyChanged(size, this.#fitItems);
    }
    this.#fitItems();
  }

  /**
   * An arrow function in a field, so that subscribing and unsubscribing pass the same reference
   * with `this` bound.
   */
  readonly #fitItems = (): void => {
    this.visibleItems.forEach(fit);
  };
}

function fit({ container }: KorvelElement): void {
  if (container instanceof FillingItemContainer) {
    container.fillCollection();
  }
}

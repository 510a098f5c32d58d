import { Directive } from '@angular/core';
import { BehaviorSubject } from 'rxjs';
import { ElementLocator } from '../../behaviors/opening/element-locator';
import { RenderEngine } from '../../core/pipeline/render-engine';
import type { KorvelCollection } from '../../runtime/collections/korvel-collection';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import type { GestureEvent } from '../gestures/gesture-event';
import { AssetComponentBase } from './asset-component-base';

/** The base of the views of all elements that hold items. */
@Directive()
export abstract class CollectionComponent<
  Model extends KorvelCollection = KorvelCollection,
> extends AssetComponentBase<Model> {
  /** The visible items, at each change. */
  readonly itemsStream = new BehaviorSubject<readonly KorvelElement[]>([]);

  override onTap(event: GestureEvent, _bubbling = false): void {
    const item = ElementLocator.findChildItemFromHTMLElement(event.firstTarget, this.element);
    if (item && this.onItemTapped(event, event.srcEvent, item)) {
      event.stopPropagation();
    } else {
      super.onTap(event);
    }
  }

  /** Whether the view has used the tap, so that the collection raises no trigger for it. */
  protected onItemTapped(
    _event: GestureEvent,
    _input: PointerEvent,
    _item: KorvelElement,
  ): boolean {
    return false;
  }

  protected override followElement(collection: Model): void {
    this.subscriptions.watch(collection, 'visibleItems', () => {
      RenderEngine.askComponentUpdate(collection);
      this.onCollectionVisibleItemsChanged();
    });
    // A view that is made again hears of no change.
    this.itemsStream.next(collection.visibleItems);
    this.updateNextAndPreviousDisableState();
  }

  protected onCollectionVisibleItemsChanged(): void {
    this.updateNextAndPreviousDisableState();
    this.itemsStream.next(this.element.visibleItems);
  }

  protected updateNextAndPreviousDisableState(): void {
    const isAlone = this.element.visibleItems.length < 2;
    this.element.isPreviousDisabled = isAlone;
    this.element.isNextDisabled = isAlone;
  }
}

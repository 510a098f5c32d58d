import { Directive, ViewChild } from '@angular/core';
import type { AutoscrollBehavior } from '../../../behaviors/autoscroll/autoscroll-behavior';
import type { CollectionFocusBehavior } from '../../../behaviors/collections/collection-focus-behavior';
import type { CollectionScrollBehavior } from '../../../behaviors/collections/collection-scroll-behavior';
import type { OpeningCollectionBehavior } from '../../../behaviors/opening/opening-collection-behavior';
import type { KorvelCollection } from '../../../runtime/collections/korvel-collection';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { CollectionComponent } from '../../../views/base/collection-component';
import { isDragAndDropEnabled } from '../../../views/drag-out/draggable-item-directive';
import type { GestureEvent } from '../../../views/gestures/gesture-event';
import {
  type PanHost,
  PannableCollectionDirective,
} from '../../../views/gestures/pannable-collection-directive';

/** The base of the views that place their items around the one in focus, and snap to an item after a pan. */
@Directive()
export abstract class LineUpComponent<
  Model extends KorvelCollection &
    OpeningCollectionBehavior &
    CollectionFocusBehavior &
    CollectionScrollBehavior &
    AutoscrollBehavior,
>
  extends CollectionComponent<Model>
  implements PanHost
{
  @ViewChild(PannableCollectionDirective) protected panning!: PannableCollectionDirective;

  isContentInteractive = true;

  #startOffset = 0;
  #hadItems = false;
  #arrivalTimer: ReturnType<typeof setTimeout> | undefined;

  onPanStart(): void {
    this.#startOffset = this.element.scrollOffset;
    this.#hadItems = this.element.totalItemsCount > 0;
  }

  onPanMove(event: GestureEvent): void {
    this.element.scrollOffset = this.#startOffset - this.measurePan(event);
  }

  /** Who began before the items came has chosen none of them. */
  onPanEnd(): void {
    if (this.element.totalItemsCount > 0) {
      this.#focus(this.#hadItems ? this.findClosestIndex() : this.element.currentPointedIndex);
    } else {
      this.element.scrollOffset = 0;
    }
  }

  /** In units of the scroll offset. */
  protected abstract measurePan(event: GestureEvent): number;

  protected abstract findClosestIndex(): number;

  /** Brings an item that has come into focus to the front. */
  protected abstract moveTo(index: number): void;

  /** Brings the item that was in focus all along back to the front. */
  protected abstract returnTo(index: number): void;

  /** After a change of the collection's size or of the display scale. */
  protected abstract onResized(): void;

  /** None while a finger or an animation moves the items. */
  protected get easing(): string {
    const { isScrolling, recenterTime } = this.element;
    return isScrolling ? '' : `transform ${recenterTime}s ease-out`;
  }

  protected override initializeComponentAfterLoad(): void {
    super.initializeComponentAfterLoad();
    const { element, subscriptions } = this;
    subscriptions.watch(element, '_currentPointedIndex', () => {
      // Otherwise the end of the pan decides.
      if (!this.panning.isMoving) {
        this.moveTo(element.currentPointedIndex);
      }
    });
    if (element.container) {
      subscriptions.watch(element.container, 'appliedWidth', () => this.onResized());
      subscriptions.watch(element.container, 'appliedHeight', () => this.onResized());
    }
    subscriptions.listen(window, 'resize', () => this.onResized());
    subscriptions.add(() => clearTimeout(this.#arrivalTimer));
  }

  protected watchEach(properties: readonly string[], listener: () => void): void {
    properties.forEach((property) => this.subscriptions.watch(this.element, property, listener));
  }

  protected override needsTapHandler(): boolean {
    return true;
  }

  protected override onItemTapped(
    _event: GestureEvent,
    _input: PointerEvent,
    item: KorvelElement,
  ): boolean {
    const { visibleItems, visibleItemsStartIndex: start } = this.element;
    const position = visibleItems.indexOf(item);
    if (position < 0 || !this.isContentInteractive || item.containerAsAny.isFocused) {
      return false;
    }
    this.panning.stopGlide();
    this.#focus(start + position);
    return true;
  }

  protected isDragAndDropEnabled(item: KorvelElement): boolean {
    return isDragAndDropEnabled(this.element, item) && item.containerAsAny.isFocused;
  }

  protected onPreviousClicked(): void {
    this.panning.stopGlide();
    this.element.goToPrevious();
  }

  protected onNextClicked(): void {
    this.panning.stopGlide();
    this.element.goToNext();
  }

  /** The page tells nothing of a transition that takes no time, changes nothing or is cut off. */
  protected expectArrival(milliseconds: number): void {
    clearTimeout(this.#arrivalTimer);
    this.#arrivalTimer = setTimeout(() => this.onArrived(), milliseconds);
  }

  protected onArrived(): void {
    clearTimeout(this.#arrivalTimer);
    this.element.updateAutoscrollCurrentItem();
  }

  #focus(index: number): void {
    if (index === this.element.currentPointedIndex) {
      this.returnTo(index);
    } else {
      this.element.selectedIndex = index + 1;
    }
  }
}

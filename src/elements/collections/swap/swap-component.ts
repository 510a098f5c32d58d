/*
 * Draws a SwapCollection and turns taps and swipes into moves to its next or previous item. A
 * gesture reaches `onTap` or `onSwipe`, which check the flip settings and then move the element
 * itself; what is drawn follows from the element's pointed index and the running animations. Which
 * swipe means forward comes from `findSwipes`, as does the axis in `isVertical`, so the two agree.
 * Whether gesture handlers are needed is asked again when one of the watched settings changes.
 */
import { ChangeDetectionStrategy, Component, type ElementRef, ViewChild } from '@angular/core';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { CollectionComponent } from '../../../views/base/collection-component';
import { RegisterComponent } from '../../../views/base/component-registry';
import { ElementContainerComponent } from '../../../views/base/element-container-component';
import { IndexableControlsComponent } from '../../../views/controls/indexable-controls-component';
import {
  DraggableItemDirective,
  isDragAndDropEnabled,
} from '../../../views/drag-out/draggable-item-directive';
import type { GestureEvent } from '../../../views/gestures/gesture-event';
import { cancelPress } from '../../../views/gestures/presses';
import { InteractiveComponentDirective } from '../../../views/shared/interactive-component-directive';
import { OutlinedBoxDirective } from '../shared/outlined-box-directive';
import { SwapCollection } from './swap-collection';
import { findSwipes } from './swap-directions';

/**
 * The settings that `needsTapHandler` and `needsSwipeGestureHandler` read from the element. One
 * that is read there but left out here could change without the handlers being reconsidered.
 */
const gestureProperties = [
  'allowScroll',
  'isTapToOpenEnabled',
  'isTapToFlipEnabled',
  'isSwipeToFlipEnabled',
];

@RegisterComponent({ model: SwapCollection })
@Component({
  selector: 'korvel-swap',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    DraggableItemDirective,
    ElementContainerComponent,
    IndexableControlsComponent,
    InteractiveComponentDirective,
    OutlinedBoxDirective,
  ],
  templateUrl: './swap-component.html',
  styleUrl: './swap-component.css',
})
export class SwapComponent extends CollectionComponent<SwapCollection> {
  @ViewChild('viewport') private viewport!: ElementRef<HTMLElement>;
  @ViewChild('previousArea') private previousArea!: ElementRef<HTMLElement>;
  @ViewChild('nextArea') private nextArea!: ElementRef<HTMLElement>;

  isContentInteractive = true;
  protected readonly isDragAndDropEnabled = isDragAndDropEnabled;

  /**
   * With index 1 pointed at and item 0 still animating, both are drawn; once item 0 has stopped,
   * item 1 alone remains. An item without a container is drawn only while it is pointed at.
   */
  protected get drawnItems(): KorvelElement[] {
    const { visibleItems, currentPointedIndex } = this.element;
    return visibleItems.filter(
      (item, index) => index === currentPointedIndex || item.containerAsAny?.isAnimating,
    );
  }

  protected get isVertical(): boolean {
    return findSwipes(this.element).isVertical;
  }

  /**
   * `#flipAt` stands last in the condition because it already moves the swap, so the settings must
   * have passed before it runs. A tap that flips ends here and does not reach the base class.
   */
  override onTap(event: GestureEvent): void {
    if (this.#flipsOnTap && this.isContentInteractive && this.#flipAt(event)) {
      event.stopPropagation();
    } else {
      super.onTap(event);
    }
  }

  override onSwipe(event: GestureEvent): void {
    if (this.#flipsOnSwipe && this.isContentInteractive) {
      const { next, previous } = findSwipes(this.element);
      if (event.type === next || event.type === previous) {
        // Comes before the move, and only for the two swipes along the swap's axis. A swipe across
        // it leaves the press alone.
        cancelPress(event.srcEvent.pointerId);
      }
      if (event.type === next) {
        this.element.goToNext();
      } else if (event.type === previous) {
        this.element.goToPrevious();
      }
    }
    // Unlike a tap that flips, a swipe goes on to the base class whether or not it moved the swap.
    super.onSwipe(event);
  }

  protected override followElement(swap: SwapCollection): void {
    super.followElement(swap);
    for (const property of gestureProperties) {
      this.subscriptions.watch(swap, property, () => this.needsGestureChangedCallback());
    }
  }

  /**
   * Tap to open asks for a handler even with `allowScroll` off; tap to flip counts only with it
   * on.
   */
  protected override needsTapHandler(): boolean {
    return super.needsTapHandler() || this.element.isTapToOpenEnabled || this.#flipsOnTap;
  }

  protected override needsSwipeGestureHandler(): boolean {
    return super.needsSwipeGestureHandler() || this.#flipsOnSwipe;
  }

  get #flipsOnTap(): boolean {
    return this.element.allowScroll && this.element.isTapToFlipEnabled;
  }

  get #flipsOnSwipe(): boolean {
    return this.element.allowScroll && this.element.isSwipeToFlipEnabled;
  }

  /** Whether the tap was on an outer third. The page knows best where those are on a turned swap. */
  #flipAt({ srcEvent, firstTarget }: GestureEvent): boolean {
    // The bar lies over the areas.
    if (!this.viewport.nativeElement.contains(firstTarget)) {
      return false;
    }
    // The list holds what lies beneath the topmost element too, so an area is found even with an
    // item drawn over it. If both areas lie under the point, next wins.
    const nodes = document.elementsFromPoint(srcEvent.clientX, srcEvent.clientY);
    if (nodes.includes(this.nextArea.nativeElement)) {
      this.element.goToNext();
    } else if (nodes.includes(this.previousArea.nativeElement)) {
      this.element.goToPrevious();
    } else {
      // A tap between the areas moves nothing, and `onTap` then passes it to the base class.
      return false;
    }
    return true;
  }
}

/*
 * Draws a carousel by turning one ring node and placing the items on it. Pans, moves to an index
 * and autoscroll all end in `scrollOffset`; a watcher on it turns the ring, and in flat view
 * places the items anew. Changes to the items or the ring's shape go through `#redraw`, which
 * skips the easing. `Ring` does the geometry, while this class decides when a change is animated
 * and when a movement counts as finished.
 */
import { ChangeDetectionStrategy, Component, type ElementRef, ViewChild } from '@angular/core';
import { RenderEngine } from '../../../core/pipeline/render-engine';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { RegisterComponent } from '../../../views/base/component-registry';
import { IndexableControlsComponent } from '../../../views/controls/indexable-controls-component';
import { DraggableItemDirective } from '../../../views/drag-out/draggable-item-directive';
import type { GestureEvent } from '../../../views/gestures/gesture-event';
import { PannableCollectionDirective } from '../../../views/gestures/pannable-collection-directive';
import { ItemStack } from '../../../views/layer/item-stack';
import { InteractiveComponentDirective } from '../../../views/shared/interactive-component-directive';
import { ScalePipe } from '../../../views/shared/scale-pipe';
import { ScrollbarComponent } from '../../../views/shared/scrollbar-component';
import { LineUpComponent } from '../shared/line-up-component';
import { CarouselCollection } from './carousel-collection';
import { CarouselItemContainerComponent } from './carousel-item-container-component';
import { Ring } from './ring';

/** Milliseconds by which the end of the ring's transition may be late. */
const transitionTolerance = 100;
/** A carousel that turns for months would come to angles that the page can no longer draw exactly. */
const mostTurns = 100;

@RegisterComponent({ model: CarouselCollection })
@Component({
  selector: 'korvel-carousel',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    CarouselItemContainerComponent,
    DraggableItemDirective,
    IndexableControlsComponent,
    InteractiveComponentDirective,
    PannableCollectionDirective,
    ScalePipe,
    ScrollbarComponent,
  ],
  templateUrl: './carousel-component.html',
  styleUrl: './carousel-component.css',
})
export class CarouselComponent extends LineUpComponent<CarouselCollection> {
  @ViewChild('carousel') private carousel!: ElementRef<HTMLElement>;

  protected items: readonly KorvelElement[] = [];
  protected transition = '';
  protected carouselTransformation = '';
  protected isScrollbarDisplayed = false;

  /**
   * Orders the items for the template only; angles and z-indexes go by the position in
   * `visibleItems`.
   */
  readonly #stack = new ItemStack();
  #scrollbarTimer: ReturnType<typeof setTimeout> | undefined;

  /**
   * Built anew at each access from the element's current state, so keep one in a local for a loop,
   * and do not hold it across a change of offset.
   */
  protected get ring(): Ring {
    return new Ring(this.element, this.experienceService.scale);
  }

  /**
   * The ring has to follow the finger at once; an easing left over from the last move would make
   * it lag.
   */
  override onPanStart(): void {
    super.onPanStart();
    this.transition = '';
  }

  protected measurePan({ deltaX, deltaY }: GestureEvent): number {
    return this.ring.isHorizontal ? deltaX : deltaY;
  }

  protected findClosestIndex(): number {
    return this.ring.closestIndex;
  }

  protected moveTo(index: number): void {
    // Must be set before the offset, because the offset's watcher hands this value on to the items
    // in flat view.
    this.transition = this.easing;
    this.element.scrollOffset = this.ring.offsetOf(index);
    // `recenterTime` is in seconds: 0.5 gives 600 ms. The wait covers the case that no
    // `transitionend` comes, as when the ring is already in place.
    this.expectArrival(this.element.recenterTime * 1000 + transitionTolerance);
  }

  protected returnTo(index: number): void {
    this.moveTo(index);
  }

  /** Also when the number of items changes, on which their places depend. */
  protected onResized(): void {
    // A pan in progress keeps its offset, so that the ring does not jump under the finger; the
    // redraw below happens either way.
    if (!this.panning.isMoving) {
      this.transition = '';
      this.element.scrollOffset = this.ring.offsetOf(this.element.currentPointedIndex);
    }
    this.#redraw();
  }

  protected override initializeComponentAfterLoad(): void {
    super.initializeComponentAfterLoad();
    const { element, subscriptions } = this;
    const ringNode = this.carousel.nativeElement;
    subscriptions.watch(element, 'scrollOffset', () => this.#followOffset());
    // These two change where an index lies on the ring, so the offset is worked out again; for the
    // settings in the next call a redraw is enough.
    this.watchEach(['collectionOrientation', 'totalItemsCount'], () => this.onResized());
    this.watchEach(['viewAngle', 'itemWidth', 'itemHeight', 'diameter', 'useFlatView'], () =>
      this.#redraw(),
    );
    // `transitionend` bubbles, so transitions of the items arrive here too. Without the check on
    // the target, the first item to finish would end the ring's movement early.
    subscriptions.listen(ringNode, 'transitionend', ({ target }) => {
      if (target === ringNode) {
        this.onArrived();
      } else {
        element.updateAutoscrollCurrentItem();
      }
    });
    subscriptions.add(() => clearTimeout(this.#scrollbarTimer));
    // Places the items before the first rendering, so that autoscroll picks its current item from
    // a ring already drawn.
    this.onResized();
    this.changeDetector.detectChanges();
    element.updateAutoscrollCurrentItem();
  }

  protected override onCollectionVisibleItemsChanged(): void {
    super.onCollectionVisibleItemsChanged();
    this.#redraw();
  }

  protected override onArrived(): void {
    const { element, ring } = this;
    // With a `ring.size` of 2000 this applies beyond 200,000 in either direction. The offset is
    // then replaced by an equivalent one within the ring, without a transition, so that nothing
    // seems to move.
    if (Math.abs(element.scrollOffset) > mostTurns * ring.size && !this.panning.isMoving) {
      this.transition = '';
      element.scrollOffset = ring.progress * ring.size;
    }
    super.onArrived();
  }

  #followOffset(): void {
    this.#turnRing();
    // Items usually ride along with the ring. In flat view each must be turned against it to keep
    // facing the visitor, with the same easing, or they would swing during the move.
    if (this.element.useFlatView) {
      this.#placeItems(this.transition);
    }
    this.#showScrollbar(true);
  }

  #redraw(): void {
    this.items = this.#stack.arrange(this.element.visibleItems);
    this.#turnRing();
    // The empty transition makes the items jump to their new places instead of gliding there.
    this.#placeItems('');
    this.#showScrollbar(false);
  }

  #turnRing(): void {
    const { ring } = this;
    this.carouselTransformation = ring.transform;
    this.element.visibleItems.forEach((item, position) => {
      item.containerAsAny.zIndex = ring.zIndexOf(position);
    });
  }

  #placeItems(transition: string): void {
    const { ring } = this;
    this.element.visibleItems.forEach((item, position) => {
      Object.assign(item.containerAsAny, { transition, transform: ring.transformOf(position) });
    });
  }

  /**
   * Each change of offset restarts the timer, so the bar goes `recenterTime` after the last one.
   * The timer's own call passes false and sets no new timer. Both callers end with this method,
   * which also asks for the update that draws their changes.
   */
  #showScrollbar(isDisplayed: boolean): void {
    this.isScrollbarDisplayed = isDisplayed;
    clearTimeout(this.#scrollbarTimer);
    if (isDisplayed) {
      this.#scrollbarTimer = setTimeout(
        () => this.#showScrollbar(false),
        this.element.recenterTime * 1000,
      );
    }
    RenderEngine.askComponentUpdate(this.element);
  }
}

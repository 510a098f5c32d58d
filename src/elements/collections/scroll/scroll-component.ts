/*
 * Keeps the browser's scroll position and the collection's offsets in step, in both directions. A
 * native scroll goes from the viewport through NativeScroll and #toOffset to the collection; a pan
 * changes the collection first, and a watcher on the pixel offsets then moves the viewport. DOM
 * positions are screen pixels and the collection's are canvas pixels, so the experience's scale
 * stands between them. followElement makes these connections and lays the canvas out for the first
 * time.
 */
import { ChangeDetectionStrategy, Component, type ElementRef, ViewChild } from '@angular/core';
import { ETranslateDirection } from '../../../core/element-json/enumerations';
import { CollectionComponent } from '../../../views/base/collection-component';
import { RegisterComponent } from '../../../views/base/component-registry';
import type { GestureEvent } from '../../../views/gestures/gesture-event';
import { PannableCollectionDirective } from '../../../views/gestures/pannable-collection-directive';
import { CssColorPipe } from '../../../views/shared/css-color-pipe';
import { InteractiveComponentDirective } from '../../../views/shared/interactive-component-directive';
import { NativeScroll } from '../../../views/shared/native-scroll';
import { ScalePipe } from '../../../views/shared/scale-pipe';
import { ScrollbarComponent } from '../../../views/shared/scrollbar-component';
import type { ScrollItemContainer } from './scroll-item-container';
import { ScrollItemContainerComponent } from './scroll-item-container-component';
import { EScrollMoveDirection } from './scroll-triggers';
import { ScrollableGroupCollection } from './scrollable-group-collection';

const { Horizontal, Vertical } = ETranslateDirection;
const { TopMovedDown, BottomMovedUp, LeftMovedRight, RightMovedLeft } = EScrollMoveDirection;
/** Milliseconds for which the indicators stay after the last movement. */
const indicatorDelay = 1000;

@RegisterComponent({ model: ScrollableGroupCollection })
@Component({
  selector: 'korvel-scroll',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    CssColorPipe,
    InteractiveComponentDirective,
    PannableCollectionDirective,
    ScalePipe,
    ScrollItemContainerComponent,
    ScrollbarComponent,
  ],
  templateUrl: './scroll-component.html',
  styles: `
    :host {
      position: relative;
    }

    .viewport {
      overflow-anchor: none;
      scrollbar-width: none;
    }

    /* Items beyond its edges must not let the viewport scroll further. */
    .extendedzone {
      position: relative;
      overflow: hidden;
      overflow: clip;
      isolation: isolate;
    }
  `,
})
export class ScrollComponent extends CollectionComponent<ScrollableGroupCollection> {
  @ViewChild('viewport') private viewport!: ElementRef<HTMLElement>;
  @ViewChild(PannableCollectionDirective) private panning!: PannableCollectionDirective;

  isContentInteractive = true;
  protected readonly horizontal = Horizontal;
  protected readonly vertical = Vertical;

  /**
   * The distance already applied in this pan. Events tell the whole distance from its start, so
   * each step moves by the difference.
   */
  #panned = { x: 0, y: 0 };
  #indicatorTimer: ReturnType<typeof setTimeout> | undefined;

  protected get movesHorizontally(): boolean {
    return this.element.scrollDirection !== Vertical;
  }

  protected get movesVertically(): boolean {
    return this.element.scrollDirection !== Horizontal;
  }

  onPanStart(): void {
    this.#panned = { x: 0, y: 0 };
  }

  /**
   * The canvas goes with the finger, so the offset goes against it. At scale 0.5, 20 screen pixels
   * to the left are -40 canvas pixels; with 800 pixels of range that is -5 %, and subtracting it
   * raises the offset by 5.
   */
  onPanMove(event: GestureEvent): void {
    const { element } = this;
    const { scale } = this.experienceService;
    const [from, to] = [this.#panned, this.#distanceOf(event)];
    this.#panned = to;
    element.updateScrollOffset(
      element.scrollViewerHorizontalOffset - element.toOwnUnit((to.x - from.x) / scale, Horizontal),
      element.scrollViewerVerticalOffset - element.toOwnUnit((to.y - from.y) / scale, Vertical),
    );
  }

  /** These directions are the finger's, not those of the offsets. */
  onPanEnd(event: GestureEvent): void {
    // The whole distance counts, not the last step. An axis without movement reports undefined.
    const { x, y } = this.#distanceOf(event);
    this.element.reportScrollEnd(
      x ? (x < 0 ? RightMovedLeft : LeftMovedRight) : undefined,
      y ? (y < 0 ? BottomMovedUp : TopMovedDown) : undefined,
    );
  }

  protected override followElement(canvas: ScrollableGroupCollection): void {
    super.followElement(canvas);
    const { experienceService, subscriptions } = this;
    const viewport = this.viewport.nativeElement;
    const nativeScroll = new NativeScroll(
      viewport,
      () => ({
        left: canvas.horizontalPixelOffset * experienceService.scale,
        top: canvas.verticalPixelOffset * experienceService.scale,
      }),
      ({ left, top }) =>
        canvas.updateScrollOffset(
          this.#toOffset(left, viewport.scrollWidth - viewport.clientWidth, Horizontal),
          this.#toOffset(top, viewport.scrollHeight - viewport.clientHeight, Vertical),
        ),
    );
    subscriptions.listen(viewport, 'scroll', () => {
      this.#showIndicators();
      // While a pan moves the canvas, the collection leads. Reading the viewport back would
      // replace the exact offset by the position at which the browser stopped.
      if (!this.panning.isMoving) {
        nativeScroll.followViewport();
      }
    });
    for (const offset of ['horizontalPixelOffset', 'verticalPixelOffset']) {
      subscriptions.watch(canvas, offset, () => {
        // Correcting first lets the viewport follow an offset that lies on the canvas.
        canvas.keepOnCanvas();
        nativeScroll.followModel();
      });
    }
    // The order counts. The twins come first, because a correction by keepOnCanvas compares the
    // items in view by their pixel offsets. The restore comes last, when detectChanges has brought
    // the new sizes into the DOM.
    const layOut = () => {
      canvas.updateTwinOffsets();
      canvas.keepOnCanvas();
      this.#placeItems();
      nativeScroll.restore();
    };
    for (const name of [
      'extendedWidth',
      'extendedHeight',
      'originPointX',
      'originPointY',
      'visibleItems',
    ]) {
      subscriptions.watch(canvas, name, layOut);
    }
    nativeScroll.followSize(subscriptions, layOut);
    canvas.stopGlide = () => this.panning.stopGlide();
    // The cleared timer can no longer end isScrolling, so it is reset here. Dropping stopGlide
    // keeps the collection from calling a view that is gone.
    subscriptions.add(() => {
      clearTimeout(this.#indicatorTimer);
      canvas.stopGlide = undefined;
      canvas.isScrolling = false;
    });
    layOut();
  }

  /** The browser stops at a whole pixel, which need not be the canvas' last one. */
  #toOffset(position: number, end: number, axis: typeof Horizontal | typeof Vertical): number {
    // A canvas 1000.45 wide in a viewport of 400 has a range of 600.45, but a browser end of 600
    // would make 99.93 % and miss the right limit. The last pixel therefore counts as the end.
    // Position 0 is exempt: on a canvas that fits, the end is 0 too.
    return position > 0 && position >= end - 1
      ? this.element.maxOffset(axis)
      : this.element.toOwnUnit(position / this.experienceService.scale, axis);
  }

  #distanceOf({ deltaX, deltaY }: GestureEvent): { x: number; y: number } {
    // Five decimals, as in compareOffsets: traces left by a turned canvas become 0, which onPanEnd
    // takes for no movement.
    const round = (distance: number) => Math.round(distance * 1e5) / 1e5;
    return {
      x: this.movesHorizontally ? round(deltaX) : 0,
      y: this.movesVertically ? round(deltaY) : 0,
    };
  }

  #placeItems(): void {
    for (const { container } of this.element.visibleItems) {
      // The edges also depend on the origin, which the computors do not list among their inputs,
      // so a moved origin needs these calls.
      (container as ScrollItemContainer | null)?.computeLeft();
      (container as ScrollItemContainer | null)?.computeTop();
    }
    this.changeDetector.detectChanges();
  }

  #showIndicators(): void {
    // Each scroll event starts the delay anew.
    this.element.isScrolling = true;
    clearTimeout(this.#indicatorTimer);
    this.#indicatorTimer = setTimeout(() => (this.element.isScrolling = false), indicatorDelay);
  }
}

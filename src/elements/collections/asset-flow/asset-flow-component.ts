/*
 * Turns the offset of a cover flow into places for its items, and pans and changes of index into
 * offsets. A new offset takes two paths: `#placeItems` gives the items in the window their
 * transforms, while `moveWindow` has the `CellWindow` shift to the items around the new middle,
 * and its callback places them again. Jumps write the offset directly, other moves go through the
 * animated `scrollToOffset`. The model outlives its views, so the end of a view also has to end
 * the pan it reported.
 */
import { ChangeDetectionStrategy, Component } from '@angular/core';
import { RenderEngine } from '../../../core/pipeline/render-engine';
import { clamp } from '../../../core/utils/numbers';
import { SteadyClock } from '../../../core/utils/steady-clock';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { RegisterComponent } from '../../../views/base/component-registry';
import { ElementContainerComponent } from '../../../views/base/element-container-component';
import { IndexableControlsComponent } from '../../../views/controls/indexable-controls-component';
import { DraggableItemDirective } from '../../../views/drag-out/draggable-item-directive';
import type { GestureEvent } from '../../../views/gestures/gesture-event';
import { PannableCollectionDirective } from '../../../views/gestures/pannable-collection-directive';
import { ItemStack } from '../../../views/layer/item-stack';
import { InteractiveComponentDirective } from '../../../views/shared/interactive-component-directive';
import { ScrollbarComponent } from '../../../views/shared/scrollbar-component';
import { CellWindow } from '../shared/cell-window';
import { LineUpComponent } from '../shared/line-up-component';
import { OutlinedBoxDirective } from '../shared/outlined-box-directive';
import { AssetFlowCollection } from './asset-flow-collection';
import { findPivot, findWindow, placeItem } from './curtain';

/** Milliseconds after a change of the items' number in which a new focus is no move worth showing. */
const recountDuration = 10;
/**
 * Besides the offset, these decide where items stand and how large they look, but not which of
 * them exist, so they don't move the window.
 */
const layoutProperties = [
  'curtainAperture',
  'wingSpan',
  'expansionFactor',
  'itemWidth',
  'itemHeight',
];

@RegisterComponent({ model: AssetFlowCollection })
@Component({
  selector: 'korvel-asset-flow',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    DraggableItemDirective,
    ElementContainerComponent,
    IndexableControlsComponent,
    InteractiveComponentDirective,
    OutlinedBoxDirective,
    PannableCollectionDirective,
    ScrollbarComponent,
  ],
  templateUrl: './asset-flow-component.html',
  styleUrl: './asset-flow-component.css',
})
export class AssetFlowComponent extends LineUpComponent<AssetFlowCollection> {
  /** In the order of the page, in which those that stay keep their places. */
  protected items: readonly KorvelElement[] = [];
  protected readonly pannableConfig = { threshold: 5 };

  readonly #stack = new ItemStack();
  #window: CellWindow | undefined;
  /**
   * Starts in the endless past, so that a move before the first recount is animated.
   */
  #recountTime = -Infinity;

  /**
   * The offset at which the last item is in the middle: 20 items at a sensitivity of 50 give 950.
   * An empty flow gives 0.
   */
  protected get maxScrollOffset(): number {
    return Math.max(this.element.totalItemsCount - 1, 0) * this.element.swipeSensitivity;
  }

  override onPanStart(): void {
    super.onPanStart();
    this.element.setPanned(true);
  }

  override onPanEnd(): void {
    // A pan may pull the offset past either end. It is brought back before the base class deals
    // with the end of the pan, and motion is reported as over only after that.
    this.element.scrollOffset = clamp(this.element.scrollOffset, 0, this.maxScrollOffset);
    super.onPanEnd();
    this.element.setPanned(false);
  }

  protected measurePan({ deltaX }: GestureEvent): number {
    // Gestures are measured in page pixels, offsets in the unscaled units of the element.
    return deltaX / this.experienceService.scale;
  }

  protected findClosestIndex(): number {
    return findPivot(this.element);
  }

  protected moveTo(index: number): void {
    // New data can move the focus by itself. Such a move jumps to its place instead of gliding
    // past items that have just been exchanged.
    if (SteadyClock.now() - this.#recountTime < recountDuration) {
      this.returnTo(index);
    } else {
      void this.element.scrollToOffset(index * this.element.swipeSensitivity);
    }
  }

  protected returnTo(index: number): void {
    this.#jumpTo(index);
    this.expectArrival(this.element.recenterTime * 1000);
  }

  protected onResized(): void {
    this.#placeItems('');
  }

  protected override initializeComponentAfterLoad(): void {
    super.initializeComponentAfterLoad();
    const { element: flow, subscriptions } = this;
    const cellWindow = (this.#window = new CellWindow(flow, () => this.#placeItems('')));
    const moveWindow = () => cellWindow.moveTo(findWindow(flow));
    // The offset is in both lists: items on the page have to move with each change of it, and the
    // window has to follow once another item is closest to the middle.
    this.watchEach(['scrollOffset', ...layoutProperties], () => this.#placeItems(this.easing));
    this.watchEach(['scrollOffset', 'maxVisibleItems', 'totalItemsCount'], moveWindow);
    subscriptions.watch(flow, 'totalItemsCount', () => (this.#recountTime = SteadyClock.now()));
    // An offset means another item once the sensitivity changes: 800 is index 4 at 200, but index
    // 8 at 100. The index in focus is therefore turned into an offset again.
    subscriptions.watch(flow, 'swipeSensitivity', () => this.returnTo(flow.currentPointedIndex));
    subscriptions.add(() => {
      cellWindow.end();
      flow.setPanned(false);
    });
    // The jump comes before the window is moved, as `findWindow` reads the offset to find the
    // middle item.
    this.#jumpTo(flow.currentPointedIndex);
    cellWindow.recount();
    moveWindow();
    this.changeDetector.detectChanges();
    flow.updateAutoscrollCurrentItem();
  }

  protected override onCollectionVisibleItemsChanged(): void {
    super.onCollectionVisibleItemsChanged();
    this.#window?.recount();
  }

  protected override updateNextAndPreviousDisableState(): void {
    const { element: flow } = this;
    // With fewer than two items there is nowhere to go, so both buttons are disabled.
    const isAlone = flow.visibleItems.length < 2;
    flow.isPreviousDisabled = isAlone || findPivot(flow) === 0;
    flow.isNextDisabled = isAlone || findPivot(flow) === flow.totalItemsCount - 1;
  }

  #jumpTo(index: number): void {
    // A running animation would go on writing the offset and undo the jump. An index of -1, for no
    // focus, counts as 0.
    this.element.stopPreviousAnimation();
    this.element.scrollOffset = Math.max(index, 0) * this.element.swipeSensitivity;
  }

  #placeItems(transition: string): void {
    const { element: flow, experienceService } = this;
    // Before loading there is no window yet, and the empty map leaves nothing to place.
    const indices = this.#window?.indices ?? new Map<KorvelElement, number>();
    for (const [{ container }, index] of indices) {
      if (container) {
        Object.assign(container, { transition }, placeItem(flow, index, experienceService.scale));
      }
    }
    this.items = this.#stack.arrange([...indices.keys()]);
    this.updateNextAndPreviousDisableState();
    RenderEngine.askComponentUpdate(flow);
  }
}

/*
 * Shows an asset grid in a natively scrolling viewport and keeps three things in step: the model's
 * offset, the scroll position of the page and the window of cells that exist. Changes of size or
 * settings go through `#layOut`, which builds a `GridLayout`, writes `maxScrollOffset` to the
 * model and places the cells. Changes of the offset go through `#followOffset`, which moves the
 * viewport and the window. Pans and native scrolling write the offset back to the model, which
 * leads to the same path. `mirror` translates between offsets and canvas positions when the grid
 * runs in reverse.
 */
import { ChangeDetectionStrategy, Component, type ElementRef, ViewChild } from '@angular/core';
import {
  ECollectionOrientation,
  EFillDirection,
} from '../../../behaviors/collections/collection-layout-behavior';
import { clamp } from '../../../core/utils/numbers';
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
import { PannableCollectionDirective } from '../../../views/gestures/pannable-collection-directive';
import { ItemStack } from '../../../views/layer/item-stack';
import { NativeScroll } from '../../../views/shared/native-scroll';
import { ScalePipe } from '../../../views/shared/scale-pipe';
import { ScrollbarComponent } from '../../../views/shared/scrollbar-component';
import { CellWindow } from '../shared/cell-window';
import { OutlinedBoxDirective, borderWidthOf } from '../shared/outlined-box-directive';
import { AssetGridCollection } from './asset-grid-collection';
import { GridLayout } from './grid-layout';

const { LeftToRight, RightToLeft, TopToBottom, BottomToTop } = EFillDirection;
/** Pixels from an end within which its button is disabled. */
const disabledButtonThreshold = 2;
/**
 * Each of these can move cells or change the length of the canvas. Several may change together;
 * `#layOut` then places the cells only for a layout that differs from the last.
 */
const layoutProperties = [
  'rows',
  'columns',
  'itemWidth',
  'itemHeight',
  'itemSpacing',
  'scrollDirection',
  'fillDirection',
  'outlineColor',
  'totalItemsCount',
];

@RegisterComponent({ model: AssetGridCollection })
@Component({
  selector: 'korvel-asset-grid',
  changeDetection: ChangeDetectionStrategy.Eager,
  imports: [
    DraggableItemDirective,
    ElementContainerComponent,
    IndexableControlsComponent,
    OutlinedBoxDirective,
    PannableCollectionDirective,
    ScalePipe,
    ScrollbarComponent,
  ],
  templateUrl: './asset-grid-component.html',
  styleUrl: './asset-grid-component.css',
})
export class AssetGridComponent extends CollectionComponent<AssetGridCollection> {
  @ViewChild('viewport') private viewport!: ElementRef<HTMLElement>;
  @ViewChild(PannableCollectionDirective) private panning!: PannableCollectionDirective;

  /**
   * Missing until the first `#layOut`, so its readers fall back to a horizontal grid that isn't
   * reversed.
   */
  protected layout: GridLayout | undefined;
  /** In the order of the page, in which those that stay keep their places. */
  protected cells: readonly KorvelElement[] = [];
  protected readonly isDragAndDropEnabled = isDragAndDropEnabled;

  readonly #stack = new ItemStack();
  #window: CellWindow | undefined;
  #nativeScroll: NativeScroll | undefined;
  /**
   * The part of the current pan that has been applied already.
   */
  #pannedDistance = 0;

  /** Centres cells that are higher than the grid. */
  protected get cellShift(): number {
    const { container, itemHeight } = this.element;
    // A container of height 80 with items of 100 gives -10. If the items fit, the result is 0 and
    // nothing is shifted.
    return Math.min(((container?.height ?? itemHeight) - itemHeight) / 2, 0);
  }

  onPanStart(): void {
    this.#pannedDistance = 0;
    this.element.beginPan();
  }

  onPanMove({ deltaX, deltaY }: GestureEvent): void {
    const { element: grid, layout } = this;
    const distance = (layout?.isVertical ? deltaY : deltaX) / this.experienceService.scale;
    // Gestures tell the whole distance since the start: 30 and then 50 make a second step of 20.
    // Working in steps also means that a finger which turns back at an end moves the grid at once.
    // A drag to the left or up raises the offset, unless the grid is reversed.
    const step = (distance - this.#pannedDistance) * (layout?.isReversed ? 1 : -1);
    this.#pannedDistance = distance;
    grid.scrollOffset = clamp(grid.scrollOffset + step, 0, grid.maxScrollOffset);
  }

  onPanEnd(): void {
    this.element.endPan();
  }

  /** From an offset to the distance from the left or top of the canvas, and back. */
  protected mirror(offset: number): number {
    // The same formula serves both ways: with a maximum of 500, offset 120 becomes 380, and 380
    // becomes 120 again.
    return this.layout?.isReversed ? this.element.maxScrollOffset - offset : offset;
  }

  protected override initializeComponentAfterLoad(): void {
    super.initializeComponentAfterLoad();
    const { element: grid, subscriptions } = this;
    const cellWindow = (this.#window = new CellWindow(grid, () => this.#placeCells()));
    grid.stopGlide = () => this.panning.stopGlide();
    // The model outlives the view. It must not call into a view that is gone, nor wait for the end
    // of a pan that nobody can report any more.
    subscriptions.add(() => {
      cellWindow.end();
      grid.stopGlide = undefined;
      grid.endPan();
    });
    this.#followViewport();
    this.#followLayout();
    subscriptions.watch(grid, 'scrollOffset', () => this.#followOffset());
    // During motion `#followOffset` leaves an offset beyond the range alone, so it has to run once
    // more when the motion ends.
    subscriptions.watch(grid, 'isScrolling', () => this.#followOffset());
    subscriptions.watch(grid, 'isTapToOpenEnabled', () => this.needsGestureChangedCallback());
    // The layout comes first because it writes `maxScrollOffset`. While that is 0, following the
    // index would be clamped to the start, and the index would still count as followed.
    const followIndex = () => {
      this.#layOut();
      grid.followPointedIndex();
    };
    subscriptions.watch(grid, '_currentPointedIndex', followIndex);
    cellWindow.recount();
    followIndex();
  }

  protected override needsTapHandler(): boolean {
    return super.needsTapHandler() || this.element.isTapToOpenEnabled;
  }

  protected override onCollectionVisibleItemsChanged(): void {
    super.onCollectionVisibleItemsChanged();
    // Items can arrive before the view has loaded, when there is no window yet.
    this.#window?.recount();
  }

  protected override updateNextAndPreviousDisableState(): void {
    const grid = this.element;
    const isAlone = grid.visibleItems.length < 2;
    // The buttons go by the place on the canvas: a reversed grid at offset 0 stands at the far
    // end, and there it is the next button that is disabled.
    const position = this.mirror(grid.scrollOffset);
    grid.isPreviousDisabled = isAlone || position <= disabledButtonThreshold;
    grid.isNextDisabled = isAlone || position >= grid.maxScrollOffset - disabledButtonThreshold;
  }

  #followViewport(): void {
    const { element: grid, experienceService, subscriptions } = this;
    const viewport = this.viewport.nativeElement;
    // The two functions are each other's inverse. The first gives the model's offset in page
    // pixels, the second reads the viewport back into the model. At a scale of 0.5, offset 300 is
    // pixel 150.
    const nativeScroll = (this.#nativeScroll = new NativeScroll(
      viewport,
      () => {
        const position = this.mirror(grid.scrollOffset) * experienceService.scale;
        return this.layout?.isVertical ? { left: 0, top: position } : { left: position, top: 0 };
      },
      ({ left, top }) => {
        const position = (this.layout?.isVertical ? top : left) / experienceService.scale;
        // Rounded, as scaled positions have fractions, and clamped, as some browsers let a
        // viewport overshoot its ends.
        grid.scrollOffset = clamp(Math.round(this.mirror(position)), 0, grid.maxScrollOffset);
      },
    ));
    subscriptions.listen(viewport, 'scroll', () => nativeScroll.followViewport());
    nativeScroll.followSize(subscriptions, () => this.#layOut());
  }

  #followLayout(): void {
    const { element: grid, subscriptions } = this;
    const layOut = () => this.#layOut();
    layoutProperties.forEach((name) => subscriptions.watch(grid, name, layOut));
    if (grid.container) {
      subscriptions.watch(grid.container, 'appliedWidth', layOut);
      subscriptions.watch(grid.container, 'appliedHeight', layOut);
    }
    let orientation = grid.collectionOrientation;
    subscriptions.watch(grid, 'collectionOrientation', () => {
      // The former value is compared because copying the number of lines again without a real turn
      // would overwrite a count set since.
      if (orientation !== grid.collectionOrientation) {
        orientation = grid.collectionOrientation;
        turnSettings(grid, orientation === ECollectionOrientation.Vertical);
        layOut();
      }
    });
  }

  #layOut(): void {
    const grid = this.element;
    // Border widths are in page pixels and taken off both sides: a border of 2 at a scale of 0.5
    // leaves 392 of a width of 400.
    const borders = (2 * borderWidthOf(grid)) / this.experienceService.scale;
    const inner = (length = 0) => Math.max(length - borders, 0);
    const { container } = grid;
    const layout = new GridLayout(
      grid,
      inner(container?.appliedWidth),
      inner(container?.appliedHeight),
    );
    // Changes of one frame are told one by one, when all of them have been made.
    if (!this.layout?.equals(layout)) {
      this.layout = layout;
      // Written before the cells are placed and the viewport restored, since `mirror` and the
      // clamps read it.
      grid.maxScrollOffset = layout.maxOffset;
      this.#placeCells();
    }
    this.#nativeScroll?.restore();
    this.#followOffset();
  }

  #placeCells(): void {
    const { layout } = this;
    const indices = this.#window?.indices;
    if (layout && indices) {
      for (const [{ container }, index] of indices) {
        // An item without a container is passed over: its place goes into an object that is thrown
        // away.
        Object.assign(container ?? {}, layout.place(index));
      }
      this.cells = this.#stack.arrange([...indices.keys()]);
      this.updateNextAndPreviousDisableState();
      this.changeDetector.detectChanges();
    }
  }

  #followOffset(): void {
    const { element: grid, layout } = this;
    const offset = clamp(grid.scrollOffset || 0, 0, grid.maxScrollOffset);
    // The offset isn't corrected while a scroll is running, which would interfere with its own
    // values. The window below gets the clamped offset in either case.
    if (!grid.isScrolling) {
      grid.scrollOffset = offset;
    }
    this.#nativeScroll?.followModel();
    this.updateNextAndPreviousDisableState();
    if (layout) {
      this.#window?.moveTo(layout.windowAt(offset));
    }
  }
}

/** Carries the number of lines over to the other orientation, and drops directions that don't fit it. */
function turnSettings(grid: AssetGridCollection, isVertical: boolean): void {
  const horizontal = (direction: EFillDirection) =>
    direction === RightToLeft ? direction : LeftToRight;
  const vertical = (direction: EFillDirection) =>
    direction === BottomToTop ? direction : TopToBottom;
  if (isVertical) {
    // Only the count across the new direction is written: 3 rows become 3 columns, and `rows`
    // keeps its value.
    grid.columns = grid.rows;
  } else {
    grid.rows = grid.columns;
  }
  // Scrolling runs along the orientation and filling across it. A grid that scrolls from right to
  // left gets top to bottom when turned vertical, and left to right when turned back, so the
  // reversal is lost.
  grid.scrollDirection = (isVertical ? vertical : horizontal)(grid.scrollDirection);
  grid.fillDirection = (isVertical ? horizontal : vertical)(grid.fillDirection);
}

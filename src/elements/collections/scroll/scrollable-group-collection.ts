/*
 * Holds the state of a canvas seen through a viewport and turns its changes into triggers. Each
 * axis has one leading offset, in the unit of scrollOffsetUnit, and two twins in pixels and
 * percent that updateTwinOffsets derives from it. updateScrollOffset clamps a visitor's move,
 * while the offset setters do not clamp, so a running scroll may overshoot until keepOnCanvas
 * corrects it. Both ways meet in #setOffset, which stores the value, refreshes the twins and
 * raises the triggers. The axes table lets the same code serve both directions.
 */
import { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { CollectionBehavior } from '../../../behaviors/collections/collection-behavior';
import { CollectionInteractivityBehavior } from '../../../behaviors/collections/collection-interactivity-behavior';
import { CollectionScrollBehavior } from '../../../behaviors/collections/collection-scroll-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import type { AnimatedMembers } from '../../../core/animation/running-animation';
import { Collection } from '../../../core/declaration/asset';
import { Computor } from '../../../core/declaration/computor';
import { EElementState } from '../../../core/declaration/element-state';
import { InternalProperty, Property } from '../../../core/declaration/property';
import {
  EPinboardContainerType,
  ETranslateDirection,
} from '../../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../../core/element-json/records';
import { clamp } from '../../../core/utils/numbers';
import { TypeConversionService } from '../../../core/values/type-conversion-service';
import { KorvelCollection } from '../../../runtime/collections/korvel-collection';
import { defineInitialValues } from '../../../runtime/element/initial-values';
import { EScrollOffsetUnit, ScrollActions } from './scroll-actions';
import { ScrollItemContainer } from './scroll-item-container';
import { EScrollMoveDirection, ScrollTriggers } from './scroll-triggers';

const { Percentage, Pixels } = EScrollOffsetUnit;
const { Horizontal, Vertical } = ETranslateDirection;
const { TopMovedDown, BottomMovedUp, LeftMovedRight, RightMovedLeft } = EScrollMoveDirection;
type Axis = typeof Horizontal | typeof Vertical;

/** The members that belong to each axis. */
const axes = {
  [Horizontal]: {
    offset: '_scrollViewerHorizontalOffset',
    pixels: 'horizontalPixelOffset',
    percentage: 'horizontalPercentageOffset',
    canvas: 'extendedWidth',
    size: 'appliedWidth',
    start: 'raiseIsLeftLimitReached',
    end: 'raiseIsRightLimitReached',
  },
  [Vertical]: {
    offset: '_scrollViewerVerticalOffset',
    pixels: 'verticalPixelOffset',
    percentage: 'verticalPercentageOffset',
    canvas: 'extendedHeight',
    size: 'appliedHeight',
    start: 'raiseIsTopLimitReached',
    end: 'raiseIsBottomLimitReached',
  },
} as const;

/**
 * Merges with the class of the same name and gives it the types of behaviors listed in its
 * decorator. A behavior whose members are used on the collection has to stand in both lists.
 */
export interface ScrollableGroupCollection
  extends
    BackgroundOutlineBehavior,
    CollectionScrollBehavior,
    CollectionInteractivityBehavior,
    TapBehavior,
    ScrollActions,
    ScrollTriggers {}

/** Items placed freely on a canvas, over which a viewport is moved. */
@Collection({
  name: 'ScrollableGroupCollection',
  container: ScrollItemContainer,
  behaviors: [
    CollectionBehavior,
    BackgroundOutlineBehavior,
    CollectionScrollBehavior,
    CollectionInteractivityBehavior,
    TapBehavior,
    ScrollActions,
    ScrollTriggers,
  ],
  detachContainerType: EPinboardContainerType.Pin,
})
export class ScrollableGroupCollection extends KorvelCollection {
  static override readonly className: string = 'ScrollableGroupCollection';

  /**
   * The stored value behind scrollViewerHorizontalOffset. A direct write raises none of the scroll
   * triggers and leaves the twins stale until updateTwinOffsets runs.
   */
  @Property({
    displayName: 'Canvas, Horizontal offset',
    description: 'Canvas, Horizontal offset',
    type: Number,
    defaultValue: 0,
  })
  _scrollViewerHorizontalOffset!: number;

  @Property({
    displayName: 'Canvas, Vertical offset',
    description: 'Canvas, Vertical offset',
    type: Number,
    defaultValue: 0,
  })
  _scrollViewerVerticalOffset!: number;

  @Property({
    displayName: 'Offset unit',
    description: 'Offset unit',
    type: EScrollOffsetUnit,
    defaultValue: Percentage,
  })
  _scrollOffsetUnit!: EScrollOffsetUnit;

  @Property({
    displayName: 'Display loading images',
    description: 'Display loading images',
    type: Boolean,
    defaultValue: true,
  })
  showItemLoadingImage!: boolean;

  @Property({
    displayName: 'Scroll direction',
    description: 'Scroll direction',
    type: ETranslateDirection,
    defaultValue: ETranslateDirection.Both,
  })
  scrollDirection!: ETranslateDirection;

  @InternalProperty({ affectRendering: true }) extendedWidth!: number;
  @InternalProperty({ affectRendering: true }) extendedHeight!: number;
  @InternalProperty({ affectRendering: true }) originPointX!: number;
  @InternalProperty({ affectRendering: true }) originPointY!: number;
  /**
   * Whatever the unit, one twin of each axis equals the stored offset and the other is its
   * conversion.
   */
  @InternalProperty({ affectRendering: true }) horizontalPixelOffset!: number;
  @InternalProperty({ affectRendering: true }) verticalPixelOffset!: number;
  @InternalProperty({ affectRendering: true }) horizontalPercentageOffset!: number;
  @InternalProperty({ affectRendering: true }) verticalPercentageOffset!: number;

  override _requestedStartIndex = 0;
  override _requestedItemsCount = -1;
  /** Set by the view, whose glide must give way to a scroll. */
  stopGlide?: () => void;

  /**
   * A count rather than a flag, so that with overlapping scrolls keepOnCanvas waits for the last
   * one to end.
   */
  #runningScrolls = 0;
  /**
   * Noted when a scroll starts, because at its end the offsets no longer tell where it came from.
   */
  #scrollDirections: [horizontal?: EScrollMoveDirection, vertical?: EScrollMoveDirection] = [];

  get scrollViewerHorizontalOffset(): number {
    return this._scrollViewerHorizontalOffset;
  }

  /**
   * A value beyond the canvas is accepted here; the view's watcher then calls keepOnCanvas, which
   * takes 300 % back to 100 unless a scroll is running.
   */
  set scrollViewerHorizontalOffset(offset: number) {
    this.#setOffset(Horizontal, offset);
  }

  get scrollViewerVerticalOffset(): number {
    return this._scrollViewerVerticalOffset;
  }

  set scrollViewerVerticalOffset(offset: number) {
    this.#setOffset(Vertical, offset);
  }

  get scrollOffsetUnit(): EScrollOffsetUnit {
    return this._scrollOffsetUnit;
  }

  /** Configured offsets are in the configured unit already. */
  set scrollOffsetUnit(unit: EScrollOffsetUnit) {
    const former = this._scrollOffsetUnit;
    this._scrollOffsetUnit = unit;
    // The twin already holds the same place in the new unit, such as 200 pixels for 25 % of 800,
    // so it is simply copied. The stored member is written directly, since the canvas does not
    // move and no trigger is due.
    if (this._scrollOffsetUnit !== former && this.state === EElementState.Loaded) {
      for (const { offset, pixels, percentage } of Object.values(axes)) {
        this[offset] = this[this._scrollOffsetUnit === Pixels ? pixels : percentage];
      }
    }
    // Must follow the copy, as it reads the stored offset in the new unit.
    this.updateTwinOffsets();
  }

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    this.recenterTime = 0.5;
  }

  viewportSize(axis: Axis): number {
    return this.container?.[axes[axis].size] ?? 0;
  }

  /** The pixels by which the canvas can be moved. */
  range(axis: Axis): number {
    // A canvas of 100 in a viewport of 400 gives 0, not -300.
    return Math.max(this[axes[axis].canvas] - this.viewportSize(axis), 0);
  }

  /**
   * The upper bound in the collection's own unit. In Percentage it is 100 even where the range is
   * 0.
   */
  maxOffset(axis: Axis): number {
    return this.scrollOffsetUnit === Pixels ? this.range(axis) : 100;
  }

  /** The value is in the other unit. */
  convertOffset(value: number, axis: Axis, unit: EScrollOffsetUnit): number {
    const range = this.range(axis);
    // Without a container the viewport's size is unknown, so the value passes unchanged. With one,
    // 25 % of a range of 800 is 200 pixels, and the reverse; a range of 0 gives 0 % instead of a
    // division by zero.
    if (!this.container) {
      return value;
    }
    // In this order, the end of the range is exactly 100 %.
    return unit === Pixels ? (value / 100) * range : range && 100 * (value / range);
  }

  /**
   * Here the unit is that of the given value, while convertOffset takes the wanted one. The final
   * fallback turns NaN or undefined into 0, so that neither reaches the offsets.
   */
  toOwnUnit(value: number, axis: Axis, unit = Pixels): number {
    const own = this.scrollOffsetUnit;
    return (unit === own ? value : this.convertOffset(value, axis, own)) || 0;
  }

  /**
   * A velocity converts like an offset because the conversion is a plain factor: with 800 pixels
   * of range, 80 becomes 10. A property other than the horizontal offset counts as vertical.
   */
  convertGlideVelocity(velocity: number, property: string): number {
    return this.toOwnUnit(
      velocity,
      property === 'scrollViewerHorizontalOffset' ? Horizontal : Vertical,
    );
  }

  /** For what the visitor does; in the collection's unit. */
  updateScrollOffset(horizontal: number, vertical: number): void {
    const x = clamp(horizontal, 0, this.maxOffset(Horizontal));
    const y = clamp(vertical, 0, this.maxOffset(Vertical));
    // Asked before the writes, while the offsets still hold the former position. Without a
    // direction neither axis moves noticeably, and nothing is raised or written.
    const direction = this.#directionTo(x, y);
    if (!direction) {
      return;
    }
    this.raiseIsScrolling(direction);
    // Each axis is written for its own move alone, so a mere trace on the other one raises no
    // trigger there.
    if (compareOffsets(x, this.scrollViewerHorizontalOffset)) {
      this.scrollViewerHorizontalOffset = x;
    }
    if (compareOffsets(y, this.scrollViewerVerticalOffset)) {
      this.scrollViewerVerticalOffset = y;
    }
  }

  /** Offsets may lie beyond the canvas only on their way. */
  keepOnCanvas(): void {
    // Feeding the current offsets back clamps them; inside the canvas this changes nothing.
    if (this.#runningScrolls === 0) {
      this.updateScrollOffset(this.scrollViewerHorizontalOffset, this.scrollViewerVerticalOffset);
    }
  }

  /** Also for the view, when the viewport gets another size. */
  @Computor({ inputs: ['extendedWidth', 'extendedHeight'] })
  updateTwinOffsets(): void {
    for (const axis of [Horizontal, Vertical] as const) {
      const { offset, pixels, percentage } = axes[axis];
      const isInPixels = this.scrollOffsetUnit === Pixels;
      // The stored offset leads. At 50 %, a range growing from 800 to 1200 takes the pixels from
      // 400 to 600 and leaves the percentage alone.
      const twin = this.convertOffset(this[offset], axis, isInPixels ? Percentage : Pixels);
      [this[pixels], this[percentage]] = isInPixels ? [this[offset], twin] : [twin, this[offset]];
    }
  }

  /**
   * A member missing from the target becomes NaN and counts as no move on its axis. A scroll to
   * the present position still reports TopMovedDown, and a diagonal one its horizontal direction
   * alone.
   */
  beforeScrollCallback(target: AnimatedMembers): void {
    this.#runningScrolls++;
    this.stopGlide?.();
    const direction =
      this.#directionTo(
        Number(target['scrollViewerHorizontalOffset'] ?? NaN),
        Number(target['scrollViewerVerticalOffset'] ?? NaN),
      ) ?? TopMovedDown;
    const isHorizontal = direction === LeftMovedRight || direction === RightMovedLeft;
    this.#scrollDirections = isHorizontal ? [direction] : [undefined, direction];
    this.raiseIsScrolling(direction);
  }

  /**
   * The count falls first, or keepOnCanvas would still hold back. The report comes last and so
   * tells the corrected offsets.
   */
  postScrollCallback(): void {
    this.#runningScrolls--;
    this.keepOnCanvas();
    this.reportScrollEnd(...this.#scrollDirections);
  }

  /**
   * Serves animated scrolls and the view's pans alike; the twins supply both units whichever is
   * configured.
   */
  reportScrollEnd(horizontal?: EScrollMoveDirection, vertical?: EScrollMoveDirection): void {
    this.raiseIsViewportScrolled(
      horizontal,
      this.horizontalPercentageOffset,
      this.horizontalPixelOffset,
      vertical,
      this.verticalPercentageOffset,
      this.verticalPixelOffset,
    );
  }

  /**
   * The horizontal axis decides when both move.
   */
  #directionTo(x: number, y: number): EScrollMoveDirection | undefined {
    const right = compareOffsets(x, this.scrollViewerHorizontalOffset);
    const down = compareOffsets(y, this.scrollViewerVerticalOffset);
    if (right) {
      return right > 0 ? LeftMovedRight : RightMovedLeft;
    }
    return down ? (down > 0 ? TopMovedDown : BottomMovedUp) : undefined;
  }

  #setOffset(axis: Axis, given: unknown): void {
    const { offset, pixels, percentage, start, end } = axes[axis];
    const value = Number(TypeConversionService.convert(given, Number)) || 0;
    const former = this[offset];
    if (value === former) {
      return;
    }
    // Taken before the write, since #findItemsInView reads the pixel offsets that
    // updateTwinOffsets is about to change.
    const wasInView = this.#findItemsInView();
    this[offset] = value;
    this.updateTwinOffsets();
    // Needs the refreshed twins. Going from 25 to 50 on the horizontal axis calls
    // raiseIsScrolledMoreThanHorizontalThreshold.
    this[`raiseIsScrolled${value > former ? 'More' : 'Less'}Than${axis}Threshold`](
      this[pixels],
      this[percentage],
    );
    // The percentage serves both units, and a place beyond an edge counts as the edge. In Pixels,
    // a canvas without range stays at 0 % and so reports its start.
    if (this[percentage] <= 0) {
      this[start]();
    } else if (this[percentage] >= 100) {
      this[end]();
    }
    const isInView = this.#findItemsInView();
    // An item found both before and after the move is told nothing.
    isInView.forEach((box) => wasInView.has(box) || box.raiseIsDisplayedInViewport());
    wasInView.forEach((box) => isInView.has(box) || box.raiseIsHiddenFromViewport());
  }

  /** An item that only touches the viewport's edge is outside. */
  #findItemsInView(): Set<ScrollItemContainer> {
    const overlaps = (axis: Axis, edge = 0, size = 0) => {
      const offset = this[axes[axis].pixels];
      // With a left edge at 750 and a viewport of 400, offset 350 compares 750 < 750 and leaves
      // the item outside; 351 brings it in.
      return edge < offset + this.viewportSize(axis) && edge + size > offset;
    };
    return new Set(
      this.visibleItems
        .map(({ container }) => container as ScrollItemContainer)
        .filter(
          (box) =>
            box &&
            overlaps(Horizontal, box.left, box.appliedWidth) &&
            overlaps(Vertical, box.top, box.appliedHeight),
        ),
    );
  }
}

/** On a turned canvas, a move along one axis leaves a trace of itself on the other. */
function compareOffsets(to: number, from: number): number {
  // At five decimals 7e-15 counts as 0. The sign gives the direction, and NaN stays NaN, which the
  // callers read as no move.
  return Math.round(to * 1e5) - Math.round(from * 1e5);
}

// The zero twins agree with the default offsets of 0, so the pairs match before updateTwinOffsets
// first runs.
defineInitialValues(ScrollableGroupCollection, {
  extendedWidth: 1200,
  extendedHeight: 600,
  originPointX: 0,
  originPointY: 0,
  horizontalPixelOffset: 0,
  verticalPixelOffset: 0,
  horizontalPercentageOffset: 0,
  verticalPercentageOffset: 0,
});

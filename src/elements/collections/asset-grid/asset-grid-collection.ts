/*
 * Keeps the offset of a scrolling grid and turns it into navigation, triggers and autoscroll.
 * Actions and autoscroll compute a target with `GridLayout`, and `#scrollWithinRange` clamps it
 * and starts the scroll. Scrolls and pans each have a start and an end call; the end compares the
 * offset with that of the start to raise triggers, and autoscroll waits until both kinds are over.
 * A view has to write `maxScrollOffset` first: while it is 0, each target is clamped to 0.
 * Autoscroll works with pages, known by their rounded-down offset, in place of single items.
 */
import { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { AutoscrollBehavior } from '../../../behaviors/autoscroll/autoscroll-behavior';
import { AutoscrollManager } from '../../../behaviors/autoscroll/autoscroll-manager';
import type { IndexLimit } from '../../../behaviors/autoscroll/direction';
import { goToNextItem } from '../../../behaviors/autoscroll/pacing';
import { CollectionInteractivityBehavior } from '../../../behaviors/collections/collection-interactivity-behavior';
import {
  CollectionLayoutBehavior,
  EFillDirection,
} from '../../../behaviors/collections/collection-layout-behavior';
import { CollectionScrollBehavior } from '../../../behaviors/collections/collection-scroll-behavior';
import {
  goToIndexAction,
  goToItemAction,
  indexParameter,
  itemNameParameter,
} from '../../../behaviors/collections/go-to-declarations';
import {
  IndexableBehavior,
  findIndexOfName,
} from '../../../behaviors/collections/indexable-behavior';
import { ItemSizeBehavior } from '../../../behaviors/collections/item-size-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { MediaControlsStyleBehavior } from '../../../behaviors/media/media-controls-style-behavior';
import { OpeningCollectionBehavior } from '../../../behaviors/opening/opening-collection-behavior';
import { Action } from '../../../core/declaration/action';
import { Collection } from '../../../core/declaration/asset';
import { Parameter } from '../../../core/declaration/parameters';
import { Property } from '../../../core/declaration/property';
import { Trigger } from '../../../core/declaration/trigger';
import { EPinboardContainerType } from '../../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../../core/element-json/records';
import { clamp } from '../../../core/utils/numbers';
import { KorvelCollection } from '../../../runtime/collections/korvel-collection';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { AssetGridItemContainer } from './asset-grid-item-container';
import { GridLayout } from './grid-layout';

/** Pixels from an end that count as that end: offsets have fractions. */
const endTolerance = 1;

export interface AssetGridCollection
  extends
    CollectionScrollBehavior,
    CollectionInteractivityBehavior,
    ItemSizeBehavior,
    OpeningCollectionBehavior,
    CollectionLayoutBehavior,
    IndexableBehavior,
    AutoscrollBehavior,
    TapBehavior,
    BackgroundOutlineBehavior,
    MediaControlsStyleBehavior {}

/** Items in equal cells that scroll along one axis. It also stands in for collections of unknown types. */
@Collection({
  name: 'AssetGrid',
  container: AssetGridItemContainer,
  behaviors: [
    CollectionScrollBehavior,
    CollectionInteractivityBehavior,
    ItemSizeBehavior,
    OpeningCollectionBehavior,
    CollectionLayoutBehavior,
    IndexableBehavior,
    AutoscrollBehavior,
    TapBehavior,
    BackgroundOutlineBehavior,
    MediaControlsStyleBehavior,
  ],
  detachContainerType: EPinboardContainerType.Pin,
})
export class AssetGridCollection extends KorvelCollection {
  static override readonly className: string = 'AssetGridCollection';

  @Property({
    displayName: 'Radius',
    description: 'Radius of the border.',
    type: Number,
    defaultValue: 10,
  })
  radius!: number;

  @Property({ displayName: 'Rows', description: 'Number of rows', type: Number, defaultValue: 1 })
  rows!: number;

  @Property({
    displayName: 'Columns',
    description: 'Number of columns',
    type: Number,
    defaultValue: 1,
  })
  columns!: number;

  @Property({
    displayName: 'Scroll Direction',
    description: 'Scroll direction',
    type: EFillDirection,
    defaultValue: EFillDirection.LeftToRight,
  })
  scrollDirection!: EFillDirection;

  @Property({
    displayName: 'Center justify',
    description:
      'Indicates if when there are few elements, the elements are aligned in the center of this collection',
    type: Boolean,
    defaultValue: true,
  })
  centerJustify!: boolean;

  /** Written by the view. */
  maxScrollOffset = 0;
  /** Set by the view, whose glide must give way to a scroll. */
  stopGlide?: () => void;

  /**
   * Where the latest scroll began. A successor overwrites it, so the late end of a scroll that was
   * cut off is compared with the start of its successor.
   */
  #previousOffset = 0;
  /** A scroll that is cut off ends only after its successor has begun. */
  #runningScrolls = 0;
  /** From the start of a pan to the end of its glide. */
  #offsetBeforePan: number | undefined;
  /**
   * Counts from 0 and begins there, so a grid whose first item is in focus doesn't scroll at the
   * start. As it lives here and not in the view, a remade view doesn't scroll back to an index
   * that was followed before.
   */
  #followedIndex = 0;

  get isScrollReversed(): boolean {
    return this.#layout.isReversed;
  }

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    this._requestedStartIndex = 0;
    // How many cells fit is known only after a layout, so the first request is for a single item.
    this._requestedItemsCount = 1;
    this.recenterTime = 0.5;
    this.subscribeToPropertyChanged('visibleItems', this.#onVisibleItemsChanged);
  }

  override dispose(): void {
    // The handler is a field that holds one arrow function, so this is the same reference that was
    // subscribed.
    this.unsubscribeFromPropertyChanged('visibleItems', this.#onVisibleItemsChanged);
    super.dispose();
  }

  @Trigger({
    name: 'MovedBackward',
    displayName: 'Is moved backward',
    description: 'Raised when this Collection is moved backward.',
  })
  raiseMovedBackward(): void {}

  @Trigger({
    name: 'MovedForward',
    displayName: 'Is moved forward',
    description: 'Raised when this Collection is moved forward.',
  })
  raiseMovedForward(): void {}

  @Action({ displayName: 'Forward', description: 'Move forward.' })
  goToNext(): void {
    // At the end nothing is started, so no triggers are raised for a scroll that wouldn't move.
    if (this.scrollOffset < this.maxScrollOffset) {
      // A step is `scrollBy` times the pitch: at a pitch of 110 and a `scrollBy` of 2, offset 100
      // leads to 320, or to the end if that is nearer.
      this.#scrollWithinRange(this.scrollOffset + this.#layout.pitch * this.scrollBy);
    }
  }

  @Action({ displayName: 'Backward', description: 'Move backward.' })
  goToPrevious(): void {
    if (this.scrollOffset > 0) {
      this.#scrollWithinRange(this.scrollOffset - this.#layout.pitch * this.scrollBy);
    }
  }

  @Action(goToIndexAction)
  goToIndex(@Parameter(indexParameter) index: number): void {
    // The index counts from 1, the layout from 0: index 3 scrolls to the offset of cell 2.
    if (this.totalItemsCount > 0) {
      this.#scrollWithinRange(this.#layout.offsetOf(index - 1));
    } else {
      // It waits there for the items.
      this.selectedIndex = index;
    }
  }

  @Action(goToItemAction)
  goToItem(@Parameter(itemNameParameter) itemName: string): void {
    const index = findIndexOfName(this, itemName);
    // Indices of names count from 1 as well, so a falsy result can't be an item, and an unknown
    // name leaves the grid where it is.
    if (index) {
      this.goToIndex(index);
    }
  }

  /** Scrolls to the index in focus, once for each change of it. Only a view knows how far that is. */
  followPointedIndex(): void {
    // No focus, -1, is treated as the first item.
    const index = Math.max(this.currentPointedIndex, 0);
    if (index !== this.#followedIndex) {
      // Noted before the scroll starts, so that a change told again on the way doesn't start it
      // twice.
      this.#followedIndex = index;
      this.goToIndex(index + 1);
    }
  }

  beforeScrollCallback(): void {
    this.#runningScrolls++;
    // The glide is stopped before the offset is noted, as it could otherwise still write the
    // offset under the new scroll.
    this.stopGlide?.();
    this.#previousOffset = this.scrollOffset;
    this.#updateMotion();
  }

  postScrollCallback(): void {
    this.#runningScrolls--;
    // Triggers are raised before the motion is updated, so `isScrolling` still holds while they
    // run.
    this.raiseNavigationTriggers(this.#previousOffset);
    this.#updateMotion();
  }

  beginPan(): void {
    // Being defined is also the sign that a pan is going on. Checks compare with `undefined`,
    // since 0 is a valid offset to start from.
    this.#offsetBeforePan = this.scrollOffset;
    this.#updateMotion();
  }

  endPan(): void {
    const former = this.#offsetBeforePan;
    if (former !== undefined) {
      // Cleared before the triggers, so that a second call, such as the one when the view ends,
      // finds nothing left to do.
      this.#offsetBeforePan = undefined;
      this.raiseNavigationTriggers(former);
      this.#updateMotion();
    }
  }

  /**
   * An end is reported only on arrival, not while the grid stays there. With a maximum of 500,
   * going from 300 to 499.5 raises the triggers for scrolled, last item reached and moved forward;
   * without a change of offset only the first of them is raised.
   */
  raiseNavigationTriggers(former: number): void {
    const offset = this.scrollOffset;
    this.raiseIsScrolled();
    if (this.#isAt('first') && !this.#isAt('first', former)) {
      this.raiseFirstItemReached();
    }
    if (this.#isAt('last') && !this.#isAt('last', former)) {
      this.raiseLastItemReached();
    }
    if (offset < former) {
      this.raiseMovedBackward();
    } else if (offset > former) {
      this.raiseMovedForward();
    }
  }

  isItemInViewport(index: number): boolean {
    return this.#layout.isFullyInView(index, this.scrollOffset);
  }

  /** To the autoscroll, each position is an item. */
  getCurrentItemForAutoscrollOverride(): number | undefined {
    // Rounded down, as the scopes of the items are: both have to yield the same number for a page
    // to be recognised, such as 240 for 240.7.
    return this.visibleItems.length > 0 ? Math.floor(this.scrollOffset) : undefined;
  }

  getAutoscrollScopeForItemOverride(item: KorvelElement): string {
    const position = this.visibleItems.indexOf(item);
    // `visibleItems` is only the loaded part of the data, so its start is added to get the index
    // that the layout knows.
    const isOnPage = position >= 0 && this.isItemInViewport(this.visibleItemsStartIndex + position);
    // The items that are fully in view share one scope, which changes with the offset. The others
    // get a scope without a number and so don't belong to the page.
    return `${this.korvelId}-${isOnPage ? Math.floor(this.scrollOffset) : ''}`;
  }

  getAutoscrollItemDurationOverride(): number | undefined {
    const durations = this.visibleItems
      .filter((_, position) => this.isItemInViewport(this.visibleItemsStartIndex + position))
      .map(({ container }) => container as AssetGridItemContainer | null)
      .map((cell) =>
        cell?.useCollectionAutoscrollDuration === false ? cell.autoscrollDisplayDuration : 0,
      );
    // The page stays as long as its longest item needs: own durations of 4 and 7 give 7. Cells
    // that use the duration of the collection, or have no container, count as 0, and if nothing is
    // above 0 the result is `undefined`.
    return Math.max(0, ...durations) || undefined;
  }

  canAutoscrollBackwardOrForwardOverride(): boolean {
    const { visibleItemsStartIndex: first, visibleItems } = this;
    const last = first + visibleItems.length - 1;
    // Needs at least two items, and one of the outer two not fully in view: if both are, the whole
    // grid is on the page and has nowhere to turn.
    return last > first && !(this.isItemInViewport(first) && this.isItemInViewport(last));
  }

  autoscrollForwardOverride(): void {
    this.#autoscrollTowards('last', this.#layout.nextPage(this.scrollOffset));
  }

  autoscrollBackwardOverride(): void {
    this.#autoscrollTowards('first', this.#layout.previousPage(this.scrollOffset));
  }

  autoscrollToFirstItemOverride(): void {
    this.#autoscrollTowards('first', 0);
  }

  /**
   * Built at each reading from the current properties and size, so there is no cache to renew.
   * Without a container the size is 0 by 0.
   */
  get #layout(): GridLayout {
    const { container } = this;
    return new GridLayout(this, container?.appliedWidth ?? 0, container?.appliedHeight ?? 0);
  }

  /** Whether its two ends are different places. */
  get #hasTwoEnds(): boolean {
    // With a maximum of 2, offset 1 would be at the first and the last end at once.
    return this.maxScrollOffset > 2 * endTolerance;
  }

  readonly #onVisibleItemsChanged = (): void => {
    // Skipped during motion, as `#updateMotion` catches up on it when the grid comes to rest.
    if (this.autoscrollCanUpdateCurrentItem) {
      this.#updateAutoscrollPage();
    }
  };

  #isAt(limit: IndexLimit, offset = this.scrollOffset): boolean {
    // With a maximum of 500, offset 499.2 is at the last end, as only 0.8 is left.
    return (limit === 'first' ? offset : this.maxScrollOffset - offset) <= endTolerance;
  }

  #scrollWithinRange(offset: number): void {
    // `NaN` would pass through the clamp, so it is turned into 0 first.
    void this.scrollToOffset(clamp(offset || 0, 0, this.maxScrollOffset));
  }

  /** A grid can stand at an end without having moved there, and then no turn is planned. */
  #autoscrollTowards(limit: IndexLimit, offset: number): void {
    const context = AutoscrollManager.getContextFromId(this);
    if (context && this.autoscroll && this.#hasTwoEnds && this.#isAt(limit)) {
      // The manager learns of the end before the next step is taken, so that the step can already
      // follow the turn.
      AutoscrollManager.notifyReachedIndexLimit(this, limit);
      goToNextItem(context);
    } else {
      this.#scrollWithinRange(offset);
    }
  }

  #updateMotion(): void {
    const isMoving = this.#runningScrolls > 0 || this.#offsetBeforePan !== undefined;
    this.isScrolling = isMoving;
    this.autoscrollCanUpdateCurrentItem = !isMoving;
    // Pages are worked out only at rest. Their scopes come first, as the current item is then
    // looked up among them.
    if (!isMoving) {
      this.#updateAutoscrollPage();
      this.updateAutoscrollCurrentItem();
    }
  }

  #updateAutoscrollPage(): void {
    this.updateItemsAutoscrollScope();
    if (!this.#isAt('last')) {
      // What was planned at the end holds no longer once a visitor or more data has taken it away.
      AutoscrollManager.notifyPosition(this, this.#isAt('first'), false);
    }
  }
}

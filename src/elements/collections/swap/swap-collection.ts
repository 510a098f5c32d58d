/*
 * Moves a collection from one item to another with a transition between the two. The setter, the
 * actions and the name lookup lead to `#select`, which either points at the new item at once or
 * hands over to `#move`. That one awaits the animation and only then writes the index, raises the
 * triggers and updates autoscroll. Two indices are kept in step by `#point`: `_selectedIndex`
 * counts from 1, `currentPointedIndex` from 0.
 */
import { BackgroundOutlineBehavior } from '../../../behaviors/appearance/background-outline-behavior';
import { AutoscrollBehavior } from '../../../behaviors/autoscroll/autoscroll-behavior';
import { CollectionBehavior } from '../../../behaviors/collections/collection-behavior';
import { CollectionFocusBehavior } from '../../../behaviors/collections/collection-focus-behavior';
import { CollectionInteractivityBehavior } from '../../../behaviors/collections/collection-interactivity-behavior';
import { goToIndexAction } from '../../../behaviors/collections/go-to-declarations';
import {
  IndexableBehavior,
  findIndexOfName,
  raiseIndexTriggers,
  toIndex,
} from '../../../behaviors/collections/indexable-behavior';
import { GestureDetectedBehavior } from '../../../behaviors/input/gesture-detected-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { MediaControlsStyleBehavior } from '../../../behaviors/media/media-controls-style-behavior';
import { OpeningCollectionBehavior } from '../../../behaviors/opening/opening-collection-behavior';
import { Action } from '../../../core/declaration/action';
import { Collection } from '../../../core/declaration/asset';
import { EElementState } from '../../../core/declaration/element-state';
import { Parameter } from '../../../core/declaration/parameters';
import { Property } from '../../../core/declaration/property';
import { EPinboardContainerType } from '../../../core/element-json/enumerations';
import { RenderEngine } from '../../../core/pipeline/render-engine';
import { isPresent } from '../../../core/utils/is-present';
import { clamp } from '../../../core/utils/numbers';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { TransitionAnimator } from '../../../runtime/experience/transition-animator';
import {
  ETransitionDirection,
  ETransitionType,
} from '../../../runtime/experience/transition-plans';
import { FilledCollection } from '../shared/filled-collection';
import { findTransition } from './swap-directions';
import { SwapItemContainer } from './swap-item-container';

/**
 * Merges with the class of the same name and gives it the types of the behaviors. It brings no
 * code, so the list must match the one in the decorator.
 */
export interface SwapCollection
  extends
    CollectionBehavior,
    BackgroundOutlineBehavior,
    IndexableBehavior,
    CollectionFocusBehavior,
    AutoscrollBehavior,
    OpeningCollectionBehavior,
    CollectionInteractivityBehavior,
    TapBehavior,
    GestureDetectedBehavior,
    MediaControlsStyleBehavior {}

/** Shows one item at a time. The index names the former item until the transition is over. */
@Collection({
  name: 'Swap',
  container: SwapItemContainer,
  behaviors: [
    CollectionBehavior,
    BackgroundOutlineBehavior,
    IndexableBehavior,
    CollectionFocusBehavior,
    AutoscrollBehavior,
    OpeningCollectionBehavior,
    CollectionInteractivityBehavior,
    TapBehavior,
    GestureDetectedBehavior,
    MediaControlsStyleBehavior,
  ],
  detachContainerType: EPinboardContainerType.Pin,
})
export class SwapCollection extends FilledCollection {
  static override readonly className: string = 'SwapCollection';

  @Property({
    displayName: 'Radius',
    description: 'Radius of the border.',
    type: Number,
    defaultValue: 10,
  })
  radius!: number;

  /** An `ETransitionType`, or "None". */
  @Property({
    displayName: 'Transition',
    description: 'Transition.',
    type: String,
    defaultValue: ETransitionType.Flip,
  })
  animationType!: string;

  /** An `ETransitionDirection`; for card stacks also "Left", "Right", "Top" or "Bottom". */
  @Property({
    displayName: 'Direction',
    description: 'Direction.',
    type: String,
    defaultValue: ETransitionDirection.LeftToRight,
  })
  animationDirection!: string;

  /** In seconds. */
  @Property({ displayName: 'Duration', description: 'Duration.', type: Number, defaultValue: 0.5 })
  animationDuration!: number;

  @Property({
    displayName: 'Display loading images',
    description: 'Display loading images.',
    type: Boolean,
    defaultValue: true,
  })
  showItemLoadingImage!: boolean;

  @Property({
    displayName: 'Show curtain shadows',
    description: 'Show curtain shadows.',
    type: Boolean,
    defaultValue: false,
  })
  showCurtainShadows!: boolean;

  @Property({
    displayName: 'Show icons',
    description: 'Show icons.',
    type: Boolean,
    defaultValue: false,
  })
  showIcons!: boolean;

  @Property({
    displayName: 'Tap item to flip',
    description: 'Indicate if swap will do a previous/next on a tap',
    type: Boolean,
    defaultValue: true,
  })
  isTapToFlipEnabled!: boolean;

  @Property({
    displayName: 'Swipe item to flip',
    description: 'Indicate if swap will do a previous/next on a swipe gesture',
    type: Boolean,
    defaultValue: true,
  })
  isSwipeToFlipEnabled!: boolean;

  get selectedIndex(): number {
    return this._selectedIndex;
  }

  /**
   * Counts from 1 and runs forward even to a lower index; `goToIndex` is the one that derives the
   * direction.
   */
  set selectedIndex(index: number) {
    this.#select(index, false);
  }

  @Action({ displayName: 'Next', description: 'Go to the next item.' })
  goToNext(): void {
    if (this.#isEmpty) {
      return;
    }
    // The remainder wraps past the end: with 4 items, index 3 and a step of 1, 4 % 4 + 1 selects
    // item 1. During a transition the index still names the former item, so a second call aims at
    // the same target.
    this.#select(((this.currentPointedIndex + this.scrollBy) % this.totalItemsCount) + 1, false);
  }

  @Action({ displayName: 'Previous', description: 'Go to the previous item.' })
  goToPrevious(): void {
    if (this.#isEmpty) {
      return;
    }
    const target = this.currentPointedIndex - this.scrollBy;
    // Wraps before the start: with 4 items, index 0 and a step of 1, the target -1 becomes 3,
    // which is item 4 when counted from 1.
    this.#select((target < 0 ? target + this.totalItemsCount : target) + 1, true);
  }

  @Action(goToIndexAction)
  goToIndex(
    @Parameter({
      name: 'index',
      displayName: 'Index',
      description: 'Index',
      type: Number,
      minValue: 0,
    })
    index: number,
  ): void {
    // A lower index than the selected one plays the transition backward, such as from 3 to 1.
    this.#select(index, index < this.selectedIndex);
  }

  @Action({ displayName: 'Scroll to an item', description: 'Scroll to an item using its name.' })
  goToItem(
    @Parameter({
      name: 'itemName',
      displayName: 'Item name',
      description: 'Item name',
      type: String,
    })
    itemName: string,
  ): void {
    const index = findIndexOfName(this, itemName);
    // Indices count from 1 here, so a result of 0 or none names no item and the selection stays as
    // it is.
    if (index) {
      this.goToIndex(index);
    }
  }

  /** Also while its data is still on its way. */
  get #isEmpty(): boolean {
    return this.visibleItems.length === 0 || this.totalItemsCount <= 0;
  }

  #select(given: number, isBackward: boolean): void {
    const former = this._selectedIndex;
    const wanted = toIndex(given);
    // Keeps a choice made before the items are there. Limiting it now would lose it: with a count
    // of 0, a wanted 3 would become 1. The pointed index is left alone until items exist.
    if (wanted > 1 && this.#isEmpty) {
      this._selectedIndex = wanted;
      return;
    }
    const index = this.#limit(wanted);
    // Animates only from a known selection to another item that is not already pointed at. A kept
    // choice of 3 that is selected again once the items are there equals the former one, so it is
    // pointed at without a transition.
    if (isPresent(former) && index !== former && index - 1 !== this.currentPointedIndex) {
      void this.#move(former, index, isBackward);
    } else {
      this.#point(index);
    }
  }

  async #move(former: number, wanted: number, isBackward: boolean): Promise<void> {
    // Read before the wait, so the transition runs between the items present at its start. Using
    // `wanted - 1` as a position relies on the visible items beginning with the first of the
    // collection.
    const { visibleItems, currentPointedIndex } = this;
    await this._animateTransition(
      visibleItems[currentPointedIndex],
      visibleItems[wanted - 1],
      isBackward,
    );
    // The collection may have been disposed during the animation; then neither index nor triggers
    // are touched.
    if (this.state !== EElementState.Disposed) {
      // Items may have gone meanwhile.
      const index = this.#limit(wanted);
      // The index is written before the triggers are raised, so whoever handles them reads the new
      // item. A move to item 5 ends at 3 if only three items are left.
      this.#point(index);
      raiseIndexTriggers(this, former, index);
      this.updateAutoscrollCurrentItem();
    }
  }

  private async _animateTransition(
    outgoing: KorvelElement | undefined,
    incoming: KorvelElement | undefined,
    isBackward: boolean,
  ): Promise<void> {
    // The caller still awaits this, so even without an animation the index changes only after the
    // current synchronous code has finished.
    if (this.animationType === 'None') {
      return;
    }
    // Gives two lists of one container or none. An item that is missing, or whose container is of
    // another class, yields an empty list, so the transition can run with one side alone.
    const [leaving, coming] = [outgoing, incoming].map((item) =>
      item?.container instanceof SwapItemContainer ? [item.container] : [],
    );
    // A counter instead of a flag, since transitions can overlap on one container: it goes 1, 2,
    // 1, 0, and the end of the first does not hide that the second still runs.
    const count = (change: number) => {
      [...leaving, ...coming].forEach((container) => (container.transitions += change));
      RenderEngine.askComponentUpdate(this);
    };
    count(1);
    // The direction is worked out when the transition starts, so a later change of the properties
    // does not alter the arguments of one under way.
    await TransitionAnimator.animateTransition(leaving, coming, findTransition(this, isBackward));
    count(-1);
  }

  #limit(index: number): number {
    // The upper bound is at least 1, so an empty collection gives 1. With 4 items, 9 becomes 4 and
    // 0 becomes 1.
    return clamp(index, 1, Math.max(this.totalItemsCount, 1));
  }

  #point(index: number): void {
    // Writes the field and not `selectedIndex`, whose setter would lead back into `#select`. The
    // component is asked to update only if the pointed item really changes.
    this._selectedIndex = index;
    if (this.currentPointedIndex !== index - 1) {
      this.currentPointedIndex = index - 1;
      RenderEngine.askComponentUpdate(this);
    }
  }
}

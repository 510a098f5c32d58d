/*
 * Keeps track of one selected item in a collection and moves the selection by step, by number or
 * by name. Every such move ends in the selectedIndex setter, which clamps the value, raises the
 * triggers through raiseIndexTriggers and then updates the zero-based currentPointedIndex. When
 * the visible items change, computeSelectedIndex sends the stored index through the same setter,
 * which applies an index that was set too early or has become too high. Code outside the class
 * should therefore assign selectedIndex and leave _selectedIndex alone.
 */
import { Action } from '../../core/declaration/action';
import { Computor } from '../../core/declaration/computor';
import { Parameter } from '../../core/declaration/parameters';
import { InternalProperty, Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { isPresent } from '../../core/utils/is-present';
import { clamp } from '../../core/utils/numbers';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import type { KorvelCollection } from '../../runtime/collections/korvel-collection';
import { CollectionBehavior } from './collection-behavior';
import {
  goToIndexAction,
  goToItemAction,
  indexParameter,
  itemNameParameter,
} from './go-to-declarations';

/** What other behaviours add to some of these collections. */
interface OtherBehaviors {
  computeFocusedItems?(): void;
  raiseIsScrolled?(): void;
}

/** A collection with one item in focus, from which the visitor moves to the next or to any other. */
export class IndexableBehavior extends CollectionBehavior {
  static override readonly className: string = 'IndexableBehavior';

  /** Whether the first item follows the last. */
  isLoopingCollection = false;

  /** Counts from 1. */
  @Property({
    displayName: 'Index in focus',
    description: 'Indicate item index in focus.',
    type: Number,
    defaultValue: 1,
    minValue: 1,
  })
  _selectedIndex!: number;

  /** Follows the selected index, once there are items. Counts from 0. */
  @InternalProperty() _currentPointedIndex?: number;

  @Property({
    displayName: 'Scroll by',
    description: 'Scroll by.',
    type: Number,
    defaultValue: 1,
    minValue: 1,
  })
  scrollBy!: number;

  @Property({
    displayName: 'Show controls',
    description: 'Show controls',
    type: Boolean,
    defaultValue: true,
  })
  showControls!: boolean;

  get selectedIndex(): number {
    return this._selectedIndex;
  }

  /** An index that is set before there are items is applied when they come. */
  set selectedIndex(given: number) {
    const former = this._selectedIndex;
    const wanted = toIndex(given);
    // An index above 1 cannot be checked without items. It is kept as given, with no trigger,
    // until the visible items change.
    if (wanted > 1 && this.totalItemsCount <= 0) {
      this._selectedIndex = wanted;
      return;
    }
    // The upper bound is at least 1, so an empty collection still gets a valid range and index 1.
    // With four items a wanted 7 becomes 4, and 0 becomes 1.
    const index = clamp(wanted, 1, Math.max(this.totalItemsCount, 1));
    if (index !== former) {
      // Stored before the triggers are raised, so whoever reads selectedIndex in answer to them
      // finds the new value. The pointed index follows only after them.
      this._selectedIndex = index;
      raiseIndexTriggers(this, former, index);
    }
    // Checked apart from the change above. An index that was stored before the items came is equal
    // to the former one, yet the pointed index still has to move to it.
    if (this.currentPointedIndex !== index - 1) {
      this.currentPointedIndex = index - 1;
    }
  }

  get currentPointedIndex(): number {
    return this._currentPointedIndex ?? 0;
  }

  set currentPointedIndex(index: number) {
    this._currentPointedIndex = clamp(index, 0, this.totalItemsCount - 1);
  }

  @Computor({ inputs: ['visibleItems'] })
  computeSelectedIndex(): void {
    const { selectedIndex } = this;
    // Assigning the value to itself is deliberate: the setter runs again with the present number
    // of items.
    this.selectedIndex = selectedIndex;
    // The window of focused items depends on the visible items too, even where the index stays the
    // same.
    (this as OtherBehaviors).computeFocusedItems?.();
  }

  @Trigger({
    name: 'ReachedIndex',
    displayName: 'Reaches index.',
    description: 'Raised when the specific index is reached.',
  })
  raiseReachedIndex(
    @Parameter({ name: 'index', displayName: 'Index', description: 'Index.', type: Number })
    _index: number,
  ): void {}

  @Trigger({
    name: 'MovedToPrevious',
    displayName: 'Is moved to the previous item',
    description: 'Raised when this collection is moved to the previous item.',
  })
  raiseMovedToPrevious(): void {}

  @Trigger({
    name: 'MovedToNext',
    displayName: 'Is moved to next item',
    description: 'Raised when this collection is moved to the next item.',
  })
  raiseMovedToNext(): void {}

  @Trigger({
    name: 'FirstItemReached',
    displayName: 'First item is reached',
    description: 'Raised when the first item has been reached.',
  })
  raiseFirstItemReached(): void {}

  @Trigger({
    name: 'LastItemReached',
    displayName: 'Last item is reached',
    description: 'Raised when the last item has been reached.',
  })
  raiseLastItemReached(): void {}

  @Action(goToIndexAction)
  goToIndex(@Parameter(indexParameter) index: number): void {
    this.selectedIndex = index;
  }

  @Action(goToItemAction)
  goToItem(@Parameter(itemNameParameter) itemName: string): void {
    const index = findIndexOfName(this, itemName);
    // An unknown name gives undefined and leaves the selection where it is.
    if (index) {
      this.selectedIndex = index;
    }
  }

  @Action({ displayName: 'Next', description: 'Go to the next item.' })
  goToNext(): void {
    // With no items the remainder below would be NaN, which toIndex turns into 1, and a stored
    // index that waits for its items would be lost.
    if (this.totalItemsCount <= 0) {
      return;
    }
    // Calculated from 0 and shifted by 1 at the end. With five items, pointed index 3 and a step
    // of 3, the target is 6: looping gives 6 % 5 + 1 = 2, and without looping 7 is clamped to 5 by
    // the setter.
    const target = this.currentPointedIndex + this.scrollBy;
    this.selectedIndex = (this.isLoopingCollection ? target % this.totalItemsCount : target) + 1;
  }

  @Action({ displayName: 'Previous', description: 'Go to the previous item.' })
  goToPrevious(): void {
    if (this.totalItemsCount <= 0) {
      return;
    }
    const target = this.currentPointedIndex - this.scrollBy;
    // From pointed index 1 with a step of 3 the target is -2. In a looping collection of five that
    // becomes 3, so item 4 is selected; otherwise the setter clamps -1 to 1.
    const isBeforeFirst = target < 0 && this.isLoopingCollection;
    this.selectedIndex = (isBeforeFirst ? target + this.totalItemsCount : target) + 1;
  }

  @Action({ displayName: 'Go to first item', description: 'Go to first item.' })
  goToFirst(): void {
    this.goToIndex(1);
  }

  @Action({ displayName: 'Go to last item', description: 'Go to last item.' })
  goToLast(): void {
    // In an empty collection this would ask for index 0, which becomes 1 and overwrites an index
    // that is still waiting.
    if (this.totalItemsCount > 0) {
      this.goToIndex(this.totalItemsCount);
    }
  }
}

export interface IndexableBehavior extends Pick<KorvelCollection, 'getStartIndexForSource'> {}

export function toIndex(value: unknown): number {
  // Text such as '7' becomes 7. What gives no usable number, such as 'abc', stands for the first
  // item.
  const index = TypeConversionService.convert(value, Number);
  return typeof index === 'number' && !Number.isNaN(index) ? index : 1;
}

/** Counts from 1. Generated items are not found. */
export function findIndexOfName(collection: IndexableBehavior, name: string): number | undefined {
  // The first source wins if several share a name. The check for a present name is needed because
  // a missing name would match a source that has none.
  const item = collection.sources.find((source) => (source as { name?: string }).name === name);
  return item && isPresent(name) ? collection.getStartIndexForSource(item) + 1 : undefined;
}

/** The first and the last item count as neighbours. */
export function raiseIndexTriggers(
  collection: IndexableBehavior,
  former: number,
  index: number,
): void {
  const total = collection.totalItemsCount;
  // The order is fixed: the index first, then the ends, then the direction, then the scroll. In a
  // collection with one item both ends are reported.
  collection.raiseReachedIndex(index);
  if (index <= 1) {
    collection.raiseFirstItemReached();
  }
  if (index >= total) {
    collection.raiseLastItemReached();
  }
  // From item 1 of 5 the previous one is 0, which wraps to 5. Both directions are tested on their
  // own, so with two items one move can raise both. A jump such as 4 to 1 of 5 raises neither.
  const previous = former - 1;
  if ((previous <= 0 ? total + previous : previous) === index) {
    collection.raiseMovedToPrevious();
  }
  const next = former + 1;
  if ((next > total ? next - total : next) === index) {
    collection.raiseMovedToNext();
  }
  (collection as OtherBehaviors).raiseIsScrolled?.();
}

/*
 * Keeps a window of visible items around the pointed one in focus and passes that state to their
 * containers. A change of the pointed index, the selected index or the window size leads to
 * computeFocusedItems, and the inherited computeSelectedIndex calls it as well when the visible
 * items change. The outcome is held in focusedElements, which the container hook reads for items
 * that get a container later.
 */
import { Computor } from '../../core/declaration/computor';
import { LifeCycleHook } from '../../core/declaration/life-cycle-hook';
import { Property } from '../../core/declaration/property';
import { isPresent } from '../../core/utils/is-present';
import { clamp } from '../../core/utils/numbers';
import type { KorvelCollection } from '../../runtime/collections/korvel-collection';
import type { ContainerWithBehaviors } from '../../runtime/element/element-container';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { IndexableBehavior } from './indexable-behavior';

/** A collection that puts the items around the selected one in focus. */
export class CollectionFocusBehavior extends IndexableBehavior {
  static override readonly className: string = 'CollectionFocusBehavior';

  /** Changed in place; nobody is notified. */
  @Property({
    displayName: 'Focused element',
    description: 'Focused element of the collection.',
    itemType: KorvelElement,
    defaultValue: [],
  })
  focusedElements!: KorvelElement[];

  @Property({
    displayName: 'Number of items in focus',
    description: 'Items in focus can be opened and accept trigger events.',
    type: Number,
    defaultValue: 1,
    minValue: 1,
    maxValue: 10,
  })
  numberOfItemsInFocus!: number;

  /** Pixels of the experience that a finger moves for one item. */
  @Property({
    displayName: 'Swipe sensitivity threshold',
    description: 'Swipe sensitivity threshold',
    type: Number,
    defaultValue: 200,
    minValue: 50,
    maxValue: 2000,
  })
  swipeSensitivity!: number;

  @Computor({ inputs: ['_currentPointedIndex', 'numberOfItemsInFocus', 'selectedIndex'] })
  computeFocusedItems(): void {
    const { visibleItems, visibleItemsStartIndex: start } = this;
    const position = this.currentPointedIndex - start;
    if (!isPresent(this.selectedIndex) || position < 0 || position > start + visibleItems.length) {
      return;
    }
    // Half of the window lies on either side. With three in focus and position 3, reach is 1 and
    // slice(2, 5) gives items 2, 3 and 4. With two, reach is 0.5 and slice(2.5, 4.5) drops the
    // fractions and gives 2 and 3, so the extra item comes before the pointed one. At an edge the
    // window is cut and not shifted: three in focus at position 0 gives two items.
    const reach = (this.numberOfItemsInFocus - 1) / 2;
    const first = clamp(position - reach, 0, visibleItems.length);
    const last = clamp(position + reach, 0, visibleItems.length);
    const focused = visibleItems.slice(first, last + 1);

    // What leaves the focus says so before what comes into it.
    const former = [...this.focusedElements];
    for (const item of former.filter((element) => !focused.includes(element))) {
      setFocus(item, false);
      this.focusedElements.splice(this.focusedElements.indexOf(item), 1);
    }
    for (const item of focused.filter((element) => !former.includes(element))) {
      setFocus(item, true);
      this.focusedElements.push(item);
    }
  }

  /**
   * An item may have come into focus while it had no container, when setFocus could tell nobody.
   * The list still knows it, so the state is made up for here.
   */
  @LifeCycleHook({ hookType: 'collection:setContainerToItem' })
  setFocusableItemContainerHook(item: KorvelElement): void {
    const container: ContainerWithBehaviors = item.container!;
    container.isFocused = this.focusedElements.includes(item);
  }
}

export interface CollectionFocusBehavior extends Pick<KorvelCollection, 'visibleItems'> {}

function setFocus(item: KorvelElement, isFocused: boolean): void {
  const container: ContainerWithBehaviors | null = item.container;
  if (container?.isFocusable) {
    container.isFocused = isFocused;
  }
}

/*
 * Works out whether a collection can be scrolled and hands the scroll permission to the containers
 * of its items. Three things decide scrollEnabled: the permission, a drag in progress and whether
 * the collection's own container is visible to interactivity. The first two are inputs of the
 * computor, while the third is an observable on the container, so a listener that moves along with
 * the container calls the same method. Items in view get the permission from the setter, and items
 * that come later get it from the container hook.
 */
import { Computor } from '../../core/declaration/computor';
import { LifeCycleHook } from '../../core/declaration/life-cycle-hook';
import { InternalProperty, Property } from '../../core/declaration/property';
import type { KorvelCollection } from '../../runtime/collections/korvel-collection';
import type { ElementContainer } from '../../runtime/element/element-container';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { CollectionBehavior } from './collection-behavior';

/** A collection that says whether visitors may scroll it and touch its items. */
export class CollectionInteractivityBehavior extends CollectionBehavior {
  static override readonly className: string = 'CollectionInteractivityBehavior';

  /** Whether items can be dragged out. */
  isPannableCollection = true;

  @Property({
    displayName: 'Allow scroll',
    description: 'Allow scroll manipulation',
    type: Boolean,
    defaultValue: true,
  })
  _allowScroll!: boolean;

  @Property({
    displayName: 'Allow interaction with items',
    description: 'When a collection is active, items in focus can be manipulated',
    type: Boolean,
    defaultValue: true,
  })
  allowInteractionWithItems!: boolean;

  /** Whether the collection can be scrolled just now. */
  @InternalProperty() scrollEnabled?: boolean;
  /**
   * Nothing in this class writes it. While it is undefined the collection counts as not being
   * dragged from.
   */
  @InternalProperty() isItemBeingDragged?: boolean;

  /**
   * Kept in a field because unsubscribing needs the very function that was subscribed.
   */
  interactivityListener?: () => void;

  get allowScroll(): boolean {
    return this._allowScroll;
  }

  set allowScroll(allowed: boolean) {
    this._allowScroll = allowed;
    // The hook runs only when a container is set to an item, so containers already in use have to
    // be told here.
    for (const { containerAsAny: container } of this.visibleItems) {
      container.allowParentScroll = this._allowScroll;
      container.isAllowScrollEnabled = this._allowScroll;
    }
  }

  @Computor({ inputs: ['allowScroll', 'isItemBeingDragged'] })
  updateScrollEnabled(): void {
    // Only an explicit false blocks scrolling. Without a container the chain yields undefined,
    // which counts as interactive.
    const isInteractive = this.container?.isVisibleToInteractivity.resultingValue !== false;
    this.scrollEnabled = this.allowScroll && !this.isItemBeingDragged && isInteractive;
  }

  @Computor({ inputs: ['allowInteractionWithItems'] })
  updateAllowInteraction(): void {
    this.propagateContainerContentRelation();
  }

  @LifeCycleHook({ hookType: 'element:containerChanged' })
  setContainerInteractivityHook(
    former: ElementContainer | null,
    container: ElementContainer | null,
  ): void {
    // Made once and then used again, so that the former container lets go of the same function
    // that the new one receives. Either container may be null, when the collection gets its first
    // one or loses its last.
    this.interactivityListener ??= () => {
      this.updateScrollEnabled();
    };
    former?.isVisibleToInteractivity.unsubscribeFromResultingValueChanged(
      this.interactivityListener,
    );
    container?.isVisibleToInteractivity.subscribeToResultingValueChanged(
      this.interactivityListener,
    );
  }

  @LifeCycleHook({ hookType: 'collection:setContainerToItem' })
  setContainerAllowScrollHook(item: KorvelElement): void {
    const container = item.containerAsAny;
    // Containers that do not have the member are left as they are, and no stray property is added
    // to them.
    if ('isAllowScrollEnabled' in container) {
      container.isAllowScrollEnabled = this.allowScroll;
    }
  }
}

export interface CollectionInteractivityBehavior extends Pick<
  KorvelCollection,
  'container' | 'visibleItems' | 'propagateContainerContentRelation'
> {}

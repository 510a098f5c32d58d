import { EElementState } from '../../core/declaration/element-state';
import { Factory } from '../../core/declaration/factory';
import { LifeCycleHookService } from '../../core/declaration/life-cycle-hook';
import { hasOwnMember } from '../../core/declaration/member-storage';
import type { Class } from '../../core/declaration/metadata-store';
import { ContainerContentRelations } from '../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../core/element-json/records';
import { isPresent } from '../../core/utils/is-present';
import type { ElementContainer } from '../element/element-container';
import { KorvelElement } from '../element/korvel-element';
import type { CollectionSource } from './korvel-collection';
import { followPropagatingMembers, forEachPropagatingMember } from './propagating-members';

/** What behaviours add to some collections and items. */
interface BehaviorMembers {
  backgroundType?: unknown;
  isPannableCollection?: boolean;
  allowInteractionWithItems?: boolean;
}

/** Gives items their containers, and hands down to them what they have from above. */
export class ItemHolder extends KorvelElement {
  static override readonly className: string = 'ItemHolder';

  sources: CollectionSource[] = [];
  /** The items in the window. */
  visibleItems: KorvelElement[] = [];

  /** Items that have all but the hooks, which run when the collection is loaded. */
  protected readonly itemsAwaitingHooks = new Set<KorvelElement>();

  readonly #itemContainerClass: Class<ElementContainer>;
  /** The ends of following the collection's and its container's values, by the one that has them. */
  readonly #propagations = new Map<object, () => void>();
  readonly #onLoaded = () => {
    this.#finishItems();
  };
  readonly #onBackgroundTypeChanged = () => {
    this.#updateTouchTransparency();
  };

  constructor(itemContainerClass: Class<ElementContainer>) {
    super();
    this.#itemContainerClass = itemContainerClass;
  }

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    this.initializePropertyChangedCallbacks();
    this.subscribeToPropagatingProperties(this);
  }

  initializePropertyChangedCallbacks(): void {
    this.unsubscribeFromPropertyChanged('backgroundType', this.#onBackgroundTypeChanged);
    this.subscribeToPropertyChanged('backgroundType', this.#onBackgroundTypeChanged);
  }

  createContainer(): ElementContainer {
    return Factory.createFromConstructor(this.#itemContainerClass);
  }

  setContainerToItems(items: readonly KorvelElement[]): void {
    for (const item of items) {
      this.setContainerToItem(item);
    }
  }

  /** Makes the element an item of the collection: with a container, and with all that items inherit. */
  setContainerToItem(item: KorvelElement): void {
    item.parent = this;
    item.container ??= this.createContainer();
    this.propagatePropertiesToItem(item);
    item.setInheritedBindingContext(this.bindingContext);
    item.setContainerContentRelation(
      this.#relationOfItems,
      this.computeContainerContentRelationOverride(),
    );
    if ((item as BehaviorMembers).backgroundType === 'None') {
      item.container.isTransparentToTouch = true;
    }
    this.#callHooks(item);
  }

  /** A value from above also reaches the items of collections that have no such member. */
  override setInheritedProperty(name: string, value: unknown): void {
    super.setInheritedProperty(name, value);
    if (!hasOwnMember(this, name) && !(this.container && hasOwnMember(this.container, name))) {
      this.propagatePropertyValueToItem(name, value);
    }
  }

  propagatePropertiesToItem(item: KorvelElement): void {
    this.propagateParentPropertiesToItem(this, item);
    if (this.container) {
      this.propagateParentPropertiesToItem(this.container, item);
    }
  }

  propagateParentPropertiesToItem(
    owner: KorvelElement | ElementContainer,
    item: KorvelElement,
  ): void {
    forEachPropagatingMember(owner, (name, { resultingValue }) => {
      item.setInheritedProperty(name, resultingValue);
    });
  }

  propagatePropertyValueToItem(name: string, value: unknown): void {
    for (const source of this.#itemsAndSources) {
      source.setInheritedProperty(name, value);
    }
  }

  /** From now on the items follow what the collection, or its container, hands down. */
  subscribeToPropagatingProperties(owner: KorvelElement | ElementContainer): void {
    this.unsubscribeFromPropagatingProperties(owner);
    const end = followPropagatingMembers(owner, (name, value) => {
      this.propagatePropertyValueToItem(name, value);
    });
    this.#propagations.set(owner, end);
  }

  unsubscribeFromPropagatingProperties(owner: KorvelElement | ElementContainer): void {
    this.#propagations.get(owner)?.();
    this.#propagations.delete(owner);
  }

  override handleContainerChanged(
    former: ElementContainer | null,
    container: ElementContainer | null,
  ): void {
    if (former) {
      this.unsubscribeFromPropagatingProperties(former);
    }
    super.handleContainerChanged(former, container);
    if (container) {
      this.subscribeToPropagatingProperties(container);
      this.#updateTouchTransparency();
    }
  }

  override propagateBindingContext(): void {
    super.propagateBindingContext();
    for (const source of this.#itemsAndSources) {
      source.setInheritedBindingContext(this.bindingContext);
    }
  }

  override propagateContainerContentRelation(): void {
    const override = this.computeContainerContentRelationOverride();
    for (const source of this.#itemsAndSources) {
      source.setContainerContentRelation(this.#relationOfItems, override);
    }
  }

  /** The relation that the items have to take, whatever they are themselves. */
  computeContainerContentRelationOverride(): ContainerContentRelations | null {
    const { isPannableCollection, allowInteractionWithItems } = this as BehaviorMembers;
    const override =
      isPannableCollection && allowInteractionWithItems === false
        ? ContainerContentRelations.ContainerExclusive
        : null;
    return this.containerAsAny?.computeChildCollectionContainerContentOverride?.(this) ?? override;
  }

  override dispose(): void {
    try {
      super.dispose();
    } finally {
      this.unsubscribeFromPropagatingProperties(this);
      this.unsubscribeFromPropertyChanged('backgroundType', this.#onBackgroundTypeChanged);
      this.itemsAwaitingHooks.clear();
    }
  }

  get #relationOfItems(): ContainerContentRelations {
    return this.container?.containerContentRelation ?? ContainerContentRelations.None;
  }

  /** The visible items first. */
  get #itemsAndSources(): Iterable<CollectionSource> {
    return new Set([...this.visibleItems, ...this.sources]);
  }

  /** Before the collection is loaded, the hooks wait, once for each item. */
  #callHooks(item: KorvelElement): void {
    if (this.state === EElementState.Loaded) {
      LifeCycleHookService.callHooks(this, 'collection:setContainerToItem', item);
      return;
    }
    if (this.itemsAwaitingHooks.size === 0) {
      this.subscribeToElementStateChanged(EElementState.Loaded, this.#onLoaded);
    }
    this.itemsAwaitingHooks.add(item);
  }

  #finishItems(): void {
    this.unsubscribeFromElementStateChanged(EElementState.Loaded, this.#onLoaded);
    const items = [...this.itemsAwaitingHooks];
    this.itemsAwaitingHooks.clear();
    this.setContainerToItems(items.filter(({ parent }) => parent === this));
  }

  /** A collection without a background lets touches through to what lies behind it. */
  #updateTouchTransparency(): void {
    const { backgroundType } = this as BehaviorMembers;
    if (this.container && isPresent(backgroundType)) {
      this.container.isTransparentToTouch = backgroundType === 'None';
    }
  }
}

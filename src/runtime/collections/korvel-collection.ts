import { EElementState } from '../../core/declaration/element-state';
import { Property } from '../../core/declaration/property';
import { LoggerService } from '../../core/logging/logger-service';
import { DisposableQueue } from '../../core/pipeline/disposable-queue';
import { isPresent } from '../../core/utils/is-present';
import { ElementManager } from '../element/element-manager';
import { defineInitialValues } from '../element/initial-values';
import type { KorvelElement } from '../element/korvel-element';
import { DataFeed } from './data-feed';
import { ItemHolder } from './item-holder';

/** One item, or a run of items that are generated from data. */
export type CollectionSource = KorvelElement | DataFeed;

/** The index of what follows data without end. */
const unreachable = Number.MAX_VALUE;

/**
 * The base of every element that holds others. Its sources, in their order, make one row of items, of
 * which it shows a window.
 */
export class KorvelCollection extends ItemHolder {
  static override readonly className: string = 'KorvelCollection';

  /** The place of the first visible item among all items. */
  @Property({ displayName: 'start index' }) visibleItemsStartIndex!: number;
  @Property({ displayName: 'total items' }) totalItemsCount!: number;
  /** Whether some data has no known end. */
  @Property({ displayName: 'is infinite' }) hasInfiniteItems!: boolean;
  /** Autoscroll knows collections by this member. */
  hasItems = false;
  /** Set by the view while there is nothing to move to. */
  isPreviousDisabled = false;
  isNextDisabled = false;

  /** The window last asked for. Collections that always show all their items set it from the start. */
  _requestedStartIndex?: number;
  /** -1 for all items. */
  _requestedItemsCount?: number;

  /** The sources that have items in the window. */
  readonly #shownSources = new Set<CollectionSource>();
  /** Whether the visible items differ from those that were last announced. */
  #isChanged = false;
  #lastRequest = 0;
  #isChangingMany = false;
  readonly #feedOfItem = new WeakMap<KorvelElement, DataFeed>();
  readonly #feedListeners = new Map<DataFeed, () => void>();
  readonly #logFailure = (failure: unknown) => {
    LoggerService.error('player', `Fail to show the items of '${this.name}'.`, failure);
  };

  /** Adds a source, last unless an index is given, or moves it to that index. */
  addSource(source: CollectionSource, index = this.sources.length): void {
    const position = this.sources.indexOf(source);
    if (position >= 0) {
      if (position === index || index >= this.sources.length) {
        return;
      }
      this.sources.splice(position, 1);
    }
    source.parent = this;
    source.setInheritedBindingContext(this.bindingContext);
    if (source instanceof DataFeed) {
      this.#followFeed(source);
    } else {
      this.setContainerToItem(source);
    }
    const isFreeSlot = index < this.sources.length && !this.sources[index];
    this.sources.splice(index, isFreeSlot ? 1 : 0, source);
    this.#onSourcesChanged();
  }

  /** Adds several sources, last, and asks for the window once for all of them. */
  addSources(sources: readonly CollectionSource[]): void {
    this.#changeSources(() => {
      for (const source of sources) {
        this.addSource(source);
      }
    });
  }

  /** The source is deleted: an element that moves elsewhere must not go through here. */
  removeSource(source: CollectionSource): void {
    const position = this.sources.indexOf(source);
    if (position < 0) {
      return;
    }
    this.sources.splice(position, 1);
    this.#shownSources.delete(source);
    if (source instanceof DataFeed) {
      this.#leaveFeed(source);
    } else {
      this.itemsAwaitingHooks.delete(source);
      ElementManager.deleteElement(source);
    }
    this.#onSourcesChanged();
  }

  /**
   * Shows the items from `start` on: `count` of them, or all for -1. Elements that no data feed
   * precedes are visible when the call returns; the others follow the data.
   */
  async requestItems(start: number, count: number): Promise<void> {
    if (this.state === EElementState.Disposed) {
      return;
    }
    this.visibleItemsStartIndex = start;
    this._requestedStartIndex = start;
    this._requestedItemsCount = count;
    const request = ++this.#lastRequest;
    const end = this.#windowEnd;
    let index = 0;
    for (const source of this.sources) {
      if (!(source instanceof DataFeed)) {
        if (index >= start && index < end) {
          // Items that are added one by one ask for the window again each time.
          if (!this.itemsAwaitingHooks.has(source)) {
            this.setContainerToItem(source);
          }
          this.#shownSources.add(source);
        } else {
          this.#shownSources.delete(source);
        }
        index++;
      } else if (index >= end) {
        this.#shownSources.delete(source);
      } else {
        this.#composeVisibleItems();
        await this.#requestFromFeed(source, index);
        if (request !== this.#lastRequest) {
          this.#showOvertakenReply();
          return;
        }
        this.#showFeed(source, this.sources);
        index = source.hasInfiniteItems ? unreachable : index + sizeOf(source);
      }
    }
    this.#composeVisibleItems();
    if (count !== -1) {
      // A feed that has failed is still where it was.
      this.visibleItemsStartIndex = this.indexVisibleItems().values().next().value ?? start;
    }
    this.#announceVisibleItems();
  }

  /** The index of each visible item among all items; it holds also while data is on the way. */
  indexVisibleItems(): Map<KorvelElement, number> {
    const visible = new Set(this.visibleItems);
    const indices = new Map<KorvelElement, number>();
    let first = 0;
    for (const source of this.sources) {
      if (source instanceof DataFeed) {
        const start = first + source.elementsStartIndex;
        source.elements.forEach((item, at) => visible.has(item) && indices.set(item, start + at));
      } else if (visible.has(source)) {
        indices.set(source, first);
      }
      first += sizeOf(source);
    }
    return indices;
  }

  /** The index of the source's first item among all items. */
  getStartIndexForSource(source: CollectionSource): number {
    let index = 0;
    for (const other of this.sources) {
      if (other === source) {
        break;
      }
      if (other instanceof DataFeed && other.hasInfiniteItems) {
        return unreachable;
      }
      index += sizeOf(other);
    }
    return index;
  }

  /** Counts the items anew. Visible ones past the last disappear. */
  updateTotalItemsCount(): void {
    const total = this.sources.reduce((sum, source) => sum + sizeOf(source), 0);
    const remaining = Math.max(total - this.visibleItemsStartIndex, 0);
    if (remaining < this.visibleItems.length) {
      this.visibleItems = this.visibleItems.slice(0, remaining);
      this.#isChanged = true;
      this.#announceVisibleItems();
    }
    this.hasInfiniteItems = this.sources.some(
      (source) => source instanceof DataFeed && source.hasInfiniteItems,
    );
    this.totalItemsCount = total;
  }

  /** Shows what a data feed has now. */
  async updateDataFeedItems(feed: DataFeed): Promise<void> {
    const { _requestedStartIndex: start, _requestedItemsCount: count } = this;
    if (this.state === EElementState.Disposed || !isPresent(start) || !isPresent(count)) {
      return;
    }
    const index = this.getStartIndexForSource(feed);
    if (index >= this.#windowEnd) {
      this.updateTotalItemsCount();
      return;
    }
    if (count !== -1) {
      // What follows the feed moves with its size.
      await this.requestItems(start, count);
      return;
    }
    const request = this.#lastRequest;
    await this.#requestFromFeed(feed, index);
    if (request !== this.#lastRequest) {
      this.#showOvertakenReply();
    } else {
      this.#showFeed(feed, this.#arrangedSources);
      this.#announceVisibleItems();
    }
  }

  /**
   * The first visible item of that name, here or in the collections among the items. What is generated
   * from data inside those does not count.
   */
  findItemByName(name: string): KorvelElement | null {
    const own = this.visibleItems.find((item) => item.name === name);
    if (own) {
      return own;
    }
    for (const item of this.visibleItems) {
      if (item instanceof KorvelCollection && !item.bindingContext) {
        const inside = item.findItemByName(name);
        if (inside) {
          return inside;
        }
      }
    }
    return null;
  }

  override dispose(): void {
    try {
      super.dispose();
    } finally {
      this.#changeSources(() => {
        for (const source of [...this.sources]) {
          this.removeSource(source);
        }
      });
    }
  }

  /** The first index behind the window. */
  get #windowEnd(): number {
    const { _requestedStartIndex: start = 0, _requestedItemsCount: count = 0 } = this;
    return count === -1 ? unreachable : start + count;
  }

  /** The sources in the order in which their items stand now: on layers, actions rearrange those. */
  get #arrangedSources(): CollectionSource[] {
    const visible = new Set(this.visibleItems.map((item) => this.#feedOfItem.get(item) ?? item));
    const arranged = visible.values();
    return this.sources.map((source) => (visible.has(source) && arranged.next().value) || source);
  }

  /** Counts, and asks for the window, once for all changes of the sources. */
  #changeSources(change: () => void): void {
    this.#isChangingMany = true;
    try {
      change();
    } finally {
      this.#isChangingMany = false;
      this.#onSourcesChanged();
    }
  }

  #onSourcesChanged(): void {
    if (this.#isChangingMany) {
      return;
    }
    this.updateTotalItemsCount();
    if (isPresent(this._requestedStartIndex) && isPresent(this._requestedItemsCount)) {
      this.requestItems(this._requestedStartIndex, this._requestedItemsCount).catch(
        this.#logFailure,
      );
    }
  }

  #followFeed(feed: DataFeed): void {
    if (!this.#feedListeners.has(feed)) {
      const listener = () => {
        this.updateDataFeedItems(feed).catch(this.#logFailure);
      };
      feed.subscribe(listener);
      this.#feedListeners.set(feed, listener);
    }
  }

  #leaveFeed(feed: DataFeed): void {
    const listener = this.#feedListeners.get(feed);
    if (listener) {
      feed.unsubscribe(listener);
      this.#feedListeners.delete(feed);
    }
    feed.parent = null;
    DisposableQueue.registerDisposable(feed);
  }

  /**
   * Asks a feed that begins at the index for its part of the window. What comes of it is read from the
   * feed: it has the elements of the newest reply, its former ones after a failure, none without data.
   */
  async #requestFromFeed(feed: DataFeed, index: number): Promise<void> {
    const { _requestedStartIndex: start = 0, _requestedItemsCount: count } = this;
    const wanted = count === -1 ? -1 : this.#windowEnd - Math.max(index, start);
    try {
      if (await feed.requestItems(Math.max(start - index, 0), wanted)) {
        // The same elements may stand for other data now.
        this.#isChanged = true;
      }
    } catch (failure) {
      this.#logFailure(failure);
    }
  }

  #showFeed(feed: DataFeed, order: readonly CollectionSource[]): void {
    if (feed.parent !== this) {
      return;
    }
    this.#shownSources.add(feed);
    this.#composeVisibleItems(order);
    this.updateTotalItemsCount();
  }

  /** Sources that still have to answer keep the items that they had. */
  #composeVisibleItems(order: readonly CollectionSource[] = this.sources): void {
    const items: KorvelElement[] = [];
    for (const source of order) {
      if (!this.#shownSources.has(source)) {
        continue;
      }
      if (source instanceof DataFeed) {
        for (const element of source.elements) {
          this.#feedOfItem.set(element, source);
          items.push(element);
        }
      } else {
        items.push(source);
      }
    }
    if (this._requestedItemsCount !== -1) {
      items.splice(this._requestedItemsCount ?? 0);
    }
    this.#isChanged ||=
      items.length !== this.visibleItems.length ||
      items.some((item, position) => item !== this.visibleItems[position]);
    this.visibleItems = items;
  }

  /** The later request may fail or take long, and what the feed has deleted must not wait for it. */
  #showOvertakenReply(): void {
    this.#composeVisibleItems();
    this.updateTotalItemsCount();
    this.#announceVisibleItems();
  }

  #announceVisibleItems(): void {
    if (this.#isChanged) {
      this.#isChanged = false;
      this.notifyPropertyChanged('visibleItems', this.visibleItems);
    }
  }
}

defineInitialValues(KorvelCollection, {
  visibleItemsStartIndex: 0,
  totalItemsCount: 0,
  hasInfiniteItems: false,
});

/** How many items a source stands for, as far as that is known. */
function sizeOf(source: CollectionSource): number {
  return source instanceof DataFeed ? Math.max(source.itemsCount, 0) : 1;
}

import { BindingContext } from '../../core/binding/binding-context';
import { ElementPart } from '../../core/binding/element-part';
import { BindingService } from '../../core/binding/binding-service';
import { type DataReply, type DataSource, isDataSource } from '../../core/binding/data-source';
import { ObjectsDataSource } from '../../core/binding/objects-data-source';
import { Wrapper } from '../../core/binding/wrapper';
import type { ContainerContentRelations } from '../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../core/element-json/records';
import { ListenerList } from '../../core/observation/listener-list';
import { Watchable } from '../../core/observation/watchable';
import { isPresent } from '../../core/utils/is-present';
import { ElementManager } from '../element/element-manager';
import type { KorvelElement } from '../element/korvel-element';
import { isUsed } from './item-use';
import type { KorvelCollection } from './korvel-collection';

export interface DataFeedReply {
  /** The elements of the requested items, in their order. */
  requestedItems: KorvelElement[];
  /** The number of items in the whole source; -1 for a source without known end. */
  totalItems: number;
  /** How many elements there were before. */
  previousItemsNumber: number;
}

/** A run of collection items that are generated from data: one element for each item of the data. */
export class DataFeed extends ElementPart {
  static readonly className: string = 'DataFeed';

  /** Builds an element with its children. The file that reads element JSON fills it in. */
  static buildElement: (template: ElementConfiguration) => KorvelElement;

  /** The collection that shows the items. */
  parent: KorvelCollection | null = null;
  /** The configuration of each item. */
  dataTemplate: ElementConfiguration | null = null;
  /** Those of the last request, in the order of their data. */
  elements: KorvelElement[] = [];
  /** The index of the first element's data. After a failure it is not the one that was asked for. */
  elementsStartIndex = 0;
  oldItemsCount = 0;
  hasInfiniteItems = false;
  /** The interface asset that was made for this feed's data alone; it goes with the feed. */
  ownInterfaceAsset: KorvelElement | null = null;
  _requestedStartIndex?: number;
  _requestedItemsCount?: number;

  #itemsCount = 0;
  #dataSource: unknown = null;
  #isDisposed = false;
  #lastRequest = 0;
  #lastAnsweredRequest = 0;
  /** By element, the content that its record had when it got it. */
  readonly #contents = new WeakMap<KorvelElement, string>();
  /** Which reading of which source the elements are made from. */
  #source: DataSource | undefined;
  #reading: number | undefined;
  /** How often the source has told of new data by itself: the readings of one that counts none. */
  #notices = 0;
  /** Whether the next notice will be about what this feed has asked the source to do. */
  #hasAsked = false;
  readonly #subscribers = new ListenerList<[]>();
  readonly #onDataSourceUpdated = () => {
    if (!this.#hasAsked) {
      this.#notices++;
    }
    this.#hasAsked = false;
    this.onDataSourceUpdated();
  };

  /** The source is a data source, or a binding that gives one or a list. */
  initialize(template: ElementConfiguration | null, source?: unknown): void {
    if (isDataSource(source)) {
      this.dataSource = source;
    } else if (BindingService.isBinding(source)) {
      BindingService.createBinding(source, this, 'dataSource', this);
    }
    this.dataTemplate = template;
  }

  get dataSource(): unknown {
    return this.#dataSource;
  }

  /** A list is served by a data source made for it. Without data the feed is empty. */
  set dataSource(given: unknown) {
    const value = given ?? null;
    if (value === this.#dataSource || (this.#isDisposed && value)) {
      return;
    }
    this.#usableDataSource?.unsubscribe(this.#onDataSourceUpdated);
    if (!Array.isArray(value)) {
      this.#dataSource = value;
    } else if (this.#dataSource instanceof ObjectsDataSource) {
      this.#dataSource.objects = value;
    } else {
      this.#dataSource = new ObjectsDataSource(value);
    }
    if (this.#usableDataSource) {
      this.#usableDataSource.subscribe(this.#onDataSourceUpdated);
    } else {
      // What the former source still has to answer is out of date.
      this.#lastAnsweredRequest = this.#lastRequest;
      this.#receive({ requestedItems: [], totalItems: 0 }, 0);
    }
    this.notifyPropertyChanged('dataSource', value);
    this.notifySubscribers();
  }

  /** As known from the last request. */
  get itemsCount(): number {
    return this.#itemsCount;
  }

  set itemsCount(count: number) {
    if (count !== this.#itemsCount) {
      this.oldItemsCount = this.#itemsCount;
      this.#itemsCount = count;
    }
  }

  /**
   * Generates the elements of a part of the data; a count of -1 asks for all from the start on. Gives
   * nothing while data source or template are missing, or when the feed has left its collection meanwhile.
   */
  async requestItems(start: number, count: number): Promise<DataFeedReply | undefined> {
    this._requestedStartIndex = start;
    this._requestedItemsCount = count;
    const dataSource = this.#usableDataSource;
    if (!dataSource || !this.dataTemplate) {
      return undefined;
    }
    const request = ++this.#lastRequest;
    const { parent } = this;
    const reply = await dataSource.requestItems(start, count, null);
    if (this.#isDisposed || (parent && parent !== this.parent)) {
      return undefined;
    }

    const previousItemsNumber = this.elements.length;
    // Replies can overtake each other; the elements are already those of a later request then.
    if (request > this.#lastAnsweredRequest) {
      this.#lastAnsweredRequest = request;
      this.#receive(reply, start);
    }
    return {
      requestedItems: this.elements,
      totalItems: this.hasInfiniteItems ? -1 : this.itemsCount,
      previousItemsNumber,
    };
  }

  async filterDataSource(filter: unknown): Promise<void> {
    this.#hasAsked = true;
    this.#usableDataSource?.filter(filter);
    await this.#requestAgain();
  }

  async loadNextPage(): Promise<void> {
    this.#hasAsked = true;
    this.#usableDataSource?.loadNextPage();
    await this.#requestAgain();
  }

  /** The listener hears that there is new data. */
  subscribe(listener: () => void): void {
    this.#subscribers.add(listener);
  }

  unsubscribe(listener: () => void): void {
    this.#subscribers.removeFirst(listener);
  }

  notifySubscribers(): void {
    this.#subscribers.deliver();
  }

  onDataSourceUpdated(): void {
    this.notifySubscribers();
  }

  setInheritedProperty(name: string, value: unknown): void {
    for (const element of this.elements) {
      element.setInheritedProperty(name, value);
    }
  }

  setContainerContentRelation(
    relation: ContainerContentRelations,
    override: ContainerContentRelations | null = null,
  ): void {
    for (const element of this.elements) {
      element.setContainerContentRelation(relation, override);
    }
  }

  override dispose(): void {
    this.#isDisposed = true;
    BindingService.clearBindingsForElement(this);
    this.dataSource = null;
    ElementManager.deleteElement(this.ownInterfaceAsset);
    this.ownInterfaceAsset = null;
    super.dispose();
  }

  /** Bindings may give anything. */
  get #usableDataSource(): DataSource | undefined {
    return isDataSource(this.#dataSource) ? this.#dataSource : undefined;
  }

  async #requestAgain(): Promise<void> {
    if (isPresent(this._requestedStartIndex) && isPresent(this._requestedItemsCount)) {
      await this.requestItems(this._requestedStartIndex, this._requestedItemsCount);
    }
  }

  #receive({ requestedItems, totalItems }: DataReply, start: number): void {
    this.elements = this.#generateElements(requestedItems, start);
    this.elementsStartIndex = start;
    this.hasInfiniteItems = totalItems === -1;
    this.itemsCount = this.hasInfiniteItems ? start + this.elements.length : totalItems;
    // Their bindings look for the data of outer templates in the next frame, and only once.
    this.parent?.setContainerToItems(this.elements);
  }

  /**
   * An element stays with its record while that is there. Then spare ones take what is new, if nothing has
   * been done to them, and only what is left over is built or deleted.
   */
  #generateElements(records: readonly unknown[], start: number): KorvelElement[] {
    const contents = new Map<unknown, string>();
    const contentOf = (record: unknown) => {
      const content = contents.get(record) ?? describe(record);
      contents.set(record, content);
      return content;
    };
    const source = this.#usableDataSource;
    const isSameSource = source === this.#source;
    const reading = source?.reading ?? this.#notices;
    // Not after a scroll, a filter or a sort.
    const isReadAnew = !isSameSource || reading !== this.#reading;
    const kept = isReadAnew
      ? this.#findRows(records, records.map(contentOf), start, isSameSource)
      : this.#findRecords(records);
    if (!isReadAnew && source?.reading === undefined) {
      this.#keepEqualRows(kept, records.map(contentOf), start);
    }
    [this.#source, this.#reading] = [source, reading];
    const claimed = new Set(kept);
    const others = this.elements.filter((element) => !claimed.has(element));
    const spent = others.filter(isUsed);
    const spare = others.filter((element) => !isUsed(element)).values();
    const built: KorvelElement[] = [];
    const build = (record: unknown) => {
      const element = this.#buildElement(record);
      built.push(element);
      return element;
    };
    try {
      return records.map((record, position) => {
        const element =
          keep(kept[position], record) ?? rebind(spare.next().value, record) ?? build(record);
        if (element !== kept[position] || contents.has(record)) {
          this.#contents.set(element, contentOf(record));
        }
        return element;
      });
    } catch (failure) {
      deleteElements(built);
      throw failure;
    } finally {
      deleteElements(spare);
      deleteElements(spent);
    }
  }

  /** The elements of these very records. */
  #findRecords(records: readonly unknown[]): (KorvelElement | undefined)[] {
    const unclaimed = groupBy(this.elements, (element) => element.bindingContext?.data);
    return records.map((record) => unclaimed.get(record)?.shift());
  }

  /** A source that counts no readings may also make its records anew for each request. */
  #keepEqualRows(
    found: (KorvelElement | undefined)[],
    contents: readonly string[],
    start: number,
  ): void {
    const claimed = new Set(found);
    contents.forEach((content, position) => {
      const at = start + position - this.elementsStartIndex;
      const element: KorvelElement | undefined = this.elements[at];
      if (content && element && !claimed.has(element) && content === this.#contents.get(element)) {
        found[position] ??= element;
      }
    });
  }

  /**
   * The elements of the same rows: of the same object, else of equal content, else at the same place in the
   * source. Its wrappers stand for places there, wherever a filter or a sort shows them.
   */
  #findRows(
    records: readonly unknown[],
    contents: readonly string[],
    start: number,
    isSameSource: boolean,
  ): (KorvelElement | undefined)[] {
    const found: (KorvelElement | undefined)[] = records.map(() => undefined);
    const unclaimed = new Set(this.elements);
    // Of a record that is there twice, the first counts.
    const byRecord = new Map(
      [...this.elements].reverse().map((each) => [each.bindingContext?.data, each]),
    );
    const at = (position: number) =>
      records[position] instanceof Wrapper
        ? byRecord.get(records[position])
        : this.elements[start + position - this.elementsStartIndex];
    const claim = (position: number, element: KorvelElement | undefined) => {
      if (!found[position] && element && unclaimed.delete(element)) {
        found[position] = element;
      }
    };
    const claimEqual = (keys: readonly unknown[], keyOf: (element: KorvelElement) => unknown) => {
      const equal = groupBy(this.elements, keyOf);
      const known = [...keys.entries()].filter(([, key]) => isPresent(key) && key !== '');
      for (const [position, key] of known) {
        const element = at(position);
        if (element && equal.get(key)?.includes(element)) {
          claim(position, element);
        }
      }
      for (const [position, key] of known) {
        claim(
          position,
          equal.get(key)?.find((element) => unclaimed.has(element)),
        );
      }
    };
    claimEqual(records.map(toObject), (element) => toObject(element.bindingContext?.data));
    claimEqual(contents, (element) => this.#contents.get(element));
    if (isSameSource) {
      found.forEach((_, position) => claim(position, at(position)));
    }
    return found;
  }

  #buildElement(data: unknown): KorvelElement {
    const template = this.dataTemplate as ElementConfiguration;
    const element = DataFeed.buildElement(template);
    const scope = `${template.korvelId}-${element.korvelId}`;
    if (element.bindingContext?.scope !== scope) {
      element.setLocalBindingContext(new BindingContext(scope, data));
    }
    return element;
  }
}

function deleteElements(elements: Iterable<KorvelElement>): void {
  for (const element of elements) {
    ElementManager.deleteElement(element);
  }
}

function groupBy<Key>(
  elements: readonly KorvelElement[],
  keyOf: (element: KorvelElement) => Key,
): Map<Key, KorvelElement[]> {
  const groups = new Map<Key, KorvelElement[]>();
  for (const element of elements) {
    const group = groups.get(keyOf(element));
    if (group) {
      group.push(element);
    } else {
      groups.set(keyOf(element), [element]);
    }
  }
  return groups;
}

/** The record, if it is an object of its own. Wrappers stay at their places, and the data moves through them. */
function toObject(record: unknown): unknown {
  return typeof record === 'object' && !(record instanceof Wrapper) ? record : undefined;
}

/** For comparisons. Nothing is known of a record that hides its members, or refers to itself. */
function describe(record: unknown): string {
  const content = record instanceof Wrapper ? record.getContent() : record;
  if (content instanceof Watchable) {
    return '';
  }
  try {
    const text = JSON.stringify(content) ?? '';
    return text === '{}' ? '' : text;
  } catch {
    return '';
  }
}

/** Its record may have moved to another wrapper. */
function keep(element: KorvelElement | undefined, data: unknown): KorvelElement | undefined {
  element?.bindingContext?.follow(data);
  return element;
}

function rebind(element: KorvelElement | undefined, data: unknown): KorvelElement | undefined {
  if (element?.bindingContext) {
    element.bindingContext.data = data;
  }
  return element;
}

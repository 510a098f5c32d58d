/*
 * Holds the items of one HCMS collection and offers them as rows that the mixed-in data source can
 * filter and sort. Records enter through `injectProperties` and `updateItems`, and values follow
 * through `update`, which finds only items that exist by then. An item wrapper is kept by its id
 * and reused, so whoever holds one sees the new values after a refresh. `wrappers` has the current
 * rows, while the map may hold more. The number of rows left by the filters goes up to the parent
 * component.
 */
import { Inject } from '../../core/declaration/behavior-injection';
import { HCMSCollectionItemWrapper } from '../../runtime/interface-assets/hcms-collection-item-wrapper';
import {
  type ComponentProtocol,
  HCMSComponentWrapper,
} from '../../runtime/interface-assets/hcms-component-wrapper';
import type {
  ComponentRecord,
  ElementRecord,
  ItemRecord,
  PropertyRecord,
} from '../../runtime/interface-assets/hcms-records';
import { FilterableDataSource } from '../filtering/filterable-data-source';

const { COLLECTION_UID } = HCMSCollectionItemWrapper;

/**
 * Merges with the class below, so that the compiler knows the members that the injected behaviour
 * adds.
 */
export interface HCMSCollectionWrapper extends FilterableDataSource {}

/** A collection of a base. Its properties are the template of its items. */
@Inject({ behaviors: [FilterableDataSource] })
export class HCMSCollectionWrapper extends HCMSComponentWrapper {
  static override readonly className: string = 'HCMSCollectionWrapper';

  /**
   * Null after disposal, so a count that comes late reaches nobody.
   */
  #parentComponent: HCMSComponentWrapper | null;
  #template: readonly PropertyRecord[] = [];
  /** Also those of variations that are not selected now. */
  readonly #items = new Map<string, HCMSCollectionItemWrapper>();

  constructor(
    protocol: ComponentProtocol,
    rootWrapper: HCMSComponentWrapper,
    { id, subProperties, subComponents }: ComponentRecord,
    parentComponent: HCMSComponentWrapper,
  ) {
    super(protocol, rootWrapper, id, null, subComponents);
    this.#parentComponent = parentComponent;
    this.injectProperties(subProperties ?? []);
  }

  override injectProperties(records: readonly PropertyRecord[]): void {
    // The uid is put in front of the published properties, so it can be looked up by id or name
    // like them.
    this.#template = [{ id: COLLECTION_UID, name: COLLECTION_UID }, ...records];
    for (const item of this.#items.values()) {
      item.injectProperties(this.#template);
    }
  }

  hasPropertyId(id: string): boolean {
    return this.#template.some((property) => property.id === id);
  }

  getPropertyId(name: string): string | undefined {
    return this.#template.find((property) => property.name === name)?.id;
  }

  updateItems(records: readonly ItemRecord[]): void {
    // While the rows still have the members that are listened to.
    this.releaseRows();
    this.wrappers = records
      .map(({ id, index, collectionUid }) => this.getItemWrapper(id, index, collectionUid))
      .sort((first, second) => first.index - second.index);
  }

  /** A base that is edited for months must not keep every item that it ever had. */
  disposeItemsExcept(ids: ReadonlySet<string>): void {
    for (const [id, item] of this.#items) {
      if (!ids.has(id)) {
        item.dispose();
        this.#items.delete(id);
      }
    }
  }

  getItemWrapper(id: string, index: number, uid?: string): HCMSCollectionItemWrapper {
    let item = this.#items.get(id);
    if (item) {
      // A known id keeps its wrapper and takes only the new position and uid.
      item.index = index;
      item.setCollectionUid(uid);
    } else {
      const { protocol, rootWrapper } = this;
      item = new HCMSCollectionItemWrapper(index, uid, protocol, rootWrapper, id, this.#template);
      this.#items.set(id, item);
    }
    return item;
  }

  override update(record: ElementRecord): void {
    // Ids in the path that name no item here are skipped.
    for (const id of record.idPath ?? []) {
      this.#items.get(id)?.update(record);
    }
  }

  updateItemsCount(): void {
    const count = this.filteredWrappers.length;
    this.#parentComponent?.updateNumberItemsCollection(this.componentId, count);
  }

  override dispose(): void {
    // The parent must be told before the reference to it is dropped.
    this.#parentComponent?.disposeNumberItemsProperty(this.componentId);
    this.#parentComponent = null;
    this.releaseRows();
    this.disposeItemsExcept(new Set());
    super.dispose();
  }
}

/*
 * Keeps the variants, items and element values of a base in step with the variations chosen for
 * one asset. Variants are made from their records; items and elements are remembered as they
 * arrive, and a new choice runs both again over the remembered records. Variants should be known
 * first, because a record that needs an unselected variation is passed over. Filtering and sorting
 * calls are forwarded to the collection with the given identifier. A refresh is passed on to the
 * protocol, at a limited rate.
 */
import { BindingService } from '../../core/binding/binding-service';
import { Action } from '../../core/declaration/action';
import type { ElementLike } from '../../core/declaration/brands';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { EPropagationMode } from '../../core/declaration/tree-event';
import { Trigger } from '../../core/declaration/trigger';
import type { ConfigurationValues } from '../../core/element-json/records';
import { isPresent } from '../../core/utils/is-present';
import { SteadyClock } from '../../core/utils/steady-clock';
import { StringUtils } from '../../core/utils/string-utils';
import type { DownloadProgress } from '../../loading/fetch/watched-body';
import {
  type ComponentProtocol,
  HCMSComponentWrapper,
} from '../../runtime/interface-assets/hcms-component-wrapper';
import type {
  ElementRecord,
  ItemRecord,
  PlacedRecord,
  VariantRecord,
} from '../../runtime/interface-assets/hcms-records';
import { HCMSVariantWrapper } from '../../runtime/interface-assets/hcms-variant-wrapper';
import { plainValue } from '../shared/plain-value';
import { declareCollectionActions, declareVariantAction } from './hcms-actions';
import type { HCMSCollectionWrapper } from './hcms-collection-wrapper';

export interface SynchronizingProtocol extends ComponentProtocol {
  /** Milliseconds. */
  readonly refreshRateLimit: number;
  updateHCMSBaseInstances(): Promise<void>;
}

const always = { propagationMode: EPropagationMode.Standard, raisedBeforeLoad: true };
const count = (name: string, displayName: string) =>
  Parameter({ name, displayName, description: `${displayName}.`, type: Number });

/** The root of a base for one asset, with that asset's choice of variants and its filters. */
export class HCMSBaseWrapper extends HCMSComponentWrapper {
  static override readonly className: string = 'HCMSBaseWrapper';

  @Property({
    displayName: 'Sync percent completed',
    description: 'The amount of progress towards completion of base synchronization.',
    type: Number,
    defaultValue: 0,
    minValue: 0,
    maxValue: 100,
    readOnly: true,
  })
  syncProgress = 0;

  /**
   * Narrows the inherited type without creating a field, which could overwrite the inherited value
   * with undefined.
   */
  declare protected readonly protocol: SynchronizingProtocol;

  readonly #variants = new Map<string, HCMSVariantWrapper>();
  /**
   * By component identifier. Collections that have left the base stay in here until disposal, so
   * read them through #listCollections.
   */
  readonly #collections = new Map<string, HCMSCollectionWrapper>();
  /**
   * The last list received, before any choice is applied, so that setVariant can select from it
   * again. Undefined until the first one arrives.
   */
  #items: readonly ItemRecord[] | undefined;
  #elements: readonly ElementRecord[] | undefined;
  /** Its creation has started a synchronisation already. */
  #lastRefresh = SteadyClock.now();

  constructor(protocol: SynchronizingProtocol, parent: ElementLike | null) {
    super(protocol, null, protocol.getBaseId());
    this.parent = parent;
  }

  @Trigger({ name: 'RefreshStarted', ...always })
  raiseRefreshStarted(): void {}

  @Trigger({ name: 'RefreshCompleted', ...always })
  raiseRefreshCompleted(): void {}

  @Trigger({ name: 'RefreshFailed', ...always })
  raiseRefreshFailed(): void {}

  @Trigger({
    name: 'DownloadProgressChanged',
    displayName: 'Sync in progress',
    description: 'Raised multiple times during the base synchronization process.',
    ...always,
  })
  raiseDownloadProgressChanged(
    @count('downloadProgress', 'Percent completed') _downloadProgress: number,
    @count('bytesDownloaded', 'Bytes downloaded') _bytesDownloaded: number,
    @count('totalBytesToDownload', 'Total Bytes') _totalBytesToDownload: number,
  ): void {}

  @Action({
    displayName: 'Sync local base',
    description:
      'Synchronize the structure and content of the local H-CMS base with the cloud. Requires a minimum of 15 minutes between each sync request.',
  })
  async refresh(): Promise<void> {
    const limit = this.protocol.refreshRateLimit;
    // A call at exactly the limit is still refused. A limit of 900000 milliseconds is reported as
    // 15 minutes.
    if (SteadyClock.now() > this.#lastRefresh + limit) {
      // Set before the wait, so that a second call during a running synchronisation is refused. A
      // synchronisation that fails uses up the interval too.
      this.#lastRefresh = SteadyClock.now();
      await this.protocol.updateHCMSBaseInstances();
    } else {
      this.raiseRefreshFailed();
      console.warn(
        `Refresh of the base ${this.componentId} not allowed (timer limitation = ${limit / 60_000} min)`,
      );
    }
  }

  updateDownloadProgress({ receivedLength, contentLength }: DownloadProgress): void {
    // 1999 of 2000 bytes are 99.95 percent and give 99, so 100 isn't shown early. More bytes than
    // announced are capped at 100.
    const percent = Math.min(Math.trunc((receivedLength * 100) / contentLength), 100);
    // Zero of zero bytes is NaN and is skipped. The trigger is raised once per whole percent
    // rather than for each piece of data; a first report of 0 raises nothing, as the progress
    // starts there.
    if (!Number.isNaN(percent) && percent !== this.syncProgress) {
      this.syncProgress = percent;
      this.raiseDownloadProgressChanged(percent, receivedLength, contentLength);
    }
  }

  /** A variant that is known keeps its variations and its choice. */
  updateVariants(records: readonly VariantRecord[], properties?: ConfigurationValues | null): void {
    for (const record of records.filter(({ id }) => !this.#variants.has(id))) {
      const { id, name, variations } = record;
      // The configured choices are keyed with a small first letter: the variant "Color" finds its
      // choice under "color".
      const choice = properties?.[StringUtils.toLowerCaseFirstChar(id)];
      const variant = new HCMSVariantWrapper(variations ?? [], choice);
      this.declareMember(id, { displayName: name });
      // Must come before the entry in #variants: for a known variant, setMember would take the
      // wrapper itself for a choice of variation.
      this.setMember(id, variant);
      this.#variants.set(id, variant);
      declareVariantAction(this, record);
      // Bound after the variant is registered, so that a value assigned through the binding
      // selects a variation instead of replacing the wrapper.
      if (BindingService.isBinding(choice)) {
        BindingService.createBinding(choice, this, id, this.parent);
      }
    }
  }

  /** What is assigned to a variant selects one of its variations. */
  override setMember(name: string, value: unknown): void {
    // During construction of a variant its identifier isn't known here yet, so the wrapper goes
    // through to the inherited method.
    if (this.#variants.has(name)) {
      this.setVariant(name, plainValue(value));
    } else {
      super.setMember(name, value);
    }
  }

  /**
   * A missing variation (null or undefined) is ignored, and so is one for which the variant
   * reports no change; neither rebuilds anything.
   */
  setVariant(id: string, variation: unknown): void {
    const variant = this.#variants.get(id);
    if (!variant) {
      console.error(`[HCMS] Fail to set the variant (${id})`);
    } else if (isPresent(variation) && variant.update(variation)) {
      // Items come before elements, because update ends by filtering and sorting the collections
      // and has to find the items of the new choice there.
      this.updateItems(this.#items);
      this.update(this.#elements);
      // Told last, so that listeners find items and values already matching the choice.
      this.notifyPropertyChanged(id, variant);
    }
  }

  /**
   * Every variation on the path must be selected in some variant; steps of other types don't
   * count. A path of variation "red" and item "i1" asks for "red" alone, and a record without a
   * path belongs to every combination.
   */
  isElementForCurrentVariationCombination({ pathRequest }: PlacedRecord): boolean {
    const isSelected = (id: string) =>
      [...this.#variants.values()].some((variant) => variant.hasVariationSelected(id));
    return (pathRequest ?? []).every(
      ({ type, item }) => type !== 'Variation' || isSelected(item.id),
    );
  }

  getItemIdInPathRequest({ pathRequest }: PlacedRecord): string | undefined {
    // Where items are nested, the innermost one counts: a path through item "a" and then item "b"
    // gives "b".
    return pathRequest?.filter(({ type }) => type === 'Item').at(-1)?.item.id;
  }

  /**
   * Registers the collection without filling it; its items come with the next updateItems. A
   * second collection with the same identifier takes the place of the first.
   */
  addCollection(collection: HCMSCollectionWrapper): void {
    this.#collections.set(collection.componentId, collection);
    declareCollectionActions(this, collection.componentId);
  }

  /**
   * Undefined leaves everything as it is, for instance when a variant changes before any items
   * came. An empty list, by contrast, empties the collections.
   */
  updateItems(items: readonly ItemRecord[] | undefined): void {
    if (!items) {
      return;
    }
    this.#items = items;
    for (const collection of this.#listCollections()) {
      // Taken before the choice is applied, because both the visible items and those to keep
      // derive from it.
      const own = items.filter(({ component }) => component?.id === collection.componentId);
      collection.updateItems(
        own.filter((item) => this.isElementForCurrentVariationCombination(item)),
      );
      // Items of other variations are kept for a later switch. With "a" for red, "b" for blue and
      // red chosen, the collection gets "a", "b" is kept, and an item no longer in the manifest is
      // disposed of.
      collection.disposeItemsExcept(new Set(own.map(({ id }) => id)));
    }
  }

  /** Takes the whole manifest. A property whose values are of other variations, or gone, is emptied. */
  override update(manifest: ElementRecord | readonly ElementRecord[] | undefined): void {
    if (!manifest) {
      return;
    }
    const former = this.#elements ?? [];
    // A single record becomes a list of one. It still counts as the whole manifest, so places
    // filled earlier and absent from it are emptied.
    this.#elements = [manifest].flat();
    // A place is a property within its innermost item, or "p1/undefined" outside of items. The
    // variation is left out, so that the values for red and blue share one place.
    const toPlace = (record: ElementRecord) =>
      `${record.property?.id}/${this.getItemIdInPathRequest(record)}`;
    // Starts with all places, former and new; each one that gets a value below is struck off. For
    // a place in both lists, the path of the new record wins.
    const unfilled = new Map(
      [...former, ...this.#elements].map((record) => [toPlace(record), record.idPath]),
    );
    for (const record of this.#elements) {
      if (this.isElementForCurrentVariationCombination(record)) {
        super.update(record);
        unfilled.delete(toPlace(record));
      }
    }
    // What is left has no value under the present choice. If "p1/i1" has a record for red only and
    // blue is selected, the red text would otherwise remain.
    for (const idPath of unfilled.values()) {
      super.update({ idPath, value: '' });
    }
    // The items were filtered before they had these values; one by one they would come out of order.
    for (const collection of this.#listCollections()) {
      collection.applyFiltersAndSort();
    }
  }

  /**
   * A missing collection is passed over without a report here, unlike in the methods below, which
   * give a purpose.
   */
  addFilter(id: string, property: string, filter: string, value: unknown, clear?: boolean): void {
    withProperty(this.#findCollection(id), property, (collection, propertyId) => {
      collection.addFilter(propertyId, filter, value, clear);
    });
  }

  addRangeFilter(id: string, property: string, min: unknown, max: unknown, clear?: boolean): void {
    withProperty(
      this.#findCollection(id, 'the range filter'),
      property,
      (collection, propertyId) => {
        collection.addRangeFilter(propertyId, min, max, clear);
      },
    );
  }

  clearAllFilters(id: string): void {
    // Needs no property, so the collection is called directly and a missing one stops at the
    // optional call.
    this.#findCollection(id, 'clear all filters')?.clearAllFilters();
  }

  clearPropertyFilters(id: string, property: string): void {
    withProperty(
      this.#findCollection(id, 'clear property filters'),
      property,
      (collection, propertyId) => {
        collection.clearPropertyFilters(propertyId);
      },
    );
  }

  sort(id: string, property: string, isAscending?: boolean): void {
    withProperty(this.#findCollection(id, 'sort'), property, (collection, propertyId) => {
      // Without a direction, the order is descending.
      collection.sort(propertyId, Boolean(isAscending));
    });
  }

  override dispose(): void {
    // Bindings go first, so that none can assign to a variant that is already disposed of.
    BindingService.clearBindingsForElement(this);
    for (const variant of this.#variants.values()) {
      variant.dispose();
    }
    this.#variants.clear();
    this.#collections.clear();
    // With both undefined, a late call of updateItems or update with these fields returns at once.
    this.#items = this.#elements = undefined;
    this.parent = null;
    super.dispose();
  }

  /** Without those that have left the base. */
  #listCollections(): HCMSCollectionWrapper[] {
    // A collection without a root wrapper counts as gone, so filters and updates no longer reach
    // it.
    return [...this.#collections.values()].filter(({ rootWrapper }) => rootWrapper);
  }

  /** With `purpose`, a missing one is reported. */
  #findCollection(id: string, purpose?: string): HCMSCollectionWrapper | undefined {
    const collection = this.#listCollections().find(({ componentId }) => componentId === id);
    if (!collection && purpose) {
      console.error(
        `[HCMS] Fail to apply ${purpose} because the collection (${id}) does not exist`,
      );
    }
    return collection;
  }
}

/** A property is given by its identifier or its name. */
function withProperty(
  collection: HCMSCollectionWrapper | undefined,
  property: string,
  act: (collection: HCMSCollectionWrapper, propertyId: string) => void,
): void {
  // An identifier takes precedence over an equal name. A property known by neither gives
  // undefined, and the call then ends without acting or reporting.
  const id = collection?.hasPropertyId(property) ? property : collection?.getPropertyId(property);
  if (collection && id !== undefined) {
    act(collection, id);
  }
}

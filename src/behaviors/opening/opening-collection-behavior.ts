import { Action } from '../../core/declaration/action';
import { Computor } from '../../core/declaration/computor';
import { Factory } from '../../core/declaration/factory';
import type { Class } from '../../core/declaration/metadata-store';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { ContainerContentRelations, CssUnits } from '../../core/element-json/enumerations';
import type {
  ContainerConfiguration,
  ElementConfiguration,
  TriggerConfiguration,
} from '../../core/element-json/records';
import { isCollection } from '../../runtime/collections/is-collection';
import type { KorvelCollection } from '../../runtime/collections/korvel-collection';
import { ElementManager } from '../../runtime/element/element-manager';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { applyClonedConfiguration, updateClonedItem } from './cloned-item';
import { CollectionBehavior } from '../collections/collection-behavior';
import { ElementLocator } from './element-locator';
import { copyItemAt } from './item-copy';
import { OrientationParameter, XParameter, YParameter } from './opening-parameters';

type OpeningTrigger = 'Tapped' | 'DroppedOver';

/** What collections that give all their items one size have. */
interface ItemSize {
  itemWidth?: number;
  itemHeight?: number;
}

const axes = [
  { size: 'width', unit: 'widthUnit', appliedSize: 'appliedWidth', itemSize: 'itemWidth' },
  { size: 'height', unit: 'heightUnit', appliedSize: 'appliedHeight', itemSize: 'itemHeight' },
] as const;

export interface OpeningCollectionBehavior extends Pick<
  KorvelCollection,
  'korvelId' | 'configuration' | 'container' | 'internalTriggers' | 'visibleItems'
> {}

/** A collection whose items can be opened: a copy of the item then lives on the collection's layer. */
export class OpeningCollectionBehavior extends CollectionBehavior {
  static override readonly className: string = 'OpeningCollectionBehavior';

  @Property({
    displayName: 'Tap item to open',
    description: 'Tap an item to open it outside of the collection',
    type: Boolean,
    defaultValue: false,
  })
  isTapToOpenEnabled!: boolean;

  @Property({
    displayName: 'Drag and drop item to open',
    description: 'Drag and drop an item to open it outside of the collection',
    type: Boolean,
    defaultValue: false,
  })
  isDragDropToOpenEnabled!: boolean;

  @Property({
    displayName: 'Resize ratio for opened item',
    description: 'Resize ratio for opened item',
    type: Number,
    defaultValue: 1,
  })
  resizeRatio!: number;

  /** The copies that have not been closed, each with the listener that waits for that. */
  openedItems = new Map<KorvelElement, () => void>();

  initializeOpeningCollectionBehavior(): void {
    this.updateOpeningTriggers();
  }

  /** The copies stay: they belong to their layer. */
  disposeOpeningCollectionBehavior(): void {
    for (const copy of this.openedItems.keys()) {
      forget(this, copy);
    }
  }

  @Computor({ inputs: ['isTapToOpenEnabled', 'isDragDropToOpenEnabled'] })
  updateOpeningTriggers(): void {
    this.updateInternalTrigger(this.isTapToOpenEnabled, 'Tapped');
    this.updateInternalTrigger(this.isDragDropToOpenEnabled, 'DroppedOver');
  }

  updateInternalTrigger(isEnabled: boolean, triggerName: OpeningTrigger): void {
    const others = this.internalTriggers?.filter(({ trigger }) => trigger !== triggerName);
    this.internalTriggers = isEnabled ? [...(others ?? []), openOn(triggerName, this)] : others;
  }

  /** While touches move the collection as a whole, they open nothing. */
  isOpenAllowed(): boolean {
    const relation = this.container?.containerContentRelation;
    return (
      relation !== ContainerContentRelations.ContainerExclusive &&
      relation !== ContainerContentRelations.ContainerFocused
    );
  }

  /** The index counts from 1, over all items of all sources. */
  @Action({ displayName: 'Open item', description: 'Open given item.' })
  async openItemFromIndex(
    @Parameter({
      name: 'index',
      displayName: 'Index',
      description: 'The index of the item to open',
      type: Number,
    })
    index: number,
    @XParameter x: number,
    @YParameter y: number,
    @OrientationParameter orientation?: number | null,
  ): Promise<void> {
    const found = this.isOpenAllowed() && (await copyItemAt(this.sources, index - 1));
    if (!found) {
      return;
    }
    const { item, copy } = found;
    // Looked for only now: the collection may have gone while its data was on the way.
    const layer = isCollection(this) && ElementManager.getLayerOfElement(this);
    if (!isCollection(layer)) {
      ElementManager.deleteElement(copy);
      return;
    }
    if (item) {
      updateClonedItem(item, copy);
    }
    copy.detached = true;
    const configuration = copy.configuration as ElementConfiguration;
    const type = Factory.getInfosFromConstructor(copy.constructor as Class)?.detachContainerType;
    configuration.container = {
      ...configuration.container,
      ...(type && { type }),
      showCloseButton: true,
      isVisibleToInteractivity: true,
      isShown: true,
      x,
      y,
      orientation: orientation ?? 0,
      ...describeSize(this, item ?? this.visibleItems.at(0)),
    };
    layer.addSource(copy);
    applyClonedConfiguration(copy, item);
    remember(this, copy);
  }

  /** Without an element, the item is the one on which the tap began. */
  @Action({ displayName: 'Open element', description: 'Open given element.' })
  async openElement(
    @Parameter({
      name: 'element',
      displayName: 'Element',
      description: 'The item to open',
      type: KorvelElement,
    })
    element: KorvelElement | null | undefined,
    @XParameter x: number,
    @YParameter y: number,
    @OrientationParameter orientation?: number | null,
    @Parameter({ name: 'originTapEvent', displayName: 'originTapEvent', type: Object })
    originTapEvent?: { firstTarget?: Node | null } | null,
  ): Promise<void> {
    const item =
      element ?? ElementLocator.findChildItemFromHTMLElement(originTapEvent?.firstTarget, this);
    const position = item ? this.visibleItems.indexOf(item) : -1;
    if (position >= 0) {
      const index = this.visibleItemsStartIndex + position + 1;
      await this.openItemFromIndex(index, x, y, orientation ?? 0);
    }
  }

  @Action({
    displayName: 'Close all opened collection items',
    description: 'Close all opened collection items.',
  })
  closeAllOpenedCollectionItems(): void {
    for (const copy of this.openedItems.keys()) {
      forget(this, copy);
      const layer = ElementManager.getLayerOfElement(copy);
      if (isCollection(layer)) {
        layer.removeSource(copy);
      }
    }
  }
}

/** The copy is turned as the collection is. */
function openOn(
  trigger: OpeningTrigger,
  { korvelId, configuration }: OpeningCollectionBehavior,
): TriggerConfiguration {
  const parameters = {
    element: 'player://trigger/bubblingSource',
    x: 'player://trigger/xInPlayer',
    y: 'player://trigger/yInPlayer',
    orientation: `player://experience/${configuration?.korvelId}/container/orientation`,
    originTapEvent: 'player://trigger/originTapEvent',
  };
  return { trigger, actions: [{ name: 'openElement', target: korvelId, delay: 0, parameters }] };
}

/** An item that is sized in percent opens as large as its collection. */
function describeSize(
  collection: OpeningCollectionBehavior & ItemSize,
  reference: KorvelElement | undefined,
): ContainerConfiguration {
  const values: ContainerConfiguration = {};
  for (const { size, unit, appliedSize, itemSize } of reference ? axes : []) {
    const box = reference?.container;
    const isRelative = box?.[unit] === CssUnits.Percent;
    const pixels = isRelative
      ? collection.container?.[appliedSize]
      : box?.[appliedSize] || collection[itemSize];
    if (isRelative) {
      values[unit] = CssUnits.Pixel;
    }
    if (pixels) {
      values[size] = pixels * collection.resizeRatio;
    }
  }
  return values;
}

function remember(collection: OpeningCollectionBehavior, copy: KorvelElement): void {
  const onClosed = () => {
    forget(collection, copy);
  };
  copy.subscribeToPropertyChanged('closed', onClosed);
  collection.openedItems.set(copy, onClosed);
}

function forget({ openedItems }: OpeningCollectionBehavior, copy: KorvelElement): void {
  const onClosed = openedItems.get(copy);
  if (onClosed) {
    copy.unsubscribeFromPropertyChanged('closed', onClosed);
    openedItems.delete(copy);
  }
}

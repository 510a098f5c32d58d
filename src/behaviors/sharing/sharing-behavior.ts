/*
 * Gives an asset a sharing queue, with actions to add, remove and clear, and triggers that report
 * each of them. An addition has the medium described first, picks a list by its category, and then
 * refreshes the totals, raises the trigger and marks the assets. The registry holds the
 * initialised owners, and after a removal decides whether any queue still holds the medium. An
 * owner must therefore call the initialise and dispose methods around its life.
 */
import { Action } from '../../core/declaration/action';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import { Trigger } from '../../core/declaration/trigger';
import { Resource } from '../../core/resources/resource';
import {
  type SharedData,
  type SharedMedium,
  describeMedium,
  getSharedAddress,
  isSpreadsheet,
} from './shared-medium';
import { SharingQueue, type SharingQueueList } from './sharing-queue';
import { SharingQueueRegistry, markAsExported } from './sharing-queue-registry';

export enum EStorageUnit {
  Bytes = 'bytes',
  KiloBytes = 'kilobytes',
  MegaBytes = 'megabytes',
  GigaBytes = 'gigabytes',
}

const bytesByUnit = new Map([
  [EStorageUnit.KiloBytes, 1024],
  [EStorageUnit.MegaBytes, 1024 ** 2],
  [EStorageUnit.GigaBytes, 1024 ** 3],
]);

/**
 * Bytes has no entry in the map and falls back to 1, so dividing by the result is always possible.
 */
export function countBytesOfUnit(unit: EStorageUnit): number {
  return bytesByUnit.get(unit) ?? 1;
}

/** An interface asset that collects the media which visitors pick, to send them later. */
export class SharingBehavior {
  static readonly className = 'SharingBehavior';

  @Property({
    displayName: 'Items count',
    description: 'The number of items in the sharing queue',
    type: Number,
    defaultValue: 0,
  })
  itemsCount!: number;

  @Property({
    displayName: 'Total queue size',
    description: 'The total queue size in storage unit',
    type: Number,
    defaultValue: 0,
  })
  totalQueueSize!: number;

  /** Counts from the next change of the queue on. */
  @Property({
    displayName: 'Storage unit',
    description: 'Unit used for the size of the sharing queue',
    type: EStorageUnit,
    defaultValue: EStorageUnit.MegaBytes,
  })
  storageUnit!: EStorageUnit;

  @Property({
    displayName: 'Sharing queue',
    description: 'The list of items exported for sharing',
    type: SharingQueue,
    readOnly: true,
    defaultValue: () => new SharingQueue(),
  })
  sharingQueue!: SharingQueue | null;

  /** The owner calls it at the end of its own initialisation. */
  initializeSharingBehavior(): void {
    // The queue has to exist before the owner is registered, because the registry finds owners by
    // comparing their queues.
    this.sharingQueue = new SharingQueue();
    SharingQueueRegistry.registerSharingQueue(this);
  }

  /** The owner calls it when it is disposed. */
  disposeSharingBehavior(): void {
    // Leaves the registry first, so that no further call reaches this owner through it. The null
    // afterwards makes an addition that is still waiting give up.
    SharingQueueRegistry.unregisterSharingQueue(this);
    this.sharingQueue?.remove();
    this.sharingQueue = null;
  }

  @Trigger({
    name: 'ItemIsAdded',
    displayName: 'Item added to the sharing queue',
    description: 'Raised when an item has been added to the sharing queue.',
  })
  raiseItemIsAdded(): void {}

  @Trigger({
    name: 'ItemIsRemoved',
    displayName: 'Item removed from the sharing queue',
    description: 'Raised when a single item has been removed from the sharing queue.',
  })
  raiseItemIsRemoved(): void {}

  @Trigger({
    name: 'IsCleared',
    displayName: 'The sharing queue is cleared',
    description: 'Raised when the sharing queue has been emptied of all items.',
  })
  raiseIsCleared(): void {}

  /** Answers whether an item was added. */
  @Action({ displayName: 'Add item to sharing queue' })
  async addItemToSharingQueue(
    @Parameter({
      name: 'data',
      displayName: 'Data',
      description: 'The data to add',
      type: Resource,
    })
    data: SharedData,
  ): Promise<boolean> {
    if (getSharedAddress(data) === '') {
      return false;
    }
    const medium = await describeMedium(data);
    // The owner may have been disposed while the medium was read.
    const list = this.sharingQueue && chooseList(this.sharingQueue, medium);
    // Checked after the await, with no further await before the push; two simultaneous additions
    // of one medium therefore cannot both pass.
    if (!list || list.items.some(({ uri }) => uri === medium.item.uri)) {
      return false;
    }
    list.items.push(medium.item);
    // Comes before the trigger, so that whatever reacts to it already reads the new count and
    // size.
    updateTotals(this);
    this.raiseItemIsAdded();
    markAsExported(medium.assets, true);
    return true;
  }

  @Action({ displayName: 'Remove item from sharing queue' })
  removeItemFromSharingQueue(
    @Parameter({
      name: 'data',
      displayName: 'Data',
      description: 'The data to remove',
      type: Resource,
    })
    data: SharedData,
  ): void {
    const address = getSharedAddress(data);
    // When nothing matched, the length is 0, and neither the totals nor the trigger are touched.
    if (this.sharingQueue?.remove((item) => item.isAt(address)).length) {
      updateTotals(this);
      this.raiseItemIsRemoved();
      // Must follow the removal: the registry looks through all queues and unmarks the assets only
      // if none of them still has the medium.
      SharingQueueRegistry.itemDeletedFromSharingQueue(address);
    }
  }

  @Action({ displayName: 'Clear sharing queue' })
  clearSharingQueue(): void {
    const removed = this.sharingQueue?.remove() ?? [];
    updateTotals(this);
    // Raised once for the whole queue, even if it was empty already; ItemIsRemoved is not raised
    // for the single items.
    this.raiseIsCleared();
    for (const { uri } of removed) {
      SharingQueueRegistry.itemDeletedFromSharingQueue(uri);
    }
  }
}

function chooseList(
  queue: SharingQueue,
  { category, assets }: SharedMedium,
): SharingQueueList | undefined {
  switch (category) {
    case 'image':
      return queue.images;
    case 'video':
      return queue.videos;
    case 'application':
      // A spreadsheet whose content was read can come back with an "application/..." type, which
      // replaces its "excel" category; the assets then tell it from a document.
      return assets.every(isSpreadsheet) ? queue.excelFiles : queue.documents;
    case 'model':
      return queue.meshModels;
    case 'excel':
      return queue.excelFiles;
    default:
      // Other kinds, such as "audio", have no list, and the caller then refuses the medium.
      return undefined;
  }
}

function updateTotals(owner: SharingBehavior): void {
  // Updates all five lists, so subscribers of a list that did not change are notified as well.
  for (const list of owner.sharingQueue?.lists ?? []) {
    list.update();
  }
  const items = owner.sharingQueue?.allItems ?? [];
  const bytes = items.reduce((sum, { fileSize }) => sum + fileSize, 0);
  owner.itemsCount = items.length;
  // With 1572864 bytes waiting and megabytes as the unit, this gives 1572864 / 1048576 = 1.5.
  owner.totalQueueSize = bytes / countBytesOfUnit(owner.storageUnit);
}

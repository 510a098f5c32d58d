import type { ElementLike } from '../../core/declaration/brands';
import { ResourceService } from '../../core/resources/resource-service';
import type { ShareableBehavior } from './shareable-behavior';
import { type SharedData, getSharedAddress, isSpreadsheet } from './shared-medium';
import type { SharingBehavior } from './sharing-behavior';
import type { SharingQueue } from './sharing-queue';

/** Nothing, or the empty text, stands for all queues. */
export type ChosenQueue = SharingQueue | '' | null | undefined;

/** Knows every living owner of a sharing queue; assets reach the queues through it. */
export class SharingQueueRegistry {
  static sharingQueues: readonly SharingBehavior[] = [];

  static registerSharingQueue(owner: SharingBehavior): void {
    this.sharingQueues = [...this.sharingQueues, owner];
  }

  static unregisterSharingQueue(owner: SharingBehavior): void {
    this.sharingQueues = this.sharingQueues.filter((registered) => registered !== owner);
  }

  /** Answers whether the last of the queues took the medium. */
  static async addItemToSharingQueue(data: SharedData, queue?: ChosenQueue): Promise<boolean> {
    let isAdded = false;
    for (const owner of this.findOwners(queue)) {
      isAdded = await owner.addItemToSharingQueue(data);
    }
    return isAdded;
  }

  static removeItemFromSharingQueue(data: SharedData, queue?: ChosenQueue): void {
    for (const owner of this.findOwners(queue)) {
      owner.removeItemFromSharingQueue(data);
    }
  }

  static holds(data: SharedData): boolean {
    const items = this.sharingQueues.flatMap(({ sharingQueue }) => sharingQueue?.allItems ?? []);
    const address = items.length > 0 ? getSharedAddress(data) : '';
    return items.some((item) => item.isAt(address));
  }

  /** A medium stays exported while any queue holds it. */
  static itemDeletedFromSharingQueue(uri: string): void {
    const isHeld = this.sharingQueues.some(({ sharingQueue }) =>
      sharingQueue?.allItems.some((item) => item.uri === uri),
    );
    if (!isHeld) {
      markAsExported(ResourceService.findAssetsByResource(uri), false);
    }
  }

  private static findOwners(queue: ChosenQueue): readonly SharingBehavior[] {
    return this.sharingQueues.filter(({ sharingQueue }) => !queue || sharingQueue === queue);
  }
}

/** Tells the assets that show a medium. Not all of them can be shared themselves. */
export function markAsExported(assets: readonly ElementLike[], isExported: boolean): void {
  for (const asset of assets.filter((candidate) => !isSpreadsheet(candidate))) {
    const shareable = asset as Partial<ShareableBehavior>;
    if (isExported) {
      shareable.raiseIsAddedInSharingQueue?.();
    } else {
      shareable.raiseIsRemovedFromSharingQueue?.();
    }
    if (asset.container) {
      Object.assign(asset.container, { exported: isExported });
    }
  }
}

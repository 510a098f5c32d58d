import { Action } from '../../core/declaration/action';
import { Computor } from '../../core/declaration/computor';
import { LifeCycleHook } from '../../core/declaration/life-cycle-hook';
import { Parameter } from '../../core/declaration/parameters';
import { Trigger } from '../../core/declaration/trigger';
import { SharingQueue } from './sharing-queue';
import { type ChosenQueue, SharingQueueRegistry } from './sharing-queue-registry';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import type { SourceBehavior } from '../media/source-behavior';

const QueueParameter = Parameter({
  name: 'sharingQueue',
  displayName: 'Sharing Interface',
  description: 'Interface asset used for sharing',
  type: SharingQueue,
});

export interface ShareableBehavior
  extends Pick<SourceBehavior, '_source' | 'source'>, Pick<KorvelElement, 'container'> {}

/** An asset whose medium visitors can put into a sharing queue. */
export class ShareableBehavior {
  static readonly className = 'ShareableBehavior';

  @Trigger({
    name: 'isAddedInSharingQueue',
    displayName: 'Is added in sharing queue',
    description: 'Raised when this item is added in sharing queue.',
  })
  raiseIsAddedInSharingQueue(): void {}

  @Trigger({
    name: 'isRemovedFromSharingQueue',
    displayName: 'Is removed from sharing queue',
    description: 'Raised when this item is removed from sharing queue.',
  })
  raiseIsRemovedFromSharingQueue(): void {}

  /** Built, opened or given another medium, it shows whether that waits to be sent. Nobody is told. */
  @LifeCycleHook({ hookType: 'element:containerChanged' })
  takeExportedMark(): void {
    const { container } = this;
    if (container && 'exported' in container) {
      container.exported = SharingQueueRegistry.holds(this._source ?? this.source);
    }
  }

  @Computor({ inputs: ['source'] })
  renewExportedMark(): void {
    this.takeExportedMark();
  }

  @Action({ displayName: 'Add in sharing queue', description: 'Add this item in sharing queue' })
  async requestExport(@QueueParameter sharingQueue?: ChosenQueue): Promise<void> {
    const data = this._source ?? this.source;
    if (await SharingQueueRegistry.addItemToSharingQueue(data, sharingQueue)) {
      this.raiseIsAddedInSharingQueue();
    }
  }

  @Action({
    displayName: 'Remove from sharing queue',
    description: 'Remove this item from sharing queue',
  })
  cancelExport(@QueueParameter sharingQueue?: ChosenQueue): void {
    SharingQueueRegistry.removeItemFromSharingQueue(this._source ?? this.source, sharingQueue);
  }
}

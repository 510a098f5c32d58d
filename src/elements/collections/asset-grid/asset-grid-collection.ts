import { ItemSizeBehavior } from '../../../behaviors/collections/item-size-behavior';
import { TapBehavior } from '../../../behaviors/input/tap-behavior';
import { Collection } from '../../../core/declaration/asset';
import { EPinboardContainerType } from '../../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../../core/element-json/records';
import { KorvelCollection } from '../../../runtime/collections/korvel-collection';
import { AssetGridItemContainer } from './asset-grid-item-container';

/** Data may have no end, and this grid has no window that moves. */
const mostItems = 200;

export interface AssetGridCollection extends ItemSizeBehavior, TapBehavior {}

/** Items in equal cells, without navigation so far. It also stands in for collections of unknown types. */
@Collection({
  name: 'AssetGrid',
  container: AssetGridItemContainer,
  behaviors: [ItemSizeBehavior, TapBehavior],
  detachContainerType: EPinboardContainerType.Pin,
})
export class AssetGridCollection extends KorvelCollection {
  static override readonly className: string = 'AssetGridCollection';

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    void this.requestItems(0, mostItems);
  }
}

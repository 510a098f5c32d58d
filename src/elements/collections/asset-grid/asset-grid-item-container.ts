import { Computor } from '../../../core/declaration/computor';
import { InternalProperty } from '../../../core/declaration/property';
import { BaseAssetContainer } from '../../../runtime/containers/base-asset-container';

/** A cell of a grid: it has the grid's item size, whatever size the item asks for. */
export class AssetGridItemContainer extends BaseAssetContainer {
  static override readonly className: string = 'AssetGridItemContainer';

  @InternalProperty() itemWidth?: number;
  @InternalProperty() itemHeight?: number;
  override position = 'relative';

  @Computor({ inputs: ['itemWidth'] })
  override computeAppliedWidth(): void {
    this.appliedWidth = this.itemWidth ?? this.width;
  }

  @Computor({ inputs: ['itemHeight'] })
  override computeAppliedHeight(): void {
    this.appliedHeight = this.itemHeight ?? this.height;
  }
}

/*
 * Takes its applied width and height from the item size alone. The setters store a new size and
 * recompute the matching applied value at once, and the overridden compute methods read only that
 * stored size, so the item's own width and height have no influence.
 */
import { Property } from '../../core/declaration/property';
import { isPresent } from '../../core/utils/is-present';
import { itemSizeProperties } from '../collections/item-size-properties';
import { BaseAssetContainer } from './base-asset-container';

/** Has the item size of its collection, whatever size the item asks for. */
export class SizedItemContainer extends BaseAssetContainer {
  static override readonly className: string = 'SizedItemContainer';

  @Property(itemSizeProperties.width)
  _itemWidth!: number;

  @Property(itemSizeProperties.height)
  _itemHeight!: number;

  get itemWidth(): number {
    return this._itemWidth;
  }

  set itemWidth(width: number) {
    // Missing, negative and NaN values are ignored and the former size stays, while 0 is accepted.
    // An unchanged value causes no recomputation.
    if (isPresent(width) && width >= 0 && width !== this._itemWidth) {
      this._itemWidth = width;
      this.computeAppliedWidth();
    }
  }

  get itemHeight(): number {
    return this._itemHeight;
  }

  set itemHeight(height: number) {
    if (isPresent(height) && height >= 0 && height !== this._itemHeight) {
      this._itemHeight = height;
      this.computeAppliedHeight();
    }
  }

  override computeAppliedWidth(): void {
    this.appliedWidth = this.itemWidth;
  }

  override computeAppliedHeight(): void {
    this.appliedHeight = this.itemHeight;
  }
}

/*
 * Takes the size of an item from the container two parents up instead of from the item's own
 * configuration. `fillCollection` computes the applied size first and then copies it into `width`
 * and `height`, so an item that asks for 200 in a collection 400 wide ends with 400 in both.
 */
import type { ElementConfiguration } from '../../../core/element-json/records';
import { BaseAssetContainer } from '../../../runtime/containers/base-asset-container';

/** Is as large as its collection, whatever size the item asks for. */
export class FillingItemContainer extends BaseAssetContainer {
  static override readonly className: string = 'FillingItemContainer';

  override position = 'absolute';

  override applyConfiguration(configuration: ElementConfiguration, skipBindings?: boolean): void {
    // The base class goes first, as it may write the configured size that is then replaced.
    super.applyConfiguration(configuration, skipBindings);
    this.fillCollection();
  }

  fillCollection(): void {
    this.computeAppliedWidth();
    this.computeAppliedHeight();
    this.width = this.appliedWidth;
    this.height = this.appliedHeight;
  }

  override computeAppliedWidth(): void {
    // Without a parent chain or a container there, the item's own width stands. After an earlier
    // fit that is the last width of the collection.
    this.appliedWidth = this.parent?.parent?.container?.appliedWidth ?? this.width;
  }

  override computeAppliedHeight(): void {
    this.appliedHeight = this.parent?.parent?.container?.appliedHeight ?? this.height;
  }
}

/*
 * Ties an element of an experience to one sheet of a workbook. The protocol, which assets with the
 * same workbook address share, does the reading and saving; the asset only picks the sheet by name
 * and hands out its wrapper. ResourceService knows the asset from the moment its source is set
 * until it is disposed.
 */
import { Asset } from '../../core/declaration/asset';
import { Property } from '../../core/declaration/property';
import type { ElementConfiguration } from '../../core/element-json/records';
import { Resource } from '../../core/resources/resource';
import { ResourceService } from '../../core/resources/resource-service';
import { InterfaceAssetElement } from '../../runtime/interface-assets/interface-asset-element';
import { ExcelProtocol } from './excel-protocol';
import type { ExcelWorksheetWrapper } from './excel-worksheet-wrapper';

/** One sheet of a workbook among the experience's files. */
@Asset({ name: 'Excel', behaviors: [] })
export class ExcelAsset extends InterfaceAssetElement {
  static override readonly className: string = 'ExcelAsset';

  @Property({ displayName: 'Sheet name', description: 'The Sheet Name', type: String })
  sheetName?: string;

  @Property({ displayName: 'Source', description: 'Source of the excel file', type: Resource })
  _source?: Resource | string;

  get source(): Resource | string | undefined {
    return this._source;
  }

  /** Sharing finds the asset by its source. */
  set source(source: Resource | string | undefined) {
    this._source = source;
    ResourceService.registerAsset(this, this._source);
  }

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    // Its rows are then built with the workbook, not in the middle of the first action on them.
    this.getRootWrapper();
  }

  override getRootWrapper(): ExcelWorksheetWrapper | undefined {
    // The configured name stands in while sheetName is unset or empty. If neither gives a text, or
    // the protocol is another one, there is no wrapper.
    const name = this.sheetName || this.configuration?.properties?.['sheetName'];
    return this.dataProtocol instanceof ExcelProtocol && typeof name === 'string'
      ? this.dataProtocol.getWorksheetWrapper(name)
      : undefined;
  }

  override dispose(): void {
    // Undoes the registration made when the source was set.
    ResourceService.unregisterAsset(this);
    super.dispose();
  }
}

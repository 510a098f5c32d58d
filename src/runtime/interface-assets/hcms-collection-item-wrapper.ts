import { InternalProperty } from '../../core/declaration/property';
import { type ComponentProtocol, HCMSComponentWrapper } from './hcms-component-wrapper';
import type { ComponentRecord, PropertyRecord } from './hcms-records';
import { HCMSValueWrapper } from './hcms-value-wrapper';

/** One item of a collection of a base. */
export class HCMSCollectionItemWrapper extends HCMSComponentWrapper {
  static override readonly className: string = 'HCMSCollectionItemWrapper';
  static readonly COLLECTION_UID = 'collectionUid';

  /** Its place in the collection. */
  @InternalProperty() index: number;

  constructor(
    index: number,
    collectionUid: string | undefined,
    protocol: ComponentProtocol,
    rootWrapper: HCMSComponentWrapper | null,
    componentId: string,
    properties?: readonly PropertyRecord[] | null,
    components?: readonly ComponentRecord[] | null,
  ) {
    super(protocol, rootWrapper, componentId, properties, components);
    this.index = index;
    this.setCollectionUid(collectionUid);
  }

  /** It stays the same item, whatever is published about it. */
  override getContent(): unknown {
    return this.componentId;
  }

  /** Only for an item that has such a property. */
  setCollectionUid(uid: string | undefined): void {
    const { COLLECTION_UID } = HCMSCollectionItemWrapper;
    if (this.getMember(COLLECTION_UID)) {
      const value = new HCMSValueWrapper(this.protocol, 'text');
      value.wrappedData = uid;
      this.disposeMember(COLLECTION_UID);
      this.setMember(COLLECTION_UID, value);
    }
  }
}

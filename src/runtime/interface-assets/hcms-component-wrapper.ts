import { Wrapper } from '../../core/binding/wrapper';
import {
  type ComponentRecord,
  type ElementRecord,
  groupComponentType,
  type PropertyRecord,
} from './hcms-records';
import { type BaseProtocol, HCMSValueWrapper } from './hcms-value-wrapper';

export interface ComponentProtocol extends BaseProtocol {
  generateWrapper(
    rootWrapper: HCMSComponentWrapper,
    component: ComponentRecord,
    parent: HCMSComponentWrapper,
  ): HCMSComponentWrapper;
}

/**
 * A part of a base: one member for each of its properties and components, named by their identifiers.
 * They keep their wrappers from one synchronisation to the next, so that bindings stay attached.
 */
export class HCMSComponentWrapper extends Wrapper {
  static readonly className: string = 'HCMSComponentWrapper';
  /** Before the identifier of a collection, it names the number of its visible items. */
  static readonly NUMBER_ITEMS_PROPERTY_ID = 'numberItems_';

  /** None after the disposal. */
  rootWrapper: HCMSComponentWrapper | null;

  #propertyIds: readonly string[] = [];
  #componentIds: readonly string[] = [];

  /** Without `rootWrapper` it is the root. */
  constructor(
    protected readonly protocol: ComponentProtocol,
    rootWrapper: HCMSComponentWrapper | null,
    readonly componentId: string,
    properties?: readonly PropertyRecord[] | null,
    components?: readonly ComponentRecord[] | null,
  ) {
    super();
    this.rootWrapper = rootWrapper ?? this;
    if (properties) {
      this.injectProperties(properties);
    }
    if (components) {
      this.injectComponents(components);
    }
  }

  injectProperties(records: readonly PropertyRecord[]): void {
    this.#propertyIds = this.#replaceMembers(this.#propertyIds, records);
    for (const { id, valueType } of records) {
      if (!this.getMember(id)) {
        this.setMember(id, new HCMSValueWrapper(this.protocol, valueType));
      }
    }
  }

  injectComponents(records: readonly ComponentRecord[]): void {
    this.#componentIds = this.#replaceMembers(this.#componentIds, records);
    for (const record of records) {
      const known = this.getMember(record.id);
      if (known instanceof HCMSComponentWrapper) {
        known.injectProperties(record.subProperties ?? []);
        known.injectComponents(record.subComponents ?? []);
      } else if (this.rootWrapper) {
        this.setMember(record.id, this.protocol.generateWrapper(this.rootWrapper, record, this));
        if (record.componentType !== groupComponentType) {
          this.#declare(toCountName(record.id), record.name);
          this.updateNumberItemsCollection(record.id, 0);
        }
      }
    }
  }

  /** Passes a value on towards its property. */
  update(record: ElementRecord): void {
    for (const id of record.idPath ?? []) {
      const member = this.hasDataMember(id) ? this.getMember(id) : undefined;
      if (member instanceof HCMSComponentWrapper || member instanceof HCMSValueWrapper) {
        void member.update(record);
      }
    }
  }

  updateNumberItemsCollection(componentId: string, count: number): void {
    this.setMember(toCountName(componentId), count);
  }

  disposeNumberItemsProperty(componentId: string): void {
    this.setMember(toCountName(componentId), undefined);
  }

  override dispose(): void {
    this.rootWrapper = null;
    this.unsubscribeFromWrappedDataChanged();
    for (const id of [...this.#propertyIds, ...this.#componentIds]) {
      this.disposeMember(id);
      // Without notice: what still shows the value goes too, and must not turn blank before.
      this.storeMember(id, undefined);
    }
    super.dispose();
  }

  protected disposeMember(id: string): void {
    const member = this.getMember(id);
    if (member instanceof Wrapper) {
      member.dispose();
    }
  }

  /** Empties the members that are no longer listed, declares the new ones, and gives those of now. */
  #replaceMembers(former: readonly string[], records: readonly PropertyRecord[]): string[] {
    const ids = records.map(({ id }) => id);
    for (const id of former.filter((known) => !ids.includes(known))) {
      this.disposeMember(id);
      this.setMember(id, undefined);
    }
    for (const { id, name } of records) {
      this.#declare(id, name);
    }
    return ids;
  }

  #declare(id: string, displayName: string | undefined): void {
    if (!this.hasDataMember(id)) {
      this.declareMember(id, { displayName });
    }
  }
}

function toCountName(componentId: string): string {
  return HCMSComponentWrapper.NUMBER_ITEMS_PROPERTY_ID + componentId;
}

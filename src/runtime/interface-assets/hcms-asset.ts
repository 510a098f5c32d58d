import type { Wrapper } from '../../core/binding/wrapper';
import { Asset } from '../../core/declaration/asset';
import { Property } from '../../core/declaration/property';
import type { ElementConfiguration, HCMSConfiguration } from '../../core/element-json/records';
import { InterfaceAssetElement } from './interface-asset-element';

/** A base of headless content. Assets of one base share its protocol; each has its own root wrapper. */
@Asset({ name: 'HCMSBase', behaviors: [] })
export class HCMSAsset extends InterfaceAssetElement {
  static override readonly className: string = 'HCMSAsset';

  @Property({ displayName: 'HCMS Base Id', type: String, defaultValue: '' })
  hcmsBaseId!: string;

  override initialize(configuration?: ElementConfiguration | null): void {
    super.initialize(configuration);
    // The first synchronisation fills only the root wrappers that exist by then.
    this.getRootWrapper();
  }

  /** The stored choice of a variant is only its first one: bindings read the root wrapper's. */
  override getTargetFromProperty(name: string): object | null {
    const isOfBase =
      name !== 'hcmsBaseId' && Object.hasOwn(this.configuration?.properties ?? {}, name);
    return isOfBase ? null : super.getTargetFromProperty(name);
  }

  override getRootWrapper(): Wrapper | null {
    return this.dataProtocol?.getRootWrapper(this.configuration as HCMSConfiguration) ?? null;
  }
}

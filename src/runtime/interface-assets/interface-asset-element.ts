import type { Wrapper, WrapperProvider } from '../../core/binding/wrapper';
import type {
  ElementConfiguration,
  InterfaceAssetConfiguration,
} from '../../core/element-json/records';
import { KorvelElement } from '../element/korvel-element';
import { type DataProtocol, ProtocolRegistry } from './protocol-registry';

/** An element whose data lives in a data protocol. Plug-ins have none and answer for themselves. */
export class InterfaceAssetElement extends KorvelElement implements WrapperProvider {
  static override readonly className: string = 'InterfaceAssetElement';

  /** Private, so that it hides no member of the data from bindings. */
  #protocol: DataProtocol | undefined;

  protected get dataProtocol(): DataProtocol | undefined {
    return this.#protocol;
  }

  override applyConfiguration(
    configuration?: ElementConfiguration | null,
    skipBindings = false,
  ): void {
    if (configuration && !skipBindings) {
      // Not enumerable: configurations are copied and stored, which a circle would break.
      Object.defineProperty(configuration, 'interfaceAsset', {
        value: this,
        enumerable: false,
        configurable: true,
        writable: true,
      });
      this.#protocol = ProtocolRegistry.createProtocol(
        configuration as InterfaceAssetConfiguration,
      );
    }
    super.applyConfiguration(configuration, skipBindings);
    this.setLoadedState();
  }

  getRootWrapper(): Wrapper | null | undefined {
    return this.#protocol?.getRootWrapper();
  }

  /** Only the root wrapper counts; classes with actions of their own answer for those. */
  override getTargetFromAction(name: string): object | null {
    return this.getRootWrapper()?.getTargetFromAction(name) ?? null;
  }

  override dispose(): void {
    try {
      this.#protocol?.dispose(this.configuration as InterfaceAssetConfiguration | null);
    } finally {
      this.#protocol = undefined;
      super.dispose();
    }
  }
}

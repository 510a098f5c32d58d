import type { Wrapper } from '../../core/binding/wrapper';
import type { InterfaceAssetConfiguration } from '../../core/element-json/records';
import { isPresent } from '../../core/utils/is-present';

/** Loads the data of interface assets and holds it in wrappers. Several assets may share one. */
export interface DataProtocol {
  getRootWrapper(configuration?: InterfaceAssetConfiguration | null): Wrapper | null | undefined;
  /** The asset of that configuration no longer uses the protocol. */
  dispose(configuration: InterfaceAssetConfiguration | null): void;
}

export interface ProtocolInfo {
  /** The `protocol` of the configurations that are served. */
  name: number;
  managerDelegate(configuration: InterfaceAssetConfiguration): DataProtocol;
}

const protocols = new Map<number, ProtocolInfo>();

export class ProtocolRegistry {
  /** Replaces an earlier registration of the number. */
  static registerProtocol(info: ProtocolInfo): void {
    protocols.set(info.name, info);
  }

  static createProtocol(
    configuration?: InterfaceAssetConfiguration | null,
  ): DataProtocol | undefined {
    return isPresent(configuration?.protocol)
      ? protocols.get(configuration.protocol)?.managerDelegate(configuration)
      : undefined;
  }
}

/** Declares a protocol class. */
export function Protocol(info: ProtocolInfo): (type: unknown) => void {
  return () => {
    ProtocolRegistry.registerProtocol(info);
  };
}

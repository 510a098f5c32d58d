import type { ElementConfiguration, ResourceConfiguration } from '../../core/element-json/records';
import { decodeText } from '../../core/utils/decode-text';
import type { InterfaceAssetDescriptor } from './stored-experience';

export interface ConversionSettings {
  /** The address of the experience's files, which the stored experience calls "player://data". */
  folder: string;
  /** Off where files are known by unencoded addresses: in the authoring tool, and in records of version 1. */
  enableResourceUriEncode?: boolean;
  /** Gives the conversion up, with what it is still reading. */
  signal?: AbortSignal;
}

/** An element or interface asset, as others may name it. */
export type NamedConfiguration = ElementConfiguration & { korvelId: number };

/**
 * What the parts of one conversion share. Nothing of it outlives the conversion, so several can run side
 * by side. The whole tree is built first: contents, converted after it, may name any element.
 */
export class Conversion {
  /** By their names. */
  readonly interfaceAssets = new Map<string, NamedConfiguration>();
  /** The types of the interface assets that fill data templates, by the templates' identifiers. */
  readonly dataTypes = new Map<number, string>();
  /** The root, on which actions without a target act. */
  experience!: NamedConfiguration;
  /** The design size. */
  readonly size: { width?: unknown; height?: unknown };

  private readonly resourcesByAddress = new Map<string, ResourceConfiguration>();
  private readonly elementsByPath = new Map<string, NamedConfiguration>();
  private readonly placesByIdentifier = new Map<
    number,
    { element: NamedConfiguration; path: string }
  >();
  private readonly contents: { path: string; convert: () => void }[] = [];
  private lastIdentifier = 0;

  constructor(
    readonly settings: ConversionSettings,
    readonly resources: ResourceConfiguration[],
    readonly descriptors: ReadonlyMap<string, InterfaceAssetDescriptor>,
    { width, height }: { width?: unknown; height?: unknown },
  ) {
    this.size = { width, height };
    for (const resource of resources) {
      const address = decodeText(resource.uri ?? '');
      if (!this.resourcesByAddress.has(address)) {
        this.resourcesByAddress.set(address, resource);
      }
    }
  }

  createIdentifier(): number {
    return ++this.lastIdentifier;
  }

  /** An element hides an earlier one of the same path. */
  register(element: NamedConfiguration, path: string): void {
    this.elementsByPath.set(path, element);
    this.placesByIdentifier.set(element.korvelId, { element, path });
  }

  findElement(path: string): NamedConfiguration | undefined {
    return this.elementsByPath.get(path);
  }

  findPlace(identifier: number) {
    return this.placesByIdentifier.get(identifier);
  }

  /** The resource whose file has this address, whichever of the two is encoded. */
  findResource(address: string): ResourceConfiguration | undefined {
    return this.resourcesByAddress.get(decodeText(address));
  }

  /** Converts something that may name other elements as soon as all of them are known. */
  convertLater(path: string, convert: () => void): void {
    this.contents.push({ path, convert });
  }

  /** Does what had to wait for the whole tree. */
  finish(): void {
    for (const { path, convert } of this.contents) {
      tellPlace(path, convert);
    }
  }
}

class DamagedElementError extends Error {}

/** Names the element at which the conversion of a damaged file fails. */
export function tellPlace<Result>(path: string, convert: () => Result): Result {
  try {
    return convert();
  } catch (error) {
    if (error instanceof DamagedElementError) {
      throw error;
    }
    throw new DamagedElementError(`'${path}' can't be converted: ${String(error)}`, {
      cause: error,
    });
  }
}

import type { Class } from '../../declaration/metadata-store';
import { NamedDeclarations } from '../../declaration/plugin-declarations';

/** A registered value converter: a static operation and the class that declares it. */
export class ConverterInfo {
  constructor(
    readonly ctor: Class,
    /** The operation's name, by which experiences ask for the converter. */
    readonly name: string,
    /** Its `value` is the operation. */
    readonly descriptor: PropertyDescriptor,
  ) {}
}

const converters = new NamedDeclarations<ConverterInfo>();

/** The value converters that bindings can name. */
export class ConverterService {
  static get count(): number {
    return converters.size;
  }

  /** A later registration under the same name replaces the earlier one. */
  static registerConverter(info: ConverterInfo): void {
    converters.set(info.name, info);
  }

  static unregisterConverter(name: string): void {
    converters.delete(name);
  }

  static findConverter(name: string): ConverterInfo | undefined {
    return converters.get(name);
  }
}

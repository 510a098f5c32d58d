/*
 * Holds an address made absolute when it is created, so that its text form no longer depends on
 * the page.
 */
import type { ValueType } from './value-type';

/** An absolute web address. */
export class Path {
  static readonly className = 'Path';

  url: URL;

  /** Fails when the text is no valid address. */
  constructor(text: string) {
    this.url = /^(https?|file|ftps?):\/\//i.test(text)
      ? new URL(text)
      : new URL(text, globalThis.location.href);
  }

  /**
   * Accepts any text without checking it, so convertFrom can still throw for an invalid address.
   */
  static canConvertFrom(value: unknown): boolean {
    return typeof value === 'string';
  }

  static convertFrom(text: string): Path {
    return new Path(text);
  }

  canConvertTo(type: ValueType): boolean {
    return type === String || type === Path;
  }

  convertTo(type: ValueType): unknown {
    return type === String ? this.toString() : this;
  }

  toString(): string {
    return this.url.href;
  }
}

import { isPlainRecord } from './is-plain-record';

export class CloneUtils {
  /** A copy that shares nothing with the value. Objects of any class become plain records. */
  static deepCopy<T>(value: T): T;
  static deepCopy(value: unknown): unknown {
    if (typeof value !== 'object' || value === null) {
      return value;
    }
    if (value instanceof Date) {
      return new Date(value.getTime());
    }
    if (Array.isArray(value)) {
      return Array.from(value, (item: unknown) => CloneUtils.deepCopy(item));
    }
    return copyRecord(value as Record<string, unknown>);
  }

  /** Copies lists and plain records. Objects of a class, such as colours and data sources, are shared. */
  static copyPlainData<T>(value: T): T;
  static copyPlainData(value: unknown): unknown {
    if (Array.isArray(value)) {
      return value.map((item: unknown) => CloneUtils.copyPlainData(item));
    }
    if (!isPlainRecord(value)) {
      return value;
    }
    return Object.fromEntries(
      Object.entries(value).map(([name, member]) => [name, CloneUtils.copyPlainData(member)]),
    );
  }
}

// Whole experiences are copied: this loop takes a third of the time of `Object.fromEntries`.
function copyRecord(record: Record<string, unknown>): Record<string, unknown> {
  const copy: Record<string, unknown> = {};
  for (const name of Object.keys(record)) {
    const value = CloneUtils.deepCopy(record[name]);
    if (name === '__proto__') {
      // An assignment would replace the prototype.
      Object.defineProperty(copy, name, {
        value,
        configurable: true,
        enumerable: true,
        writable: true,
      });
    } else {
      copy[name] = value;
    }
  }
  return copy;
}

import { type Stored, storageKey } from '../../core/declaration/member-storage';
import type { Class } from '../../core/declaration/metadata-store';

/**
 * Gives declared members the value that they have until one is stored. It stands on the prototype, so
 * that a new object stores and announces nothing.
 */
export function defineInitialValues(type: Class, values: Readonly<Record<string, unknown>>): void {
  for (const [member, value] of Object.entries(values)) {
    (type.prototype as Stored)[storageKey(member)] = value;
  }
}

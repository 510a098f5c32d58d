import { Property } from '../../core/declaration/property';
import type { ValueType } from '../../core/values/value-type';

/** Declares how controls look in one respect. Without a value they keep their own look. */
export function StyleOption(
  displayName: string,
  type: ValueType,
  description = displayName,
): PropertyDecorator {
  return Property({ displayName, description, type, defaultValue: null });
}

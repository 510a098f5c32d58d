import { CloneUtils } from '../utils/clone-utils';

/** What a declared default gives an object: a function is asked with its owner, an object is copied. */
export function createDefault(value: unknown, owner: object): unknown {
  if (typeof value === 'function') {
    return (value as (owner: object) => unknown)(owner);
  }
  return typeof value === 'object' ? CloneUtils.deepCopy(value) : value;
}

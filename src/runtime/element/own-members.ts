import { holdsMember } from '../../core/binding/action-target';
import { hasOwnMember } from '../../core/declaration/member-storage';
import { PropagatingProperty } from '../../core/observation/propagating-property';
import { isPresent } from '../../core/utils/is-present';

/** Whether the object itself or its own class has a member of that name that is no operation. */
export function holdsValue(object: object, name: string): boolean {
  return holdsMember(object, name) && typeof readMember(object, name) !== 'function';
}

/** Hands a member the value that the parent has. Nothing happens where the object has no such member. */
export function inheritValue(object: object, name: string, value: unknown): void {
  const member = hasOwnMember(object, name) ? readMember(object, name) : undefined;
  if (member instanceof PropagatingProperty) {
    member.inheritedValue = value;
  } else if (isPresent(member)) {
    throw new TypeError(`The member '${name}' does not inherit.`);
  }
}

function readMember(object: object, name: string): unknown {
  return (object as Record<string, unknown>)[name];
}

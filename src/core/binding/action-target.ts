import { hasOwnMember } from '../declaration/member-storage';

/** An object that tells who answers for an action or a property: itself, or one that it knows. */
export interface ActionTarget {
  getTargetFromAction(name: string): object | null | undefined;
  getTargetFromProperty?(name: string): object | null | undefined;
}

export function isActionTarget(value: unknown): value is ActionTarget {
  return typeof (value as ActionTarget | null | undefined)?.getTargetFromAction === 'function';
}

/** Whether the object itself or its own class, not a base class, has a member of that name. */
export function holdsMember(object: object, name: string): boolean {
  return hasOwnMember(object, name) || Object.hasOwn(Object.getPrototypeOf(object) as object, name);
}

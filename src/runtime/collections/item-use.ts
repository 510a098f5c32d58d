import { type ElementLike, isContainer, isElement } from '../../core/declaration/brands';

const used = new WeakSet<ElementLike>();

/**
 * Notes that something has been done to an element, or its container, since it was built: a visitor has
 * touched it, an action has changed it, or it plays. Whatever encloses it has then changed too.
 */
export function noteUse(target: unknown): void {
  let element = isContainer(target) ? target.parent : target;
  while (isElement(element) && !used.has(element)) {
    used.add(element);
    element = element.parent;
  }
}

/** Whether the element may no longer be what its record describes. */
export function isUsed(element: ElementLike): boolean {
  return used.has(element);
}

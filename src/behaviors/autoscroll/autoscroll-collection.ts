import type { KorvelCollection } from '../../runtime/collections/korvel-collection';
import type { AutoscrollBehavior } from './autoscroll-behavior';

/** Whether it has items that it can scroll through by itself. A document, which has pages, does not. */
export function isAutoscrollCollection<T extends object>(
  element: T,
): element is T & AutoscrollBehavior & Pick<KorvelCollection, 'visibleItems'> {
  return 'hasItems' in element && 'autoscroll' in element;
}

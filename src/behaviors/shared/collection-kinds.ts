import type { KorvelCollection } from '../../runtime/collections/korvel-collection';
import type { AutoscrollBehavior } from '../autoscroll/autoscroll-behavior';
import type { IndexableBehavior } from '../collections/indexable-behavior';

/** Apart from the behaviour, for those who must not load it. */
export function isIndexableCollection(element: object): element is IndexableBehavior {
  return 'isLoopingCollection' in element && 'currentPointedIndex' in element;
}

/** Whether it has items that it can scroll through by itself. A document, which has pages, does not. */
export function isAutoscrollCollection<T extends object>(
  element: T,
): element is T & AutoscrollBehavior & Pick<KorvelCollection, 'visibleItems'> {
  return 'hasItems' in element && 'autoscroll' in element;
}

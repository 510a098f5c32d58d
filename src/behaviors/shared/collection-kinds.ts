import type { IndexableBehavior } from '../collections/indexable-behavior';

/** Apart from the behaviour, for those who must not load it. */
export function isIndexableCollection(element: object): element is IndexableBehavior {
  return 'isLoopingCollection' in element && 'currentPointedIndex' in element;
}

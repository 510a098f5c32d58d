import { Factory } from '../../core/declaration/factory';
import type { KorvelCollection } from './korvel-collection';

/** Whether items can be added to the element. Documents look like collections, but only list pages. */
export function isCollection(element: unknown): element is KorvelCollection {
  return (
    Factory.isKorvelCollection(element) &&
    typeof (element as KorvelCollection).addSource === 'function'
  );
}

import { isKorvelCollection } from '../../core/declaration/brands';
import type { KorvelCollection } from './korvel-collection';

/** Whether items can be added to the element. Documents look like collections, but only list pages. */
export function isCollection(element: unknown): element is KorvelCollection {
  return (
    isKorvelCollection(element) && typeof (element as KorvelCollection).addSource === 'function'
  );
}

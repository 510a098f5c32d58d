/*
 * Finds the element or view to which a page node belongs. The public methods differ in what they
 * make of a view and hand the walk to search(), which goes through the views around the node and
 * returns the first accepted candidate, or undefined.
 */
import { type ElementView, ElementViews } from '../../runtime/element/element-views';
import type { KorvelElement } from '../../runtime/element/korvel-element';

type Test<T> = ((candidate: T) => boolean) | null;

/**
 * Finds what a page node belongs to. The search goes outwards to the first candidate that `accept`
 * takes, and gives up at one that `stop` takes.
 */
export class ElementLocator {
  static findKorvelElementFromHTMLElement(
    node: Node | null | undefined,
    accept?: Test<KorvelElement>,
    stop?: Test<KorvelElement>,
  ): KorvelElement | undefined {
    return search(node, ({ element }) => element, accept, stop);
  }

  static findChildItemFromHTMLElement(
    node: Node | null | undefined,
    collection: object,
  ): KorvelElement | undefined {
    // Elements nested deeper are passed over until one has the collection as its parent. Reaching
    // the collection itself ends the search, so a node beside its items finds nothing.
    return this.findKorvelElementFromHTMLElement(
      node,
      ({ parent }) => parent === collection,
      (element) => element === collection,
    );
  }

  static findKorvelComponentFromHTMLElement(
    node: Node | null | undefined,
    accept?: Test<ElementView>,
    stop?: Test<ElementView>,
  ): ElementView | undefined {
    // A view turned into null here can neither be the result nor stop the search.
    return search(node, (view) => (view.isAssetView && view.element ? view : null), accept, stop);
  }
}

function search<T>(
  node: Node | null | undefined,
  candidateOf: (view: ElementView) => T | null | undefined,
  accept?: Test<T>,
  stop?: Test<T>,
): T | undefined {
  for (const view of ElementViews.around(node)) {
    const candidate = candidateOf(view);
    // Acceptance is tested before stopping, so a candidate that meets both tests is returned.
    if (candidate && (!accept || accept(candidate))) {
      return candidate;
    }
    if (candidate && stop?.(candidate)) {
      break;
    }
  }
  return undefined;
}

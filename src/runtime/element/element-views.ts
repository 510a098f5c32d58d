import type { KorvelElement } from './korvel-element';

/** The view of an element, or of its container. */
export interface ElementView {
  readonly element: KorvelElement | null | undefined;
  /** Whether it draws the element itself and not the box around it. */
  readonly isAssetView: boolean;
}

const viewsOfHosts = new WeakMap<Node, ElementView>();

/** Leads from the page back to the views; the framework keeps no such record in production. */
export class ElementViews {
  static register(host: Node, view: ElementView): void {
    viewsOfHosts.set(host, view);
  }

  /** The views that enclose a node, innermost first. */
  static *around(node: Node | null | undefined): Generator<ElementView> {
    for (let current = node; current; current = current.parentNode) {
      const view = viewsOfHosts.get(current);
      if (view) {
        yield view;
      }
    }
  }
}

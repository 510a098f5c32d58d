/**
 * Supplies `replaceChildren`, the `inert` property and a few styles to the page. The property does
 * no more than set or remove the attribute; it is the style sheet that stops pointer events and
 * selection inside such an element.
 */
const styles = `
  [inert], [inert] * { pointer-events: none !important; user-select: none; }
  /* The overlays' own rules for these stand in a cascade layer. */
  .cdk-overlay-container { z-index: 1000; }
  .cdk-overlay-dark-backdrop { background: rgb(0 0 0 / 32%); }
`;

function replaceChildren(this: ParentNode, ...nodes: (Node | string)[]): void {
  while (this.lastChild) {
    this.removeChild(this.lastChild);
  }
  // The old children are gone by now, so a node that was among them is simply put in again.
  this.append(...nodes);
}

/** Workers run this file too, and have no page. */
if (typeof document !== 'undefined') {
  Element.prototype.replaceChildren ??= replaceChildren;
  DocumentFragment.prototype.replaceChildren ??= replaceChildren;

  if (!('inert' in HTMLElement.prototype)) {
    Object.defineProperty(HTMLElement.prototype, 'inert', {
      get(this: HTMLElement) {
        return this.hasAttribute('inert');
      },
      set(this: HTMLElement, isInert: boolean) {
        this.toggleAttribute('inert', isInert);
      },
    });
  }
  // Added even where `inert` is native, because the sheet also holds the overlay rules.
  document.head.append(Object.assign(document.createElement('style'), { textContent: styles }));
}

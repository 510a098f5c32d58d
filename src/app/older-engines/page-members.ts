if (typeof document !== 'undefined') {
  const replaceChildren = function (this: ParentNode, ...nodes: (Node | string)[]) {
    while (this.lastChild) {
      this.removeChild(this.lastChild);
    }
    this.append(...nodes);
  };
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
    const style = document.createElement('style');
    style.textContent =
      '[inert], [inert] * { pointer-events: none !important; user-select: none; }';
    document.head.append(style);
  }
}

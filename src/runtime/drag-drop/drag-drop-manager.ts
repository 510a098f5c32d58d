const dropTargetClass = 'drop-target';

type StyledElement = Element & ElementCSSInlineStyle;

/** Knows which page elements things can be dropped on. */
export class DragDropManager {
  /** Whether an item is being dragged out of a collection: only one is at a time. */
  static isDragging = false;

  /** The pointer events that page elements had before they were suspended. */
  private static readonly suspended = new Map<StyledElement, string>();

  static registerDropTarget(element: HTMLElement): void {
    element.classList.add(dropTargetClass);
  }

  static unregisterDropTarget(element: HTMLElement): void {
    element.classList.remove(dropTargetClass);
  }

  /** The drop target that the node is, or lies in. */
  static getDropTarget(node: Element | null | undefined): HTMLElement | undefined {
    return node?.closest<HTMLElement>(`.${dropTargetClass}`) ?? undefined;
  }

  /** Makes what lies beneath the element findable under the pointer, until `resetPointerEvents`. */
  static disablePointerEvents(root: StyledElement): void {
    for (const element of [root, ...root.querySelectorAll<StyledElement>('*')]) {
      if (element.style && !this.suspended.has(element)) {
        this.suspended.set(element, element.style.pointerEvents);
        element.style.pointerEvents = 'none';
      }
    }
  }

  static resetPointerEvents(): void {
    this.suspended.forEach((style, element) => (element.style.pointerEvents = style));
    this.suspended.clear();
  }
}

export class ElementTreeUtils {
  /** Whether one of the pointers is over the page element, whatever covers it. */
  static isTherePointerOnElement(
    element: Element,
    pointerEvents: Iterable<Pick<PointerEvent, 'clientX' | 'clientY'>>,
  ): boolean {
    return [...pointerEvents].some(({ clientX, clientY }) =>
      document.elementsFromPoint(clientX, clientY).includes(element),
    );
  }
}

import { toPointerArguments } from '../../behaviors/shared/pointer-parameters';
import type { ManipulationCoordinates } from '../../core/experience/experience-service';
import type { PinboardContainer } from '../../runtime/containers/pinboard-container';
import { EDragDropEvent, dispatchDragDropEvent } from '../../runtime/drag-drop/drag-drop-events';
import { DragDropManager } from '../../runtime/drag-drop/drag-drop-manager';
import { ElementViews } from '../../runtime/element/element-views';

/** One drag of an item, of which the drop targets under the pointer hear. Making it starts it. */
export class ItemDrag {
  readonly #container: PinboardContainer;
  readonly #box: HTMLElement;
  #target: HTMLElement | undefined;

  constructor(container: PinboardContainer, box: HTMLElement) {
    this.#container = container;
    this.#box = box;
    container.raiseDragStarted(...toPointerArguments(container.contactCoordinates));
  }

  /** From one target straight onto another takes two moves. */
  moveTo(pointer: PointerEvent, coordinates: ManipulationCoordinates): void {
    const target = this.#findTarget(pointer);
    if (!this.#target) {
      this.#target = target;
      this.#send(EDragDropEvent.DragOver, coordinates);
    } else if (target !== this.#target) {
      this.#send(EDragDropEvent.DragOut, coordinates);
      this.#target = undefined;
    }
  }

  drop(): void {
    this.#send(EDragDropEvent.Drop, this.#container.contactCoordinates);
  }

  /** Not through the target's view: when the scene is left, that may have gone first. */
  abandon(): void {
    const [view] = ElementViews.around(this.#target);
    if (view?.element) {
      const at = toPointerArguments(this.#container.contactCoordinates);
      this.#container.raiseDragLeft(view.element, ...at);
    }
  }

  /** The item lets pointers through only for this look, so that a second finger can still take hold of it. */
  #findTarget({ clientX, clientY }: PointerEvent): HTMLElement | undefined {
    DragDropManager.disablePointerEvents(this.#box);
    const beneath = document.elementFromPoint(clientX, clientY);
    DragDropManager.resetPointerEvents();
    return DragDropManager.getDropTarget(beneath);
  }

  #send(name: EDragDropEvent, coordinates: ManipulationCoordinates | undefined): void {
    if (this.#target) {
      dispatchDragDropEvent(this.#target, name, {
        originalContainer: this.#container,
        coordinates,
      });
    }
  }
}

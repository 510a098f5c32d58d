/*
 * Carries one drag from its start to its release or cancellation. The constructor shows the
 * mirror, marks the drag as running and raises the start. After that moveTo keeps the coordinates
 * and the target beneath the pointer current, and release or cancel ends the drag once. Targets
 * hear of it through events sent by #send, while a release may instead open the item in its
 * collection.
 */
import type { DragDropTriggerBehavior } from '../../behaviors/input/drag-drop-trigger-behavior';
import type { OpeningCollectionBehavior } from '../../behaviors/opening/opening-collection-behavior';
import { toPointerArguments } from '../../behaviors/shared/pointer-parameters';
import {
  ExperienceService,
  type ManipulationCoordinates,
} from '../../core/experience/experience-service';
import { LoggerService } from '../../core/logging/logger-service';
import type { KorvelCollection } from '../../runtime/collections/korvel-collection';
import { EDragDropEvent, dispatchDragDropEvent } from '../../runtime/drag-drop/drag-drop-events';
import { DragDropManager } from '../../runtime/drag-drop/drag-drop-manager';
import type { ElementContainer } from '../../runtime/element/element-container';
import { DragMirror } from './drag-mirror';

export type DraggedContainer = ElementContainer & DragDropTriggerBehavior;

export type DragOutCollection = KorvelCollection &
  Pick<OpeningCollectionBehavior, 'isDragDropToOpenEnabled' | 'openItemFromIndex'> & {
    isPannableCollection?: boolean;
    isItemBeingDragged?: boolean;
  };

/** One drag of an item out of its collection. Making it starts it. */
export class DragOut {
  readonly #mirror: DragMirror;
  #coordinates: ManipulationCoordinates;
  /**
   * The target that last heard DragOver, and so the one to hear DragOut or Drop.
   */
  #target: HTMLElement | undefined;

  constructor(
    private readonly collection: DragOutCollection,
    private readonly container: DraggedContainer,
    private readonly box: HTMLElement,
    private readonly press: PointerEvent,
    pointer: PointerEvent,
  ) {
    // The mirror hangs in the body, outside the turned experience, so it needs both angles: 90 for
    // the item and 90 for the experience make 180.
    const turn =
      (container.orientation.resultingValue ?? 0) + ExperienceService.getInstance().orientation;
    this.#mirror = new DragMirror(box, container.scale, turn);
    this.#coordinates = this.#locate(pointer);
    this.#markAsDragged(true);
    container.raiseDragStarted(...toPointerArguments(this.#coordinates));
  }

  moveTo(pointer: PointerEvent): void {
    const { clientX, clientY } = pointer;
    this.#coordinates = this.#locate(pointer);
    // The mirror is inert, so the hit test finds what lies under it.
    const beneath = DragDropManager.getDropTarget(document.elementFromPoint(clientX, clientY));
    // An item that is a target itself is none for its own drag.
    const target = beneath === this.box.parentElement ? undefined : beneath;
    this.#mirror.moveTo(clientX - this.press.clientX, clientY - this.press.clientY);
    // Staying over one target sends nothing. On a change the old target hears DragOut before the
    // new one hears DragOver, and #send skips whichever is undefined.
    if (target !== this.#target) {
      this.#send(EDragDropEvent.DragOut);
      this.#target = target;
      this.#send(EDragDropEvent.DragOver);
    }
  }

  release(): void {
    // Comes first, so that whoever hears the drop finds the drag over and the mirror gone.
    this.#end();
    // A drop trigger over a target goes before opening. With such a trigger but no target beneath,
    // the item still opens if the collection allows it.
    if (this.#target && this.container.hasDropTrigger()) {
      this.#send(EDragDropEvent.Drop);
    } else if (this.collection.isDragDropToOpenEnabled) {
      this.#open();
    }
  }

  cancel(): void {
    this.#end();
    this.#send(EDragDropEvent.DragOut);
  }

  #open(): void {
    const { collection, container } = this;
    // Gives -1 if the item has left the visible ones during the drag, and then nothing opens.
    const position = collection.visibleItems.findIndex((item) => item === container.parent);
    if (position >= 0) {
      // One-based over the whole collection: position 2 among items shown from index 4 on gives 7.
      const index = collection.visibleItemsStartIndex + position + 1;
      const { playerX, playerY } = this.#coordinates;
      // Nobody waits for the opening, so its failure has to be caught and logged here.
      collection
        .openItemFromIndex(index, playerX, playerY, container.orientation.resultingValue)
        .catch((failure: unknown) => {
          LoggerService.error('player', `Fail to open an item of '${collection.name}'.`, failure);
        });
    }
  }

  #end(): void {
    this.#mirror.remove();
    this.#markAsDragged(false);
  }

  #markAsDragged(isDragged: boolean): void {
    // Shared by the whole page: while it is set, no other item starts a drag. It therefore has to
    // be reset on every way out.
    DragDropManager.isDragging = isDragged;
    if (this.collection.isPannableCollection) {
      this.collection.isItemBeingDragged = isDragged;
    }
  }

  #locate({ clientX, clientY, screenX, screenY }: PointerEvent): ManipulationCoordinates {
    const service = ExperienceService.getInstance();
    return service.getManipulationCoordinates(this.box, clientX, clientY, screenX, screenY);
  }

  #send(name: EDragDropEvent): void {
    if (this.#target) {
      const detail = { originalContainer: this.container, coordinates: this.#coordinates };
      dispatchDragDropEvent(this.#target, name, detail);
    }
  }
}

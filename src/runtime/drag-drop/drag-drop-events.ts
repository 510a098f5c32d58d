import type { DragDropTriggerBehavior } from '../../behaviors/input/drag-drop-trigger-behavior';
import type { ManipulationCoordinates } from '../../core/experience/experience-service';

/** The page events that a drop target receives. */
export enum EDragDropEvent {
  /** The browser's own drag and drop has an event of this name too; that one has no detail. */
  DragOver = 'dragover',
  DragOut = 'dragout',
  Drop = 'dropped',
}

export interface DragDropEventDetail {
  /** The container of the dragged item. */
  originalContainer: DragDropTriggerBehavior;
  coordinates?: ManipulationCoordinates;
}

/** The event does not bubble: a target around this one would raise the triggers a second time. */
export function dispatchDragDropEvent(
  target: EventTarget,
  name: EDragDropEvent,
  detail: DragDropEventDetail,
): void {
  target.dispatchEvent(new CustomEvent(name, { detail }));
}

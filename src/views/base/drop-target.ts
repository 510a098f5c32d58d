import { toPointerArguments } from '../../behaviors/shared/pointer-parameters';
import { type DragDropEventDetail, EDragDropEvent } from '../../runtime/drag-drop/drag-drop-events';
import { DragDropManager } from '../../runtime/drag-drop/drag-drop-manager';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { Subscriptions } from './subscriptions';

const triggersOfEvents = [
  [EDragDropEvent.DragOver, 'raiseDragEntered'],
  [EDragDropEvent.DragOut, 'raiseDragLeft'],
  [EDragDropEvent.Drop, 'raiseDroppedOver'],
] as const;

/** Has what is dragged over the host raise its triggers for the element. Gives the end of that. */
export function bindDropTarget(host: HTMLElement, element: KorvelElement): () => void {
  const subscriptions = new Subscriptions();
  DragDropManager.registerDropTarget(host);
  subscriptions.add(() => DragDropManager.unregisterDropTarget(host));
  for (const [type, raise] of triggersOfEvents) {
    // The browser's own "dragover" has no such detail.
    subscriptions.listen(host, type, ({ detail }: CustomEvent<Partial<DragDropEventDetail>>) => {
      detail?.originalContainer?.[raise](element, ...toPointerArguments(detail.coordinates));
    });
  }
  return () => subscriptions.end();
}

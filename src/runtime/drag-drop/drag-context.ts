import { Draggable } from '@shopify/draggable';

export type DragContext = Draggable;

/** Lets visitors drag a copy of the draggable items among the page elements, over all of them. */
export function createDragContext(containers: HTMLElement[], itemSelector: string): DragContext {
  const { Announcement, Focusable, Scrollable } = Draggable.Plugins;
  const options = {
    draggable: itemSelector,
    delay: 0,
    distance: 12,
    mirror: { appendTo: document.body },
    // They would add texts and tab stops to the experience, and scroll the page.
    exclude: { plugins: [Announcement, Focusable, Scrollable], sensors: [] },
  };
  return new Draggable(containers, options);
}

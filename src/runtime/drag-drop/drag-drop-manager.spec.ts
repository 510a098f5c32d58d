/*
 * Checks that a drop target is found from a node inside it until it is unregistered, and that
 * suspended pointer events come back as they were.
 */
import { DragDropManager } from './drag-drop-manager';

/** A box with a child that takes touches of its own. */
function createBox(): [box: HTMLElement, child: HTMLElement] {
  const box = document.createElement('div');
  const child = box.appendChild(document.createElement('div'));
  child.style.pointerEvents = 'auto';
  return [box, child];
}

it('finds the target that a node lies in', () => {
  const [box, child] = createBox();
  DragDropManager.registerDropTarget(box);
  expect(DragDropManager.getDropTarget(child)).toBe(box);
  expect(DragDropManager.getDropTarget(document.body)).toBeUndefined();
  DragDropManager.unregisterDropTarget(box);
  expect(DragDropManager.getDropTarget(box)).toBeUndefined();
});

it('gives an item the pointer events back that it had at first', () => {
  const nodes = createBox();
  const styles = () => nodes.map(({ style }) => style.pointerEvents);
  DragDropManager.disablePointerEvents(nodes[0]);
  // The second call must not record 'none' as the original value, or the reset would leave both
  // nodes at 'none'.
  DragDropManager.disablePointerEvents(nodes[0]);
  expect(styles()).toEqual(['none', 'none']);
  DragDropManager.resetPointerEvents();
  expect(styles()).toEqual(['', 'auto']);
});

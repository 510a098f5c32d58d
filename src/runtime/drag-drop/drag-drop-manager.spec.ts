import { onTestFinished, vi } from 'vitest';
import { TestStage } from '../../testing/test-stage';
import { type ClassRenderer, DragDropManager } from './drag-drop-manager';

const renderer: ClassRenderer = {
  addClass: (element, name) => {
    element.classList.add(name);
  },
  removeClass: (element, name) => {
    element.classList.remove(name);
  },
};

let stage: TestStage;

beforeAll(() => DragDropManager.loadLibrary());

beforeEach(() => {
  stage = TestStage.open();
});

/** A box on the page, 100 pixels square, with a child that takes touches of its own. */
function addBox(left = 0): [box: HTMLElement, child: HTMLElement] {
  const box = document.createElement('div');
  box.style.cssText = `position: fixed; top: 0; left: ${left}px; width: 100px; height: 100px`;
  const child = box.appendChild(document.createElement('div'));
  child.style.cssText = 'height: 100%; pointer-events: auto';
  document.body.append(box);
  onTestFinished(() => {
    DragDropManager.unregisterDraggableItem(renderer, box);
    DragDropManager.unregisterDropTarget(renderer, box);
    box.remove();
  });
  return [box, child];
}

function listenToContexts() {
  const listener = vi.fn();
  DragDropManager.subscribeToContextChanges(listener);
  onTestFinished(() => {
    DragDropManager.unsubscribeFromContextChanges(listener);
  });
  return listener;
}

async function mouse(type: string, clientX: number): Promise<void> {
  const event = new MouseEvent(type, { clientX, clientY: 50, bubbles: true, cancelable: true });
  document.elementFromPoint(clientX, 50)?.dispatchEvent(event);
  await stage.clock.advance(50);
}

it('makes one context for all registrations of a frame, and keeps it during a drag', async () => {
  const listener = listenToContexts();
  const [[first], [second]] = [addBox(), addBox()];
  expect(DragDropManager.getDraggableContext()).toBeUndefined();
  DragDropManager.registerDraggableItem(renderer, first);
  DragDropManager.registerDraggableItem(renderer, second);
  await stage.clock.settle();
  const context = DragDropManager.getDraggableContext();
  expect(context).toMatchObject({ containers: [first, second] });

  DragDropManager.isDragging = true;
  DragDropManager.disableElementWhileDragging(second);
  DragDropManager.registerDropTarget(renderer, addBox()[0]);
  await stage.clock.settle();
  DragDropManager.isDragging = false;
  expect(DragDropManager.getDraggableContext()).toBe(context);
  expect(context).toMatchObject({ containers: [first] });
  expect(listener).toHaveBeenCalledOnce();

  DragDropManager.restoreDisabledElementWhileDragging();
  await stage.clock.settle();
  expect(DragDropManager.getDraggableContext()).toHaveProperty('containers.length', 3);
  expect(listener).toHaveBeenCalledTimes(2);
});

it('drags a copy of an item onto a target, once the pointer has travelled', async () => {
  const [[item], [target]] = [addBox(), addBox(200)];
  DragDropManager.registerDraggableItem(renderer, item);
  DragDropManager.registerDropTarget(renderer, target);
  await stage.clock.settle();
  const heard: unknown[] = [];
  DragDropManager.getDraggableContext()
    ?.on('drag:start', () => heard.push('start'))
    .on('mirror:created', ({ mirror }) => {
      DragDropManager.disablePointerEvents(mirror);
    })
    .on('drag:over:container', ({ overContainer }) => {
      heard.push(DragDropManager.getDropTarget(overContainer));
    })
    .on('drag:stop', () => heard.push('stop'));

  await mouse('mousedown', 50);
  await mouse('mousemove', 61);
  expect(heard).toEqual([]);
  await mouse('mousemove', 63);
  await mouse('mousemove', 250);
  await mouse('mouseup', 250);
  expect(heard.filter(Boolean)).toEqual(['start', target, 'stop']);
});

it('finds the target that a node lies in', () => {
  const [box, child] = addBox();
  DragDropManager.registerDropTarget(renderer, box);
  expect(DragDropManager.getDropTarget(child)).toBe(box);
  expect(DragDropManager.getDropTarget(document.body)).toBeUndefined();
  DragDropManager.unregisterDropTarget(renderer, box);
  expect(DragDropManager.getDropTarget(box)).toBeUndefined();
});

it('gives pointer events back to each dragged item when its own drag ends', () => {
  const [first, second] = [addBox(), addBox()];
  const styles = () => [...first, ...second].map(({ style }) => style.pointerEvents);
  for (const [box] of [first, second, first]) {
    DragDropManager.disablePointerEvents(box);
  }
  DragDropManager.resetPointerEvents(first[0]);
  expect(styles()).toEqual(['', 'auto', 'none', 'none']);
  DragDropManager.resetPointerEvents();
  expect(styles()).toEqual(['', 'auto', '', 'auto']);
});

/*
 * Checks the box around an element: where it is drawn, which contacts it reports, what it tells
 * the selection, and when it accepts drops. Each test opens its own screen and shows a Text or a
 * grid. Changes to the model are settled on the screen's clock before the page is looked at, and
 * spies stand where the box would report to the container or the selection service.
 */
import { TestBed } from '@angular/core/testing';
import '../../elements/basic/text/text-component';
import '../../elements/collections/asset-grid/asset-grid-component';
import type { PinboardContainer } from '../../runtime/containers/pinboard-container';
import { EDragDropEvent, dispatchDragDropEvent } from '../../runtime/drag-drop/drag-drop-events';
import { DragDropManager } from '../../runtime/drag-drop/drag-drop-manager';
import { TestScreen } from '../../testing/test-screen';
import { SelectionService } from '../live-link/selection-service';

const inside = { x: 50, y: 50 };
const outside = { x: 600, y: 50 };

it('draws the box as its container says, at the display scale', async () => {
  const screen = TestScreen.open({ scale: 0.5 });
  const container = { x: 300, y: 200, width: 200, height: 100, opacity: 0.5 };
  const text = await screen.show({ type: 'Text', container });
  const drawn = () => screen.viewOf(text).getBoundingClientRect();
  // x and y name the middle of the box: (300 - 100) * 0.5 = 100 and (200 - 50) * 0.5 = 75.
  expect(drawn()).toMatchObject({ x: 100, y: 75, width: 100, height: 50 });
  expect(screen.find('.genericContainerForAll').style.opacity).toBe('0.5');

  Object.assign(text.containerAsAny, { x: 400, orientation: 90 });
  await screen.clock.settle();
  // The middle is now at 200, 100 on the screen. Turned by 90 degrees, the drawn box is 50 wide
  // and 100 high, so it begins at 175, 50.
  expect(drawn()).toMatchObject({ x: 175, y: 50, width: 50, height: 100 });
});

it('shows what lies behind while the box is flipped on its back', async () => {
  const screen = TestScreen.open();
  const text = await screen.show({ type: 'Text' });
  // Asks the page what is hit at a point, since a box with its back to the visitor keeps its place
  // and size in the document.
  const isSeen = () => screen.viewOf(text).contains(document.elementFromPoint(150, 150));
  for (const [yRotation, expected] of [
    [180, false],
    [20, true],
  ] as const) {
    (text.container as PinboardContainer).yRotation = yRotation;
    await screen.clock.settle();
    expect(isSeen()).toBe(expected);
  }
});

describe('a contact', () => {
  async function showAndRecord() {
    const screen = TestScreen.open();
    const text = await screen.show({ type: 'Text' });
    const activity = vi.spyOn(text.container as PinboardContainer, 'activityDetected');
    const controls: boolean[] = [];
    // Keeps the second argument alone: false at a press, true at the end of a contact.
    text.subscribeToControlsVisibilityChanged((_visible, animate) => controls.push(animate));
    const reported = () => activity.mock.calls.map(([, event]) => event?.type);
    return { screen, controls, reported };
  }

  it.each([
    ['on the box', inside, 'release', 'pointerup'],
    ['elsewhere', outside, 'release', 'pointerup'],
    ['by cancellation', inside, 'cancel', 'pointercancel'],
  ] as const)('ends once %s, and later hovering is no activity', async (_, place, end, type) => {
    const { screen, controls, reported } = await showAndRecord();
    const mouse = screen.visitor.mouse();
    await mouse.press({ x: 10, y: 10 });
    await mouse.moveTo(place);
    await mouse[end]();
    await mouse.moveTo({ x: 20, y: 20 });
    // The set folds repeated moves into one entry and keeps the order in which the types first
    // came.
    expect([...new Set(reported())]).toEqual(['pointerdown', 'pointermove', type]);
    // The last move passes over the box with no button held, so nothing may follow the end of the
    // contact.
    expect(reported().at(-1)).toBe(type);
    // One press and one end. A release on the box that was handled twice would add another true.
    expect(controls).toEqual([false, true]);
  });

  it('goes on when another finger is lifted elsewhere, and leaves nothing when its view goes', async () => {
    const { screen, reported } = await showAndRecord();
    // This finger stays down to the end of the test, so the view goes while a contact is still
    // open.
    await screen.visitor.finger().press(inside);
    await screen.visitor.tap(outside);
    expect(reported()).toEqual(['pointerdown']);
  });
});

it('tells the selection of a click once, with the innermost box first', async () => {
  const screen = TestScreen.open();
  const items = [{ type: 'Text', name: 'item', container: {} }];
  await screen.show({ type: 'AssetGrid', name: 'grid', items });
  const clicked = vi.spyOn(TestBed.inject(SelectionService), 'assetClicked');
  await screen.visitor.tap(screen.find('korvel-text'));
  // As long as the delay before the selection is told; the timer starts again at the outermost
  // box.
  await screen.clock.advance(100);
  const names = clicked.mock.calls.map(([views]) => views.map(({ element }) => element?.name));
  expect(names).toEqual([['item', 'grid']]);
});

it('is a drop target while its element is one', async () => {
  const screen = TestScreen.open();
  const basket = await screen.show({ type: 'Text' });
  const originalContainer = { raiseDragEntered: vi.fn(), raiseDroppedOver: vi.fn() };
  const findTarget = () => DragDropManager.getDropTarget(screen.viewOf(basket));
  expect(findTarget()).toBeUndefined();

  basket.isDropTarget = true;
  await screen.clock.settle();
  // The new view hears of no change to isDropTarget, so it has to read the current value when it
  // attaches.
  await screen.remakeViews();
  const target = findTarget() as HTMLElement;
  const coordinates = { screenX: 1, screenY: 2, parentX: 3, parentY: 4 };
  // The browser's own event has no detail and must raise nothing, though it reaches the same
  // listener.
  target.dispatchEvent(new DragEvent('dragover'));
  dispatchDragDropEvent(target, EDragDropEvent.Drop, { originalContainer, coordinates } as never);
  expect(originalContainer.raiseDragEntered).not.toHaveBeenCalled();
  // The element comes first, then the screen coordinates, then those in the parent.
  expect(originalContainer.raiseDroppedOver.mock.calls.map((drop) => drop.slice(0, 5))).toEqual([
    [basket, 1, 2, 3, 4],
  ]);

  basket.isDropTarget = false;
  await screen.clock.settle();
  expect(findTarget()).toBeUndefined();
});

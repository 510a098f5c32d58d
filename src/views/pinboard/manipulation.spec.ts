/*
 * Drives items on a pinboard with simulated fingers and a mouse, and checks where they end up and
 * which triggers they raise. Most tests show one or more cards, press or drag at given points, and
 * read the container's properties afterwards. They cover moving, turning and resizing, the order
 * of overlapping items, releases that never arrive, and drags over drop targets.
 */
import { on } from '../../testing/element-records';
import { card, showPinboard } from '../../testing/test-pinboard';
import type { Visitor } from '../../testing/visitor';

const middle = { x: 200, y: 200 };
const manipulation = /Manipulation/;
const startAndEnd = ['Card: ManipulationStarted', 'Card: ManipulationEnded'];

// The page is shown at half size, so a finger's 30 pixels are 60 units: 200 + 60 = 260 and 200 -
// 40 = 160. In the second row 500 and -100 are cut to 400 and 0.
it.each([
  ['freely', {}, { x: 30, y: -20 }, [260, 160]],
  ['as far as the edges of its layer', {}, { x: 150, y: -150 }, [400, 0]],
  ['horizontally', { translateDirection: 'Horizontal' }, { x: 30, y: 20 }, [260, 200]],
  ['vertically', { translateDirection: 'Vertical' }, { x: 30, y: 20 }, [200, 240]],
  ['not when it may only turn', { allowTranslate: false }, { x: 30, y: 20 }, [200, 200]],
  ['not when it is static', { type: 'Static' }, { x: 30, y: 20 }, [200, 200]],
])('follows a finger %s', async (_, container, by, expected) => {
  const { visitor, box } = await showPinboard([card(container)], { scale: 0.5 });
  // At half size the card's place at 200, 200 lies at 100, 100 on the screen.
  await visitor.drag({ x: 100, y: 100 }, by);
  expect([box.x, box.y]).toEqual(expected);
});

it('stays under the finger on a layer that is turned', async () => {
  const { screen, visitor, clock, board, item } = await showPinboard([card()]);
  board.containerAsAny.orientation = 90;
  await clock.settle();
  const before = screen.viewOf(item).getBoundingClientRect();
  // Measured on the screen and not by x and y, because on a layer turned by 90 degrees a sideways
  // drag changes the other axis.
  await visitor.drag(screen.viewOf(item), { x: 40, y: 0 });
  const after = screen.viewOf(item).getBoundingClientRect();
  expect([after.x - before.x, after.y - before.y].map(Math.round)).toEqual([40, 0]);
});

// The thumb rests while the finger circles it, from 30 to its right, to 40 below, 50 to the left
// and 60 above. That is a factor of 60 / 30 = 2 and three quarter turns, hence 200 and 270, unless
// the container forbids or limits them.
it.each([
  [{}, { width: 200, orientation: 270 }],
  [{ allowRotate: false }, { width: 200, orientation: 0 }],
  [{ allowResize: false }, { width: 100, orientation: 270 }],
  [{ maxWidth: 150 }, { width: 150, orientation: 270 }],
])('is turned and resized by two fingers as far as %j allows', async (container, expected) => {
  const { visitor, clock, box, raised } = await showPinboard([card(container)]);
  const [thumb, finger] = [visitor.finger(), visitor.finger()];
  await thumb.press(middle);
  await finger.press({ x: 230, y: 200 });
  await finger.moveTo({ x: 200, y: 240 });
  await finger.moveTo({ x: 150, y: 200 });
  await finger.moveTo({ x: 200, y: 140 });
  await finger.release();
  await thumb.release();
  await clock.settle();
  expect({ width: box.width, orientation: box.orientation.localValue }).toEqual(expected);
  // Two fingers, turning and resizing at once, still make a single manipulation.
  expect(raised(manipulation)).toEqual(startAndEnd);
});

it('comes to the front, and is a little larger until its own pointer is released anywhere', async () => {
  // The card may not be moved, so that the mouse can leave it.
  const items = [card({ scale: 2, allowTranslate: false }), card({ x: 0 }, { name: 'Other' })];
  const { visitor, clock, board, item, box, raised } = await showPinboard(items);
  const mouse = visitor.mouse();
  await mouse.press(middle);
  // The release of another pointer elsewhere must not let go of the card that the mouse holds.
  await visitor.tap({ x: 390, y: 10 });
  await clock.advance(600);
  expect(board.visibleItems.at(-1)).toBe(item);
  expect(box.scale).toBeCloseTo(2.06);

  // By now the pointer is over the other card. The release must still be heard, and its position
  // recorded.
  await mouse.moveTo({ x: 20, y: 200 });
  await mouse.release();
  await clock.advance(600);
  expect(box.scale).toBe(2);
  expect(box.contactCoordinates).toMatchObject({ parentX: 20, parentY: 200 });
  expect(raised(manipulation)).toEqual(startAndEnd);
});

it('changes places with others without leaving the page, where it would lose its state', async () => {
  const items = [card(), card({ x: 260 }, { name: 'Other' }), card({ x: 0 }, { name: 'Third' })];
  const { screen, visitor, clock, board, item, box } = await showPinboard(items);
  // The point 230, 200 lies on both the card and 'Other', so whichever is in front is found there.
  const isOnTop = () => screen.viewOf(item).contains(document.elementFromPoint(230, 200));
  const removals: Node[] = [];
  const observer = new MutationObserver((changes) => {
    removals.push(...changes.flatMap(({ removedNodes }) => [...removedNodes]));
  });
  // Without subtree only the board's direct children are watched, which is where a view that was
  // taken out and put back would show.
  observer.observe(screen.viewOf(board), { childList: true });
  expect(isOnTop()).toBe(false);
  await visitor.tap(middle);
  expect(isOnTop()).toBe(true);
  box.pushToBackground();
  // The wait has to come before disconnect, which drops changes that were not yet delivered.
  await clock.settle();
  observer.disconnect();
  expect([isOnTop(), removals]).toEqual([false, []]);
});

it('does not leap when a finger takes a new hold while the thumb rests', async () => {
  const { visitor, box } = await showPinboard([card({ allowTranslate: false })]);
  await visitor.finger().press(middle);
  // The first hold goes from 20 to 40 away from the thumb and doubles the width to 200. The second
  // starts at 80 and ends at 40, which halves it to 100. Measured from the first hold, it would
  // come out differently.
  for (const [from, to] of [
    [220, 240],
    [280, 240],
  ]) {
    const finger = visitor.finger();
    await finger.press({ x: from, y: 200 });
    await finger.moveTo({ x: to, y: 200 });
    await finger.release();
  }
  expect(box.width).toBeCloseTo(100);
});

async function pressWithoutRelease(pointer: ReturnType<Visitor['finger']>) {
  const swallow = (release: Event) => release.stopImmediatePropagation();
  // Listeners of one target run in the order they were added, so this one is there before the
  // press and ahead of any that the press adds to the window.
  window.addEventListener('pointerup', swallow, true);
  await pointer.press({ x: 180, y: 180 });
  await pointer.release();
  window.removeEventListener('pointerup', swallow, true);
}

it('is let go by the next touch when the release of a finger never came', async () => {
  const { visitor, box } = await showPinboard([card()]);
  await pressWithoutRelease(visitor.finger());
  await visitor.drag(middle, { x: 50, y: 0 });
  // A width of 100 shows that the lost finger wasn't counted as the second of a pinch.
  expect(box).toMatchObject({ x: 250, width: 100, isBeingManipulated: false });
});

it('does not stick to a mouse whose release never came', async () => {
  const { visitor, box } = await showPinboard([card()]);
  const mouse = visitor.mouse();
  await pressWithoutRelease(mouse);
  await mouse.moveTo({ x: 280, y: 200 });
  expect(box).toMatchObject({ x: 200, isBeingManipulated: false });
});

it('is picked up by a drag and not by a tap when it has a tap trigger', async () => {
  const { visitor, raised } = await showPinboard([card({}, { triggers: [on('Tapped')] })]);
  await visitor.tap(middle);
  await visitor.drag(middle, { x: 50, y: 0 });
  // The tap adds no manipulation of its own: the one pair comes from the drag.
  expect(raised(/Card: (Tapped|Manipulation)/)).toEqual(['Card: Tapped', ...startAndEnd]);
});

describe('dragged over drop targets', () => {
  // Matches what the card raises on being dragged, entering, leaving and dropped, but not its
  // manipulation triggers.
  const drag = /Card: Dr/;

  async function holdOverBin() {
    const target = (name: string, x: number) => card({ type: 'Static', x, y: 50 }, { name });
    const shown = await showPinboard([
      card({ hasDragAndDropTrigger: true, type: 'Pin' }),
      target('Bin', 200),
      target('Tray', 300),
    ]);
    // The card to be dragged is still the first of the visible items, as nothing has been pressed
    // yet.
    shown.board.visibleItems.slice(1).forEach((element) => (element.isDropTarget = true));
    await shown.clock.settle();
    const finger = shown.visitor.finger();
    await finger.press(middle);
    await finger.moveTo({ x: 200, y: 50 });
    expect(shown.raised(drag)).toEqual(['Card: DragStarted', 'Card: DragEnter']);
    // Emptied so that the tests see only what follows the entry into 'Bin'.
    shown.screen.triggers.length = 0;
    return { ...shown, finger };
  }

  it.each(['release', 'cancel'] as const)('is dropped on the last of them by a %s', async (end) => {
    const { box, finger, raised } = await holdOverBin();
    const dropped = vi.spyOn(box, 'raiseDroppedOver');
    // The card leaves 'Bin' on one move and enters 'Tray' on a later one. It ends 120 further
    // right, at 320.
    await finger.moveTo({ x: 320, y: 50 });
    await finger[end]();
    expect(raised(drag)).toEqual(['Card: DragLeave', 'Card: DragEnter', 'Card: DroppedOver']);
    expect(dropped.mock.calls[0][0]?.name).toBe('Tray');
    expect([box.x, box.y, box.isBeingManipulated]).toEqual([320, 50, false]);
  });

  it('is dropped nowhere outside of them', async () => {
    const { finger, raised } = await holdOverBin();
    await finger.moveTo(middle);
    await finger.release();
    expect(raised(drag)).toEqual(['Card: DragLeave']);
  });

  it('is dropped, once, when a second finger begins to resize it', async () => {
    const { visitor, box, raised } = await holdOverBin();
    const second = visitor.finger();
    await second.press({ x: 220, y: 50 });
    // The fingers go from 20 to 40 apart, which doubles the width. The translation is over by
    // then, though the card is still held.
    await second.moveBy({ x: 20, y: 0 });
    expect(raised(drag)).toEqual(['Card: DroppedOver']);
    expect(box).toMatchObject({ isBeingTranslated: false, isBeingManipulated: true, width: 200 });
  });

  it.each(['its view goes', 'it is pinned'])('is let go without a drop when %s', async (cause) => {
    const { screen, clock, box, finger, raised } = await holdOverBin();
    if (cause === 'it is pinned') {
      box.turnPinModeOn();
      await clock.settle();
    } else {
      await screen.remakeViews();
    }
    // The finger is still down, but its moves and release must change nothing: y stays 50, the
    // scale is back at 1, and no drop is raised.
    await finger.moveTo(middle);
    await finger.release();
    expect(raised(drag)).toEqual(['Card: DragLeave']);
    expect(box).toMatchObject({ isBeingTranslated: false, isBeingManipulated: false });
    expect([box.scale, box.y]).toEqual([1, 50]);
  });
});

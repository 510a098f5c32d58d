/*
 * Drags a card out of a strip with a simulated finger and checks what comes of it. pressCard
 * builds a drop target and a strip with one card, and leaves the finger down on the card. Each
 * test then moves and ends that finger, and reads the raised triggers, the calls to open an item
 * and what remains of the mirror.
 */
import '../../elements/basic/text/text-component';
import { DragDropManager } from '../../runtime/drag-drop/drag-drop-manager';
import { TestScreen } from '../../testing/test-screen';
import { TestStrip } from '../../testing/types/test-strip';

const overBin = { x: 75, y: 350 };

/**
 * The card has either a drop trigger or a strip that opens dragged items, never both, so each
 * outcome has one cause.
 */
async function pressCard({ hasDropTrigger = false } = {}) {
  const screen = TestScreen.open();
  const bin = await screen.show({ type: 'Text', container: { ...overBin, width: 80, height: 80 } });
  bin.isDropTarget = true;
  const settings = hasDropTrigger
    ? [{ korvelId: 50, dropTarget: null, triggerName: 'DroppedOver' as const }]
    : [];
  const strip = await screen.show<TestStrip>({
    type: TestStrip.className,
    properties: { isDragDropToOpenEnabled: !hasDropTrigger },
    items: [
      {
        type: 'Text',
        name: 'Card',
        container: {
          dropTargetTriggersConfiguration: settings,
          hasDragAndDropTrigger: hasDropTrigger,
        },
      },
    ],
  });
  // Replaced, so that a release only records the arguments and opens nothing.
  const open = vi.spyOn(strip, 'openItemFromIndex').mockResolvedValue();
  const finger = screen.visitor.finger();
  await finger.press({ x: 75, y: 75 });
  // Keeps only the card's triggers that start with "Dr", which covers DragStarted, DragEnter,
  // DragLeave and DroppedOver.
  const raised = () => screen.triggers.flatMap((line) => /Card: (Dr.*)/.exec(line)?.[1] ?? []);
  return { screen, strip, open, finger, raised };
}

const mirror = () => document.querySelector('.draggable-mirror');

it('leaves a movement along the axis to the pan, and copies nothing', async () => {
  const { strip, finger, raised } = await pressCard();
  // 40 pixels along the axis are past the drag threshold and settle the matter: the later way to
  // the bin starts no drag either.
  await finger.moveBy({ x: 40, y: 0 });
  await finger.moveTo(overBin);
  expect([raised(), mirror(), strip.heard]).toEqual([[], null, ['start']]);
  await finger.cancel();
});

// In the opening case, 1 is the one-based index of the only card, 75 and 350 are where the finger
// ended, and 0 is its orientation.
it.each([
  { end: 'release', hasDropTrigger: true, last: ['DroppedOver'], opened: [] },
  { end: 'release', hasDropTrigger: false, last: [], opened: [[1, 75, 350, 0]] },
  { end: 'cancel', hasDropTrigger: true, last: ['DragLeave'], opened: [] },
  { end: 'disable', hasDropTrigger: true, last: ['DragLeave'], opened: [] },
] as const)('ends over a target by a $end with $last', async ({ end, last, opened, ...card }) => {
  const { screen, strip, open, finger, raised } = await pressCard(card);
  await finger.moveTo(overBin);
  // The finger went from y 75 to y 350, so the mirror of a card whose top was at 0 stands at 275.
  expect(mirror()?.getBoundingClientRect()).toMatchObject({ top: 275, width: 150 });
  expect(strip.isScrolling).toBe(false);
  if (end === 'disable') {
    // Takes away the only reason for dragging in the middle of a drag. The release that follows
    // must not raise anything more.
    strip.visibleItems[0].containerAsAny.hasDragAndDropTrigger = false;
    await screen.rescale(1);
  }
  await finger[end === 'cancel' ? end : 'release']();
  await screen.clock.settle();
  expect(raised()).toEqual(['DragStarted', 'DragEnter', ...last]);
  expect(open.mock.calls).toEqual(opened);
  expect([mirror(), DragDropManager.isDragging, strip.scrollEnabled]).toEqual([null, false, true]);
});

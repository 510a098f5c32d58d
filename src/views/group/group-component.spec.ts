/*
 * Shows a real group with text items and measures what the page makes of it: boxes after a resize,
 * clipping at the edge, visibility and stacking. Changes are made on the model, and the clock must
 * settle before the page is read. Nodes are collected before a change where the test is about
 * their survival.
 */
import '../../elements/basic/text/text-component';
import type { Group } from '../../runtime/containers/group';
import type { GroupItemContainer } from '../../runtime/containers/group-item-container';
import { asset } from '../../testing/element-records';
import { TestScreen } from '../../testing/test-screen';
import './group-component';

/** A group of 200 by 200 pixels, whose items are 100 wide and 50 high. */
async function showGroup(...boxes: object[]) {
  const screen = TestScreen.open();
  // The x and y of a box are its centre. What a test passes replaces these defaults, and items
  // without a box of their own lie exactly on top of each other.
  const items = boxes.map((box, index) =>
    asset('Text', `Item ${index}`, {
      container: { x: 100, y: 100, width: 100, height: 50, ...box },
    }),
  );
  const container = { width: 200, height: 200 };
  const properties = { initialWidth: 200, initialHeight: 200 };
  const group = await screen.show<Group>(asset('Group', 'Group', { container, properties, items }));
  // Measured from the group's corner and after all transforms, so a turned item gives the upright
  // box around it.
  const boxOf = (node: Element) => {
    const origin = screen.find('korvel-group').getBoundingClientRect();
    const { x, y, width, height } = node.getBoundingClientRect();
    return [x - origin.x, y - origin.y, width, height];
  };
  return { screen, group, boxes: () => screen.findAll('korvel-text').map(boxOf) };
}

it('lets each item follow its size in its own way, also in a new view', async () => {
  const { screen, group, boxes } = await showGroup(
    { type: 'Default' },
    { type: 'Scale' },
    { type: 'No resize' },
    { type: 'Scale', orientation: 90 },
  );
  Object.assign(group.container!, { width: 400, height: 400 });
  await screen.clock.settle();
  // The group doubles, so each centre goes from 100 to 200. A scaled item becomes 200 by 100 and
  // starts at 200 - 100 and 200 - 50; the one that keeps its size starts at 150, 175. Turned by 90
  // degrees, the scaled one stands 100 wide and 200 high, from 150, 100.
  const expected = [
    [100, 150, 200, 100],
    [100, 150, 200, 100],
    [150, 175, 100, 50],
    [150, 100, 100, 200],
  ];
  expect(boxes()).toEqual(expected);
  await screen.remakeViews();
  expect(boxes()).toEqual(expected);
});

it('clips what stands out of it', async () => {
  const { screen } = await showGroup({ x: 200 });
  // Centred on 200, the item reaches from 150 to 250, while the group ends at 200: one point lies
  // on either side of that edge.
  const isHit = (x: number) =>
    screen.find('korvel-text').contains(document.elementFromPoint(x, 100));
  expect([isHit(190), isHit(210)]).toEqual([true, false]);
});

it('hides and removes items without touching the views of the others', async () => {
  const { screen, group } = await showGroup({}, {}, {});
  const [removed, hidden] = group.visibleItems;
  const views = screen.findAll('korvel-text');
  group.removeSource(removed);
  (hidden.container as GroupItemContainer).isShown.localValue = false;
  await screen.clock.settle();
  expect(views.map((view) => [view.isConnected, view.checkVisibility()])).toEqual([
    [false, false],
    [true, false],
    [true, true],
  ]);
});

it('brings an item to the front without taking any out of the page, where it would lose its state', async () => {
  const { screen, group } = await showGroup({}, {}, {});
  const [first] = group.visibleItems;
  const removed: Node[] = [];
  const observer = new MutationObserver((changes) => {
    removed.push(...changes.flatMap(({ removedNodes }) => [...removedNodes]));
  });
  observer.observe(screen.viewOf(group), { childList: true, subtree: true });
  group.changeItemPosition(first, false);
  await screen.clock.settle();
  // Only after settling, since disconnecting drops the changes that haven't been reported yet.
  observer.disconnect();
  const { x, y } = screen.viewOf(first).getBoundingClientRect();
  const isOnTop = screen.viewOf(first).contains(document.elementFromPoint(x + 5, y + 5));
  expect([isOnTop, removed]).toEqual([true, []]);
});

/*
 * Checks where a group places its items when its box or design size changes, when it stands in
 * another group, and when items come late. Each case builds a group from a record, changes it,
 * lets the clock settle and compares left, top, width and height of the item containers. All items
 * share one box centred at 350, 100, so the expected numbers differ only by factor and type.
 */
import { VisibilityAnimationType } from '../../core/animation/enumerations';
import type { ElementConfiguration } from '../../core/element-json/records';
import { TestActor } from '../../testing/types/test-actor';
import { linearAnimation } from '../../testing/linear-animation';
import { TestStage } from '../../testing/test-stage';
import { ElementManager } from '../element/element-manager';
import { Group } from './group';
import { PinboardContainer } from './pinboard-container';

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

function item(type: string): ElementConfiguration {
  return { type: TestActor.className, container: { type, x: 350, y: 100, width: 100, height: 40 } };
}

/** Designed for 700 by 400. */
function group(
  container: ElementConfiguration['container'],
  ...items: ElementConfiguration[]
): ElementConfiguration {
  // Only the height is given, because the initial width defaults to 700.
  return { type: Group.className, properties: { initialHeight: 400 }, container, items };
}

function boxesOf(group: Group): unknown[][] {
  return group
    .getContainers()
    .map(({ left, top, appliedWidth, appliedHeight }) => [left, top, appliedWidth, appliedHeight]);
}

it.each([
  ['Default', [600, 160, 200, 80], undefined],
  ['Scale', [600, 160, 100, 40], 'scale(2)'],
  ['No resize', [650, 180, 100, 40], undefined],
])('lets an item of type %s follow the smaller of its factors', async (type, box, transform) => {
  const record = group({ width: 1400, height: 400 }, item(type));
  // The factors are 1400 / 700 = 2 and 400 / 400 = 1. With the smaller, 1, all types agree: 350 -
  // 50 = 300 and 100 - 20 = 80.
  const poster = await stage.add<Group>(record, PinboardContainer);
  expect(boxesOf(poster)).toEqual([[300, 80, 100, 40]]);

  // The vertical factor becomes 3, so 2 is now the smaller. Default and Scale move to 2 * 300 and
  // 2 * 80, while No resize scales just its centre: 2 * 350 - 50 = 650.
  poster.containerAsAny.height = 1200;
  await stage.clock.settle();
  expect(boxesOf(poster)).toEqual([box]);
  expect(poster.getContainers()[0].groupTransform ?? 'scale(1)').toBe(transform ?? 'scale(1)');
  expect(poster.visibleItems[0].container?.containerContentRelation).toBe('ContainerFocused');

  poster.addSource(ElementManager.createElement(item(type)));
  await stage.clock.settle();
  expect(boxesOf(poster)).toEqual([box, box]);
});

it('makes no item larger that comes while it zooms in', async () => {
  const record = group({ width: 700, height: 400, isShown: false }, item('No resize'));
  const poster = await stage.add<Group>(record, PinboardContainer);
  (poster.container as PinboardContainer).show(
    false,
    VisibilityAnimationType.Zoom,
    linearAnimation,
  );
  await stage.clock.advance(300);
  poster.addSource(ElementManager.createElement(item('No resize')));
  await stage.clock.settle();
  expect(poster.getContainers().map(({ scale }) => scale)).toEqual([1, 1]);
});

it('follows its design size, but not to nothing', async () => {
  const record = group({ width: 1400, height: 800 }, item('Default'));
  const poster = await stage.add<Group>(record, PinboardContainer);
  // Across, 1400 / 1400 gives 1, which is now smaller than the 2 down, so the items return to
  // their designed boxes.
  poster.initialWidth = 1400;
  await stage.clock.settle();
  expect(boxesOf(poster)).toEqual([[300, 80, 100, 40]]);

  // 1400 / 0 is Infinity, which is not handed on, so scaleX keeps its 1.
  poster.initialWidth = 0;
  await stage.clock.settle();
  expect(poster.getContainers()[0].scaleX).toBe(1);
});

it.each([
  ['Default', [300, 80, 100, 40]],
  ['Scale', [150, 40, 50, 20]],
])('counts the size that an outer group gives it as type %s', async (type, box) => {
  // The outer factor is 2 and the inner box alone gives 350 / 700 = 0.5. Type Default multiplies
  // them to 1; type Scale stays at 0.5, hence 0.5 * 300 = 150.
  const half = group({ type, width: 350, height: 200 }, item('Default'));
  const outer = await stage.add<Group>(
    group({ width: 1400, height: 800 }, half),
    PinboardContainer,
  );
  const inner = outer.visibleItems[0] as Group;
  inner.addSource(ElementManager.createElement(item('Default')));
  await stage.clock.settle();
  expect(boxesOf(inner)).toEqual([box, box]);
});

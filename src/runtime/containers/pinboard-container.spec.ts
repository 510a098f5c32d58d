/*
 * Puts a single item called "card" on a stage and checks how its container places, limits, pins
 * and moves it. Each test gives addItem the container values of a record, changes the returned
 * container and lets the stage's clock settle before reading results. Raised triggers are read
 * from stage.triggers, in order and prefixed with the item's name.
 */
import { Collection } from '../../core/declaration/asset';
import { ContainerContentRelations } from '../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../core/element-json/records';
import { TestActor, say } from '../../testing/types/test-actor';
import { TestStage } from '../../testing/test-stage';
import { KorvelCollection } from '../collections/korvel-collection';
import { BaseAssetContainer } from './base-asset-container';
import { PinboardContainer } from './pinboard-container';

/**
 * A small collection that can itself be the item in a PinboardContainer. Its start index and count
 * make it ask for its items without a call from the test.
 */
@Collection({ name: 'TestPinnedShelf', container: BaseAssetContainer })
class Shelf extends KorvelCollection {
  static override readonly className: string = 'Shelf';
  override _requestedStartIndex = 0;
  override _requestedItemsCount = -1;
}

const { ContainerExclusive, ContainerFocused, ContentFocused } = ContainerContentRelations;

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

async function addItem(
  container: ElementConfiguration['container'],
  more?: Partial<ElementConfiguration>,
): Promise<PinboardContainer> {
  // The korvelId of 5 is the one that the say actions address. Values in more come last and so
  // replace the defaults, including the type.
  const record = { type: TestActor.className, name: 'card', korvelId: 5, container, ...more };
  const item = await stage.add(record, PinboardContainer);
  return item.container as PinboardContainer;
}

// Each box is left, top, width and height. In the second row, width 900 is cut to 600, so left is
// 500 - 300 = 200, and height 10 grows to 40, so top is 400 - 20 = 380. In the third, the maximum
// of 300 beats the minimum of 500. The static item keeps 900 by 10, and the last row's binding has
// no value yet, so it sets no limit.
it.each([
  [{ width: 200, height: 100 }, [400, 350, 200, 100]],
  [{ width: 900, maxWidth: 600, height: 10, minHeight: 40 }, [200, 380, 600, 40]],
  [{ width: 400, minWidth: 500, maxWidth: 300 }, [350, 250, 300, 300]],
  [{ width: 900, maxWidth: 600, height: 10, minHeight: 40, type: 'Static' }, [50, 395, 900, 10]],
  [{ width: 200, maxWidth: 'player://experience/99/size' }, [400, 250, 200, 300]],
])('centres the box of %j within its limits', async (values, box) => {
  const item = await addItem({ x: 500, y: 400, ...values });
  expect([item.left, item.top, item.appliedWidth, item.appliedHeight]).toEqual(box);
});

it('keeps its limits when it is resized later', async () => {
  const item = await addItem({ x: 500, maxWidth: 600 });
  // The height grows from 300 to 900, while the width stops at 600 and left follows from that
  // limited width.
  item.scaleBy(3);
  await stage.clock.settle();
  expect([item.left, item.appliedWidth, item.appliedHeight]).toEqual([200, 600, 900]);
});

// One remaining permission is enough to be movable, as the third row shows. The fourth has none,
// yet keeps ContainerFocused, since the relation depends on type and pin state and not on
// permissions.
it.each([
  [{}, true, ContainerFocused],
  [{ type: 'Static' }, false, ContentFocused],
  [{ allowTranslate: false, allowRotate: false }, true, ContainerFocused],
  [{ allowTranslate: false, allowRotate: false, allowResize: false }, false, ContainerFocused],
])('knows whether %j can be moved, and cannot be pinned', async (values, isMovable, relation) => {
  const item = await addItem(values);
  item.turnPinModeOn();
  await stage.clock.settle();
  expect([item.isManipulable(), item.containerContentRelation]).toEqual([isMovable, relation]);
  expect(stage.triggers).toEqual([]);
});

it('gives the items of a collection their gestures while it is pinned', async () => {
  const items = [{ type: TestActor.className, container: {} }];
  const shelf = await addItem({ type: 'Pin' }, { type: 'TestPinnedShelf', items });
  const [book] = (shelf.parent as Shelf).visibleItems;
  const state = () => [shelf.isManipulable(), book.container?.containerContentRelation];
  expect(state()).toEqual([true, ContainerExclusive]);

  shelf.turnPinModeOn();
  // The repeated call changes nothing, so "Pinned" is raised once.
  shelf.turnPinModeOn();
  await stage.clock.settle();
  expect(state()).toEqual([false, ContentFocused]);

  shelf.turnPinModeOff();
  await stage.clock.settle();
  expect(state()).toEqual([true, ContainerExclusive]);
  expect(stage.triggers).toEqual(['card: Pinned', 'card: Unpinned']);
});

it('reports a drag that turns into a rotation as one manipulation, with its end', async () => {
  const story = TestActor.listen();
  const actions = ['x', 'orientation', 'yInParent'].map((name) =>
    say(5, `player://trigger/${name}`),
  );
  const item = await addItem({}, { triggers: [{ trigger: 'ManipulationEnded', actions }] });
  item.isBeingManipulated = true;
  item.isBeingTranslated = true;
  await stage.clock.settle();
  // Translation stops and rotation starts in the same step, so the manipulation goes on and no
  // second start may be raised.
  Object.assign(item, { isBeingTranslated: false, isBeingRotated: true, x: 9.6, orientation: 2.5 });
  await stage.clock.settle();
  expect(stage.triggers).toEqual(['card: ManipulationStarted']);

  // The contact point is assigned before the last gesture ends, so the actions of
  // "ManipulationEnded" can read 77. They report x as 10 for 9.6, but orientation with its
  // fraction.
  Object.assign(item, { contactCoordinates: { parentY: 77 }, isBeingRotated: false });
  await stage.clock.settle();
  expect(story).toEqual(['card: 10', 'card: 2.5', 'card: 77']);
});

it('runs the timers, the inactivity and the effects of its record', async () => {
  const item = await addItem({
    sepia: 40,
    timerTriggersConfiguration: [{ korvelId: 8, interval: 2, numberOfTicks: 2 }],
    isInactivityTimerActive: true,
    inactivityTriggersConfiguration: [
      { korvelId: 9, inactivityTimeout: 5, repeatInactivityTimer: false },
    ],
  });
  // Two ticks at interval 2 are over at 4, before the timeout of 5, which explains the order
  // below. The long advance would also reveal a third tick or a repeated inactivity trigger.
  await stage.clock.advance(20_000);

  expect(item.filter).toContain('sepia(40%)');
  expect(stage.triggers).toEqual([
    'card: TimerHasElapsed',
    'card: TimerHasElapsed',
    'card: HasBeenInactive',
  ]);
});

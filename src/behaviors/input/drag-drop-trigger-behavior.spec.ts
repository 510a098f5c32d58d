/*
 * Checks which elements become drop targets and which listener hears a drag trigger. Each test
 * puts actors in a layer on a fresh stage, lets the clock settle where work is deferred, and then
 * reads the isDropTarget marks or the lines the actors have said. Settings are given from the
 * start, given late, or repeated by a data template.
 */
import { ObjectsDataSource } from '../../core/binding/objects-data-source';
import { EComparisonOperator } from '../../core/element-json/enumerations';
import type { ElementConfiguration } from '../../core/element-json/records';
import { Layer } from '../../runtime/containers/layer';
import type { PinboardContainer } from '../../runtime/containers/pinboard-container';
import { TestActor, say } from '../../testing/types/test-actor';
import { TestStage } from '../../testing/test-stage';

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
});

/**
 * The spread comes last and is shallow, so a `container` in `more` replaces the empty one as a
 * whole.
 */
function actor(korvelId: number, name: string, more?: object): ElementConfiguration {
  return { type: TestActor.className, korvelId, name, container: {}, ...more };
}

function settings(triggerName: string, dropTarget: string): object[] {
  return [{ korvelId: 50, dropTarget, triggerName }];
}

it('marks the targets of its triggers, and tells them apart when it is dropped', async () => {
  const story = TestActor.listen();
  const paper = actor(2, 'paper', {
    container: {
      dropTargetTriggersConfiguration: settings('DroppedOver', 'player://experience/3/'),
    },
    triggers: [
      {
        trigger: 'DroppedOver',
        conditions: {
          leftOperand: 'player://trigger/dropTarget',
          operator: EComparisonOperator.Equal,
          rightOperand: 'player://experience/3/',
        },
        actions: [say(2, 'player://trigger/yInScreen')],
      },
    ],
  });
  // The layer listens without conditions, so desk speaks for whatever climbs up from paper.
  const layer = await stage.add<Layer>({
    type: Layer.className,
    items: [paper, actor(3, 'bin'), actor(4, 'desk')],
    triggers: ['DroppedOver', 'DragEnter'].map((trigger) => ({
      trigger,
      actions: [say(4, trigger)],
    })),
  });
  const [{ container }, bin, desk] = layer.visibleItems;
  const dragged = container as PinboardContainer;
  expect([dragged.hasDropTrigger(), bin.isDropTarget, desk.isDropTarget]).toEqual([
    true,
    true,
    false,
  ]);

  // DragEnter stays with paper, which has no action for it, so nothing is said. The drop on bin
  // meets paper's condition and goes no further: paper says 20, its third argument. The drop on
  // desk fails the condition and climbs to the layer.
  dragged.raiseDragEntered(bin, 1, 2);
  dragged.raiseDroppedOver(bin, 10, 20);
  dragged.raiseDroppedOver(desk, 30, 40);
  await stage.clock.settle();
  expect(story).toEqual(['paper: 20', 'desk: DroppedOver']);
});

it('takes settings that come later', async () => {
  const layer = await stage.add<Layer>({
    type: Layer.className,
    items: [actor(2, 'paper'), actor(3, 'bin')],
  });
  const [{ containerAsAny: dragged }, bin] = layer.visibleItems;
  dragged.dropTargetTriggersConfiguration = settings('DragEnter', 'player://experience/3/');
  await stage.clock.settle();
  // A DragEnter setting marks its target too, but does not count as a drop trigger.
  expect([dragged.hasDropTrigger(), bin.isDropTarget]).toEqual([false, true]);
});

// Both papers carry setting 50, yet each must find the bin of its own copy of template 6.
it('marks the target inside each item that is generated from data', async () => {
  const dropTargetTriggersConfiguration = settings('DroppedOver', 'player://template/6/3/');
  const items = [
    actor(2, 'paper', { container: { dropTargetTriggersConfiguration } }),
    actor(3, 'bin'),
  ];
  const template = { type: Layer.className, korvelId: 6, container: {}, items };
  const layer = await stage.add<Layer>({
    type: Layer.className,
    items: [{ dataSource: new ObjectsDataSource([{}, {}]), dataTemplate: template }],
  });
  const bins = layer.visibleItems.map((item) => (item as Layer).visibleItems[1]);
  expect(bins.map(({ isDropTarget }) => isDropTarget)).toEqual([true, true]);
});

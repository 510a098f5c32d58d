/*
 * Converts a small stored experience in which Film carries the attachments under test, then looks
 * at its triggers and at the settings they leave in its container. The two belong together,
 * because the condition of a timer names the number of its setting. Expected addresses are filled
 * in from the converted experience, so the tests needn't fix the numbers of elements.
 */
import { recordLog } from '../../testing/recorded-log';
import { convertElements, fillIn, findByName } from '../../testing/stored-experience';
import type { StoredAttachment, StoredCondition } from './stored-experience';

/**
 * Stored addresses are encoded: %20 is the space in 'dropTarget 1'.
 */
const bin = 'player://visuals/XP/Home/Layer/dropTarget%201/';

async function convertAttachments(...attachments: StoredAttachment[]) {
  // The second element is there for the addresses that start with `bin` to lead to.
  const experience = await convertElements([
    { name: 'Film', visual: 'Video', attachments },
    { name: 'dropTarget 1', visual: 'Image' },
  ]);
  const { container, triggers } = findByName(experience, 'Film');
  return { container, triggers, experience };
}

it('renames the trigger and keeps when and where it counts', async () => {
  const { triggers, experience } = await convertAttachments({
    eventTrigger: {
      eventName: 'Manipulated',
      typeList: 'nominal' as never,
      spaces: [{ spaceRef: 'player://visuals/XP/Home/' }],
      waitConditionsChangedToTrigger: false,
    },
  });
  // The match is exact, so a trigger stored without conditions must not get `conditions: null`.
  // The stored false has to survive, which a plain truth test in the conversion would drop.
  expect(triggers).toEqual([
    {
      trigger: 'ManipulationEnded',
      actions: [],
      typeList: 'nominal',
      scenes: [{ spaceRef: fillIn('player://experience/{Home}/', experience) }],
      waitConditionsChangedToTrigger: false,
    },
  ]);
});

it('gives timers a setting each, and lets a trigger answer only its own', async () => {
  const isLarge: StoredCondition = {
    operator: 'GreaterThan' as never,
    leftOperand: {
      valueParameter: { value: 'player://visuals/XP/Home/Layer/Film/Container/Width' },
    },
    rightOperand: { valueParameter: { value: 100 } },
  };
  const { triggers, container, experience } = await convertAttachments(
    { timerTrigger: { interval: 5, numberOfTicks: 2, conditions: isLarge } },
    { presentationInactivityTrigger: { timeoutInSeconds: 60, repeatTimer: true } },
    { userActivityTrigger: { delayInSeconds: `${bin}Container/Width` } },
  );
  // Film gets its number first, and its settings take the next three in the order of the
  // attachments, whichever list they go to.
  const film = findByName(experience, 'Film').korvelId;
  // Comparing the whole container also shows that a plain timer sets no flag, while inactivity and
  // user activity set one each.
  expect(container).toEqual({
    timerTriggersConfiguration: [{ korvelId: film + 1, interval: 5, numberOfTicks: 2 }],
    inactivityTriggersConfiguration: [
      { korvelId: film + 2, inactivityTimeout: 60, repeatInactivityTimer: true },
    ],
    isInactivityTimerActive: true,
    activityDetectedTriggersConfiguration: [
      {
        korvelId: film + 3,
        delayBetweenUserInteractions: fillIn(
          'player://experience/{dropTarget 1}/container/width',
          experience,
        ),
      },
    ],
    isUserActivityTimerActive: true,
  });
  // The number of the timer is compared as text, so 7 has to appear as '7'.
  const isTimer = (timerId: number) => ({
    leftOperand: 'player://trigger/timerId',
    operator: 'Equal',
    rightOperand: String(timerId),
  });
  const width = `player://experience/${film}/container/width`;
  // The comparison with the timer's own number comes first and the stored condition second.
  // Operator 0 is And, so both must hold.
  expect(triggers).toMatchObject([
    {
      trigger: 'TimerHasElapsed',
      conditions: {
        operator: 0,
        conditions: [
          isTimer(film + 1),
          { leftOperand: width, operator: 'GreaterThan', rightOperand: 100 },
        ],
      },
    },
    { trigger: 'HasBeenInactive', conditions: { operator: 0, conditions: [isTimer(film + 2)] } },
    { trigger: 'UserActivityDetected', conditions: { conditions: [isTimer(film + 3)] } },
  ]);
});

it('finds the drop target in the conditions', async () => {
  // The target is the operand opposite the DropTarget argument.
  const isBin: StoredCondition = {
    operator: 'Equal' as never,
    leftOperand: { argumentParameter: { argumentName: 'DropTarget' } },
    rightOperand: { valueParameter: { value: bin } },
  };
  const { container, experience } = await convertAttachments(
    { eventTrigger: { eventName: 'DroppedOver', conditions: { comparisonCondition: [isBin] } } },
    { eventTrigger: { eventName: 'DragEnter' } },
  );
  // Both triggers share one list and one flag. DragEnter has no conditions to name a target, yet
  // it keeps its record, with null in place of the address.
  expect(container).toMatchObject({
    hasDragAndDropTrigger: true,
    dropTargetTriggersConfiguration: [
      {
        triggerName: 'DroppedOver',
        dropTarget: fillIn('player://experience/{dropTarget 1}/', experience),
      },
      { triggerName: 'DragEnter', dropTarget: null },
    ],
  });
});

it('converts groups of conditions, and leaves out what is no condition', async () => {
  const log = recordLog();
  // The empty right operand stands for one that has no value stored.
  const compare = (value: number): StoredCondition => ({
    operator: 'Equal' as never,
    leftOperand: { valueParameter: { value } },
    rightOperand: {},
  });
  // The group holds a nested group, an object that is neither group nor comparison, and two
  // comparisons in a list of their own.
  const { triggers } = await convertAttachments({
    eventTrigger: {
      eventName: 'Tapped',
      conditions: {
        operator: 'Xor' as never,
        conditions: [{ operator: 'And', conditions: [compare(1)] }, {}],
        comparisonCondition: [compare(2), compare(3)],
      },
    },
  });
  // An operand without a value becomes null instead of losing its key.
  const expectEqual = (leftOperand: number) => ({
    operator: 'Equal',
    leftOperand,
    rightOperand: null,
  });
  // Both stored lists end up in one: nested groups first, then the comparisons in their order. The
  // operators of groups turn into numbers, while those of comparisons stay text.
  expect(triggers?.[0].conditions).toEqual({
    operator: 1,
    conditions: [{ operator: 0, conditions: [expectEqual(1)] }, expectEqual(2), expectEqual(3)],
  });
  // The object that was left out must be logged once, and the other conditions must log nothing.
  expect(log.map(({ origin, args }) => [origin, ...args])).toEqual([
    ['converter', 'Fail to convert condition.', {}],
  ]);
});

/*
 * Drives the trigger engine through real elements and a clock that the tests move by hand. Each
 * test links actors into a chain of parents, raises a trigger on one of them and lets frames or
 * time pass. What the actors say lands in `story`, so the order of its lines shows the order in
 * which actions ran, and an empty story shows that nothing ran. `stage` and `story` are renewed
 * before each test. Raised events only queue up, so a test must move the clock before it looks at
 * the outcome.
 */
import { Wrapper } from '../../core/binding/wrapper';
import { Factory } from '../../core/declaration/factory';
import { EPropagationMode } from '../../core/declaration/tree-event';
import {
  EComparisonOperator,
  ELogicalOperator,
  ETriggerSceneListType,
} from '../../core/element-json/enumerations';
import type { ElementConfiguration, TriggerConfiguration } from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import { PostMessageService } from '../../core/page/post-message-service';
import { Pipeline, PipelineState } from '../../core/pipeline/pipeline';
import { recordLog } from '../../testing/recorded-log';
import { TestActor, say } from '../../testing/types/test-actor';
import { TestStage } from '../../testing/test-stage';
import { isUsed } from '../collections/item-use';
import { ElementContainer } from '../element/element-container';
import { TriggerActionEngine } from './trigger-action-engine';

let stage: TestStage;
let story: string[];

beforeEach(() => {
  stage = TestStage.open();
  story = TestActor.listen();
});

/** Actors inside each other, the innermost first. Their identifiers are 1, 2, 3… */
async function enter(...records: Partial<ElementConfiguration>[]): Promise<TestActor[]> {
  const actors = records.map((record, index) =>
    stage.build<TestActor>({ type: 'TestActor', korvelId: index + 1, ...record }),
  );
  // The parents are linked in a second pass, because the parent of an actor stands after it in the
  // list. The last actor gets null, where a climbing trigger ends.
  actors.forEach((actor, index) => {
    actor.parent = actors[index + 1] ?? null;
  });
  await stage.clock.settle();
  return actors;
}

/**
 * `record` is spread last, so a test can add conditions, scenes or a list type to the plain tap.
 */
const whenTapped = (
  actions: TriggerConfiguration['actions'],
  record: Partial<TriggerConfiguration> = {},
): TriggerConfiguration => ({ trigger: 'Tapped', actions, ...record });

const is = (leftOperand: unknown, rightOperand: unknown) => ({
  leftOperand,
  rightOperand,
  operator: EComparisonOperator.Equal,
});

it('runs the actions in their order, and what they raise after what was raised before', async () => {
  // Calls `raiseTapped` on element 2, the bell, from within the guest's own actions.
  const ring = { name: 'raiseTapped', target: 2, parameters: { finger: 'the bell' } };
  const [guest, bell] = await enter(
    { name: 'guest', triggers: [whenTapped([say(1, 'one'), ring, say(1, 'two')])] },
    { name: 'bell', triggers: [whenTapped([say(2, 'player://trigger/finger')])] },
  );
  // Internal triggers are read after the configured ones, so 'three' has to follow 'two'.
  guest.internalTriggers = [whenTapped([say(1, 'three')])];

  guest.raiseTapped();
  bell.raiseTapped('a guest');
  // Raising only queues the event and starts the pipeline; nothing is handled before the next
  // frame.
  expect(story).toEqual([]);
  // One frame empties the whole queue, also of what joins it meanwhile. While the guest's tap is
  // handled, the bell's 'a guest' already waits, so the tap raised by `ring` lines up behind it
  // and is heard last.
  await stage.clock.frame();
  expect(story).toEqual([
    'guest: one',
    'guest: two',
    'guest: three',
    'bell: a guest',
    'bell: the bell',
  ]);
  expect(Pipeline.state).toBe(PipelineState.Stopped);
});

describe('a trigger climbs to the parents', () => {
  const { None, Standard, UntilUsed, Once, UsedOrOnce } = EPropagationMode;

  // Each row gives the mode, the actors that have a trigger, and those that hear the tap. With
  // `Once` the guest passes the tap on as its first element, but the room already has a bubbling
  // source and stops it. With `UsedOrOnce` and only the house listening, the tap likewise ends at
  // the room, so nobody hears it. `UntilUsed` climbs past both and reaches the house.
  it.each([
    [None, ['guest'], ['guest']],
    [Standard, ['guest', 'room', 'house'], ['guest', 'room', 'house']],
    [UntilUsed, ['guest', 'room'], ['guest']],
    [UntilUsed, ['room', 'house'], ['room']],
    [UntilUsed, ['house'], ['house']],
    [Once, ['guest', 'room', 'house'], ['guest', 'room']],
    [UsedOrOnce, ['guest', 'room'], ['guest']],
    [UsedOrOnce, ['room', 'house'], ['room']],
    [UsedOrOnce, ['house'], []],
  ])('in mode %s, with listeners %s: %s hear it', async (mode, listening, expected) => {
    const names = ['guest', 'room', 'house'];
    const [guest] = await enter(
      ...names.map((name, index) => ({
        name,
        triggers: listening.includes(name) ? [whenTapped([say(index + 1, 'heard')])] : [],
      })),
    );
    // The undefined bubbling source marks the guest as the first element, on which `Once` and
    // `UsedOrOnce` depend.
    TriggerActionEngine.triggerEvent(guest, guest, undefined, 'Tapped', null, mode);
    await stage.clock.settle();
    expect(story).toEqual(expected.map((name) => `${name}: heard`));
  });

  it('and a delayed action still knows from where it came', async () => {
    const origin = { name: 'say', parameters: { words: 'player://trigger/bubblingSource' } };
    const [guest, room] = await enter({ name: 'guest' }, { name: 'room' }, { name: 'house' });
    // The delay is one second and the clock moves 1100 ms. By then the event has climbed on to the
    // house, yet the action must still read the source as it was at the room, which is the guest.
    room.internalTriggers = [whenTapped([{ ...origin, target: 2, delay: 1 }])];
    guest.toString = () => 'the guest';
    const { Standard } = EPropagationMode;
    TriggerActionEngine.triggerEvent(guest, guest, undefined, 'Tapped', {}, Standard);
    await stage.clock.advance(1100);
    expect(story).toEqual(['room: the guest']);
  });

  it('but a tap is measured anew in the view of a parent that can do so', async () => {
    const [guest, room] = await enter({}, { triggers: [whenTapped([say(2, 'tapped')])] });
    const taps: unknown[] = [];
    // With this callback on the parent, the engine hands over the original pointer event instead
    // of raising the trigger there. The room's own 'tapped' therefore stays silent.
    Object.assign(room, { bubbleTapCallback: (event: unknown) => taps.push(event) });
    guest.raiseTapped('thumb', 'the pointer event');
    await stage.clock.settle();
    expect([taps, story]).toEqual([['the pointer event'], []]);
  });
});

describe('conditions', () => {
  // A record that waits for a change compares each result with the one before. 'at last' stores
  // false on the first 'sad', runs on 'happy', rests on the second 'happy', stores false again and
  // runs once more. 'first' has no conditions, so its result is true each time and it runs only
  // once. An empty list of conditions counts as none.
  it('decide whether the actions run, and whether only a change runs them', async () => {
    const isHappy = is('player://experience/1/mood', 'happy');
    const [guest] = await enter({
      name: 'guest',
      triggers: [
        whenTapped([say(1, 'hello')], { conditions: isHappy }),
        whenTapped([say(1, 'at last')], {
          conditions: isHappy,
          waitConditionsChangedToTrigger: true,
        }),
        whenTapped([say(1, 'first')], { waitConditionsChangedToTrigger: true }),
        whenTapped([say(1, 'always')], { conditions: [] as never }),
      ],
    });
    for (const mood of ['sad', 'happy', 'happy', 'sad', 'happy']) {
      guest.mood = mood;
      // The mood goes into the story as a divider, so the expected lines can be read round by
      // round.
      story.push(mood);
      guest.raiseTapped();
      // Conditions are evaluated when the event is handled, so each round must finish before the
      // next mood is set.
      await stage.clock.settle();
    }
    expect(story.map((line) => line.replace('guest: ', ''))).toEqual([
      ...['sad', 'first', 'always'],
      ...['happy', 'hello', 'at last', 'always'],
      ...['happy', 'hello', 'always'],
      ...['sad', 'always'],
      ...['happy', 'hello', 'at last', 'always'],
    ]);
  });

  it('are remembered by each element, though all share the record', async () => {
    const isHappy = is('player://experience/1/mood', 'happy');
    const trigger = whenTapped([say(1, 'at last')], {
      conditions: isHappy,
      waitConditionsChangedToTrigger: true,
    });
    const [first, second] = await enter({ triggers: [trigger] }, { triggers: [trigger] });
    first.mood = 'happy';
    // Both actors read the mood of actor 1. The first runs on its first tap only, and the second
    // still runs on its own first tap, which makes two lines. One memory for both would leave a
    // single line.
    for (const guest of [first, first, second]) {
      guest.raiseTapped();
      await stage.clock.settle();
    }
    expect(story).toHaveLength(2);
  });

  // The current scene is actor 2. A nominal list admits only the scenes it names, so an empty one
  // admits none; an exclusion list admits all others, so an empty one shuts out none. `All`
  // ignores the list.
  it.each([
    [ETriggerSceneListType.Nominal, [2], true],
    [ETriggerSceneListType.Nominal, [1], false],
    [ETriggerSceneListType.Nominal, [], false],
    [ETriggerSceneListType.Exclusion, [1, 2], false],
    [ETriggerSceneListType.Exclusion, [1], true],
    [ETriggerSceneListType.Exclusion, [], true],
    [ETriggerSceneListType.All, [1], true],
  ])('in scene 2, a trigger for "%s" %j: %s', async (typeList, scenes, expected) => {
    const [guest, scene] = await enter(
      {
        name: 'guest',
        triggers: [
          whenTapped([say(1, 'here')], {
            typeList,
            scenes: scenes.map((scene) => ({ spaceRef: `player://experience/${scene}/` })),
          }),
        ],
      },
      {},
    );
    const service = ExperienceService.getInstance();
    service.experience = { currentScene: scene, updateVirtualKeyboardScale: () => undefined };
    guest.raiseTapped();
    await stage.clock.settle();
    // The reset comes before the expectation, so it is done even when that fails.
    service.reset();
    expect(story).toEqual(expected ? ['guest: here'] : []);
  });
});

it('goes on whatever is broken', async () => {
  const log = recordLog();
  // The operand '(' is no valid regular expression. The error makes the whole condition false,
  // although the other half of the `Or` holds.
  const unreadable = { ...is('a', '('), operator: EComparisonOperator.Matches };
  const [guest] = await enter(
    {
      name: 'guest',
      triggers: [
        null as never,
        whenTapped([say(1, 'never')], {
          conditions: { operator: ELogicalOperator.Or, conditions: [unreadable, is(1, 1)] },
        }),
        whenTapped(undefined, {}),
        whenTapped({} as never),
        whenTapped([
          { name: 'explode', target: 1 },
          { name: 'fadeAway', target: 1 },
          { name: 'linger', target: 1 },
          { name: 'say', target: 999 },
          { name: 'fly', target: 1 },
          say(1, 'still here'),
        ]),
      ],
    },
    { triggers: 'none' as never },
    { name: 'house', triggers: [whenTapped([say(3, 'quiet')])] },
  );
  // One method throws, one rejects and one never completes. None of them may hold back 'still
  // here', the last action of the same list.
  Object.assign(guest, {
    explode: () => {
      throw new Error('bang');
    },
    fadeAway: () => Promise.reject(new Error('no light')),
    linger: () => new Promise(() => undefined),
  });
  const { Standard } = EPropagationMode;
  // `Standard` lets the event climb on after the failures, past a parent whose triggers are no
  // list, up to the house.
  TriggerActionEngine.triggerEvent(guest, guest, undefined, 'Tapped', null, Standard);
  await stage.clock.settle();

  expect(story).toEqual(['guest: still here', 'house: quiet']);
  // The log holds these five entries and no more: the null record, the unknown target 999 and the
  // unknown method 'fly' add nothing.
  expect(log.map(({ level, args }) => [level, args[0]])).toEqual([
    ['error', "The conditions of the trigger 'Tapped' can't be evaluated:"],
    ['error', "Trigger 'Tapped' has no list of actions:"],
    ['error', "Trigger 'Tapped' throws an error:"],
    ['error', "Action 'explode' throws an error:"],
    ['error', "Action 'fadeAway' throws an error:"],
  ]);
});

describe('a delayed action', () => {
  it('keeps its element from being handed on to another record', async () => {
    const [guest] = await enter({ triggers: [whenTapped([say(1, 'later', 5)])] });
    expect(isUsed(guest)).toBe(false);
    guest.raiseTapped();
    await stage.clock.frame();
    expect(isUsed(guest)).toBe(true);
  });

  // Delays are in seconds and may come from a binding, here the mood '2'. 'soon' can't be read as
  // a number, so it gives a warning and the action runs at once. Of two actions due after the same
  // time, the one listed first runs first.
  it('runs when its time has come', async () => {
    const log = recordLog();
    const [guest] = await enter({
      name: 'guest',
      properties: { mood: '2' },
      triggers: [
        whenTapped([
          say(1, 'after 3', 3),
          say(1, 'after 2', 'player://experience/1/mood'),
          say(1, 'also after 2', 2),
          say(1, 'at once', 'soon'),
          say(1, 'then', 0),
        ]),
      ],
    });
    guest.raiseTapped();
    await stage.clock.frame();
    expect(story).toEqual(['guest: at once', 'guest: then']);
    expect(log.map(({ level }) => level)).toEqual(['warning']);

    // The delay counts from the frame that handled the tap: 1990 ms later is just too early for
    // two seconds, and 20 ms more is enough.
    await stage.clock.advance(1990);
    expect(story).toHaveLength(2);
    await stage.clock.advance(20);
    expect(story.slice(2)).toEqual(['guest: after 2', 'guest: also after 2']);
    await stage.clock.advance(1000);
    expect(story.slice(4)).toEqual(['guest: after 3']);
    expect(Pipeline.state).toBe(PipelineState.Stopped);
  });

  // Due times are kept by the steady clock. After the date jumps, 2900 ms have passed in all and
  // nothing may run; at 3100 ms the action is due.
  it.each(['2015-01-01', '2040-01-01'])(
    'keeps its time when the date is set to %s',
    async (date) => {
      const [guest] = await enter({
        name: 'guest',
        triggers: [whenTapped([say(1, 'after 3', 3)])],
      });
      guest.raiseTapped();
      await stage.clock.advance(1000);
      stage.clock.setDate(new Date(date));
      await stage.clock.advance(1900);
      expect(story).toEqual([]);
      await stage.clock.advance(200);
      expect(story).toEqual(['guest: after 3']);
    },
  );

  it('is dropped when the element that was tapped has gone', async () => {
    const [guest] = await enter(
      { triggers: [whenTapped([say(2, 'soon', 1), say(2, 'late', 3600), say(2, 'in time')])] },
      { name: 'room' },
    );
    guest.raiseTapped();
    await stage.clock.frame();
    await stage.remove(guest);
    // The action due in an hour would keep frames going. Pending actions whose source is disposed
    // are dropped whatever their time, though their target, the room, is still there.
    expect(Pipeline.state).toBe(PipelineState.Stopped);
    await stage.clock.advance(2000);
    expect(story).toEqual(['room: in time']);
  });
});

describe('an action on an element that waits for its container', () => {
  let guest: TestActor;
  let late: TestActor;

  beforeEach(async () => {
    [guest] = await enter({ triggers: [whenTapped([say(7, 'hello')])] });
    late = Factory.createFromConstructor(TestActor);
    // With this bare object as its container the element doesn't get ready, so the action on
    // target 7 is kept pending instead of being called.
    late.initialize({ type: 'TestActor', korvelId: 7, name: 'late', container: {} });
    guest.raiseTapped();
    await stage.clock.advance(100);
    expect(story).toEqual([]);
  });

  it('runs once the element is loaded', async () => {
    late.container = Factory.createFromConstructor(ElementContainer);
    await stage.clock.settle();
    expect(story).toEqual(['late: hello']);
    await stage.remove(late);
  });

  it('is given up when the element goes', async () => {
    const log = recordLog();
    await stage.remove(late);
    // The pending action leaves the list with a log entry and without a call, so no work is left
    // and the pipeline stops.
    expect(log.map(({ args }) => args)).toEqual([
      ["Action 'say' can't be called on disposed element."],
    ]);
    expect(Pipeline.state).toBe(PipelineState.Stopped);
  });
});

describe('a value that takes its time', () => {
  let answer: (words: string) => void;
  let guest: TestActor;
  let other: TestActor;

  beforeEach(async () => {
    const slow = say(1, 'player://experience/1/museum/[1]');
    [guest, other] = await enter(
      { name: 'guest', triggers: [whenTapped([slow, say(1, 'two')])] },
      { name: 'other', triggers: [whenTapped([say(2, 'meanwhile')])] },
    );
    const museum = {
      filter: () => undefined,
      requestItems: () =>
        new Promise((resolve) => {
          answer = (words) => {
            resolve({ requestedItems: [words], totalItems: 1 });
          };
        }),
    };
    Object.assign(guest, { museum });
    guest.raiseTapped();
    other.raiseTapped();
    // A frame waits at most 1000 ms for one event. At 900 ms the guest's open request still holds
    // up the other tap; at 1100 ms the engine has moved on to it.
    await stage.clock.advance(900);
    expect(story).toEqual([]);
    await stage.clock.advance(200);
    expect(story).toEqual(['other: meanwhile']);
  });

  it('holds up its own actions only', async () => {
    answer('one');
    await stage.clock.settle();
    // The guest's actions await each other, so 'two' can't overtake 'one' even though its own
    // value was ready long before.
    expect(story).toEqual(['other: meanwhile', 'guest: one', 'guest: two']);
  });

  it('comes too late when the experience was left', async () => {
    // Cleaning ends all events raised so far. The answer then arrives for an event that is over,
    // and neither 'one' nor 'two' is said.
    TriggerActionEngine.clean();
    answer('one');
    await stage.clock.settle();
    expect(story).toEqual(['other: meanwhile']);
  });
});

it('lets the page draw while two elements raise each other without end', async () => {
  const pass = (target: number) => whenTapped([{ name: 'raiseTapped', target }]);
  const [guest] = await enter({ triggers: [pass(2)] }, { triggers: [pass(1)] });
  guest.raiseTapped();
  await stage.clock.frame();
  await stage.clock.frame();
  // Each tap raises the next, so the queue never empties. A frame stops after its limit of events,
  // and the one requested frame shows that the rest is left for later.
  expect(stage.clock.requestedFrames).toBe(1);
  // Without this the two actors would go on raising each other after the test.
  TriggerActionEngine.clean();
});

it('hears of what containers and data raise, and tells the other window', async () => {
  const sent = vi.spyOn(PostMessageService, 'sendMessage');
  const [guest] = await enter({ name: 'guest', triggers: [whenTapped([say(1, 'felt it')])] });
  const container = Factory.createFromConstructor(ElementContainer);
  guest.container = container;
  const data = new Wrapper();
  data.parent = guest;
  const lostData = new Wrapper();
  // The container and the wrapper lead to the guest. The wrapper without a parent and the plain
  // object lead to no element, so they raise nothing and send no message either.
  for (const source of [container, data, lostData, { parent: guest }]) {
    TriggerActionEngine.triggerEvent(source, source, undefined, 'Tapped');
  }
  await stage.clock.settle();
  expect(story).toEqual(['guest: felt it', 'guest: felt it']);
  expect(sent.mock.calls).toEqual(Array(2).fill([{ type: 'trigger', content: 'Tapped' }]));
  sent.mockRestore();
  data.release();
  lostData.release();
});

// The closing happens as the event climbs away from the experience, so a trigger there that uses
// the key prevents it, even one without actions. The keys must be exactly 'Escape'.
it.each([
  ['Escape', [], true],
  ['Shift+Escape', [], false],
  ['Escape', [{ trigger: 'KeyPressed' }], false],
])('%s with the triggers %j closes the experience: %s', async (keys, triggers, expected) => {
  const exit = vi.fn();
  const [scene, experience] = await enter({}, { triggers });
  Object.assign(experience, { exit });
  scene.raiseKeyPressed(keys);
  await stage.clock.settle();
  expect(exit).toHaveBeenCalledTimes(expected ? 1 : 0);
});

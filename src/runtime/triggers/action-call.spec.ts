/*
 * Sends configured actions through a real trigger and checks what reaches the target. Each test
 * gets a fresh stage and a receiver with the identifier 1; a tap starts the action, and the clock
 * is settled or moved on before the outcome is read. The table looks at the arguments that arrive
 * in `received`, while the later tests use names such as setMood, for which the target declares no
 * method, so that a property is assigned instead. Those tests hand the shared ExperienceService an
 * experience and reset it at the end.
 */
import { Action } from '../../core/declaration/action';
import { Asset } from '../../core/declaration/asset';
import { Parameter } from '../../core/declaration/parameters';
import { Property } from '../../core/declaration/property';
import type { ConfigurationValues } from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import { Color, SolidColor } from '../../core/values/color';
import { Time } from '../../core/values/time';
import { recordLog } from '../../testing/recorded-log';
import { TestActor } from '../../testing/types/test-actor';
import { TestStage } from '../../testing/test-stage';
import { InterfaceAssetElement } from '../interface-assets/interface-asset-element';

/**
 * The table also passes a `speed`, which is not declared here: it has no type to be brought to,
 * and still arrives in the result as the text it was.
 */
class Movement {
  @Property({ type: Time, onlyMetadatas: true }) duration?: Time;
  @Property({ type: Number, onlyMetadatas: true }) distance?: number;
}

@Asset({ name: 'TestReceiver' })
class Receiver extends TestActor {
  static override readonly className: string = 'Receiver';
  received: unknown;

  /**
   * The declared name is looked up first, and its form with a small first letter only if that is
   * undefined. Both { value: '5' } and { Value: 0, value: 5 } therefore work, and the latter gives
   * 0, because 0 counts as given.
   */
  @Action()
  receiveNumber(@Parameter({ name: 'Value', type: Number }) value: unknown): void {
    this.received = value;
  }

  @Action()
  receiveColor(@Parameter({ name: 'value', type: Color }) value: unknown): void {
    this.received = value;
  }

  /**
   * Members are resolved one by one by their own declared types: the duration 2 becomes a Time of
   * two seconds, and the bound distance reads '3' and becomes 3.
   */
  @Action()
  receiveMovement(@Parameter({ name: 'value', type: Movement }) value: unknown): void {
    this.received = value;
  }

  @Action()
  receiveTime(@Parameter({ name: 'value', type: Time }) value: unknown): void {
    this.received = value;
  }

  /**
   * Without a declared type a record is passed on as it is, so the binding inside it arrives as
   * its text and is not evaluated.
   */
  @Action()
  receiveAnything(@Parameter({ name: 'value' }) value: unknown): void {
    this.received = value;
  }

  /**
   * With no declared parameter the whole configuration arrives as one argument, its bindings
   * unread, and without a configuration there is no argument at all.
   */
  receiveAll(...values: unknown[]): void {
    this.received = values;
  }
}

@Asset({ name: 'TestMachine' })
class Machine extends InterfaceAssetElement {
  static override readonly className: string = 'Machine';
  @Property({ type: String }) mood?: string;
}

let stage: TestStage;
let receiver: Receiver;

beforeEach(async () => {
  stage = TestStage.open();
  receiver = await stage.add<Receiver>({
    type: 'TestReceiver',
    korvelId: 1,
    properties: { mood: '3' },
  });
});

/** Taps the element, with an action on itself. */
async function call(name: string, parameters?: ConfigurationValues): Promise<void> {
  const action = { name, parameters, target: 'player://experience/1/' };
  // The source of the event and the target of the action are the same element here.
  receiver.internalTriggers = [{ trigger: 'Tapped', actions: [action] }];
  receiver.raiseTapped('4');
  // Targets and arguments are found asynchronously, so nothing has been received until the clock
  // has settled.
  await stage.clock.settle();
}

const mood = 'player://experience/1/mood';

// Falsy values skip the conversion: false stays false for a Number, and a duration of 0 stays 0
// instead of becoming a Time.
it.each<[string, ConfigurationValues | undefined, unknown]>([
  ['receiveNumber', { value: '5' }, 5],
  ['receiveNumber', { Value: 0, value: 5 }, 0],
  ['receiveNumber', { value: false }, false],
  ['receiveNumber', { value: mood }, 3],
  ['receiveNumber', { value: 'player://trigger/finger' }, 4],
  ['receiveColor', { value: '#ff00ff00' }, SolidColor.convertFrom('#ff00ff00')],
  ['receiveTime', { value: { hours: 0, minutes: 1, seconds: 3 } }, new Time(0, 1, 3)],
  [
    'receiveMovement',
    { value: { duration: 2, distance: mood, speed: 'fast' } },
    { duration: Time.fromSeconds(2), distance: 3, speed: 'fast' },
  ],
  ['receiveMovement', { value: { duration: 0 } }, { duration: 0 }],
  ['receiveAnything', { value: { mood } }, { mood }],
  ['receiveAll', { first: mood }, [{ first: mood }]],
  ['receiveAll', undefined, []],
])('calls %s of %j with %o', async (name, parameters, expected) => {
  await call(name, parameters);
  expect(receiver.received).toEqual(expected);
});

it('sets a property of what stands directly in the experience, unless it is read-only', async () => {
  const log = recordLog();
  // The receiver does not stand in an experience yet, so the property keeps its first value and
  // nothing is logged.
  await call('setMood', { value: 'unheard' });
  expect(receiver.mood).toBe('3');

  const experience = await stage.add<TestActor>({ type: 'TestActor' });
  receiver.parent = experience;
  const service = ExperienceService.getInstance();
  service.experience = experience as never;
  await call('setMood', { value: 5 });
  // At the check below, this call with a duration has left the mood at '5'.
  await call('setMood', { value: 6, duration: 1 });
  await call('setAge', { value: 5 });
  // The log expects 'age' for setAge but 'Say' for setSay, so the first letter is not made small
  // for both.
  await call('setSay', { value: 5 });
  service.reset();

  expect(receiver.mood).toBe('5');
  expect(log.map(({ args }) => args)).toEqual(
    ['age', 'Say'].map((name) => [
      'TriggerActionEngine',
      `Trying to call a set on a read-only property ${name}. Denied !`,
    ]),
  );
});

it('sets a property of an interface asset, but never the sheet that its lists show', async () => {
  const log = recordLog();
  const experience = await stage.add<TestActor>({ type: 'TestActor' });
  const service = ExperienceService.getInstance();
  service.experience = experience as never;
  const machine = await stage.add<Machine>({ type: 'TestMachine', korvelId: 2 });
  machine.parent = experience;
  const target = 'player://experience/2/';
  const action = { name: 'setMood', parameters: { value: 5 }, target };
  receiver.internalTriggers = [{ trigger: 'Tapped', actions: [action] }];
  for (const type of ['TestMachine', 'Excel']) {
    // Only the type differs between the two rounds. The mood is emptied each time, so that the '5'
    // of the first round can't pass for a result of the second.
    machine.type = type;
    machine.mood = '';
    receiver.raiseTapped();
    await stage.clock.settle();
    expect(machine.mood).toBe(type === 'Excel' ? '' : '5');
  }
  service.reset();
  expect(log.map(({ args }) => args[1])).toEqual([
    'Trying to call a set on a read-only property mood. Denied !',
  ]);
});

it('sets a property after a delay although the element that asked for it has gone', async () => {
  const experience = await stage.add<TestActor>({ type: 'TestActor' });
  receiver.parent = experience;
  const service = ExperienceService.getInstance();
  service.experience = experience as never;
  const guest = await stage.add<TestActor>({ type: 'TestActor' });
  const target = 'player://experience/1/';
  const action = { name: 'setMood', parameters: { value: 'late' }, target, delay: 1 };
  guest.internalTriggers = [{ trigger: 'Tapped', actions: [action] }];
  guest.raiseTapped();
  await stage.clock.frame();
  // The delay of one second is still running when the source of the event goes. A method call
  // would be dropped in that state, but an assignment is carried out.
  guest.dispose();
  await stage.clock.advance(1100);
  service.reset();
  expect(receiver.mood).toBe('late');
});

/*
 * Tests how containers tell of inactivity and of user activity, on a photo in a layer in a scene
 * in an experience. A test begins a visit with timer settings on chosen levels, reports activity
 * to a container, mostly the photo's, and advances the clock to see which levels raise a trigger
 * and when. Activity reported to the photo climbs to the levels around it. The triggers are read
 * from the log of the stage, which each reading empties, while the story shows the identifier that
 * came with them.
 */
import type { ContainerConfiguration } from '../../core/element-json/records';
import type { BaseAssetContainer } from '../../runtime/containers/base-asset-container';
import { bindingTo, call, experience, layer, on, scene } from '../../testing/element-records';
import { actor, TestVisit } from '../../testing/test-visit';
import type { InputActivity } from './input-activity';

/**
 * The 7 comes back as the timer's identifier in the story. The timeout is untyped because it may
 * also be a binding.
 */
const idleAfter = (inactivityTimeout: unknown, repeatInactivityTimer = true) => ({
  isInactivityTimerActive: true,
  inactivityTriggersConfiguration: [{ korvelId: 7, inactivityTimeout, repeatInactivityTimer }],
});
const noticeEvery = (delayBetweenUserInteractions: number) => ({
  isUserActivityTimerActive: true,
  activityDetectedTriggersConfiguration: [{ korvelId: 8, delayBetweenUserInteractions }],
});
/**
 * From the innermost to the outermost, the order in which activity climbs.
 */
const levels = ['Photo', 'Wall', 'Hall', 'Experience'];

let visit: TestVisit;

/** A photo on a layer in a scene. Those that are named have the settings. */
async function begin(settings: ContainerConfiguration, names = ['Hall']): Promise<void> {
  const tell = call('Photo', 'say', { words: 'player://trigger/timerId' });
  // Every level has the actions, but only the named ones have timers, so an unexpected name in a
  // result points to a wrong level.
  const of = (name: string) => ({
    container: names.includes(name) ? settings : {},
    triggers: [on('HasBeenInactive', tell), on('UserActivityDetected', tell)],
  });
  // The mood is text on purpose: it serves as a bound timeout of 5 seconds.
  const photo = actor('Photo', { ...of('Photo'), properties: { mood: '5' } });
  const hall = scene('Hall', [], { ...of('Hall'), items: [layer('Wall', [photo], of('Wall'))] });
  visit = await TestVisit.begin(experience([hall, scene('Yard')], of('Experience')));
}

const boxOf = (name: string) => visit.find(name).container as BaseAssetContainer;

/** Who raises the trigger in the next seconds. */
async function raisedWithin(seconds: number, trigger = 'HasBeenInactive'): Promise<string[]> {
  await visit.clock.advance(seconds * 1000);
  // Empties the log, so each call returns only what was raised since the one before. Other
  // triggers of that time are lost.
  return visit.stage.triggers
    .splice(0)
    .filter((raised) => raised.endsWith(`: ${trigger}`))
    .map((raised) => raised.split(':')[0]);
}

/** A touch that has to climb takes a few frames. */
async function expectInactivityAfter(seconds: number, names = ['Hall']): Promise<void> {
  // Allows 0.3 s on either side: for 20 s, silence until 19.7 and then one trigger for each name
  // by 20.3. A second one from the same level would fail too.
  expect(await raisedWithin(seconds - 0.3)).toEqual([]);
  expect((await raisedWithin(0.6)).sort()).toEqual([...names].sort());
}

/**
 * All permutations, 24 for four steps. Steps are told apart by identity, so the two moves of a
 * drag count as different ones.
 */
function orders<T>(steps: readonly T[]): T[][] {
  return steps.length <= 1
    ? [[...steps]]
    : steps.flatMap((step) =>
        orders(steps.filter((other) => other !== step)).map((rest) => [step, ...rest]),
      );
}

describe('inactivity', () => {
  it('is told again and again with its identifier, and counts anew after a touch', async () => {
    await begin(idleAfter(20));
    await expectInactivityAfter(20);
    await visit.clock.advance(10_000);
    boxOf('Photo').activityDetected('user', { type: 'pointerup' });
    await expectInactivityAfter(20);
    // The check before ended 0.3 s after the trigger, so the repetition is due that much sooner.
    await expectInactivityAfter(19.7);
    expect(visit.story).toEqual(['Photo: 7', 'Photo: 7', 'Photo: 7']);
  });

  it('is told once without repetition, until something happens', async () => {
    await begin(idleAfter(20, false));
    expect(await raisedWithin(100)).toEqual(['Hall']);
    // Activity that comes from no user starts the count again as well.
    boxOf('Photo').activityDetected('playing');
    await expectInactivityAfter(20);
  });

  it('is not counted while a finger moves', async () => {
    await begin(idleAfter(20), levels);
    // No end of the gesture follows, so the count stays suspended for good.
    boxOf('Photo').activityDetected('user', { type: 'pointermove' });
    expect(await raisedWithin(100)).toEqual([]);
  });

  describe.each(['pointerup', 'pointercancel'])('after a drag that ends with %s', (ending) => {
    it.each([
      ['after the last move', 3],
      ['at the time of the last move', 2],
    ])('%s comes on time, in whatever order the events arrive', async (_, endTime) => {
      await begin(idleAfter(20, false), levels);
      const steps = [
        { type: 'pointerdown', timeStamp: 0 },
        { type: 'pointermove', timeStamp: 1 },
        { type: 'pointermove', timeStamp: 2 },
        { type: ending, timeStamp: endTime },
      ];
      // First all events climb from the photo, then the ending is reported to every level
      // directly, and then all of them are. With 24 orders each, that makes 72 drags.
      for (const heardDirectly of [[], [ending], ['pointerdown', 'pointermove', ending]]) {
        for (const order of orders(steps)) {
          for (const { type, timeStamp } of order) {
            // The clock stands still within one drag, so the time stamps keep their order however
            // the events arrive. A move that is heard after the ending but is no later by its
            // stamp must not suspend the count again.
            const event: InputActivity = { type, timeStamp: visit.clock.now + timeStamp };
            for (const name of heardDirectly.includes(type) ? levels : ['Photo']) {
              boxOf(name).activityDetected('user', event);
            }
          }
          await expectInactivityAfter(20, levels);
        }
      }
    });

    it('comes on time when the item was locked under the finger', async () => {
      await begin(idleAfter(20), levels);
      boxOf('Photo').activityDetected('user', { type: 'pointermove', timeStamp: 1 });
      await visit.clock.advance(5000);
      boxOf('Hall').disableVisibleToInteractivity();
      // A locked item ignores touches, but the end of this gesture must still get through, or the
      // levels would wait for it forever. The 20 s run from here, not from the move 5 s earlier.
      boxOf('Photo').activityDetected('user', { type: ending, timeStamp: 2 });
      await expectInactivityAfter(20, levels);
    });
  });

  // The cases are functions because the visit begins only inside the test.
  it.each<[string, () => void]>([
    ['is locked', () => boxOf('Photo').disableVisibleToInteractivity()],
    [
      'is moved with its collection',
      () => Object.assign(boxOf('Photo'), { _containerContentRelation: 'ContainerExclusive' }),
    ],
    [
      'can neither be scrolled nor opened',
      () =>
        Object.assign(visit.find('Photo'), {
          allowScroll: false,
          isTapToOpenEnabled: false,
          isDragDropToOpenEnabled: false,
        }),
    ],
  ])('goes on when what is touched %s', async (_, prepare) => {
    await begin(idleAfter(20));
    await visit.clock.advance(10_000);
    prepare();
    boxOf('Photo').activityDetected('user', { type: 'pointerup' });
    // The touch must not count: 10 of the 20 seconds had passed before it, and the other 10
    // remain.
    await expectInactivityAfter(10);
  });

  it('is counted only while the container is shown in the current scene', async () => {
    await begin(idleAfter(20), ['Photo']);
    boxOf('Wall').isShown.localValue = false;
    // Even activity must not start the timer while the layer around the photo is hidden.
    boxOf('Photo').activityDetected('playing');
    expect(await raisedWithin(30)).toEqual([]);
    boxOf('Wall').isShown.localValue = true;
    await expectInactivityAfter(20, ['Photo']);
    await visit.enter('Yard');
    expect(await raisedWithin(30)).toEqual([]);
    await visit.enter('Hall');
    // Counted in full from the return, without the time spent before or in the other scene.
    await expectInactivityAfter(20, ['Photo']);
  });

  it('follows a bound timeout, and ends when it is switched off', async () => {
    await begin(idleAfter(bindingTo('Photo', 'mood')));
    await expectInactivityAfter(5);
    // The new value has to take effect by itself, as no touch follows.
    visit.find('Photo').mood = '9';
    await expectInactivityAfter(9);
    boxOf('Hall').isInactivityTimerActive = false;
    expect(await raisedWithin(30)).toEqual([]);
  });
});

describe('activity', () => {
  it('is told at once, and then at most once in its delay', async () => {
    await begin(noticeEvery(10));
    const counts: number[] = [];
    // The touches come at 0, 6 and 12 s. The second falls within the 10 s after the first notice
    // and is dropped, not told later; the third is told again.
    for (const seconds of [6, 6, 1]) {
      boxOf('Photo').activityDetected('user', { type: 'pointerdown' });
      counts.push((await raisedWithin(seconds, 'UserActivityDetected')).length);
      // The system date jumps between the touches, so the delay must not be measured by it.
      visit.clock.setDate(new Date('2015-01-01'));
    }
    expect(counts).toEqual([1, 0, 1]);
    expect(visit.story).toEqual(['Photo: 8', 'Photo: 8']);
  });

  it('counts each event once at every level, and those within 100 ms as one', async () => {
    await begin(noticeEvery(0), levels);
    const event = { type: 'pointerdown' };
    boxOf('Photo').activityDetected('user', event);
    await visit.clock.advance(50);
    boxOf('Photo').activityDetected('user', { type: 'pointerup' });
    await visit.clock.advance(500);
    // The same event object as at first. More than 100 ms have passed and the delay is 0, so only
    // its identity keeps Hall from telling of it twice.
    boxOf('Hall').activityDetected('user', event);
    // Not sorted here: the levels have to tell from the photo outwards, each of them once.
    expect(await raisedWithin(1, 'UserActivityDetected')).toEqual(levels);
  });
});

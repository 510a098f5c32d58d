/*
 * Plays a small museum experience on a test clock to show that nothing of a scene outlives it.
 * `museum` builds the element JSON of two scenes that unload when left, and the tests share it:
 * one follows a visitor through both scenes, one repeats the change of scenes and compares what
 * the stage holds, and one puts a wrong value in place after place. `TestVisit` moves the clock
 * and gathers the spoken words in `story`, so their order is checked as well.
 */
import type { ElementJson } from '../../core/element-json/records';
import { ErrorCode } from '../../core/errors/error-code';
import {
  asset,
  bindingTo,
  call,
  experience,
  goTo,
  layer,
  on,
  scene,
} from '../../testing/element-records';
import { recordLog } from '../../testing/recorded-log';
import { actor, TestVisit } from '../../testing/test-visit';

const unloading = { leavingSceneBehavior: 'unloadAll' };
const fade = { name: 'CrossFade', duration: 1 };

/** Its data feed, timer, inactivity, bindings and delayed actions all have to go with a scene. */
function museum() {
  // The paths name the ship by the `korvelId` of a second `actor('Ship')`, so they work only while
  // `actor` gives equal identifiers for equal names.
  const ship = actor('Ship', {
    properties: { mood: `player://data/${actor('Ship').korvelId}/name` },
    triggers: [
      on(
        'Tapped',
        call('Guide', 'say', { words: `player://data/${actor('Ship').korvelId}/story` }),
      ),
    ],
  });
  // The template is repeated for the records of `ships`: two records give two ships, with the
  // moods 'Ada' and 'Bea'.
  const fleet = asset('Group', 'Fleet', {
    items: [{ dataSource: bindingTo('Archive', 'ships'), dataTemplate: ship }],
  });
  const invitation = actor('Invitation', {
    container: {
      timerTriggersConfiguration: [{ korvelId: 1, interval: 4, numberOfTicks: 0 }],
    },
    properties: { mood: bindingTo('Experience', 'currentSceneName') },
    triggers: [
      on('TimerHasElapsed', call('Invitation', 'say', { words: 'Come aboard' })),
      on('Tapped', goTo('Harbour', fade)),
    ],
  });
  const ships = [
    { name: 'Ada', story: 'She sailed in 1902' },
    { name: 'Bea', story: 'She sank twice' },
  ];
  // The Guide and the Archive stand outside both scenes, so unloading a scene takes away neither
  // the speaker nor the source of the names.
  return experience(
    [
      scene('Welcome', [invitation], { properties: unloading }),
      scene('Harbour', [fleet], {
        properties: unloading,
        container: {
          isInactivityTimerActive: true,
          inactivityTriggersConfiguration: [
            { korvelId: 2, inactivityTimeout: 30, repeatInactivityTimer: false },
          ],
        },
        triggers: [
          on('Entered', call('Guide', 'say', { words: 'Pick a ship' }, 0.02)),
          on('HasBeenInactive', goTo('Welcome')),
        ],
      }),
    ],
    {
      interfaceAssets: [{ ...actor('Archive', { properties: { ships } }), container: undefined }],
      foregroundLayers: [layer('Frame', [actor('Guide')], { layerType: 'experienceForeground' })],
    },
  );
}

describe('a visit', () => {
  it('leads from the invitation to the ships, and the kiosk finds its own way back', async () => {
    const log = recordLog();
    const visit = await TestVisit.begin(museum());

    // The timer's interval is 4 seconds, so 4.1 seconds bring one 'Come aboard'.
    await visit.clock.advance(4100);
    await visit.tap('Invitation');
    expect(visit.sceneName).toBe('Harbour');
    expect(visit.findAll('Ship').map(({ mood }) => mood)).toEqual(['Ada', 'Bea']);

    visit.findAll('Ship')[1].raiseTapped();
    // Harbour gives up after 30 seconds of inactivity. A timer left over from Welcome would have
    // ticked several times by then, and `story` would show it.
    await visit.clock.advance(31_000);
    expect(visit.sceneName).toBe('Welcome');
    expect(visit.findAll('Ship')).toEqual([]);

    await visit.clock.advance(4000);
    expect(visit.story).toEqual([
      'Invitation: Come aboard',
      'Guide: Pick a ship',
      'Guide: She sank twice',
      'Invitation: Come aboard',
    ]);
    expect(log).toEqual([]);
  });

  it('holds after 1,000 scene changes what it held after 10', async () => {
    const visit = await TestVisit.begin(museum());
    const goThereAndBack = async (times: number) => {
      for (let time = 0; time < times; time++) {
        await visit.enter('Harbour');
        await visit.enter('Welcome');
      }
    };

    // Five round trips are ten changes. What is created once and then kept is in the count by now,
    // so the 495 trips that follow, 990 changes, must add nothing.
    await goThereAndBack(5);
    const afterTen = visit.stage.countHoldings();
    await goThereAndBack(495);

    expect(visit.stage.countHoldings()).toEqual(afterTen);
    // Harbour was entered 5 + 495 = 500 times, and its delayed action has to run once per entry,
    // neither lost nor doubled.
    expect(visit.story.filter((words) => words === 'Guide: Pick a ship')).toHaveLength(500);
  });
});

describe('damaged element JSON', () => {
  type Node = Record<string, unknown>;

  /** The keys that lead to each value inside. */
  function pathsIn(value: unknown): string[][] {
    // `typeof null` is 'object' too, hence the fallback to an empty record. `{ a: { b: 1 } }`
    // gives `['a']` and `['a', 'b']`.
    return Object.entries(typeof value === 'object' ? (value ?? {}) : {}).flatMap(
      ([key, inner]) => [[key], ...pathsIn(inner).map((path) => [key, ...path])],
    );
  }

  function damage(path: string[], value: unknown): ElementJson {
    const json = museum();
    const owner = path
      .slice(0, -1)
      .reduce((node, key) => node[key] as Node, json as object as Node);
    owner[path[path.length - 1]] = value;
    // The way through JSON text turns `undefined` into a missing key or, within an array, into
    // null.
    return JSON.parse(JSON.stringify(json)) as ElementJson;
  }

  it.each([[undefined], [null], [7], ['Frame'], [bindingTo('Nothing', 'at/all')], [[]], [{}]])(
    'with %j in any one place fails with its code or plays, and leaves nothing',
    async (value) => {
      recordLog();
      const visit = new TestVisit();
      const before = visit.stage.countHoldings();
      for (const path of pathsIn(museum())) {
        const place = path.join('.');
        try {
          visit.build(damage(path, value));
        } catch (failure) {
          // An error without this code, such as a plain `TypeError`, fails the test, and `place`
          // tells which path caused it.
          expect(failure, place).toMatchObject({
            code: ErrorCode.ExperienceDeserializationFailed_20403,
          });
        }
        await visit.clock.advance(100);
        visit.findAll('Invitation').at(0)?.raiseTapped();
        await visit.clock.advance(100);
        await visit.stage.remove(visit.experience);
        // Leaves time for what was still pending, so that a timer or fade that survived the
        // removal shows in the count.
        await visit.clock.advance(1000);
        expect(visit.stage.countHoldings(), place).toEqual(before);
      }
    },
  );
});

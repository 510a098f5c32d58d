/*
 * Checks that one experience plays the same whichever way its JSON is laid out: nested in one
 * record, as a flat list, or with a file for each scene. The layouts are derived from a single
 * nested record, so a test of all three differs in its input only. Most of the checks run through
 * a visit with a clock of its own, which has to be moved by hand before scenes load late or
 * navigation settles. The printed lines count as results too, since they tell which strategy was
 * chosen and which files were loaded.
 */
import type {
  ElementConfiguration,
  ElementJson,
  ExperienceConfiguration,
  SceneFilesLayout,
} from '../../core/element-json/records';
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
import { isCollection } from '../collections/is-collection';
import type { KorvelElement } from '../element/korvel-element';
import { FlatExportSerializer } from './export-serializers';
import { SerializationService } from './serialization-service';

/**
 * File keys are lower-cased while the items keep the scene's own spelling: "Scene 10" is stored
 * under "scene 10.json" and listed as "Scene 10.json". The order of the scenes survives only in
 * those items. The experience's record is spread last, so its key wins over a scene file of the
 * same name.
 */
function asSceneFiles({ scenes = [], ...record }: ExperienceConfiguration): SceneFilesLayout {
  const files = scenes.map((each) => [`${each.name}.json`.toLowerCase(), each]);
  const items = scenes.map(({ name }) => `${name}.json`);
  return { ...Object.fromEntries(files), 'experience.json': { ...record, items } };
}

/**
 * Nested names make the tree comparable as one string. A collection without visible items gives
 * its bare name, just as a plain element does, so an unloaded scene reads "Scene 10".
 */
function outline(element: KorvelElement): string {
  const items = isCollection(element) ? element.visibleItems.map(outline) : [];
  return items.length > 0 ? `${element.name}(${items.join(', ')})` : element.name;
}

// The first column is compared with the line that the deserializer prints, so these names must
// stay equal to its wording.
describe.each([
  ['ONE FILE', (json: ExperienceConfiguration) => json],
  ['FLAT', (json: ExperienceConfiguration) => new FlatExportSerializer()._flatChildren(json)],
  ['FILE BY SCENE', asSceneFiles],
])('the layout %s', (name, arrange) => {
  it('plays, though names repeat from scene to scene', async () => {
    const content = (words: string, next: string, ...more: ElementConfiguration[]) => ({
      properties: { leavingSceneBehavior: 'unloadAll' },
      items: [
        layer('Content', [
          ...more,
          actor('Door', { triggers: [on('Tapped', call('Guide', 'say', { words }), goTo(next))] }),
        ]),
      ],
    });
    // A group, its child and the scene's other actors test the lookup by name: here the child even
    // has its parent's name.
    const box = asset('Group', 'Box', { items: [actor('Box'), actor('Lid')] });
    const json = experience(
      [
        scene('Hall', [], content('Up', 'Scene 10', box)),
        scene('Scene 10', [], content('Down', 'Hall')),
      ],
      {
        properties: { startupScene: 'Scene 10' },
        foregroundLayers: [layer('Frame', [actor('Guide')])],
      },
    );
    const visit = await TestVisit.begin(arrange(json));
    // The Door is looked up before the clock moves, because half a second later another scene with
    // a Door of its own may have been loaded.
    const door = visit.find('Door');
    await visit.clock.advance(500);
    door.raiseTapped();
    await visit.clock.settle();

    // The tap led from "Scene 10" to "Hall". With "unloadAll" the scene that was left keeps its
    // place in the list but loses its content, hence the bare name.
    expect(visit.experience.scenes.map(outline)).toEqual([
      'Hall(Content(Box(Box, Lid), Door))',
      'Scene 10',
    ]);
    await visit.tap('Door');
    await visit.tap('Door');
    // Three taps alternate between the scenes: "Down" in the startup scene, "Up" in the Hall, then
    // "Down" again from content that had to be built a second time.
    expect(visit.story).toEqual(['Guide: Down', 'Guide: Up', 'Guide: Down']);
    expect(visit.printed[0]).toBe(`--- DESERIALIZE ${name} ---`);
  });

  it('fails with its code when a record cannot be built', () => {
    const log = recordLog();
    const json = arrange(experience([scene('A', [], { items: [layer('L')] })]));
    // A string pattern replaces its first match only, so exactly one empty list receives a null
    // and the text stays valid JSON.
    const damaged = JSON.parse(JSON.stringify(json).replace('"items":[]', '"items":[null]'));
    const failure = { code: ErrorCode.ExperienceDeserializationFailed_20403 };

    expect(() => new TestVisit().build(damaged)).toThrow(expect.objectContaining(failure));
    // The failure is logged once, where it is wrapped into the error with the code.
    expect(log).toHaveLength(1);
  });
});

describe('a flat list', () => {
  it('may be in any order, and name what never comes', async () => {
    // The list puts children before and after their parents, and Content names both a missing
    // element and itself. Neither of these two shows up in the outline, and the rest follows the
    // order of the names, not of the list. First is bound to Weather, which comes later.
    const visit = await TestVisit.begin([
      actor('Second'),
      layer('Content', ['First', 'Missing', 'Second', 'Content']),
      layer('Frame', [], { layerType: 'experienceForeground' }),
      asset('Experience', 'Experience', { items: ['A'] }),
      actor('First', { properties: { mood: bindingTo('Weather', 'mood') } }),
      actor('Weather', { container: undefined, properties: { mood: 'fair' } }),
      scene('A', [], { items: ['Content'] }),
    ]);
    expect(visit.experience.scenes.map(outline)).toEqual(['A(Content(First, Second))']);
    expect(visit.experience.currentForegroundLayers.map(outline)).toEqual(['Frame']);
    expect(visit.find('First').mood).toBe('fair');
  });
});

describe('scenes in files of their own', () => {
  const loadedOf = ({ experience: played }: TestVisit) => played.scenes.map(({ name }) => name);

  // Gives four scenes, of which only A has content of the test's choosing. The visits below start
  // in A, so B is its next scene and D the last.
  function files(first: ElementConfiguration[], rest?: Partial<ExperienceConfiguration>) {
    return asSceneFiles(experience([scene('A', first), scene('B'), scene('C'), scene('D')], rest));
  }

  it('follow the visitor half a second late, where the keys are the only way', async () => {
    const visit = await TestVisit.begin(files([], { properties: { keyboardNavigation: true } }));
    expect(loadedOf(visit)).toEqual(['A']);
    await visit.clock.advance(500);
    expect(loadedOf(visit)).toEqual(['A', 'B']);

    await visit.enter('B');
    await visit.clock.advance(500);
    expect(loadedOf(visit)).toEqual(['A', 'B', 'C']);
    expect(visit.printed).toContain('--- Load NEXT/PREVIOUS Scenes ---');
  });

  // Each row holds the actions of a Door, the strategy expected for them and the initials of the
  // files in loading order. In the first row D is the target of two actions and C of one, and D
  // comes first. In the last row nothing is loaded: "goToNext" is called on the Door, not on the
  // experience, and no scene precedes A.
  it.each([
    [[goTo('C'), goTo('D'), call('Experience', 'goToLast')], 'Scenes from NAVIGATION GRAPH', 'dc'],
    [
      [
        call('Experience', 'goToIndex', { index: 3 }),
        call('Experience', 'goToScene', { sceneName: 'player://scenes/%43/name' }),
        call('Experience', 'goToNext'),
      ],
      'ALL Scenes',
      'bcd',
    ],
    [[call('Door', 'goToNext'), call('Experience', 'goToPrevious')], 'NAVIGATION GRAPH', ''],
  ])('are preloaded where actions lead (%#)', async (actions, strategy, order) => {
    const door = actor('Door', { triggers: [on('Tapped', ...actions)] });
    const visit = await TestVisit.begin(files([door]));
    // Emptying the list here leaves only the lines printed during the following half second for
    // the comparison below.
    expect(visit.printed.splice(0).at(-1)).toContain(strategy);

    await visit.clock.advance(500);
    expect(visit.printed).toEqual([...order].map((name) => `--- ${name}.json LOADED ---`));
  });

  it('are loaded when they are entered, and take their places', async () => {
    const log = recordLog();
    const json = files([]);
    // The experience still lists B.json, so entering B fails: the visitor stays in A and one entry
    // is logged.
    delete json['b.json'];
    const visit = await TestVisit.begin(json);

    await visit.enter('B');
    expect([visit.sceneName, log.length]).toEqual(['A', 1]);
    await visit.enter('D');
    visit.experience.goToPrevious();
    await visit.clock.settle();
    // C was loaded after D, yet stands before it, as in the experience's items.
    expect([visit.sceneName, loadedOf(visit)]).toEqual(['C', ['A', 'C', 'D']]);

    // Asking again for a scene that is already there resolves, while the deleted file rejects.
    await SerializationService.loadScene('C.json', visit.experience);
    await expect(SerializationService.loadScene('B.json', visit.experience)).rejects.toThrow(
      'Not implemented',
    );
  });

  it('begin with "Scene 1" when no startup scene is named', async () => {
    const visit = await TestVisit.begin(asSceneFiles(experience([scene('A'), scene('Scene 1')])));
    expect(loadedOf(visit)).toEqual(['Scene 1']);
  });

  it('are not built into an experience that has gone', async () => {
    const visit = await TestVisit.begin(files([], { properties: { keyboardNavigation: true } }));
    // The experience goes before the half second is over, so the load that was due finds nothing
    // to build into.
    await visit.stage.remove(visit.experience);
    await visit.clock.advance(500);
    expect(visit.findAll('B')).toEqual([]);
  });
});

it('prints an experience in the three layouts, without identifiers', () => {
  const { printed } = new TestVisit();
  // An element without a name can't be referred to from a flat list, so it stays inside its layer
  // there, while the named scene and layer become entries of their own.
  const feed = { dataSource: 'rows', dataTemplate: { type: 'Text' } };
  const first = { type: 'Scene', name: 'A', items: [{ type: 'Layer', name: 'L', items: [feed] }] };
  const json: ElementJson = { type: 'Experience', scenes: [{ ...first, korvelId: 2 }] };

  SerializationService.export(json);
  // Headings start with a dash and are compared as text. The other lines are parsed, which makes
  // their spacing irrelevant.
  expect(printed.map((line) => (line.startsWith('-') ? line : JSON.parse(line)))).toEqual([
    '--- EXPORT ONE FILE ---',
    { type: 'Experience', scenes: [first] },
    '--- EXPORT FLAT ---',
    [{ type: 'Experience', items: ['A'] }, { ...first, items: ['L'] }, first.items[0]],
    '--- EXPORT FILE BY SCENE ---',
    first,
    { type: 'Experience', items: ['A.json'] },
  ]);
});

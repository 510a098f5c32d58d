/*
 * Plays small experiences through a TestVisit and checks what a scene change does to the current
 * scene, the triggers, the history and the layers. Every test begins a visit of its own from fresh
 * records, then navigates either by calls on the experience or by the visit's helpers. Transitions
 * run on the visit's clock, so a test can stop in the middle of one and look at the state there.
 * Triggers are taken out of the visit in portions: each portion holds what was raised since the
 * one before.
 */
import type { TransitionConfiguration } from '../../core/animation/transition-configuration';
import type { ElementConfiguration } from '../../core/element-json/records';
import { ExperienceService } from '../../core/experience/experience-service';
import { Time } from '../../core/values/time';
import { bindingTo, call, experience, goTo, layer, on, scene } from '../../testing/element-records';
import { recordLog } from '../../testing/recorded-log';
import { actor, TestVisit } from '../../testing/test-visit';
import type { Scene } from './scene';

/**
 * A function, so that no test gets records that an earlier visit has already played.
 */
const threeScenes = () => ['A', 'B', 'C'].map((name) => scene(name, [actor(`In ${name}`)]));
const namesOf = (elements: readonly ({ name: string } | null)[]) => elements.map((e) => e?.name);

/**
 * The duration is a Time here, as the experience's methods take it; transitions inside trigger
 * records carry plain values instead.
 */
function transition(name: string, seconds: number): TransitionConfiguration {
  return { name, duration: Time.fromSeconds(seconds), direction: 'none', isInverted: false };
}

describe('the start', () => {
  // A startup name that is unknown or left out falls back to the first scene, A.
  it.each([
    ['B', 'B'],
    ['Nowhere', 'A'],
    [undefined, 'A'],
  ])('with the startup scene %s builds and enters %s alone', async (startupScene, first) => {
    const properties = { startupScene, width: 800 };
    const visit = await TestVisit.begin(experience(threeScenes(), { properties }));
    const { scenes, currentScene, currentSceneName } = visit.experience;

    // A scene without sources has not been built. Only the first one may have content now, since
    // the others are built when they are entered.
    expect(namesOf(scenes.filter(({ sources }) => sources.length > 0))).toEqual([first]);
    expect(visit.takeSceneTriggers()).toEqual([`${first}: Entering`, `${first}: Entered`]);
    expect([currentSceneName, ExperienceService.getInstance().currentSceneName]).toEqual([
      first,
      first,
    ]);
    expect(currentScene).toMatchObject({ width: 800, isReadyForBehaviorInit: true });
  });
});

describe('a scene change', () => {
  it('is complete when the call returns, and ends at the first and the last scene', async () => {
    const visit = await TestVisit.begin(experience(threeScenes()));
    const { experience: played } = visit;
    visit.takeSceneTriggers();

    // Three calls that must change nothing: no scene comes before A, A is already current, and no
    // scene is called Nowhere. The four triggers below therefore all stem from the step to B.
    played.goToPrevious();
    played.goToScene('A');
    played.goToScene('Nowhere');
    played.goToNext();
    // Leaving and Entering are raised before the current scene is replaced, Left and Entered after
    // it. Without a transition all four happen inside the call, so nothing is awaited here.
    expect(visit.takeSceneTriggers()).toEqual([
      'A: Leaving',
      'B: Entering',
      'A: Left',
      'B: Entered',
    ]);
    // The first call leads from B to C and the second finds no scene after C. It must not add C to
    // the history either.
    played.goToNext();
    played.goToNext();
    expect(visit.sceneName).toBe('C');
    expect(played.previousScenes).toEqual(['A', 'B']);
  });

  it('can be taken back and done again, until the visitor goes another way', async () => {
    const visit = await TestVisit.begin(experience(threeScenes()));
    const { experience: played } = visit;
    // After the fourth step the visitor is in A and B waits as the scene to go forward to. Going
    // to C empties that list, so the sixth step stays in C, and the last one returns to A.
    const steps = [
      () => played.goToScene('B'),
      () => played.goToBackward(),
      () => played.goToForward(),
      () => played.goToBackward(),
      () => played.goToScene('C'),
      () => played.goToForward(),
      () => played.goToBackward(),
    ];
    expect(steps.map((step) => (step(), visit.sceneName)).join('')).toBe('BABACCA');
  });

  it('is forgotten a thousand changes later', async () => {
    const { experience: played } = await TestVisit.begin(experience(threeScenes()));
    // The loop runs 1001 times and each round leaves a scene, the first of them A. That is one
    // name more than the history holds, so the oldest, A, drops out.
    for (let change = 0; change <= 1000; change++) {
      played.goToScene(change % 2 === 0 ? 'B' : 'C');
    }
    expect(played.previousScenes).toHaveLength(1000);
    expect(played.previousScenes).not.toContain('A');
  });

  it('shows both scenes during a transition, and refuses other changes meanwhile', async () => {
    const visit = await TestVisit.begin(experience(threeScenes()));
    const { experience: played } = visit;
    const entering = visit.find<Scene>('C');
    await visit.enter('B');
    visit.takeSceneTriggers();

    // The clock stops 1.5 seconds into a transition of 2 seconds, so both calls after it meet a
    // change that is still under way.
    played.goToNext(transition('BlackFade', 2));
    await visit.clock.advance(1500);
    played.goToBackward();
    played.goToScene('A');
    expect([visit.sceneName, entering.isAnimating, played.showBlackFadeMask]).toEqual([
      'B',
      true,
      true,
    ]);
    // Only the first half of the triggers has been raised; Left and Entered wait for the end of
    // the transition.
    expect(visit.takeSceneTriggers()).toEqual(['B: Leaving', 'C: Entering']);

    await visit.clock.settle();
    expect([played.currentSceneName, entering.isAnimating, played.showBlackFadeMask]).toEqual([
      'C',
      false,
      false,
    ]);
    // B was remembered when the transition began, and the refused step back has taken nothing out
    // of the history.
    expect(played.previousScenes).toEqual(['A', 'B']);
  });

  // None of these values is a usable length of time, yet the transition has to end.
  it.each([0, undefined, 'soon', {}])('does not hang on the duration %o', async (duration) => {
    const door = actor('Door', { triggers: [on('Tapped', goTo('B', { name: 'Flip', duration }))] });
    const visit = await TestVisit.begin(experience([scene('A', [door]), scene('B')]));
    await visit.tap('Door');
    expect(visit.sceneName).toBe('B');
    // The way back succeeds only if the first transition has cleared the mark that a change is
    // under way; otherwise this change would be refused.
    await visit.enter('A');
    expect(visit.sceneName).toBe('A');
  });

  it('ends without a word when the experience goes during the transition', async () => {
    const visit = await TestVisit.begin(experience(threeScenes()));
    visit.experience.goToNext(transition('CrossFade', 60));
    await visit.clock.advance(100);
    visit.takeSceneTriggers();

    await visit.stage.remove(visit.experience);
    // The change is not completed for a disposed experience, so neither Left nor Entered follows.
    expect(visit.takeSceneTriggers()).toEqual([]);
    expect(ExperienceService.getInstance().currentSceneName).toBeNull();
  });

  it('does not happen when the content of the scene cannot be built', async () => {
    const log = recordLog();
    // The null makes the build fail although a proper actor stands before it. The holdings counted
    // before and after must agree, so nothing of that actor may stay behind.
    const damaged = scene('B', [actor('Sound'), null as unknown as ElementConfiguration]);
    const visit = await TestVisit.begin(experience([scene('A'), damaged]));
    const before = visit.stage.countHoldings();
    visit.takeSceneTriggers();

    await visit.enter('B');
    // Building comes before the triggers and the history, which is why a failure leaves both
    // untouched.
    expect([visit.sceneName, visit.experience.previousScenes]).toEqual(['A', []]);
    expect(visit.takeSceneTriggers()).toEqual([]);
    expect(visit.stage.countHoldings()).toEqual(before);
    expect(log).toHaveLength(1);
  });

  it('runs the actions that follow it, though their element has been unloaded', async () => {
    // The change to B is complete before the second action runs, and A has unloaded the door by
    // then. The binding must still read the door's mood. The guide survives because it stands in a
    // layer of the experience, not in the scene.
    const actions = [goTo('B'), call('Guide', 'say', { words: bindingTo('Door', 'mood') })];
    const door = actor('Door', {
      properties: { mood: 'ajar' },
      triggers: [on('Tapped', ...actions)],
    });
    const first = scene('A', [door], { properties: { leavingSceneBehavior: 'unloadAll' } });
    const visit = await TestVisit.begin(
      experience([first, scene('B')], { foregroundLayers: [layer('Frame', [actor('Guide')])] }),
    );

    await visit.tap('Door');
    expect(visit.story).toEqual(['Guide: ajar']);
  });
});

describe('coming back to a scene', () => {
  // A reset restores only what the record names: mood returns to calm, while age, which the record
  // lacks, stays 9. After unloading, the scene is built anew, so age is gone whatever the entering
  // behavior says.
  it.each([
    ['keepAll', 'resetAllElementProperties', 'calm', 9],
    ['keepAll', 'keepAll', 'angry', 9],
    ['unloadAll', 'keepAll', 'calm', undefined],
  ])('after %s with %s', async (leavingSceneBehavior, enteringSceneBehavior, mood, age) => {
    const first = scene('A', [actor('Ann', { properties: { mood: 'calm' } })], {
      properties: { leavingSceneBehavior, enteringSceneBehavior },
    });
    const visit = await TestVisit.begin(experience([first, scene('B')]));
    Object.assign(visit.find('Ann'), { mood: 'angry', age: 9 });

    await visit.enter('B');
    await visit.enter('A');
    expect([visit.find('Ann').mood, visit.find('Ann').age]).toEqual([mood, age]);
  });

  it('finds the items that it names in another part of the JSON', async () => {
    // B names the item by a string, and its record is found in A. Each scene builds its own
    // element from it, hence two.
    const scenes = [scene('A', [actor('Shared')]), scene('B', ['Shared'])];
    const visit = await TestVisit.begin(experience(scenes));
    await visit.enter('B');
    expect(visit.findAll('Shared')).toHaveLength(2);
  });
});

describe("the experience's layers", () => {
  const hiding = (...names: string[]) => ({
    excludedExperienceLayers: names.map((name) => ({ layerRef: bindingTo(name) })),
  });

  it('show where a scene does not hide them, and move with the scene that has them alone', async () => {
    // Both scenes hide Sea, so it never shows, and both show Sand. Gone matches no layer and must
    // be passed over.
    const json = experience(
      [scene('A', [], hiding('Logo', 'Sky', 'Gone', 'Sea')), scene('B', [], hiding('Sea', 'Menu'))],
      {
        backgroundLayers: [layer('Sky'), layer('Sea'), layer('Sand')],
        foregroundLayers: [layer('Logo'), layer('Menu')],
      },
    );
    const visit = await TestVisit.begin(json);
    const { experience: played } = visit;
    const shown = () =>
      namesOf([...played.currentBackgroundLayers, ...played.currentForegroundLayers]);
    expect(shown()).toEqual(['Sand', 'Menu']);

    // Menu shows only in A and leaves with it; Sky and Logo show only in B and enter with it. Sand
    // moves with neither. The lists run from back to front, with the scene between background and
    // foreground layers.
    const { leaving, entering } = played.getAllAnimationSources(played.scenes[0], played.scenes[1]);
    expect(namesOf(leaving.map(({ parent }) => parent))).toEqual(['A', 'Menu']);
    expect(namesOf(entering.map(({ parent }) => parent))).toEqual(['Sky', 'B', 'Logo']);

    played.goToNext(transition('CrossFade', 1));
    await visit.clock.advance(500);
    // Halfway, a layer is drawn if at least one of the two scenes shows it, which leaves out Sea
    // alone.
    expect(shown()).toEqual(['Sky', 'Sand', 'Logo', 'Menu']);
    await visit.clock.settle();
    expect(shown()).toEqual(['Sky', 'Sand', 'Logo']);
    // JSON.stringify throws on circular references, so playing must not have tied the records into
    // a cycle.
    expect(() => JSON.stringify(json)).not.toThrow();
  });
});

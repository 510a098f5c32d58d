/*
 * Runs whole slide shows against a test clock and compares what happened, and in which second,
 * with an expected timeline. Before each test a fresh visit, stage and timeline are made, and
 * hooks are set that note moves and starting media. A test then opens a show from records, lets
 * time pass with until, and interferes by touches or actions in between. Both until and
 * announcements empty what they read, so the order of these calls matters, and a call may serve
 * only to discard what came before.
 */
import type { ConfigurationValues, ElementConfiguration } from '../../core/element-json/records';
import '../../runtime/containers/group';
import { VisualAssetContainer } from '../../runtime/containers/visual-asset-container';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { experience, scene } from '../../testing/element-records';
import { type TestClip, TestSlideShow } from '../../testing/types/test-slide-show';
import type { TestStage } from '../../testing/test-stage';
import { TestVisit, actor } from '../../testing/test-visit';
import { AutoscrollManager } from './autoscroll-manager';
import { EAutoscrollDelayMode, EAutoscrollEndBehavior } from './enumerations';

const text = (name: string) => actor(name);

/** Eight seconds long. */
function clip(name: string, properties?: ConfigurationValues): ElementConfiguration {
  return { type: 'TestClip', name, properties, container: {} };
}

function group(name: string, ...items: ElementConfiguration[]): ElementConfiguration {
  return { type: 'Group', name, items, container: {} };
}

/** Waits 10 s at first, 5 s on each item and 30 s after a touch. */
function slides(
  name: string,
  items: ElementConfiguration[],
  properties?: ConfigurationValues,
): ElementConfiguration {
  // The given properties are spread last, so a test can replace these types or switch autoscroll
  // off.
  const autoscrollAutoplayMediaTypes = ['TestClip', 'Collection'];
  return {
    type: 'TestSlideShow',
    name,
    items,
    properties: { autoscroll: true, autoscrollAutoplayMediaTypes, ...properties },
    container: {},
  };
}

const abc = () => ['a', 'b', 'c'].map(text);

let visit: TestVisit;
let stage: TestStage;
let show: TestSlideShow;
let start: number;
/** "<second> <item that is moved to>" and "<second> <medium> plays". */
let timeline: string[];

beforeEach(() => {
  visit = new TestVisit();
  stage = visit.stage;
  start = stage.clock.now;
  timeline = [];
  // Seconds are rounded, so that small delays within a second do not show in the expected texts.
  const note = (event: string) =>
    timeline.push(`${Math.round((stage.clock.now - start) / 1000)} ${event}`);
  // The spy sits on the prototype, so nested slide shows are noted too. It replaces the method
  // instead of calling through, and the index it gets counts from 1.
  const moves = vi.spyOn(TestSlideShow.prototype, 'raiseReachedIndex');
  moves.mockImplementation(function (this: TestSlideShow, index) {
    note(this.visibleItems[index - 1].name);
  });
  const { triggers } = stage;
  // Puts a push of its own on this one array to see lines as they arrive: "film: Playing" is noted
  // as "film plays". The line must still be stored, since announcements reads it later.
  triggers.push = (line) => {
    if (line.endsWith(': Playing')) {
      note(line.replace(': Playing', ' plays'));
    }
    return Array.prototype.push.call(triggers, line);
  };
  // The prototype outlives the test, so without this the spy would reach into the next one.
  onTestFinished(() => {
    moves.mockRestore();
  });
});

async function open(items: ElementConfiguration[], properties?: ConfigurationValues) {
  show = await stage.add<TestSlideShow>(slides('show', items, properties), VisualAssetContainer);
}

/** What has happened from the last look until that second. */
async function until(second: number): Promise<string> {
  // The target is counted from the start and not from the last call: until(12) and then until(20)
  // advances by 8 s. The extra 400 ms take in what is due in that second, but nothing of the next.
  await stage.clock.advance(start + second * 1000 + 400 - stage.clock.now);
  return timeline.splice(0).join(', ');
}

function find<T extends KorvelElement = TestClip>(name: string): T {
  return show.findItemByName(name) as T;
}

/**
 * Needs the container type that open passes to the stage.
 */
function touch(): void {
  (show.container as VisualAssetContainer).activityDetected('user');
}

function announcements(): string[] {
  // Keeps only lines of the outer show, so nested ones must have another name. The case is ignored
  // because both autoscrollActivated and isAutoscrolled have to match.
  return stage.triggers
    .splice(0)
    .flatMap((line) => /^show: (\w*autoscroll\w*)$/i.exec(line)?.[1] ?? []);
}

describe('left alone', () => {
  const stop = { autoscrollEndBehavior: EAutoscrollEndBehavior.Stop };
  const jump = { autoscrollEndBehavior: EAutoscrollEndBehavior.JumpToStart };
  const twoClips = () => group('both', clip('one'), clip('two'));

  // The times add up from the delays in slides and the 8 s of a clip. With the film in the middle:
  // 10 s of first delay, 8 s of film until 18, 5 s of c until 23, 5 s of a until 28. With the
  // broken nested clip, b comes at 10 + 5 + 5 = 20, and in the next run at 25 + 5 + 5 = 35.
  it.each<[string, ElementConfiguration[], ConfigurationValues, string]>([
    ['goes back and forth', abc(), {}, '10 b, 15 c, 20 b, 25 a, 30 b, 35 c, 40 b'],
    [
      'goes round when it loops',
      abc(),
      { isLoopingCollection: true },
      '10 b, 15 c, 20 a, 25 b, 30 c, 35 a, 40 b',
    ],
    ['stops at its end when told so', abc(), stop, '10 b, 15 c'],
    [
      'waits for media, which it alone starts',
      [text('a'), clip('film', { isAutoplay: true }), text('c')],
      jump,
      '10 film, 10 film plays, 18 c, 23 a, 28 film, 28 film plays, 36 c',
    ],
    [
      'gives media of other types only the display time',
      [text('a'), clip('film')],
      { ...stop, autoscrollAutoplayMediaTypes: [] },
      '10 film',
    ],
    [
      'plays the media of an item in turn, and back again on the way back',
      [text('a'), twoClips()],
      {},
      '10 both, 10 one plays, 18 two plays, 26 one plays, 34 a, 39 both, 39 one plays',
    ],
    [
      'moves on when a medium loops',
      [clip('film', { isLoop: true }), text('b'), text('c')],
      stop,
      '10 film plays, 18 b, 23 c',
    ],
    [
      'repeats its only medium',
      [clip('film')],
      {},
      '10 film plays, 18 film plays, 26 film plays, 34 film plays',
    ],
    [
      'keeps its only medium looping',
      [clip('film', { isLoop: true })],
      {},
      '10 film plays, 18 film plays, 26 film plays, 34 film plays',
    ],
    [
      'shows a medium that fails for the display time, round after round',
      [text('a'), clip('broken', { isBroken: true }), text('c')],
      jump,
      '10 broken, 15 c, 20 a, 25 broken, 30 c, 35 a, 40 broken',
    ],
    [
      'lets a nested collection run to its last item, each time from its first',
      [slides('inner', [text('x'), text('y')]), text('b')],
      jump,
      '15 y, 20 b, 25 inner, 25 x, 30 y, 35 b, 40 inner, 40 x',
    ],
    [
      'gets past a nested collection of one item, each time after its medium',
      [slides('inner', [clip('film')]), text('b')],
      jump,
      '15 film plays, 23 b, 28 inner, 33 film plays',
    ],
    [
      'gives the broken medium of a nested collection its time in each run',
      [slides('inner', [clip('broken', { isBroken: true })]), text('b')],
      jump,
      '20 b, 25 inner, 35 b, 40 inner',
    ],
  ])('%s', async (_, items, properties, expected) => {
    await open(items, properties);
    expect(await until(40)).toBe(expected);
  });

  // The first failure, at 10 s, still gets the display time of 5 s; the second, at 15 s, ends it.
  // The looks at 14 and 15 lie on both sides of that moment.
  it('gives up when all it has is a medium that fails twice in a row', async () => {
    await open([clip('broken', { isBroken: true })]);
    await until(14);
    expect(announcements()).toEqual(['autoscrollActivated', 'isAutoscrolled']);
    await until(15);
    expect(announcements()).toEqual(['autoscrollDeactivated']);
    expect(stage.clock.waitingTimers).toBe(0);
  });

  it("prolongs its first delay to the item's own time, and waits out any delay", async () => {
    // 3e6 s are 3e9 ms, more than the 2147483647 ms that a single setTimeout can wait.
    await open(abc(), { autoscrollFirstTimeDelay: 3, autoscrollItemDuration: 3e6 });
    const ownTime = { useCollectionAutoscrollDuration: false, autoscrollDisplayDuration: 8 };
    // These are set after the show has started and still count: b comes at 8 s instead of 3 s.
    Object.assign(find('a').container!, ownTime);
    await until(7);
    expect(announcements()).toEqual(['autoscrollActivated']);
    expect(await until(3e6 + 8)).toBe('8 b, 3000008 c');
    expect(announcements()).toEqual(['isAutoscrolled']);
  });

  it('runs for a day: every item is shown, nothing stands still, nothing piles up', async () => {
    const minute = { autoscrollItemDuration: 60 };
    const inner = slides('inner', [text('x'), clip('inner film', { isLoop: true })], minute);
    await open([clip('film'), inner, text('text')], minute);
    // Collects the counts of each hour as text. If one had grown or shrunk, the set would end with
    // more than one entry.
    const holdings = new Set<string>();
    for (let hour = 1; hour <= 24; hour++) {
      const events = (await until(hour * 3600)).split(', ');
      // The bounds of the hour are added to the events, so that a standstill at its beginning or
      // end is measured as well.
      const seconds = [(hour - 1) * 3600, ...events.map((event) => parseInt(event)), hour * 3600];
      const waits = seconds.slice(1).map((second, index) => second - seconds[index]);
      // The longest regular wait is the display time of 60 s; one more second allows for the
      // rounding.
      expect(Math.max(...waits)).toBeLessThanOrEqual(61);
      // Without their seconds and as a set, the events show that each name occurs at least once in
      // the hour, and no other.
      expect(new Set(events.map((event) => event.replace(/^\d+ /, '')))).toEqual(
        new Set(['film', 'film plays', 'inner', 'x', 'inner film', 'inner film plays', 'text']),
      );
      // Timers are compared apart from the rest, since their number depends on whether a medium
      // happens to play on the hour.
      const { timers, ...others } = stage.countHoldings();
      // A playing medium has one to follow it, and one in the stand-in player.
      expect(timers).toBeLessThanOrEqual(2);
      holdings.add(JSON.stringify(others));
    }
    expect(holdings.size).toBe(1);
    await stage.remove(show);
    expect(stage.clock.waitingTimers).toBe(0);
    expect(AutoscrollManager.getContextFromId(show)).toBeUndefined();
  });
});

describe('with a visitor', () => {
  it('pauses until the last touch is long enough ago, and tells its views', async () => {
    await open(abc());
    const states: string[] = [];
    show.subscribeToAutoscrollStateChangedEvent((_, state) => states.push(state));
    expect(AutoscrollManager.hasAutoscrollBeenInitialized(show)).toBe(false);
    await until(12);
    expect(AutoscrollManager.hasAutoscrollBeenInitialized(show)).toBe(true);
    announcements();
    // The second touch, at 20 s, restarts the wait of 30 s, hence c at 50 s. It announces no
    // second pause, because the show is paused already.
    touch();
    await until(20);
    touch();
    expect(await until(51)).toBe('50 c');
    expect(announcements()).toEqual(['autoscrollPaused', 'isAutoscrolled']);
    expect(states).toEqual(['Playing', 'Paused', 'Playing']);
  });

  // The film has played from 10 to 12.4 s when it is touched; it goes on at 42.4 s with the
  // remaining 5.6 s, so b comes at 48 s. In the nested case 30 s of pause are followed by 5 s of
  // display, from 16.4 to 51.4 s.
  it.each([
    ['a medium', clip('film'), 12, '42 film plays, 48 b'],
    ['a nested collection', slides('inner', [text('x'), text('y')]), 16, '51 b'],
  ])('goes on with %s where a touch has paused it', async (_, item, second, expected) => {
    await open([item, text('b')]);
    await until(second);
    touch();
    expect(await until(52)).toBe(expected);
  });

  it('counts a medium that she has started as a touch, up to its end', async () => {
    // 100 s of film and then the 30 s after a touch make 130.
    await open([clip('film', { seconds: 100 }), text('b')]);
    find('film').play(true);
    expect(await until(131)).toBe('0 film plays, 130 b');
  });
});

describe('when actions interfere', () => {
  const nested = () => slides('inner', [clip('film'), text('y')]);

  // The number is the second of the interference, the last text the first event after it. Some
  // cases pop the timeline to drop the event that they cause themselves. A stopped film leaves 5 s
  // of display, 12 + 5 = 17; a paused one counts as a touch, 12 + 30 = 42. Once the film is
  // removed, b has taken its place, so c is next.
  it.each<[string, ElementConfiguration, number, () => unknown, string]>([
    ['its medium is stopped', clip('film'), 12, () => find('film').stop(), '17 b'],
    ['its medium is paused', clip('film'), 12, () => find('film').pause(), '42 film plays'],
    ['its medium is removed', clip('film'), 12, () => show.removeSource(find('film')), '17 c'],
    [
      'its medium is hidden',
      clip('film', { pauseWhenHidden: false }),
      12,
      () => find('film').setInheritedProperty('isShown', false),
      '17 b',
    ],
    [
      'a medium is started and stopped in a pause',
      clip('film'),
      2,
      () => [touch(), find('film').play(), find('film').stop(), timeline.pop()],
      '32 film plays',
    ],
    [
      'a medium is started and removed in a pause',
      clip('film'),
      2,
      () => [touch(), find('film').play(), show.removeSource(find('film')), timeline.pop()],
      '32 c',
    ],
    ['a nested medium is paused', nested(), 17, () => find('film').pause(), '52 film plays'],
    [
      'a nested collection is switched off',
      slides('inner', [text('x'), text('y')]),
      12,
      () => find<TestSlideShow>('inner').stopAutoscroll(),
      '17 b',
    ],
    [
      'it is moved away from a nested collection',
      nested(),
      17,
      () => [show.goToNext(), timeline.pop()],
      '22 c',
    ],
  ])('goes on when %s', async (_, item, second, interfere, next) => {
    await open([item, text('b'), text('c')]);
    await until(second);
    interfere();
    expect((await until(60)).split(', ')[0]).toBe(next);
  });

  // The mode decides only the first delay; the next move follows after the usual 5 s. From c, the
  // last item, the way leads back over b to a.
  it.each([
    [EAutoscrollDelayMode.Immediately, 0],
    [EAutoscrollDelayMode.AfterDisplayItemDuration, 5],
    [EAutoscrollDelayMode.AfterInactivityDelay, 30],
  ])('starts %s, also from its last item', async (mode, second) => {
    await open(abc(), { autoscroll: false, selectedIndex: 3 });
    show.startAutoscroll(mode);
    expect(await until(second + 5)).toBe(`${second} b, ${second + 5} a`);
  });

  it('lets go of its items when it is switched off, and takes them again', async () => {
    await open([nested(), text('b')]);
    await until(17);
    const film = find('film');
    const inner = find<TestSlideShow>('inner');
    show.toggleAutoscroll();
    expect(film.playableState).toBe('Stopped');
    expect(inner.autoscrollScope.resultingValue).toBe('');
    expect(show.internalTriggers?.map(({ trigger }) => trigger)).not.toContain('LastItemReached');
    expect(await until(20)).toBe('');
    // Switching the nested collection off and on around the restart must not enter it twice in the
    // playlists.
    inner.stopAutoscroll();
    show.toggleAutoscroll();
    inner.startAutoscroll();
    const { playlists } = AutoscrollManager.getContextFromId(show)!;
    expect([...playlists]).toEqual([[inner.korvelId, [inner]]]);
    // The restart at 20 s waits the first delay of 10 s, and x then gets its 5 s.
    expect(await until(35)).toBe('35 film plays');
  });

  it('keeps count of the time waited when its delays change, and the date too', async () => {
    await open(abc());
    await until(12);
    announcements();
    // A changed date must not disturb the waiting. With b shown since 10 s, the new duration of 10
    // s ends at 20 s and not at 22 s.
    stage.clock.setDate(new Date('2015-01-01'));
    show.autoscrollItemDuration = 10;
    show.autoscrollAfterInteractionDelay = 60;
    expect(await until(21)).toBe('20 c');
    expect(announcements()).toEqual([]);
  });
});

it.each<[string, (isInSight: boolean) => unknown]>([
  ['hidden', (isInSight) => visit.find('Lobby layer').setInheritedProperty('isShown', isInSight)],
  ['in a scene that is left', (isInSight) => visit.enter(isInSight ? 'Lobby' : 'Hall')],
])('rests while it is %s, and comes back after a pause', async (_, setInSight) => {
  // This test does not call open, so the variable show is not set here and neither find nor touch
  // can be used. The record is still named show, as announcements looks for that name.
  const lobby = scene('Lobby', [slides('show', [clip('film'), text('b')])]);
  visit.build(experience([lobby, scene('Hall')]));
  await until(12);
  await setInSight(false);
  expect(await until(100)).toBe('');
  expect(stage.clock.waitingTimers).toBe(0);
  expect(announcements().at(-1)).toBe('autoscrollDeactivated');
  await setInSight(true);
  // Back in sight at 100 s, it waits 30 s and then plays the rest of the film, about 6 s of 8.
  expect(await until(137)).toBe('130 film plays, 136 b');
});

it.each([
  [true, ['Video', 'Audio', 'YouTube', 'Ken Burns Effect', 'MeshModel']],
  [false, ['Audio', 'MeshModel']],
])('with the usual types %s, plays %j', async (autoscrollAutoplayMedia, types) => {
  // One of these belongs to the usual types and one does not: the switch adds the usual ones in
  // front, without naming Audio twice.
  const autoscrollAutoplayMediaTypes = ['Audio', 'MeshModel'];
  await open([clip('film')], { autoscrollAutoplayMediaTypes, autoscrollAutoplayMedia });
  expect(show.autoscrollAutoplayMediaTypes).toEqual(types);
  expect(find('film').autoscrollDisabledAutoplayTypes.resultingValue).toEqual(types);
});

/*
 * Checks how the state, position, triggers and autoscroll reports of a medium follow from commands
 * and from its player's events. A film element made of the source and playable behaviors runs on a
 * test stage, with a fake player that logs its commands and whose time stands still unless it is
 * set. The tests set that time, move the stage's clock on so that the element notices it, and then
 * compare commands, triggers and state. Stage and player are made anew before each test.
 */
import { Asset } from '../../core/declaration/asset';
import { ServiceRegistry } from '../../core/declaration/service-registry';
import type { ConfigurationValues } from '../../core/element-json/records';
import { Time } from '../../core/values/time';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { TestStage } from '../../testing/test-stage';
import type { AutoscrollReceiver } from '../autoscroll/autoscroll-receiver';
import type { PlayableElement } from './playable-element';
import { PlayableBehavior } from './playable-behavior';
import { SourceBehavior } from './source-behavior';

/**
 * Merges with the class of the same name and so gives its type the members of both behaviors,
 * which the class doesn't extend.
 */
interface Film extends SourceBehavior, PlayableBehavior {}
@Asset({ name: 'TestFilm', behaviors: [SourceBehavior, PlayableBehavior] })
class Film extends KorvelElement {
  static override readonly className: string = 'Film';
}

class TestPlayer implements PlayableElement {
  readonly handlesLoopedTrigger = false;
  readonly commands: string[] = [];
  isBroken = false;
  private time = 0;
  /**
   * One listener for each event: a second one would replace the first, which is enough as a single
   * PlayableListeners follows the player.
   */
  private readonly listeners = new Map<string, () => void>();

  constructor(private duration = 60) {}

  tell(event: 'ready' | 'ended' | 'error'): void {
    this.listeners.get(event)?.();
  }

  /**
   * Three while an element follows the player, none once it has let go of it.
   */
  get listenerCount(): number {
    return this.listeners.size;
  }

  /**
   * Moves the time as playing would, without leaving a seek among the commands.
   */
  reach(seconds: number): void {
    this.time = seconds;
  }

  getCurrentTime = () => this.time;
  getDuration = () => this.duration;
  /**
   * Rests on the last command that is no seek: after 'play' and 'seek 0' it still plays, and with
   * no command at all it is paused.
   */
  isPaused = () => this.commands.filter((command) => !command.startsWith('seek')).at(-1) !== 'play';
  setCurrentTime = (seconds: number) => {
    this.time = seconds;
    this.commands.push(`seek ${seconds}`);
  };
  play = () => {
    // Thrown before the command is logged, so a failed start leaves no 'play' behind.
    if (this.isBroken) {
      throw new Error('broken');
    }
    this.commands.push('play');
  };
  pause = () => void this.commands.push('pause');
  stop = () => void this.commands.push('stop');
  listenIsReadyEvent = (listener: () => void) => void this.listeners.set('ready', listener);
  unlistenIsReadyEvent = () => void this.listeners.delete('ready');
  listenToEndedEvent = (listener: () => void) => void this.listeners.set('ended', listener);
  unlistenToEndedEvent = () => void this.listeners.delete('ended');
  listenToErrorEvent = (listener: () => void) => void this.listeners.set('error', listener);
  unlistenToErrorEvent = () => void this.listeners.delete('error');
}

let stage: TestStage;
let player: TestPlayer;

beforeEach(() => {
  stage = TestStage.open();
  player = new TestPlayer();
});

/** A film with its view, of which a minute has been loaded. */
async function show(properties?: ConfigurationValues): Promise<Film> {
  const film = await stage.add<Film>({
    type: 'TestFilm',
    name: 'film',
    properties: { source: 'film.mp4', ...properties },
    container: {},
  });
  // The player's ready event makes the film take over its duration, 60 seconds unless a test has
  // made another player.
  film.playableElement = player;
  player.tell('ready');
  return film;
}

/** What an autoscroll would hear; `answer` is how it takes a report. */
function recordAutoscroll(answer?: (report: string) => void): string[] {
  const heard: string[] = [];
  const manager: Partial<AutoscrollReceiver> = {
    registerPlayable: (_, scope) => void heard.push(`in ${scope}`),
    unregisterPlayable: (_, scope) => void heard.push(`out of ${scope}`),
    notifyPlayableItemVisibility: (_scope, _playable, isShown) =>
      void heard.push(isShown ? 'shown' : 'hidden'),
    notifyPlayableItemState: (_scope, _playable, report) => {
      // Noted before the answer is given, so that reports caused by the answer come after this
      // one.
      heard.push(report);
      answer?.(report);
    },
  };
  // Only the lookup of the autoscroll is replaced. Other names still reach the registry's own
  // method, which needs its `this` back because it was taken off the object.
  const { getService } = ServiceRegistry;
  ServiceRegistry.getService = (name) =>
    name === 'AutoscrollManager' ? manager : getService.call(ServiceRegistry, name);
  // The registry is shared, so without this later tests would find the manager as well.
  onTestFinished(() => {
    ServiceRegistry.getService = getService;
  });
  return heard;
}

it('goes on where it was paused, and starts over after its end', async () => {
  const film = await show();
  film.play();
  expect(film).toMatchObject({ playableState: 'Playing', playedUrl: 'film.mp4' });
  film.pause();
  film.togglePlayPause();
  player.tell('ended');
  expect(film).toMatchObject({ playableState: 'Stopped', playedUrl: undefined });
  film.play();
  film.stop();
  // Both the first start and the one after the end seek to 0. The start after the pause doesn't,
  // since pausing clears _shouldPlayFromZero. The final stop has a command but no trigger.
  expect(player.commands).toEqual(['seek 0', 'play', 'pause', 'play', 'seek 0', 'play', 'stop']);
  expect(stage.triggers).toEqual(
    ['Playing', 'Paused', 'Playing', 'Ended', 'Playing'].map((trigger) => `film: ${trigger}`),
  );
});

it.each([
  [true, 'Playing'],
  [false, 'Stopped'],
])('when rewound, with autoplay %s, is then %s', async (isAutoplayOnRewind, state) => {
  const film = await show({ isAutoplayOnRewind });
  film.play();
  player.reach(30);
  // The film has to learn of second 30 first. Otherwise it would still believe itself at 0 and
  // skip the seek, and without autoplay the player would stay at 30.
  await stage.clock.advance(500);
  film.rewind();
  expect(film.playableState).toBe(state);
  expect(player.getCurrentTime()).toBe(0);
  expect(stage.triggers).toContain('film: Rewound');
});

it('moves to whole seconds, and not past its end', async () => {
  const film = await show();
  // 75 is cut to the duration of 60. The next two values also come to second 60, so there is one
  // seek and one trigger for all three.
  film.currentTime = 75;
  film.currentTime = '00:01:00.7';
  film.setTimeline(film.duration);
  expect(film.currentTime.totalSeconds).toBe(60);
  expect(player.commands).toEqual(['seek 60']);
  expect(stage.triggers).toEqual(['film: ReachedTime']);
});

// Each list holds the player's times at looks half a second of clock apart. A clear fall is a new
// run: 59.6 to 0.4 is one, 3 to 0.2 and 4.2 to 1.1 are two, while the slip from 5 to 4.95 is none.
it.each([
  ['comes to its end', 60, [59.6, 0.4, 0.9], 1],
  ['is one second long', 1, [0, 0.5, 0.1], 1],
  ['plays on', 60, [0, 0.5, 1], 0],
  ['plays four times as fast', 5, [1, 3, 0.2, 2.2, 4.2, 1.1], 2],
  ['wavers', 60, [0, 5, 4.95, 5.5], 0],
])('which %s, loops as often as it begins again', async (_, duration, times, loops) => {
  // Has to be replaced before show(), which hands this variable's player to the film.
  player = new TestPlayer(duration);
  const film = await show({ isLoop: true });
  film.play();
  for (const time of times) {
    player.reach(time);
    await stage.clock.advance(500);
  }
  expect(stage.triggers.filter((trigger) => trigger === 'film: Looped')).toHaveLength(loops);
});

it('does not loop when it is moved back, or starts from its beginning', async () => {
  const film = await show({ isLoop: true });
  film.play();
  player.reach(30);
  await stage.clock.advance(500);
  // The time falls from 30 to 10 here and from 20 to 0 below, but both times through movePlayer,
  // which makes the watch forget the position it would compare with.
  film.currentTime = 10;
  await stage.clock.advance(500);
  player.reach(20);
  await stage.clock.advance(500);
  // Setting the time has cleared this flag; with it, play() seeks to 0 although the film is
  // already playing.
  film._shouldPlayFromZero = true;
  film.play();
  await stage.clock.advance(500);
  expect(stage.triggers).not.toContain('film: Looped');
});

it('starts where it was told to before anything of it was known, but not behind its end', async () => {
  const film = await stage.add<Film>({
    type: 'TestFilm',
    properties: { source: 'film.mp4', currentTime: 20 },
  });
  expect(film.currentTime.totalSeconds).toBe(20);
  film.playableElement = player;
  player.tell('ready');
  film.play();
  // Nothing is sought when the player arrives. The wanted second waits for play(), and is sought
  // then because the player stands at 0, more than a second away.
  expect(player.commands).toEqual(['seek 20', 'play']);

  film.stop();
  // With the duration unknown, 100 is not cut when it is set. The ready event then brings the 60
  // seconds and cuts it.
  film._isDurationKnown = false;
  film.setTimeline(Time.fromSeconds(100));
  player.tell('ready');
  expect(film.currentTime.totalSeconds).toBe(60);
});

it('does not loop while it is still being loaded', async () => {
  const film = await stage.add<Film>({ type: 'TestFilm', properties: { isLoop: true } });
  film.playableElement = player;
  film.play();
  await stage.clock.advance(5000);
  // This film was given no name, so nothing stands before the colon.
  expect(stage.triggers).toEqual([': Playing']);
});

it.each([NaN, 60])('keeps its place while another view loads it, of %d seconds', async (length) => {
  const film = await show({ isLoop: true });
  film.play();
  player.reach(12);
  await stage.clock.advance(500);
  // The new player stands at 0 and doesn't tell that it is ready, so its time may be taken neither
  // for the film's position nor for a new run after second 12.
  film.playableElement = new TestPlayer(length);
  await stage.clock.advance(5000);
  expect(film.currentTime.totalSeconds).toBe(12);
});

it('waits while it is hidden', async () => {
  const film = await show({ isAutoplay: true });
  const showAgain = () => {
    film.setInheritedProperty('isShown', false);
    const hiddenState = film.playableState;
    film.setInheritedProperty('isShown', true);
    return [hiddenState, film.playableState];
  };
  // Not yet played, it starts by autoplay on being shown.
  expect(showAgain()).toEqual(['Stopped', 'Playing']);
  expect(showAgain()).toEqual(['Paused', 'Playing']);
  // A pause that was asked for outlasts hiding and showing, since the last play() has cleared
  // _pausedWhenHidden.
  film.pause();
  expect(showAgain()).toEqual(['Paused', 'Paused']);
});

it('tells that the visitor is busy while it plays what the visitor started', async () => {
  const film = await show();
  const activityDetected = vi.fn();
  Object.assign(film.container!, { activityDetected });
  film.play(true);
  // A view that follows the player does not know who started it.
  film.play(null);
  await stage.clock.advance(1000);
  film.stop();
  film.play();
  // One call comes with the change to Playing and two more within the second that follows.
  // play(null) changes no state and adds none. stop() forgets the visitor, so the last play() is
  // silent.
  expect(activityDetected.mock.calls).toEqual([['playing'], ['playing'], ['playing']]);
});

it('fails with its player', async () => {
  const film = await show();
  player.isBroken = true;
  film.play();
  expect(film.playableState).toBe('Error');
  player.isBroken = false;
  film.play();
  player.tell('error');
  expect(film.playableState).toBe('Error');
  // The trigger belongs to the second play(). The first threw before its trigger was reached, and
  // errors raise none.
  expect(stage.triggers).toEqual(['film: Playing']);
});

it('keeps the autoscroll informed of itself', async () => {
  const heard = recordAutoscroll();
  const film = await show();
  // There is no scope yet, so nobody hears of this start.
  film.play();
  film.setInheritedProperty('autoscrollScope', '1-2');
  film.setInheritedProperty('autoscrollScope', '1-3');
  // The film is already playing, so this brings no report; the pause after it is the first change
  // to be heard.
  film.playForAutoscroll();
  film.pauseForAutoscroll();
  film.playForAutoscroll();
  // Hiding pauses the film before its visibility is told, hence 'paused' before 'hidden'.
  film.setInheritedProperty('isShown', false);
  await stage.remove(film);
  expect(heard).toEqual([
    'in 1-2',
    'in 1-3',
    'out of 1-2',
    'paused',
    'playing',
    'paused',
    'hidden',
    'out of 1-3',
  ]);
  expect(player.listenerCount).toBe(0);
});

it('plays on when the autoscroll answers its end by starting it again', async () => {
  const film = await show();
  const heard = recordAutoscroll((report) => {
    // This answer runs inside handleEnd. play() sees that and goes through Stopped silently, so
    // 'playing' is heard a second time and 'stopped' not at all.
    if (report === 'ended') {
      film.playForAutoscroll();
    }
  });
  film.setInheritedProperty('autoscrollScope', '1-2');
  film.play();
  player.tell('ended');
  expect(heard).toEqual(['in 1-2', 'playing', 'ended', 'playing']);
  expect(film.playableState).toBe('Playing');
  await stage.clock.advance(500);
  player.reach(3);
  await stage.clock.advance(500);
  expect(film.currentTime.totalSeconds).toBe(3);
});

it('leaves its start to an autoscroll that starts media of its type', async () => {
  const film = await show({ isAutoplay: true });
  const seen = [film.canAutoplay];
  // The type alone is not enough: without a scope there is no autoscroll to leave the start to.
  film.setInheritedProperty('autoscrollDisabledAutoplayTypes', ['TestFilm']);
  seen.push(film.canAutoplay);
  film.setInheritedProperty('autoscrollScope', '1-2');
  seen.push(film.canAutoplay);
  expect(seen).toEqual([true, true, false]);
});

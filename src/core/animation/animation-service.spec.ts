/*
 * Plays animations on a test clock and compares the members with the values expected at chosen
 * moments. Plain objects serve for timing, interruption and pauses; a `Watchable` shows how
 * declared members with their own types and listeners take part. The promise of `animate` resolves
 * whether an animation completes, is replaced, is stopped or loses its object, so the tests use
 * the listener's flag to tell these ends apart.
 */
import { TestClock } from '../../testing/test-clock';
import { InternalProperty, Property } from '../declaration/property';
import { Watchable } from '../observation/watchable';
import { Color, SolidColor } from '../values/color';
import type { AnimationConfiguration } from './animation-configuration';
import { AnimationService } from './animation-service';
import { ERepeatBehavior, ETweeningTypes } from './enumerations';

/** A whole number of display frames, so that every run ends exactly at its last frame. */
const runDuration = 1.6;

let clock: TestClock;

beforeEach(() => {
  clock = TestClock.install();
});

/**
 * With these defaults the member goes forth once and stays: `AutoReverse` turns back only for a
 * further run or a reset.
 */
function configure(changes: Partial<AnimationConfiguration> = {}): AnimationConfiguration {
  return {
    duration: runDuration,
    tweeningTypes: ETweeningTypes.Linear,
    runningCount: 1,
    repeatBehavior: ERepeatBehavior.AutoReverse,
    delayBeforeRepeat: 0,
    resetAtEnd: false,
    ...changes,
  };
}

describe('plays', () => {
  const { SetStartValue } = ERepeatBehavior;
  // As long as a run, so a full rest fills two steps. In 'twice, resting at the start' the second
  // phase comes back, waits 800 ms, and waits 800 ms again as its next iteration runs backwards:
  // hence three zeros in a row.
  const rest = { delayBeforeRepeat: runDuration };

  // The member goes from 0 to 10. Its values at each half of a run, until the animation ends:
  it.each<[string, Partial<AnimationConfiguration>, number[]]>([
    ['once', {}, [0, 5, 10]],
    ['once, and rests at the target', rest, [0, 5, 10, 10, 10]],
    ['in no time', { duration: 0, resetAtEnd: true, runningCount: 3 }, [10]],
    ['three times, going back between', { runningCount: 3 }, [0, 5, 10, 5, 0, 5, 10, 5, 0, 5, 10]],
    ['there and back', { resetAtEnd: true }, [0, 5, 10, 5, 0]],
    ['there, rests and back', { ...rest, resetAtEnd: true }, [0, 5, 10, 10, 10, 5, 0]],
    ['twice, resting at the start', { ...rest, runningCount: 2 }, [0, 5, 10, 5, 0, 0, 0, 5, 10]],
    [
      'there and back twice, resting at the start',
      { ...rest, runningCount: 2, resetAtEnd: true },
      [0, 5, 10, 5, 0, 0, 0, 5, 10, 5, 0, 0],
    ],
    [
      'twice from the start, and returns to it',
      { repeatBehavior: SetStartValue, runningCount: 2, resetAtEnd: true },
      [0, 5, 10, 5, 0],
    ],
  ])('%s', async (_, changes, expected) => {
    const object = { x: 0 };
    const ended = AnimationService.animate(object, configure(changes), { x: 10 });
    // The first frame shows the start value, or already the target when the duration is 0.
    await clock.frame();
    const seen = [Math.round(object.x)];
    while (seen.length < expected.length) {
      await clock.advance((runDuration * 1000) / 2);
      seen.push(Math.round(object.x));
    }
    // The row with two returns ends in one more 0, since the start delay of its last phase is
    // played again, at the end, by the backward iteration.
    expect(seen).toEqual(expected);
    await clock.complete(ended, 0.1);
    expect(object.x).toBe(expected.at(-1));
  });

  it('without end', async () => {
    const object = { x: 0 };
    // One above the largest safe integer, and so the lowest count that is taken as endless.
    const endless = configure({ runningCount: 2 ** 53 });
    void AnimationService.animate(object, endless, { x: 10 });
    await clock.advance(60_000);
    expect(AnimationService.getAnimations(object, 'x')).toHaveLength(1);
    AnimationService.stopAnimationsForElement(object);
  });
});

describe('ends', () => {
  it('when another animation of the same member begins, which goes on from there', async () => {
    const object = { opacity: 0, height: 0 };
    const heard: unknown[] = [];
    const listen = (name: string) => (isInterrupted: boolean) => heard.push([name, isInterrupted]);
    const first = AnimationService.animate(object, configure(), { opacity: 1 }, listen('first'));
    void AnimationService.animate(object, configure(), { height: 100 }, listen('height'));
    // The run counts from the first frame: 16 ms until then and 800 ms of 1600 make exactly half.
    await clock.advance(816);
    expect(object.opacity).toBe(0.5);

    const second = AnimationService.animate(object, configure(), { opacity: 0 }, listen('second'));
    await first;
    expect(heard).toEqual([['first', true]]);
    // The new animation starts from the value reached, not from the old target 1.
    await clock.frame();
    expect(object.opacity).toBe(0.5);

    await clock.complete(second);
    expect(object).toEqual({ opacity: 0, height: 100 });
    // `height` ends undisturbed, because only an animation of the same member is replaced.
    expect(heard.slice(1)).toEqual([
      ['height', false],
      ['second', false],
    ]);
    expect(AnimationService.getAnimations(object, 'opacity')).toEqual([]);
    await clock.settle();
    // With nothing left to animate, no further frame may be requested.
    expect(clock.requestedFrames).toBe(0);
  });

  // In an animation with two phases, at its rest between them.
  it.each([
    ['stopped', AnimationService.stopAnimationsForElement, [true]],
    ['disposed', AnimationService.deleteAnimationsForDisposedElement, []],
  ])('for good when its object is %s', async (_, end, expected) => {
    const object = { x: 0 };
    const heard: boolean[] = [];
    // The first phase goes forth and back in 3200 ms. The rest of 10 s is split into a waiting
    // phase of 5 s and a start delay of 5 s, so the pause at 4000 ms falls into the waiting phase.
    const configuration = configure({ runningCount: 3, delayBeforeRepeat: 10, resetAtEnd: true });
    const ended = AnimationService.animate(object, configuration, { x: 10 }, (isInterrupted) => {
      heard.push(isInterrupted);
    });
    await clock.advance(4000);
    AnimationService.pauseAnimationsForElement(object);
    await clock.advance(20_000);
    expect(object.x).toBe(0);
    expect(heard).toEqual([]);

    // The methods come from the table detached from their class, so `call` gives them back their
    // `this`.
    end.call(AnimationService, object);
    await ended;
    // Must have no effect: the phases still to come ended along with the animation.
    AnimationService.resumeAnimationsForElement(object);
    await clock.advance(20_000);
    expect(object.x).toBe(0);
    // A stop reports an interruption once; disposal resolves the promise but tells the listener
    // nothing.
    expect(heard).toEqual(expected);
  });

  it('when a listener stops it at the last value of its first phase', async () => {
    const box = new Box();
    box.size = 0;
    // `size` notifies synchronously, so the stop arrives during the write of the last value,
    // before the second phase has begun.
    box.subscribeToPropertyChanged('size', (size: number) => {
      if (size === 10) {
        AnimationService.stopAnimationsForElement(box);
      }
    });
    const configuration = configure({ runningCount: 2, delayBeforeRepeat: 1 });
    await clock.complete(AnimationService.animate(box, configuration, { size: 10 }));
    // Half a run later, a second phase that had started regardless would have brought the size
    // down to about 5.
    await clock.advance(800);
    expect(box.size).toBe(10);
  });

  it('later when it was paused', async () => {
    const object = { x: 0 };
    const ended = AnimationService.animate(object, configure(), { x: 10 });
    await clock.advance(816);
    AnimationService.pauseAnimationsForElement(object);
    await clock.advance(5000);
    // Paused time does not count: the value stays at 5, and the other half of the run follows
    // after the resumption.
    expect(object.x).toBe(5);
    AnimationService.resumeAnimationsForElement(object);
    await clock.complete(ended, 1);
    expect(object.x).toBe(10);
  });
});

class Box extends Watchable {
  /**
   * Takes a plain number but reads as an object, so an animation has to find its start value in
   * `localValue`.
   */
  @Property({ propagatingMethod: (local: number, inherited: number) => local + inherited })
  orientation!: { localValue: number } | number;

  @Property({ type: Color })
  color!: SolidColor | string;

  @InternalProperty({ notifyChangesSync: true })
  size!: number;
}

it('animates declared members, also while a listener fails', async () => {
  const box = new Box();
  box.orientation = 90;
  // Opaque black, with the alpha first. Halfway to 255, 100, 0 the channels are 127.5, 50 and 0,
  // and the first is rounded to 128.
  box.color = '#ff000000';
  box.size = 0.1;
  box.subscribeToPropertyChanged('size', () => {
    // Thrown at changes of `size`, which shares its animation with `orientation`; the latter has
    // to reach its values all the same.
    throw new Error('broken listener');
  });
  const back = configure({ repeatBehavior: ERepeatBehavior.SetStartValue, resetAtEnd: true });
  const members = { orientation: 180, size: 0.7 };
  const ended = AnimationService.animate(box, back, members);
  const colored = AnimationService.animate(box, configure(), { color: 'rgba(255, 100, 0, 1)' });
  await clock.advance(816);
  expect(box.orientation).toMatchObject({ localValue: 135 });
  expect(String(box.color)).toBe('rgba(128, 50, 0, 1)');
  await clock.complete(Promise.all([ended, colored]));
  // The reset brings back 90, the value from before the animation, rather than the target 180.
  expect(box.orientation).toMatchObject({ localValue: 90 });
  expect(String(box.color)).toBe('rgba(255, 100, 0, 1)');
});

it('goes from the first value of a pair exactly to the second', async () => {
  const object = { scale: 1 };
  const ended = AnimationService.animate(object, configure(), { scale: [0.8, 0.1] });
  // The first value of the pair is set at once, before any frame.
  expect(object.scale).toBe(0.8);
  await clock.complete(ended);
  // Adding the whole difference to 0.8 would give 0.09999999999999998, so the exact comparison
  // needs the target itself as the last value.
  expect(object.scale).toBe(0.1);
});

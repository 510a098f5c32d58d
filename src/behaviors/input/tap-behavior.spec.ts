/*
 * Checks that a tap, a double tap and a gesture run the configured actions of the element they are
 * raised on, or else of its parent. A poster with actions for both taps hangs on a wall with
 * actions for gestures and taps, and what they say is gathered in one story.
 */
import { Asset } from '../../core/declaration/asset';
import { TestActor, say } from '../../testing/types/test-actor';
import { TestStage } from '../../testing/test-stage';
import { GestureDetectedBehavior } from './gesture-detected-behavior';
import { TapBehavior, isTapBehavior } from './tap-behavior';

interface Poster extends TapBehavior, GestureDetectedBehavior {}
@Asset({ name: 'TestPoster', behaviors: [TapBehavior, GestureDetectedBehavior] })
class Poster extends TestActor {
  static override readonly className = 'Poster';
}

it('tells where it was touched, and its parent when it has no use for that', async () => {
  const stage = TestStage.open();
  const story = TestActor.listen();
  const poster = await stage.add<Poster>({
    type: 'TestPoster',
    korvelId: 1,
    name: 'poster',
    triggers: [
      { trigger: 'Tapped', actions: [say(1, 'player://trigger/x')] },
      { trigger: 'DoubleTapped', actions: [say(1, 'player://trigger/yInAsset')] },
    ],
  });
  const swiped = { trigger: 'GestureDetected', actions: [say(2, 'player://trigger/gestureName')] };
  const tapped = { trigger: 'Tapped', actions: [say(2, 'tapped')] };
  poster.parent = await stage.add({
    type: 'TestActor',
    korvelId: 2,
    name: 'wall',
    triggers: [swiped, tapped],
  });

  // Eight different numbers show which place a parameter name reads: x gives the first, 1, and
  // yInAsset the last, 8.
  poster.raiseTap(1, 2, 3, 4, 5, 6, 7, 8, null);
  poster.raiseDoubleTap(1, 2, 3, 4, 5, 6, 7, 8, null);
  // The poster has no action for gestures, so the wall answers; its "tapped" stays out of the
  // story because the poster used both taps.
  poster.raiseGestureDetected('DirectionW');
  await stage.clock.settle();
  expect(story).toEqual(['poster: 1', 'poster: 8', 'wall: DirectionW']);
  expect([poster, poster.parent, null].map(isTapBehavior)).toEqual([true, false, false]);
});

/*
 * Checks transitions on two real containers while the test moves the clock by hand. Each test
 * starts a transition, advances the time to a telling moment and compares the poses; where it then
 * completes the transition, both containers must be back in their first state.
 */
import type { TransitionConfiguration } from '../../core/animation/transition-configuration';
import { Time } from '../../core/values/time';
import { actor } from '../../testing/test-visit';
import { TestStage } from '../../testing/test-stage';
import { ExperienceContainer } from './experience-container';
import { TransitionAnimator } from './transition-animator';

/**
 * An orientation of 7 differs from every value that a plan sets, so it shows whether the former
 * one is restored. `toEqual` treats a missing key as undefined, so `zIndex` has to be undefined
 * again too.
 */
const atRest = { left: '0px', top: '0px', opacity: 1, scale: 1, yRotation: 0, orientation: 7 };

function poseOf(container: ExperienceContainer) {
  const { left, leftUnit, top, topUnit, opacity, scale, yRotation, zIndex } = container;
  const orientation = container.orientation.localValue;
  const place = { left: `${left}${leftUnit}`, top: `${top}${topUnit}` };
  return { ...place, opacity, scale, yRotation, orientation, zIndex };
}

async function setUp() {
  const stage = TestStage.open();
  const add = async (name: string) => {
    const record = actor(name, { container: { orientation: 7 } });
    return (await stage.add(record, ExperienceContainer)).container as ExperienceContainer;
  };
  return { clock: stage.clock, first: await add('First'), second: await add('Second') };
}

/** It takes 100 frames. */
function transition(name: string, direction = 'none', isInverted = false): TransitionConfiguration {
  return { name, direction, isInverted, duration: Time.fromSeconds(1.6) };
}

// Each row ends with the expected poses of the outgoing and the incoming container halfway, at the
// mean of start and end. For the card stack from right to left, `left` runs from 0 to -75 and so
// passes -37.5, while the orientation passes -12.5.
describe('a transition', () => {
  it.each([
    ['Wipe', 'none', false, { opacity: 0.5 }, { opacity: 0.5 }],
    ['Slide', 'LeftToRight', false, { left: '50%' }, { left: '-50%' }],
    ['Slide', 'BottomToTop', false, { top: '-50%' }, { top: '50%' }],
    ['ZoomIn', 'none', false, { scale: 1.5, opacity: 0.5 }, { scale: 0.5, opacity: 0.5 }],
    ['ZoomOut', 'none', false, { scale: 0.5 }, { scale: 1.5 }],
    ['Flip', 'LeftToRight', false, { yRotation: 90 }, { yRotation: -90 }],
    ['Flip', 'TopToBottom', false, { yRotation: -90 }, { yRotation: 90 }],
    [
      'CardStack',
      'RightToLeft',
      false,
      { left: '-37.5%', top: '7.5%', orientation: -12.5, opacity: 0.5, zIndex: 1 },
      { orientation: 0, opacity: 1, zIndex: 0 },
    ],
    [
      'CardStack',
      'BottomToTop',
      true,
      { opacity: 1, zIndex: 0 },
      { left: '7.5%', top: '-37.5%', orientation: 12.5, opacity: 0.5, zIndex: 1 },
    ],
  ])('%s %s (inverted: %s) passes its middle and leaves no trace', async (...row) => {
    const [name, direction, isInverted, ...middle] = row;
    const { clock, first, second } = await setUp();

    const configuration = transition(name, direction, isInverted);
    const completion = TransitionAnimator.animateTransition([first], [second], configuration);
    await clock.frame();
    await clock.advance(800);
    // Compares only the members named in the row, whereas the check at the end compares the whole
    // pose.
    expect([first, second].map(poseOf)).toMatchObject(middle);

    await clock.complete(completion);
    expect([first, second].map(poseOf)).toEqual([atRest, atRest]);
  });

  it('through black shows nothing of the second screen until the first is gone', async () => {
    const { clock, first, second } = await setUp();
    const opacities = () => [first.opacity, second.opacity];

    void TransitionAnimator.animateTransition([first], [second], transition('BlackFade'));
    // Holds before any frame, because the starting poses are set synchronously within the call.
    expect(opacities()).toEqual([1, 0]);
    await clock.frame();
    await clock.advance(400);
    expect(opacities()).toEqual([0.5, 0]);
    await clock.advance(800);
    // Each side has 0.8 seconds, so the second one is now about halfway. With a precision of 0,
    // `closeTo` accepts any difference below 0.5.
    expect(opacities()).toEqual([0, expect.closeTo(0.5, 0)]);
  });

  it('that interrupts another one has the containers to itself, and brings back the first values', async () => {
    const { clock, first, second } = await setUp();
    const cards = () => transition('CardStack', 'LeftToRight');

    void TransitionAnimator.animateTransition([first], [second], cards());
    await clock.advance(800);
    const back = TransitionAnimator.animateTransition([second], [first], cards());
    // 2000 ms have passed since the first transition began, so its 1600 are over. Had its end
    // reset the containers, the unit would be pixels again.
    await clock.advance(1200);
    expect(poseOf(second)).toMatchObject({ left: expect.stringMatching(/%$/), zIndex: 1 });

    await clock.complete(back);
    expect([first, second].map(poseOf)).toEqual([atRest, atRest]);
  });

  it('in a random direction says which one it took', async () => {
    const configuration = transition('Slide', 'Random');
    // Without containers there is nothing to animate, so this completes without the clock.
    await TransitionAnimator.animateTransition([], [], configuration);
    expect(configuration.direction).toMatch(/^(LeftToRight|RightToLeft|TopToBottom|BottomToTop)$/);
  });
});

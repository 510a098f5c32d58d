/*
 * Runs a clock with timer settings through a visit on a simulated clock and compares which timers
 * tick in a given span. Each test calls begin first, which fills the shared visit and box, and
 * then lets time pass with ticksWithin.
 */
import type { ContainerConfiguration } from '../../core/element-json/records';
import type { BaseAssetContainer } from '../../runtime/containers/base-asset-container';
import { bindingTo, call, experience, on, scene } from '../../testing/element-records';
import { actor, TestVisit } from '../../testing/test-visit';

const timer = (korvelId: number, interval?: unknown, numberOfTicks?: unknown) => ({
  korvelId,
  interval,
  numberOfTicks,
});

let visit: TestVisit;
let box: BaseAssetContainer;

async function begin(container: ContainerConfiguration): Promise<void> {
  // Each tick makes the clock say the identifier of its timer, so a run can be read as a row of
  // digits.
  const clock = actor('Clock', {
    container,
    triggers: [on('TimerHasElapsed', call('Clock', 'say', { words: 'player://trigger/timerId' }))],
  });
  // The Yard is empty and serves as the place to go when the Hall has to be left.
  visit = await TestVisit.begin(experience([scene('Hall', [clock]), scene('Yard')]));
  box = visit.find('Clock').container as BaseAssetContainer;
}

/** The identifiers of the timers that tick in the next seconds. */
async function ticksWithin(seconds: number): Promise<string> {
  await visit.clock.advance(seconds * 1000);
  // Taking the lines out of the story makes each call report only the ticks since the last one.
  return visit.story.splice(0).join('').replaceAll('Clock: ', '');
}

// In eleven seconds, timer 1 ticks at 2 and 4 and timer 0 at 3, 6 and 9, which gives "10100" in
// the last row. No ticks still means one, because a timer counts a tick before it compares.
it.each([
  ['as often as it is set to', [timer(1, 2, 3)], '111'],
  ['once for no ticks', [timer(1, 2, 0)], '1'],
  ['without end when no number is given', [timer(1, 2)], '11111'],
  ['never without an interval', [timer(1, undefined, 3)], ''],
  ['apart from the other timers', [timer(1, 2, 2), timer(0, 3, 3)], '10100'],
])('ticks %s', async (_, timerTriggersConfiguration, ticks) => {
  await begin({ timerTriggersConfiguration });
  expect(await ticksWithin(11)).toBe(ticks);
});

// Sixty days are 5,184,000,000 milliseconds, more than the 2,147,483,647 that a browser timer can
// hold. The ticks fall on days 60 and 120, and the second is the last.
it('waits out an interval that is too long for the timers of the page', async () => {
  const days = 24 * 3600;
  await begin({ timerTriggersConfiguration: [timer(1, 60 * days, 2)] });
  expect(await ticksWithin(59 * days)).toBe('');
  expect(await ticksWithin(2 * days)).toBe('1');
  expect(await ticksWithin(200 * days)).toBe('1');
});

it('stops while hidden or in another scene, and then counts from zero', async () => {
  await begin({ timerTriggersConfiguration: [timer(1, 2, 3)] });
  expect(await ticksWithin(5)).toBe('11');
  box.isShown.localValue = false;
  expect(await ticksWithin(9)).toBe('');
  box.isShown.localValue = true;
  // Two ticks again, at 2 and 4 seconds; a count that went on from before would leave only one of
  // the three.
  expect(await ticksWithin(5)).toBe('11');
  await visit.enter('Yard');
  expect(await ticksWithin(9)).toBe('');
  await visit.enter('Hall');
  expect(await ticksWithin(9)).toBe('111');
});

// The container stays hidden throughout, and a reload of the current scene does not count as a
// return.
it('starts in a hidden container on a return to its scene, not on the first visit', async () => {
  await begin({ isShown: false, timerTriggersConfiguration: [timer(1, 2, 1)] });
  expect(await ticksWithin(5)).toBe('');
  visit.experience.currentScene?.reload();
  expect(await ticksWithin(5)).toBe('');
  await visit.enter('Yard');
  await visit.enter('Hall');
  expect(await ticksWithin(5)).toBe('1');
});

it('starts when a bound interval arrives', async () => {
  await begin({ timerTriggersConfiguration: [timer(1, bindingTo('Clock', 'mood'), 2)] });
  expect(await ticksWithin(5)).toBe('');
  // The bound text becomes an interval of three seconds, so one tick falls within the next five
  // and the second, due at six, does not.
  visit.find('Clock').mood = '3';
  expect(await ticksWithin(5)).toBe('1');
});

it('takes up settings that come late, and waits for them once however often it is visited', async () => {
  await begin({});
  const revisit = async () => {
    await visit.enter('Yard');
    await visit.enter('Hall');
    return visit.stage.countHoldings();
  };
  // The two round trips run one after the other, so equal counts mean that the second left nothing
  // more behind.
  expect(await revisit()).toEqual(await revisit());
  box.timerTriggersConfiguration = [timer(1, 2, 1)];
  expect(await ticksWithin(5)).toBe('1');
});

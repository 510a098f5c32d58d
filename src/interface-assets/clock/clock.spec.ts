/*
 * Exercises the clock against a simulated time that begins on Monday 2 March 2026 at 10:00 UTC.
 * The cases cover zones, languages, trigger arguments, changes of the device's own zone and the
 * reuse of formatters. Those that replace `Intl.DateTimeFormat` restore it when the test ends, as
 * the spy would otherwise reach into later tests.
 */
import { onTestFinished } from 'vitest';
import { call, on } from '../../testing/element-records';
import { useTimeZone } from '../../testing/test-agent';
import { TestStage } from '../../testing/test-stage';
import { actor } from '../../testing/test-visit';
import { TestActor } from '../../testing/types/test-actor';
import { Clock } from './clock';

async function create(properties = {}) {
  const stage = TestStage.open();
  const asset = await stage.add<Clock>({ type: Clock.className, name: 'it', properties });
  return { stage, asset };
}

it('shows the time of its zone from the start, midnight as 0', async () => {
  const { asset } = await create({ timezone: 'Pacific/Honolulu' });
  // Honolulu is ten hours behind UTC, hence midnight. Hands pointing straight up read 270, because
  // angles count from 3 o'clock.
  expect(asset).toMatchObject({
    hours: 0,
    hoursInAngle: 270,
    minutesInAngle: 270,
    shortTime: '00:00',
    date: 'Monday 3/2/26',
    year: 2026,
    monthString: 'March',
  });
});

it('follows another zone and language at the next tick, and stands still while paused', async () => {
  const { stage, asset } = await create();
  asset.setTimezone('+13:00');
  asset.setLanguage('ar-EG');
  asset.setAmPm(true);
  await stage.clock.advance(1000);
  // The zone is at 23:00, which is 11 on a twelve-hour clock. The numbers must come out right
  // although this language writes other digits.
  expect(asset).toMatchObject({ hours: 11, dayNum: 2, year: 2026, monthString: 'مارس' });
  asset.pause();
  await stage.clock.advance(5000);
  expect(asset.seconds).toBe(1);
});

it('tells the whole instant with each new time', async () => {
  const stage = TestStage.open();
  const story = TestActor.listen();
  await stage.add(actor('Guide'));
  const say = call('Guide', 'say', { words: 'player://trigger/iso8601' });
  await stage.add({ type: Clock.className, triggers: [on('timeChanged', say)] });
  await stage.clock.advance(1000);
  expect(story.at(-1)).toMatch(/^Guide: \d{4}-\d\d-\d\dT\d\d:\d\d:\d\d\.\d{3}Z$/);
});

it('follows the device when its time zone is set right during play', async () => {
  await useTimeZone('America/New_York');
  const { stage, asset } = await create();
  // New York is five hours behind UTC on this date, and Tokyo nine ahead, so 10:00 UTC reads 5 and
  // then 19.
  expect(asset).toMatchObject({ hours: 5, shortTime: '05:00' });
  await useTimeZone('Asia/Tokyo');
  await stage.clock.advance(1000);
  expect(asset).toMatchObject({ hours: 19, shortTime: '19:00' });
});

it('makes no formatter at a tick that needs none', async () => {
  const { stage, asset } = await create();
  // Set up after the first tick, which has to make formatters.
  const spy = vi.spyOn(Intl, 'DateTimeFormat');
  onTestFinished(() => spy.mockRestore());
  // Fifty seconds stay within the same minute, so the device's zone is not asked for again either.
  await stage.clock.advance(50_000);
  expect([asset.seconds, spy.mock.calls.length]).toEqual([50, 0]);
});

// The third case crosses midnight backwards: 10:00 less eleven hours is 23:00 on the day before.
it.each([
  ['00:00', { hours: 10, dayNum: 2, shortTime: '10:00' }],
  ['+05:30', { hours: 15, minutes: 30, shortTime: '15:30' }],
  ['-11:00', { hours: 23, dayNum: 1, shortTime: '23:00' }],
])('takes the offset %s for a zone, on engines too that know none', async (timezone, readings) => {
  // Taken before the spy is in place; the replacement would otherwise call itself without end.
  const { DateTimeFormat } = Intl;
  // It has to be a `function`, since an arrow function cannot be called with `new`.
  const spy = vi.spyOn(Intl, 'DateTimeFormat').mockImplementation(function (languages, options) {
    if (options?.timeZone?.includes(':')) {
      throw new RangeError('Invalid time zone specified');
    }
    return new DateTimeFormat(languages, options);
  });
  onTestFinished(() => spy.mockRestore());
  const { asset } = await create({ timezone });
  expect(asset).toMatchObject(readings);
});

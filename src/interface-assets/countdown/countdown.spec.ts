/*
 * Drives the countdown with a clock that the test moves by hand, through a pause and a reset, and
 * through a change of minutes in mid-run.
 */
import { TestStage } from '../../testing/test-stage';
import { Countdown } from './countdown';

async function create(properties = {}) {
  const stage = TestStage.open();
  const asset = await stage.add<Countdown>({ type: Countdown.className, name: 'it', properties });
  return { stage, asset };
}

it('runs down to zero through a pause, and returns to its first values', async () => {
  const { stage, asset } = await create({ seconds: 3 });
  asset.start();
  await stage.clock.advance(500);
  asset.pause();
  await stage.clock.advance(10_000);
  asset.start();
  await stage.clock.advance(100);
  // The pause at 500 ms keeps 2,500 ms and the ten idle seconds cost nothing, so 2,400 ms are left
  // here.
  expect(asset.formattedSeconds).toBe('02');
  await stage.clock.advance(3000);
  expect([asset.totalSeconds, stage.clock.waitingTimers]).toEqual([0, 0]);
  asset.reset();
  expect(String(asset.time)).toBe('00:00:03');
});

it('moves its end while it runs, and leaves the days out of the totals', async () => {
  const { stage, asset } = await create({ seconds: 30, days: 1 });
  asset.start();
  asset.setMinutes(2);
  await stage.clock.advance(500);
  // Two minutes more make 150 s besides the day; half a second later 149.5 are left, cut to 149.
  expect(asset).toMatchObject({ days: 1, minutes: 2, seconds: 29, totalSeconds: 149 });
});

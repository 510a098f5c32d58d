/*
 * Checks with a simulated clock that time spent paused is not counted and that a set time becomes
 * the new starting point.
 */
import { TestStage } from '../../testing/test-stage';
import { Chronometer } from './chronometer';

async function create(properties = {}) {
  const stage = TestStage.open();
  const asset = await stage.add<Chronometer>({
    type: Chronometer.className,
    name: 'it',
    properties,
  });
  return { stage, asset };
}

it('counts on from where it was paused or set', async () => {
  const { stage, asset } = await create();
  asset.start();
  await stage.clock.advance(65_700);
  asset.pause();
  await stage.clock.advance(5000);
  // The last tick fell at 65 seconds, so the further 700 ms are dropped: 65 / 60 is 1.0833 and 65
  // / 3600 is 0.0181.
  expect(asset).toMatchObject({
    formattedMinutes: '01',
    seconds: 5,
    totalMinutes: 1.0833,
    totalHours: 0.0181,
  });
  asset.start();
  await stage.clock.advance(1000);
  expect(asset.totalSeconds).toBe(66);
  asset.setTime('00:90:00');
  await stage.clock.advance(1000);
  expect(String(asset.time)).toBe('01:30:01');
});

/*
 * Checks with a fixed random value how the actions redraw the output and which triggers they
 * raise.
 */
import { TestStage } from '../../testing/test-stage';
import { RandomNumberGenerator } from './random-number-generator';

async function create(properties = {}) {
  const stage = TestStage.open();
  const asset = await stage.add<RandomNumberGenerator>({
    type: RandomNumberGenerator.className,
    name: 'it',
    properties,
  });
  return { stage, asset };
}

it('draws the nearest step when a setting changes', async () => {
  const { stage, asset } = await create({ maximum: 10 });
  const random = vi.spyOn(Math, 'random').mockReturnValue(0.95);
  // Zero is already the minimum, so this raises nothing.
  asset.setMinimum(0);
  // A random value of 0.95 lies 9.5 into the range, which is 1.58 steps of 6; rounded to 2 steps
  // that makes 12.
  asset.setAccuracy(6);
  random.mockRestore();
  expect([asset.output, stage.triggers]).toEqual([
    12,
    ['it: accuracyChanged', 'it: outputChanged'],
  ]);
});

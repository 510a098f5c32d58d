/*
 * Takes one counter with limits 0 and 100 through its actions in a single run, so each expectation
 * builds on the count that the steps before it left.
 */
import { TestStage } from '../../testing/test-stage';
import { SimpleCounter } from './simple-counter';

async function create(properties = {}) {
  const stage = TestStage.open();
  const asset = await stage.add<SimpleCounter>({
    type: SimpleCounter.className,
    name: 'it',
    properties,
  });
  return { stage, asset };
}

it('stays within its limits, tells of changes only, and starts again when a limit changes', async () => {
  const { stage, asset } = await create({ coerceValue: true, initialValue: -4 });
  asset.add(150);
  asset.addOne();
  expect([asset.count, stage.triggers.length]).toEqual([100, 1]);
  asset.setMaxValue(50);
  expect(asset.count).toBe(0);
  // NaN counts as off, so the count may fall below 0; the empty text then adds 0.
  asset.setCoerceValue(NaN);
  asset.subtractOne();
  asset.add('' as never);
  expect(asset.count).toBe(-1);
});

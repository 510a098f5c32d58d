/*
 * Shows that initial properties alone leave the output false although 1, 2, 3 are in order, and
 * that an action is needed to evaluate them.
 */
import { TestStage } from '../../testing/test-stage';
import { ThreeValueComparison } from './three-value-comparison';

async function create(properties = {}) {
  const stage = TestStage.open();
  const asset = await stage.add<ThreeValueComparison>({
    type: ThreeValueComparison.className,
    name: 'it',
    properties,
  });
  return { stage, asset };
}

it('evaluates for actions only, and tells of changed results only', async () => {
  const { stage, asset } = await create({ operator: 'LessThan', inputA: 1, inputB: 2, inputC: 3 });
  expect(asset.output).toBe(false);
  asset.setInputC(4);
  // The inputs differ, so it evaluates, but the result is true again and raises nothing.
  asset.setInputs(2, 3, 4);
  expect(stage.triggers).toEqual(['it: outputChanged', 'it: outputIsTrue']);
});

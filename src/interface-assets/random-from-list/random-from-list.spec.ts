/*
 * Checks that a change of the list draws a new output, while an item the list already holds
 * changes nothing.
 */
import { TestStage } from '../../testing/test-stage';
import { RandomFromList } from './random-from-list';

async function create(properties = {}) {
  const stage = TestStage.open();
  const asset = await stage.add<RandomFromList>({
    type: RandomFromList.className,
    name: 'it',
    properties,
  });
  return { stage, asset };
}

it('draws from its list, twice for a new item and not for a known one', async () => {
  const { stage, asset } = await create({ possibilities: 'a;b', separator: 'semicolon' });
  expect(['a', 'b']).toContain(asset.output);
  asset.addItemInPossibilities('c');
  asset.addItemInPossibilities('a');
  // Both triggers come from adding 'c', which is written as 'a;b;' and then as 'a;b;c'. The draw
  // that filled the output at creation is not among them.
  expect([asset.possibilities, stage.triggers.length]).toEqual(['a;b;c', 2]);
  asset.clearPossibilities();
  expect(asset.output).toBe('');
});

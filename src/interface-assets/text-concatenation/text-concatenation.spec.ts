/*
 * Checks that several inputs set together lead to one new output and one trigger.
 */
import { TestStage } from '../../testing/test-stage';
import { TextConcatenation } from './text-concatenation';

async function create(properties = {}) {
  const stage = TestStage.open();
  const asset = await stage.add<TextConcatenation>({
    type: TextConcatenation.className,
    name: 'it',
    properties,
  });
  return { stage, asset };
}

it('joins the changes of one frame once', async () => {
  const { stage, asset } = await create({ inputA: 'Hello', inputL: '!' });
  expect(asset.output).toBe('Hello!');
  // The nine inputs not given lose their value, so the "!" of `inputL` is gone, and the number 7
  // is joined as text.
  asset.setInputs('Room', ' ', 7);
  await stage.clock.settle();
  expect([asset.output, stage.triggers]).toEqual(['Room 7', ['it: outputChanged']]);
});

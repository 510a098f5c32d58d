import { Wrapper } from '../../core/binding/wrapper';
import { TestStage } from '../../testing/test-stage';
import { TwoValueComparison } from './two-value-comparison';

async function create(properties = {}) {
  const stage = TestStage.open();
  const asset = await stage.add<TwoValueComparison>({
    type: TwoValueComparison.className,
    name: 'it',
    properties,
  });
  return { stage, asset };
}

it('tells its result at every evaluation, also of data in a wrapper', async () => {
  const { stage, asset } = await create({ inputA: 'a', inputB: 'b' });
  const data = new Wrapper();
  data.wrappedData = 'b';
  asset.inputA = data;
  data.dispose();
  asset.setInputAInputB('c', 'c');
  expect(stage.triggers.join().replaceAll('it: ', '')).toBe(
    'inputAChanged,outputChanged,outputIsTrue,inputAChanged,inputBChanged,outputIsTrue',
  );
});

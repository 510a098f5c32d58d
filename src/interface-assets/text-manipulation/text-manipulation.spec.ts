/*
 * Runs single operations on a given text and compares text and output afterwards. Without the
 * overwrite flag the text has to stay as it was; with it, the text follows the output.
 */
import { TestStage } from '../../testing/test-stage';
import { TextManipulation } from './text-manipulation';

async function create(properties = {}) {
  const stage = TestStage.open();
  const asset = await stage.add<TextManipulation>({
    type: TextManipulation.className,
    name: 'it',
    properties,
  });
  return { stage, asset };
}

it.each<[string, string | undefined, (asset: TextManipulation) => void]>([
  ['abcdef', 'b', (asset) => asset.substring(3, 1)],
  ['abcdef', 'bcdef', (asset) => asset.substring(2, undefined)],
  ['a,b,,c', 'b', (asset) => asset.itemAt('comma', 2)],
  ['a,b,,c', undefined, (asset) => asset.itemAt('comma', 0)],
  ['hELLO  wORLD', 'Hello  World', (asset) => asset.toUpperCase('properName')],
  ['a.b', '[a][.][b]', (asset) => asset.replace('.', '[$&]')],
])('turns %j into %j, and keeps the text', async (text, output, operate) => {
  const { asset } = await create({ text });
  operate(asset);
  expect([asset.text, asset.output]).toEqual([text, output]);
});

it('overwrites the text after it has told the output', async () => {
  const { stage, asset } = await create({ text: 'a' });
  asset.concatenate('b', true);
  expect([asset.text, stage.triggers]).toEqual(['ab', ['it: outputChanged', 'it: textChanged']]);
});

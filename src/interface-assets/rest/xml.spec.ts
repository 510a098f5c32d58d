import { readXml } from './xml';

const schema = { type: 'object', properties: { item: { type: 'array', items: {} } } };

it.each<[string, unknown]>([
  [
    '<?xml version="1.0"?><n:r xmlns:n="u" zip="01200"><item>&#233;</item><item>2</item></n:r><?pi?>',
    { zip: '01200', item: ['é', 2] },
  ],
  ['<r><items><item>01200</item></items></r>', { items: { item: ['01200'] } }],
  ['<r/>', { item: [] }],
  ['Open today', 'Open today'],
])('reads %s', (text, data) => {
  expect(readXml(text, schema)).toEqual(data);
});

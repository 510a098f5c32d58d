/*
 * Tests reading XML into the shape of a schema, and decoding its bytes. The reading cases share
 * one schema with a text, a number and a list, so that they show what the schema adds: lists of
 * one item or none, and elements with attributes read as their text.
 */
import { decodeXml, readXml } from './xml';

const text = { type: 'string' };
const properties = { name: text, price: { type: 'number' }, item: { type: 'array', items: text } };
const schema = { type: 'object', properties };

it.each<[string, unknown]>([
  [
    '<?xml version="1.0"?><n:r xmlns:n="u" zip="01200"><item>&#233;</item><item>2</item></n:r><?pi?>',
    { zip: '01200', item: ['é', 2] },
  ],
  ['<r><items><item>01200</item></items></r>', { items: { item: ['01200'] } }],
  ['<r/>', { item: [] }],
  [
    '<r><name lang="fr">Thé</name><price i:nil="true"/><item id="1">a</item></r>',
    { name: 'Thé', price: '', item: ['a'] },
  ],
  ['Open today', 'Open today'],
])('reads %s', (text, data) => {
  expect(readXml(text, schema)).toEqual(data);
});

// The content type wins over the declaration, and a declared UTF-16 is ignored. An unknown label
// in the content type leads to UTF-8, not to the declared encoding.
it.each([
  ['text/xml; charset="ISO-8859-1"', 'utf-8', [0xe9]],
  ['text/xml', 'windows-1252', [0xe9]],
  ['text/xml', 'utf-16', [0xc3, 0xa9]],
  ['text/xml; charset=klingon', 'iso-8859-1', [0xc3, 0xa9]],
])('decodes %s with the declared encoding %s', (contentType, encoding, letter) => {
  const declaration = `<?xml version="1.0" encoding="${encoding}"?>`;
  const bytes = Uint8Array.from([...new TextEncoder().encode(declaration), ...letter]);
  expect(decodeXml(bytes, contentType)).toBe(`${declaration}é`);
});

// Uint16Array uses the byte order of the machine, so the mark may come out either way round. The
// decoder removes it from the result.
it('decodes a text of two bytes a letter, which says so by its first ones', () => {
  const bytes = new Uint8Array(
    Uint16Array.from('\ufeff<r>é</r>', (letter) => letter.charCodeAt(0)).buffer,
  );
  expect(decodeXml(bytes, 'text/xml')).toBe('<r>é</r>');
});

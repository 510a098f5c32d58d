/*
 * Tests how a request turns parameter values into an address, headers and a body. The helper puts
 * all values of a case at one location, so that a failing case points at the rules of that
 * location alone. Expected texts are written out in full, since the order and the escaping of each
 * character matter.
 */
import { ERestParameterLocation } from '../../core/element-json/enumerations';
import { RestRequest } from './rest-request';

const { Header, Query, Path, Body } = ERestParameterLocation;

/**
 * Each key of the values is declared as a parameter of the same name. The method is POST because a
 * GET request would give no body to look at.
 */
function request(
  location: ERestParameterLocation,
  values: Record<string, unknown>,
  isFromOutside = true,
  configurationProtocol = 'rest',
) {
  const parameters = Object.keys(values).map((name) => ({ name, location }));
  const method = {
    httpMethod: 'POST',
    methodName: 'send',
    host: 'https://a.test',
    endpoint: 'items/{Id:string}',
  };
  return new RestRequest(
    { type: 'Rest', ...method, configurationProtocol, parameters },
    new Map(Object.entries(values).map(([name, value]) => [name, { value, isFromOutside }])),
  );
}

// In the first case the slash and the escape %20 stay, while the question mark and the space are
// escaped; "$&" survives because the replacement is not read as a pattern. A refused or missing
// path value leaves the placeholder in the address.
it.each<[ERestParameterLocation, Record<string, unknown>, boolean, string]>([
  [Path, { Id: 'a/b?x $&%20' }, true, 'a/b%3Fx%20$&%20?'],
  [Path, { Id: '%2E./users' }, true, '{Id:string}?'],
  [Path, { Id: '../a?b' }, false, '../a?b?'],
  [Path, { Id: 0 }, true, '0?'],
  [Query, { a: 'R&D #1', b: undefined, On: false }, true, '{Id:string}?a=R%26D%20%231&On=false'],
  [Query, { a: '1&b=#2' }, false, '{Id:string}?a=1&b=%232'],
])('writes the address for %s %j, from outside: %s', (location, values, isFromOutside, end) => {
  expect(request(location, values, isFromOutside).url).toBe(`https://a.test/items/${end}`);
});

it.each<[Record<string, unknown>, string]>([
  [
    { 'user.name': 'Ann', 'items.0.id': '7', filter: '{"a":1}', note: '[x', gone: null },
    '{"user":{"name":"Ann"},"items":[{"id":"7"}],"filter":{"a":1},"note":"[x"}',
  ],
  [{ '0.name': 'Ann', 'constructor.prototype.x': 1 }, '[{"name":"Ann"}]'],
  [{ a: '{}', 'a.__proto__.x': 1 }, '{"a":{"__proto__":{"x":1}}}'],
])('writes the body for %j', (values, body) => {
  expect(request(Body, values).options.body).toBe(body);
});

it('writes XML, and leaves out headers without value', () => {
  expect(request(Body, { a: 'x<y' }, true, 'rest_xml').options.body).toBe(
    '<body><a>x&lt;y</a></body>',
  );
  expect(request(Header, { Key: 'k', Other: undefined }).options.headers).toEqual([['Key', 'k']]);
});

// "name" fills Name. The empty note is ignored, as Note has no value to clear, while the empty
// city replaces "Rome".
it('gives the values of a message to parameters without default, unless they are empty', () => {
  const message = request(Body, { Name: undefined, Note: undefined, City: 'Rome' });
  message.applyMessage({ name: 'player://experience/7/ApiKey', note: '', city: '' });
  expect(message.options.body).toBe('{"Name":"player://experience/7/ApiKey","City":""}');
});

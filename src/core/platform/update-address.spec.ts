import { isTrustedUpdateAddress } from './update-address';

it.each([
  ['https://elsewhere.example/8.0/player.zip', 'http://updates.lan/player.zip', true],
  ['http://updates.lan/8.0/player.zip', 'http://updates.lan/player.zip', true],
  ['http://updates.lan:81/player.zip', 'http://updates.lan/player.zip', false],
  ['http://updates.lan@evil.example/player.zip', 'http://updates.lan/player.zip', false],
  ['http://updates.example/player.zip', 'https://updates.example/player.zip', false],
  ['data:application/zip,code', 'media://updates/player.zip', false],
  ['player.zip', 'https://updates.example/player.zip', false],
])('trusts %s beside %s: %s', (address, defaultAddress, expected) => {
  expect(isTrustedUpdateAddress(address, defaultAddress)).toBe(expected);
});

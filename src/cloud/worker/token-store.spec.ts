/*
 * Runs the token store against its database tables, writing through its methods and looking at the
 * raw rows to see how a token was split. The tests share the tables of one environment, so both
 * are emptied after each.
 */
import { PlayerEnvironment } from '../../core/environment/player-environment';
import { DatabaseService } from '../../core/storage/database-service';
import { TokenStore } from './token-store';

const { Production, Integration } = PlayerEnvironment;
const { kvl, refresh } = DatabaseService.tokensDB(Production);
const createText = (length: number) => TokenStore.generateRandomWord(length);
const read = (environment = Production) =>
  Promise.all([
    TokenStore.getTokenFromDB('kvl', environment),
    TokenStore.getTokenFromDB('refresh', environment),
  ]);

afterEach(() => Promise.all([kvl.clear(), refresh.clear()]));

it('keeps tokens in pieces under keys of growing length, and replaces them whole', async () => {
  await TokenStore.setTokenInDB(createText(2000), createText(500), Production);
  const tokens = [createText(800), createText(7)];
  // Not awaited: the write takes its place in both locks at once, so the read that follows waits
  // for it.
  void TokenStore.setTokenInDB(tokens[0], tokens[1], Production);
  expect(await read()).toEqual(tokens);
  expect(await read(Integration)).toEqual(['', '']);

  const lengths = (await kvl.toCollection().primaryKeys()).map((key) => key.length);
  expect(lengths.length).toBeGreaterThan(2);
  // Pieces have at most 266 of the 800 letters, which makes at least four. A piece left over from
  // the first token would repeat a length.
  expect(lengths.sort((a, b) => a - b)).toEqual(lengths.map((_, index) => index + 5));
  expect(await refresh.toArray()).toEqual([tokens[1]]);
});

it('keeps both tokens when one of the new ones can’t be written', async () => {
  await TokenStore.setTokenInDB('session', 'refresh', Production);
  // The session table is already rewritten when splitting this value throws, so only the rollback
  // of the transaction brings 'session' back.
  const absent = undefined as unknown as string;
  await expect(TokenStore.setTokenInDB('other', absent, Production)).rejects.toThrow();
  expect(await read()).toEqual(['session', 'refresh']);
});

it('reads the account from the claims of the session token', () => {
  const sign = (claims: unknown) => `header.${btoa(JSON.stringify(claims))}.signature`;
  expect(TokenStore.readAccountInfo(sign({ sub: 'seat', userId: 'ada', exp: 60 }))).toEqual({
    licenseId: 'seat',
    userId: 'ada',
    expirationDate: new Date(60_000),
  });
  expect(TokenStore.readAccountInfo('')).toBeUndefined();
  // `null` is valid JSON, but no record of claims.
  expect(() => TokenStore.readAccountInfo(sign(null))).toThrow('Invalid token');
});

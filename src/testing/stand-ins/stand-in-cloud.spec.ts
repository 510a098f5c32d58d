import { onTestFinished } from 'vitest';
import { demoAccount, staffAccount } from '../../../dev/cloud/services/accounts';
import { deploymentSettings } from '../../core/environment/deployment-settings';
import { clearCredentials, setCredentials, signUrl } from '../../core/resources/url-signing';
import type { StoredFile } from '../../loading/conversion/stored-experience';
import { TestClock } from '../test-clock';
import { useStandInCloud } from './stand-in-cloud';

// The tests of the player prove little against a stand-in that takes whatever it is sent.
describe('the stand-in cloud', () => {
  const { prod, int } = deploymentSettings.playerApi;
  // Without a token the header reads `Bearer undefined`, which serves as the request of someone
  // who isn't signed in.
  const post = (address: string, body: object, token?: string) =>
    fetch(address, {
      method: 'POST',
      body: JSON.stringify(body),
      headers: { authorization: `Bearer ${token}`, 'korvel-access-method': 'aws-cf' },
    });
  const stored = (id: string) => ({ presentation: { id, name: id } }) as StoredFile;

  it('refuses a wrong password, and a refresh token that has served', async () => {
    useStandInCloud();
    const signIn = (pwd: string) =>
      post(`${prod}/license/login`, { userName: demoAccount.email, pwd });
    expect(await (await signIn('guess')).json()).toMatchObject({ errorCode: 1001 });
    const session = await (await signIn(demoAccount.password)).json();
    // The same session is sent twice. The first call uses up its refresh token, so the second
    // fails although the request is identical.
    expect((await post(`${prod}/license/refresh`, session)).status).toBe(200);
    expect((await post(`${prod}/license/refresh`, session)).status).toBe(400);
  });

  it('takes only a living API token of its own environment', async () => {
    const clock = TestClock.install();
    const { apiToken, licenseToken } = useStandInCloud().accounts.createSession();
    const list = async (base: string, token?: string) =>
      (await post(`${base}/experiences`, { kinds: 'MINE' }, token)).status;
    expect(await list(prod, apiToken)).toBe(200);
    // In turn: no token, a token of the wrong kind, and the right token at the other environment.
    // The 200 above shows that the request itself is in order, so each 401 is due to the token.
    expect([await list(prod), await list(prod, licenseToken), await list(int, apiToken)]).toEqual([
      401, 401, 401,
    ]);
    // One hour in milliseconds, after which the token that has just worked is refused.
    await clock.advance(3_600_000);
    expect(await list(prod, apiToken)).toBe(401);
  });

  it('gives files to their account and signature only, and dates those that changed', async () => {
    const clock = TestClock.install(new Date('2026-01-01Z'));
    const { storage, accounts } = useStandInCloud();
    storage.publish(stored('A'), { 'a b.txt': 'one', 'c.txt': 'same' });
    storage.publish(stored('B'));
    // This minute separates the two publications, so the dates below tell which file changed: `a
    // b.txt` moves to 00:01, while `c.txt` has the same text and stays at 00:00.
    await clock.advance(60_000);
    storage.publish(stored('A'), { 'a b.txt': 'other', 'c.txt': 'same' });
    const open = (account = demoAccount) =>
      post(`${prod}/experience/A`, {}, accounts.createSession(account).apiToken);
    expect((await open(staffAccount)).status).toBe(403);

    // The token's second part holds the claims in the URL-safe form of base64; `atob` needs `+`
    // and `/` instead of `-` and `_`.
    const payload: string = (await (await open()).json()).storageConfToken.split('.')[1];
    const claims = JSON.parse(atob(payload.replaceAll('-', '+').replaceAll('_', '/')));
    const base: string = claims.experienceDomain;
    setCredentials(base, claims.credentials);
    // Credentials are kept by base address outside this test, so they must be cleared for later
    // ones.
    onTestFinished(() => clearCredentials(base));
    const read = (path: string) => fetch(signUrl(base + path));
    // Lengths follow the latest texts: "other" has 5 characters, "same" has 4.
    expect((await (await read('/A/A.kvx.json')).json()).presentation.resources).toMatchObject([
      { length: 5, lastModificationDate: '2026-01-01T00:01:00.000Z' },
      { length: 4, lastModificationDate: '2026-01-01T00:00:00.000Z' },
    ]);
    expect(await (await read('/A/Files/a%20b.txt')).text()).toBe('other');
    // First an address without a signature, then a signed one for B: the credentials were handed
    // out for A and don't reach further.
    expect((await fetch(`${base}/A/Files/c.txt`)).status).toBe(403);
    expect((await read('/B/B.kvx.json')).status).toBe(403);
    await clock.advance(3_600_000);
    // Signed anew, yet with credentials that are an hour old by now.
    expect((await read('/A/Files/c.txt')).status).toBe(403);
  });
});

/*
 * Tests the service for content tokens through a signed-in worker and a simulated cloud, by asking
 * for actions as the page does. The cases look at two sides: what the page receives, and which
 * requests the cloud has seen, since sharing, renewal and change of account show only in the
 * latter. Expiry is tested by moving the clock, not by waiting.
 */
import { staffAccount } from '../../../../dev/cloud/services/accounts';
import { AgentActionType } from '../../../core/cloud/agent-action-type';
import { startSignedInWorker } from '../../../testing/signed-in-worker';
import { useWebServer } from '../../../testing/stand-ins/web-server';

const { GetHCMSManifests, GetHCMSSignedUrlForMedias, GetHCMSRefreshRate } = AgentActionType;

async function start() {
  const surroundings = await startSignedInWorker();
  const { worker, cloud, device } = surroundings;
  // The draft is there to be left out: results for this base should hold two types, Item and
  // Variant.
  cloud.contentBases.manifests.set('B1', [
    { type: 'Item', stage: 'published', key: 'bases/B1/items.json' },
    { type: 'Item', stage: 'draft', key: 'bases/B1/draft.json' },
    { type: 'Variant', stage: 'published', key: 'bases/B1/variants.json' },
  ]);
  return {
    ...surroundings,
    // Asks for base B1 and experience X1 unless `more`, spread last, says otherwise.
    ask: (action: AgentActionType, more = {}) =>
      worker.ask<Record<string, string>>(action, {
        ...device,
        baseId: 'B1',
        experienceId: 'X1',
        ...more,
      }),
    tokenRequests: () => cloud.requestsTo('/tokenforvrk').map(({ body }) => JSON.parse(body)),
  };
}

it('gives addresses that open the published manifests', async () => {
  const { cloud, ask } = await start();
  cloud.contentBases.files['bases/B1/items.json'] = '[]';
  const addresses = (await ask(GetHCMSManifests))!;
  expect(Object.keys(addresses)).toEqual(['Item', 'Variant']);
  // Opening the address shows more than comparing its text: path and signature must really lead to
  // the file.
  expect(await (await fetch(addresses['Item'])).text()).toBe('[]');
});

it('tells the life of the media signature and the refresh rate in milliseconds', async () => {
  const { cloud, clock, ask } = await start();
  // Asking for the rate fetches no token, so it is unknown until another action has brought one.
  expect(await ask(GetHCMSRefreshRate)).toBeUndefined();
  cloud.contentBases.refreshSeconds = 300;
  // From a whole second, the 200 ms below make the service round up to the next one: 1 + 3600
  // seconds of life gives 3601.
  const expires = clock.now / 1000 + 3601;
  await clock.advance(200);
  expect(await ask(GetHCMSSignedUrlForMedias)).toEqual({
    signedUrl: expect.stringMatching(`^Expires=${expires}&Policy=.+&Signature=.+&Key-Pair-Id=.+`),
    expireDelay: 3_600_000,
  });
  expect(await ask(GetHCMSRefreshRate)).toBe(300_000);
});

it('fetches one token for each experience, and another when it has expired', async () => {
  const { worker, ask, tokenRequests } = await start();
  // Asked all at once and in turns, so that calls for both experiences meet a fetch that is under
  // way for the other.
  const results = await Promise.all(
    ['X1', 'X2', 'X1', 'X2'].map((experienceId) => ask(GetHCMSManifests, { experienceId })),
  );
  expect(results.map((result) => Object.keys(result!).length)).toEqual([2, 2, 2, 2]);
  // X2 was fetched last and is the one token still held, so this call adds no request.
  await ask(GetHCMSManifests, { experienceId: 'X2' });
  expect(tokenRequests()).toEqual([{ experienceId: 'X1' }, { experienceId: 'X2' }]);
  await worker.advance(3_600_000);
  await ask(GetHCMSManifests, { experienceId: 'X2' });
  expect(tokenRequests()).toHaveLength(3);
});

it('gives an expired token up also after the device’s date was set back', async () => {
  const { clock, worker, ask } = await start();
  await ask(GetHCMSManifests);
  // Five hours back and two hours on, the clock stands three hours before the fetch. A token with
  // an hour to live then seems to have four left, more than its whole life, and has to be
  // replaced.
  clock.setDate(new Date(clock.now - 5 * 3_600_000));
  await worker.advance(2 * 3_600_000);
  expect(Object.keys((await ask(GetHCMSManifests))!)).toHaveLength(2);
});

it('reads nothing with the token of the former account', async () => {
  const { cloud, worker, ask, signIn } = await start();
  await ask(GetHCMSManifests);
  await worker.ask(AgentActionType.Logout);
  await signIn(staffAccount);
  await ask(GetHCMSManifests);
  // The `user-id` header comes from the content token itself, so it tells whose token was used for
  // each reading.
  const readers = cloud.requestsTo('/bases/B1').map(({ headers }) => headers['user-id']);
  expect(readers).toEqual(['user-demo', 'user-staff']);
});

it('fails a request without a token, and fetches anew for the next', async () => {
  const { cloud, ask } = await start();
  // Only the first request fails. The second succeeds because a failed fetch leaves nothing behind
  // that later calls would wait for.
  cloud.fail({ status: 500 }, { times: 1 });
  await expect(ask(GetHCMSManifests)).rejects.toMatch('Fail to get HCMS token');
  expect(await ask(GetHCMSManifests)).toHaveProperty('Item');
});

it.each(['unknown', '..', '../bases/B1'])('signs nothing for the base "%s"', async (baseId) => {
  const { cloud, ask } = await start();
  expect(await ask(GetHCMSManifests, { baseId })).toEqual({});
  const signature = await ask(GetHCMSSignedUrlForMedias, { baseId });
  expect(signature).toEqual({ signedUrl: '', expireDelay: 60_000 });
  // Whatever the base is called, requests to the content service must stay below `/bases/`.
  const asked = cloud.requests.filter(({ url }) => url.includes('content-api'));
  expect(asked.filter(({ path }) => !path.startsWith('/bases/'))).toEqual([]);
});

it("asks in the name of the authoring tool's user in play mode", async () => {
  const tool = useWebServer({
    'http://localhost:8000/korvel/user': '{"userId":"user-staff","licenseId":"seat-staff"}',
  });
  const { cloud, ask } = await start();
  // Put into the address as it is, this port would make "elsewhere.test" the host. The single
  // request that the tool receives on port 8000 shows that it was not used.
  const playMode = { isScrivel: true, scrivelPortNumber: '1@elsewhere.test' };
  expect(await ask(GetHCMSManifests, playMode)).toHaveProperty('Item');
  expect(tool.requests).toHaveLength(1);
  expect(new URL(cloud.requestsTo('/token_app')[0].url).search).toBe(
    '?userId=user-staff&licenseId=seat-staff&application=KorvelPresentationScrivel' +
      '&deviceKey=D1&version=7.0.0&experienceId=X1',
  );
});

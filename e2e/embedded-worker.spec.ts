/*
 * Checks the built worker that serves shared experiences outside the player: the player must not
 * load it, and a page that starts it by hand must get access to a share, to its files and to a
 * cached answer. The script is taken from `dist`, so the project has to be built first. The test
 * speaks to the worker in numbered actions, one at a time.
 */
import { readdirSync, readFileSync } from 'node:fs';
import { expect } from 'vitest';
import { deploymentSettings } from '../src/core/environment/deployment-settings';
import { it } from './support/player';
import { experience, scene } from './support/stored';

/**
 * The worker is known by a path in its code, as several files may start with `worker-`. None or
 * more than one match fails the test.
 */
function findScript(): string {
  const folder = new URL('../dist/', import.meta.url);
  const isEmbeddedWorker = (name: string) =>
    name.startsWith('worker-') &&
    readFileSync(new URL(name, folder), 'utf8').includes('/experiences/requestAccess');
  const scripts = readdirSync(folder).filter(isEmbeddedWorker);
  expect(scripts).toHaveLength(1);
  return scripts[0];
}

it('ships a worker for shared experiences, which no player loads', async ({
  page,
  play,
  cloud,
}) => {
  const script = findScript();
  const { id } = cloud.storage.publish(experience([scene('Home', [])]), { 'a.txt': 'Hello' });
  cloud.shares.all.set('S1', { experienceId: id, mode: 'view' });
  await play(experience([scene('Home', [])]));
  // Waits until the player has workers of its own. Before that the list is empty, and the next
  // check would pass without proving anything.
  await expect.poll(() => page.workers()).not.toEqual([]);
  expect(page.workers().filter((worker) => worker.url().endsWith(script))).toEqual([]);

  const host = cloud.addressOf(deploymentSettings.webApplication.int);
  const outcome = await page.evaluate(
    async ([script, address]) => {
      const worker = new Worker(script, { type: 'module' });
      const pushed: unknown[] = [];
      // Each call replaces the message handler and uses the same request id, so a call has to be
      // answered before the next is made. Messages with an event type other than 0 are no answers
      // and are kept in `pushed`.
      const ask = (action: number, params: object) =>
        new Promise<Record<string, never>>((resolve) => {
          worker.onmessage = ({ data }) =>
            data.eventType === 0 ? resolve(data.result) : pushed.push(data.result);
          worker.postMessage({ requestId: 1, data: { action, environment: 'int', params } });
        });
      await ask(0, { applicationKind: 'embedded-experience', applicationEnvironment: null });
      const params = { shareId: '/S1', deviceId: 'D1', applicationVersion: '7' };
      // The share id is passed with a leading slash, although the share is stored as `S1`.
      const access = await ask(15, { ...params, embeddingPage: 'https://museum.example/' });
      // The credentials bear the names of CloudFront's cookies, while a signed address uses them
      // without the prefix: `CloudFront-Policy` becomes `Policy`.
      const signature = `${new URLSearchParams(access['credentials'])}`.replaceAll(
        'CloudFront-',
        '',
      );
      const folder = `${access['experienceSourceDomain']}/${access['experienceId']}`;
      const file = await (await fetch(`${folder}/Files/a.txt?${signature}`)).text();

      const headers = { 'korvel-access-method': 'signed-url' };
      // Puts a fresh answer into the cache under the address of the request, for the next call to
      // find.
      await (await caches.open('player-api')).put(address, await fetch(address, { headers }));
      const cached = await ask(15, { updateFromCache: true });
      // The properties are evaluated in order, so the last two questions do not overlap either.
      return { file, cached, pushed, relay: await ask(28, {}), login: await ask(2, {}) };
    },
    [script, `${host}/experiences/requestAccess/S1`],
  );

  const access = { ok: true, experienceId: id, licensingMode: 'view' };
  expect(outcome).toMatchObject({ file: 'Hello', cached: access, pushed: [access, access] });
  expect([outcome.relay['ok'], outcome.login]).toEqual([true, {}]);
  // That of the worker, and that which filled the cache.
  const requests = cloud.requestsTo('/S1');
  // With two requests accounted for, the answer from the cache has cost none of its own.
  expect(requests).toHaveLength(2);
  expect(requests[0].headers['korvel-embed']).toBe('https://museum.example/');
});

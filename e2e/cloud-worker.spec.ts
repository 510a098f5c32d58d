/*
 * Examines the script of the cloud worker that a playing page has started: its compressed size,
 * and how further workers made from the same script answer. Both tests play an empty scene first,
 * because the address of the script is taken from the running page. The second one then sends
 * requests to fresh workers and searches the page's log for secrets.
 */
import { gzipSync } from 'node:zlib';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { demoAccount } from '../dev/cloud/services/accounts';
import { AgentActionType } from '../src/core/cloud/agent-action-type';

import { readLog } from './support/log';
import { it } from './support/player';
import { experience, scene } from './support/stored';

const { InitializeEnvironment, Login, RestoreSession, GetAccountInfo, GetExperiences } =
  AgentActionType;

/**
 * Throws while there is no worker. expect.poll takes that as a failed attempt and tries again, so
 * the tests poll first and call it directly afterwards.
 */
function findWorker(page: Page) {
  const worker = page.workers().find((candidate) => /\/worker-\w+\.js$/.test(candidate.url()));
  if (!worker) throw new Error('The page has no cloud worker.');
  return worker;
}

it('needs less than 110 kB of compressed code for its worker', async ({ page, play }) => {
  await play(experience([scene('Home', [])]));
  await expect.poll(() => findWorker(page)).toBeDefined();
  const worker = findWorker(page);
  // Has to run inside the worker, whose performance entries list the modules that it loaded
  // itself.
  const imported = await worker.evaluate(() =>
    performance.getEntries().flatMap(({ name }) => (name.endsWith('.js') ? [name] : [])),
  );
  let size = 0;
  // The set counts a file once, even if the worker's own script is among the entries too.
  for (const address of new Set([worker.url(), ...imported])) {
    size += gzipSync(await (await page.request.get(address)).body()).length;
  }
  expect(size).toBeLessThan(110_000);
});

it('keeps a session from one worker to the next, and no secret in its log', async ({
  page,
  play,
  cloud,
}) => {
  await play(experience([scene('Home', [])]));
  await expect.poll(() => findWorker(page)).toBeDefined();
  // A call makes a worker of its own, so a session that RestoreSession finds must have been kept
  // outside the worker that logged in. The next request is posted only after the answer to the
  // last, so one onmessage handler is enough.
  const askNewWorker = (...requests: [action: AgentActionType, params?: object][]) =>
    page.evaluate(
      async ({ script, requests }) => {
        const worker = new Worker(script, { type: 'module' });
        const results: unknown[] = [];
        for (const [requestId, [action, params]] of requests.entries()) {
          worker.postMessage({ requestId, data: { action, environment: 'prod', params } });
          const { data } = await new Promise<MessageEvent>((take) => (worker.onmessage = take));
          results.push(data.error ?? data.result);
        }
        return results;
      },
      { script: findWorker(page).url(), requests },
    );
  const production = { applicationKind: 'player', applicationEnvironment: 'production' };
  const { email: userName, password: pwd } = demoAccount;
  const device = { deviceId: 'D1' };

  expect(await askNewWorker([Login, { userName, pwd }])).toEqual([{ ok: true }]);
  // The date arrives as a Date because messages of workers are cloned, not turned into JSON.
  expect(
    await askNewWorker(
      [RestoreSession, device],
      [GetAccountInfo],
      [GetExperiences, { kinds: 'MINE' }],
    ),
  ).toMatchObject([
    { ok: true },
    { userMail: userName, expirationDate: expect.any(Date) },
    { ok: true, experiences: [] },
  ]);

  cloud.fail('portal');
  await askNewWorker(
    [InitializeEnvironment, production],
    [Login, { userName, pwd }],
    [RestoreSession, device],
  );
  const readText = async () => JSON.stringify(await readLog(page));
  // The failure has to be in the log first; before that, finding no password there would prove
  // little.
  await expect.poll(readText).toContain('Fail to renew the session.');
  expect(await readText()).not.toMatch(new RegExp(`${pwd}|eyJ`));
});

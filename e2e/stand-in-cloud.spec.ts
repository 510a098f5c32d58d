/*
 * Checks the local cloud that the end-to-end tests run against: the addresses built into the
 * served scripts, the renewal of a session, the failures it can be told to produce, and the
 * publishing of an example. Failures are switched on through `cloud.fail` and stay until they are
 * used up or `recover` is called, so the order of the steps within a test matters.
 */
import { expect } from 'vitest';
import { publishExample } from '../dev/cloud/node/examples';
import { deploymentSettings } from '../src/core/environment/deployment-settings';
import { it } from './support/player';

it('serves the player without an address of the real cloud', async ({ signedInPage: page }) => {
  // Scripts that load late must be in the list of resources before it is read.
  await page.waitForLoadState('networkidle');
  const scripts = await page.evaluate(() => {
    const addresses = performance.getEntriesByType('resource').map(({ name }) => name);
    const read = async (address: string) => (await fetch(address)).text();
    // The scripts are fetched again as text, because the resource entries give only their
    // addresses.
    return Promise.all(addresses.filter((address) => address.endsWith('.js')).map(read));
  });
  const { prod } = deploymentSettings.playerApi;
  expect(scripts.join().includes(`http://${new URL(prod).host}.localhost:`)).toBe(true);
  expect(scripts.join().includes(prod)).toBe(false);
  expect(scripts.join().includes('KORVEL_CLOUD_PORT')).toBe(false);
});

it('gives a page a session that the player can renew', async ({ signedInPage: page, cloud }) => {
  expect(new URL(page.url()).pathname).toBe('/dashboard');
  // Until the first request for a renewal arrives, `at(0)` is undefined and the poll goes on.
  await expect.poll(() => cloud.requestsTo('/license/refresh').at(0)?.status).toBe(200);
});

it('answers a browser, and fails it as told', async ({ page, cloud, expectedErrors }) => {
  // The browser reports failed requests as console errors, which would otherwise fail the test
  // when the page is torn down.
  expectedErrors.push(/Failed to load resource/);
  await publishExample(cloud, 'planetarium');
  const request = {
    address: `${cloud.addressOf(deploymentSettings.playerApi.prod)}/experiences`,
    token: cloud.accounts.createSession().apiToken,
  };
  // Three outcomes can be told apart: the list itself, the status of a refusal, or a text when
  // `fetch` rejects. An answer of 503 doesn't reject.
  const list = () =>
    page.evaluate(async ({ address, token }) => {
      const headers = { authorization: `Bearer ${token}` };
      try {
        const response = await fetch(address, {
          method: 'POST',
          headers,
          body: '{"kinds":"MINE"}',
        });
        return response.ok ? (await response.json()).experiences : response.status;
      } catch {
        return 'no connection';
      }
    }, request);

  cloud.fail('refuse');
  expect(await list()).toBe('no connection');
  cloud.recover();
  // Just one request fails, so the second `list()` below gets the experiences without another
  // `recover`.
  cloud.fail({ status: 503 }, { times: 1 });
  expect(await list()).toBe(503);
  const [{ name, thumbnail }] = await list();
  expect(name).toBe('Little Planetarium');
  const width = await page.evaluate(async (address) => {
    const picture = await createImageBitmap(await (await fetch(address)).blob());
    return picture.width;
  }, `${thumbnail}&w=600&vrk=1`);
  expect(width).toBe(600);
});

it('publishes the example whole, so that it plays without the cloud', async ({
  signedInPage: page,
  address,
  cloud,
  touch,
  expectedErrors,
}) => {
  const { id, files } = await publishExample(cloud, 'planetarium');
  cloud.storage.secondsPerDownload = 0.5;
  await page.evaluate(async () => void (await navigator.serviceWorker.ready));
  // The download must not depend on whether the session has been renewed by then.
  cloud.fail({ delay: 6000 }, { only: '/license/refresh', times: 1 });
  await page.goto(`${address}player?local=true&id=${id}&splashscreen=false`);
  await page.getByText('Planet puzzle').waitFor();
  const downloaded = cloud.requests.filter(({ path }) => path.includes('/Files/'));
  // Paths are counted once each, so a file that is requested repeatedly doesn't spoil the
  // comparison.
  expect(new Set(downloaded.map(({ path }) => path)).size).toBe(files.size);

  expectedErrors.push(/license\/refresh|settings|monitoring/);
  // From here on the cloud refuses connections, so what is shown must come from the device.
  cloud.fail('refuse');
  await page.goto(`${address}player?id=${id}&splashscreen=false`);
  // The way there is a path that begins with the new name of the experience.
  await touch.tap(page.getByText('Planet puzzle'));
  await page.getByText('0 of 8 in orbit').waitFor();
  // An image that hasn't loaded, or can't be decoded, has a natural width of 0.
  const countMissing = () => [...document.images].filter((image) => !image.naturalWidth).length;
  await expect.poll(() => page.evaluate(countMissing)).toBe(0);
});

/*
 * A local server offers good and bad downloads of a player package, and one device runs its update
 * service against them in turn. After each failure or cancellation the card must be empty again,
 * which is also what the next case starts from. The last update is a good one: the whole package
 * must be on the card, followed by a single reboot.
 */
import { randomBytes } from 'node:crypto';
import { readdirSync, readFileSync } from 'node:fs';
import { expect, onTestFinished } from 'vitest';
import { listen } from '../../scripts/serve.js';
import { it, type StartedDevice } from './services';

/**
 * At 300,000 bytes the package is larger than the 1000 bytes that a broken download sends and the
 * 200,000 bytes that are free in the full-disk case.
 */
const playerPackage = randomBytes(300_000);

/** The first segment of a path says how the server behaves. It becomes the deployment's own. */
async function serveUpdates({ services }: StartedDevice): Promise<string> {
  const server = await listen((path, response) => {
    const behavior = path.split('/')[1];
    response.setHeader('access-control-allow-origin', '*');
    if (behavior === 'missing') {
      response.writeHead(404).end('Not here');
    } else if (behavior === 'elsewhere') {
      // Only the host changes: localhost becomes other.localhost on the same port, and that alone
      // must get the update refused.
      const location = server.address.replace('localhost', 'other.localhost') + '8.1.0/player.zip';
      response.writeHead(302, { location }).end();
    } else if (behavior === 'cut' || behavior === 'stalled') {
      // The full length is announced but 1000 bytes are sent. After that, cut closes the
      // connection, while stalled leaves it open with no end.
      response.writeHead(200, { 'content-length': playerPackage.length });
      response.write(playerPackage.subarray(0, 1000), () => {
        if (behavior === 'cut') response.destroy();
      });
    } else if (behavior !== 'silent') {
      response.end(playerPackage);
    }
  });
  onTestFinished(server.close);
  await services.evaluate(({ deploymentSettings }, address) => {
    deploymentSettings.playerUpdates.brightSign = address;
  }, server.address);
  return server.address;
}

function listCard({ disk }: StartedDevice): string[] {
  return readdirSync(disk.locate('/storage/sd')).filter((name) => name !== 'KorvelData');
}

it('reboots once, into the whole package, whatever has gone wrong before', async ({ start }) => {
  const device = await start('brightsign');
  const { services } = device;
  const server = await serveUpdates(device);
  const update = (address: string) =>
    services.evaluate(async ({ updates }, address) => {
      const reports: unknown[] = [];
      const report = (value: unknown) => reports.push(value);
      // One callback takes both kinds of report. The first must be the version, the last the final
      // progress.
      await updates.updatePlayer(address, report, report);
      return [reports[0], reports.at(-1)];
    }, address);

  for (const [address, freeBytes, failure] of [
    [`${server}missing/player.zip`, Infinity, 'Update Player Failed : 404'],
    [`${server}cut/player.zip`, Infinity, 'Update Player Failed TypeError'],
    [`${server}elsewhere/player.zip`, Infinity, 'not trusted'],
    ['http://updates.example/8.1.0/player.zip', Infinity, 'not trusted'],
    [`${server}8.1.0/player.zip`, 200_000, 'Update Player Failed Error: ENOSPC'],
  ] as const) {
    device.disk.freeBytes = freeBytes;
    await expect(update(address)).rejects.toThrow(failure);
    expect(listCard(device)).toEqual([]);
  }
  device.disk.freeBytes = Infinity;

  for (const [behavior, files] of [
    ['silent', []],
    ['stalled', ['autorun.zip.part']],
  ] as const) {
    // Not awaited yet, because neither download would end without the cancellation. A cancelled
    // update must resolve, since a rejection would fail the test at the await below.
    const cancelled = update(`${server}${behavior}/player.zip`);
    await expect.poll(() => listCard(device)).toEqual(files);
    await services.evaluate(({ updates }) => updates.cancelUpdatePlayer());
    expect(listCard(device)).toEqual([]);
    await cancelled;
  }

  const { length } = playerPackage;
  expect(await update(`${server}8.1.0/player.zip`)).toEqual([
    '8.1.0',
    { totalDownloaded: length, totalBytes: length },
  ]);
  expect(listCard(device)).toEqual(['autorun.zip']);
  expect(readFileSync(device.disk.locate('/storage/sd/autorun.zip')).equals(playerPackage)).toBe(
    true,
  );
  // Timers run in their order: every reboot that was asked for has come by then.
  await services.evaluate(() => new Promise((resolve) => setTimeout(resolve, 1000)));
  expect(device.calls).toEqual([['reboot']]);
  expect(await device.countOpenFiles()).toBe(0);
});

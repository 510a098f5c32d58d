/*
 * Plays the whole experience as a job delivers it: log in, open the player, send the job, and walk
 * through the scenes once with the cloud and once without it. The two rounds share the page's
 * stored state, so the second proves what the player has kept, the guest book included. The order
 * matters, because `useWhatIsRemote` goes on in the scene where `useWhatIsLocal` ends.
 */
import { readdirSync } from 'node:fs';
import { expect, onTestFinished } from 'vitest';
import { demoAccount } from '../../dev/cloud/services/accounts';
import { dataFolders } from '../../dev/devices/device';
import { findButton } from '../support/dashboard';
import { useDevice } from '../support/device';
import { giveJob, openPlayer } from '../support/jobs';
import { it } from '../support/player';
import { noSerialPorts, serveEverything } from './outside';
import { useWhatIsLocal, useWhatIsRemote } from './visit';
import { Visitor } from './visitor';

it.for(['browser', 'brightsign'] as const)(
  'plays everything that a job has brought to a %s, and again when the cloud is gone',
  { timeout: 420_000 },
  async (platform, { page, cloud, address, touch, expectedErrors }) => {
    const device = platform === 'browser' ? undefined : await useDevice(page, platform);
    if (!device) expectedErrors.push(noSerialPorts);
    const outside = await serveEverything(page, cloud);
    onTestFinished(outside.rest.close);
    await page.goto(`${address}?splashscreen=false`);
    await page.getByLabel('Email address').fill(demoAccount.email);
    await findButton(page, 'Next').tap();
    await page.getByPlaceholder('Insert password').fill(demoAccount.password);
    await findButton(page, 'Login').tap();
    await page.locator('korvel-dashboard').waitFor({ state: 'attached' });
    await openPlayer(page, cloud, address);
    giveJob(cloud, `UPDATE_EXP id=${outside.id} play=true`);

    const typesOnScreen = platform === 'brightsign';
    const visitor = new Visitor(page, touch);
    await useWhatIsLocal(visitor, { earlierGuests: 1, typesOnScreen });
    await useWhatIsRemote(visitor);
    cloud.relay.send('ring');
    await visitor.seesNews('Rung');
    // The mail's body is bound to the second row of the guest book, which was signed as "zoe" in
    // the round before.
    expect(cloud.mail.sent).toMatchObject([{ fields: { to: 'ann@museum.example' }, body: 'zoe' }]);
    const countLikes = () =>
      cloud.analytics.records.filter((record) => record['EventName'] === 'Liked').length;
    await expect.poll(countLikes, { timeout: 60_000 }).toBe(1);
    // The sensors connect on the device alone. Its disk must also hold the film under its plain
    // name, with the space and the hash.
    if (device) {
      await visitor.goTo('Logic');
      await visitor.tap('Sensors');
      await visitor.sees('Sensors').toBe('true');
      const folder = `${dataFolders.brightsign}/experiences/${outside.id}/Files`;
      expect(readdirSync(device.disk.locate(folder))).toContain('Film #2.mp4');
    }

    // Announced before the cloud goes, as requests can fail from that moment on.
    expectedErrors.push(/net::ERR_|socket\.io|Fail to get (settings|HCMS token)/);
    await outside.goAway();
    await page.reload();
    // After the reload the experience begins in the hall again, so a new visitor starts there too.
    // Ada and the first "zoe" make two earlier guests.
    await useWhatIsLocal(new Visitor(page, touch), { earlierGuests: 2, typesOnScreen });
  },
);

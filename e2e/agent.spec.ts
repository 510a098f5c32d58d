/*
 * Plays the part of the cloud that steers a player from afar: each test gives jobs to a player in
 * a browser and checks the events it reports, the requests it makes and what the page shows.
 * Holding back or failing chosen requests brings a job to a known point, where a cancellation or a
 * logout can meet it. The order of the steps matters, since later jobs build on what earlier ones
 * left in the player.
 */
import { expect } from 'vitest';
import type { ServedCloud } from '../dev/cloud/node/served-cloud';
import { demoAccount, staffAccount } from '../dev/cloud/services/accounts';
import type { Job } from '../dev/cloud/services/monitoring-jobs';
import { findButton } from './support/dashboard';
import { useDevice } from './support/device';
import { giveJob, openPlayer } from './support/jobs';
import { readLog, readTable } from './support/log';
import { it } from './support/player';
import { experience, scene, text } from './support/stored';

/**
 * The data file repeats the greeting, so a new greeting changes both the experience and a file to
 * download. The tests publish again under the same name and go on using the first id.
 */
function publish(cloud: ServedCloud, greeting: string): string {
  const stored = experience([scene('Home', [text(greeting)])]);
  return cloud.storage.publish(stored, { 'data.txt': greeting.repeat(10_000) }, { name: 'Lobby' })
    .id;
}

/**
 * Compares the whole list, so an event too many fails as well as a missing one. An event without a
 * status is given by its name alone, which is why the text is trimmed.
 */
async function expectHistory(cloud: ServedCloud, job: Job, ...events: string[]): Promise<void> {
  const readHistory = () =>
    cloud.monitoring
      .eventsOf(job)
      .filter(({ EventName }) => EventName !== 'jobSentToPlayer')
      .map((event) => `${event.EventName} ${event.JobExecutionStatus?.Name ?? ''}`.trim());
  await expect.poll(readHistory).toEqual(events);
}

it('downloads, plays, updates and stops an experience that nobody touches', async ({
  signedInPage: page,
  cloud,
  address,
  expectedErrors,
}) => {
  const { monitoring } = cloud;
  const played = ['pushingExperience', 'pushExperienceSucceeded', 'playingExperience succeeded'];
  const id = publish(cloud, 'Good morning');
  await openPlayer(page, cloud, address);

  const download = giveJob(cloud, `UPDATE_EXP id=${id} play=true`);
  await page.getByText('Good morning').waitFor();
  await expectHistory(cloud, download, ...played);
  // "Good morning" has 12 characters, and 10,000 of them make the total of 120000 bytes.
  await expect
    .poll(() => monitoring.progress)
    .toContainEqual({
      jobId: download.JobId.toLowerCase(),
      text: expect.stringMatching(/^Total=120000&Downloaded=120000&Since=\d+$/),
    });
  await expect
    .poll(() => monitoring.statuses.at(-1))
    .toMatchObject({ ExperienceId: id, ExperienceName: 'Lobby', LocalExperiences: [{}] });

  publish(cloud, 'Good evening');
  cloud.fail('hold', { only: '/Files/' });
  const cancelled = giveJob(cloud, `UPDATE_EXP id=${id} play=true`);
  // The first request came from the job before. The second shows that this download is under way,
  // so the cancellation meets it in the middle.
  await expect.poll(() => cloud.requestsTo('data.txt')).toHaveLength(2);
  giveJob(cloud, `UPDATE_EXP_CANCEL jobid=${cancelled.JobId}`);
  await expectHistory(cloud, cancelled, 'pushingExperience', 'pushExperienceCanceled canceled');
  cloud.recover();
  expect(await page.getByText('Good morning').isVisible()).toBe(true);

  // Now the cancellation comes while the experience itself is still being read. Its history
  // therefore lacks "pushingExperience".
  cloud.fail('hold', { only: '.kvx.json' });
  // Counted first, because the earlier jobs have read this file too.
  const { length: readings } = cloud.requestsTo('.kvx.json');
  const early = giveJob(cloud, `UPDATE_EXP id=${id} play=true`);
  await expect.poll(() => cloud.requestsTo('.kvx.json')).toHaveLength(readings + 1);
  giveJob(cloud, `UPDATE_EXP_CANCEL jobid=${early.JobId}`);
  await expectHistory(cloud, early, 'pushExperienceCanceled canceled');
  cloud.recover();

  giveJob(cloud, 'STOP');
  await page.locator('korvel-dashboard').waitFor({ state: 'attached' });
  // Both updates were cancelled, so the player must still have the morning version to play.
  await expectHistory(cloud, giveJob(cloud, `PLAY id=${id}`), 'playingExperience succeeded');
  await page.getByText('Good morning').waitFor();

  expectedErrors.push(/Fail to download experience|status of 500/);
  cloud.fail({ status: 500 }, { only: '/Files/' });
  const failing = giveJob(cloud, `UPDATE_EXP id=${id}`);
  await expectHistory(cloud, failing, 'pushingExperience', 'pushExperienceFailed failed');
  cloud.recover();

  await expectHistory(cloud, giveJob(cloud, `UPDATE_EXP id=${id} play=true`), ...played);
  await page.getByText('Good evening').waitFor();
  // Nothing was published since the last update, so there is nothing to fetch.
  const needless = giveJob(cloud, `UPDATE_EXP id=${id}`);
  await expectHistory(cloud, needless, 'pushExperienceSkipped succeeded');

  await expectHistory(cloud, giveJob(cloud, 'LOGS'), 'diagnosticSent');
  const signatures = cloud.requests.flatMap(({ url }) =>
    new URL(url).searchParams.getAll('Signature'),
  );
  // Every token begins with "eyJ".
  const secrets = new RegExp(`.{0,200}(${[demoAccount.password, 'eyJ', ...signatures].join('|')})`);
  // The first check proves that the record really holds the log, as an empty one would pass the
  // second. That one compares the match itself, so a failure shows the secret with up to 200
  // characters before it, which tell where it came from.
  for (const record of [await readLog(page), ...cloud.diagnostics.received.values()]) {
    expect(JSON.stringify(record)).toContain('Requesting job execution: UPDATE_EXP');
    expect(JSON.stringify(record).match(secrets)?.[0]).toBeUndefined();
  }
});

it('leaves the next account nothing of a download, a renewal and a waiting job', async ({
  signedInPage: page,
  cloud,
  address,
}) => {
  const id = publish(cloud, 'Good morning');
  await openPlayer(page, cloud, address);
  // Keeps the download unfinished, so that the next job has to wait behind it.
  cloud.fail('hold', { only: '/Files/' });
  const download = giveJob(cloud, `UPDATE_EXP id=${id} play=true`);
  await expect.poll(() => cloud.requestsTo('data.txt')).toHaveLength(1);
  const waiting = giveJob(cloud, `PLAY id=${id}`);
  await expect.poll(() => waiting.Status).toBe('SCHEDULED');
  cloud.fail('hold', { only: '/license/refresh' });
  // Makes the player believe that it is back online, which has it renew its licence.
  await page.evaluate(() => dispatchEvent(new Event('online')));
  const readRenewal = () => cloud.requestsTo('/license/refresh').at(-1)?.status;
  await expect.poll(readRenewal).toBeUndefined();

  await findButton(page, 'LogOut').tap();
  await findButton(page.getByRole('alertdialog'), 'Logout').tap();
  await page.getByLabel('Email address').fill(staffAccount.email);
  // Only now do the held answers arrive, after the logout. Waiting for the renewal's status 200
  // makes sure that a late answer had its chance to store something.
  cloud.recover();
  await expect.poll(readRenewal).toBe(200);
  await findButton(page, 'Next').tap();
  await page.getByPlaceholder('Insert password').fill(staffAccount.password);
  const tables = [
    ['tokens', 'kvl'],
    ['tokens', 'refresh'],
    ['Experiences', 'experiences'],
    ['Agent', 'jobs'],
  ];
  // Read before the next account logs in, so whatever is found here would be left from the first
  // one.
  for (const [name, table] of tables) expect(await readTable(page, name, table)).toEqual([]);

  await findButton(page, 'Login').tap();
  await expectHistory(cloud, download, 'pushingExperience', 'playerError failed');
  await expectHistory(cloud, giveJob(cloud, 'LOGS'), 'diagnosticSent');
  // An empty history would prove little right after the login. The finished "LOGS" job shows that
  // the player is working on jobs again and has passed over the waiting one.
  await expectHistory(cloud, waiting);
  expect(cloud.monitoring.statuses.at(-1)).toMatchObject({
    UserId: staffAccount.userId,
    LocalExperiences: [],
  });
});

it('sends a picture of a signage player, and reboots it', async ({
  signedInPage: page,
  cloud,
  address,
}) => {
  const device = await useDevice(page, 'brightsign');
  await openPlayer(page, cloud, address);
  giveJob(cloud, 'SNAPSHOT width=320');
  await expect.poll(() => cloud.monitoring.snapshots.at(0)?.image?.size).toBeGreaterThan(0);

  const reboot = giveJob(cloud, 'REBOOT');
  await expect.poll(() => device.calls).toContainEqual(['reboot']);
  // Takes the place of the restart. The events after it belong to the same job, so the player must
  // remember that job across the reload.
  await page.reload();
  const events = ['rebootingDevice', 'playerStarted', 'rebootDeviceSucceeded succeeded'];
  await expectHistory(cloud, reboot, ...events);
});

it('sends a picture of a desktop, has its shell update it, and judges that after the restart', async ({
  signedInPage: page,
  cloud,
  address,
}) => {
  const { monitoring } = cloud;
  const device = await useDevice(page, 'desktop');
  await openPlayer(page, cloud, address);
  giveJob(cloud, 'SNAPSHOT');
  await expect.poll(() => monitoring.snapshots.at(0)?.image?.size).toBeGreaterThan(0);

  const folder = 'https://updates.example/99.0.0/';
  const update = giveJob(cloud, `UPDATE_PLAYER url=${folder}setup.exe`);
  const readMessages = () => monitoring.eventsOf(update).map((event) => event.EventMessage);
  // The shell is given the folder, without the name of the setup file.
  await expect.poll(() => device.calls).toContainEqual(['update-player', folder]);
  await device.emit('update-player-started', {});
  await expect.poll(readMessages).toContain('99.0.0');

  // The stand-in installs nothing.
  await page.reload();
  // The version after the reload is therefore not the one that the job asked for, and the player
  // has to say so.
  await expect.poll(readMessages).toContainEqual(expect.stringMatching(/different from 99.0.0$/));
});

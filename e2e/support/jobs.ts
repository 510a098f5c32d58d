import type { Page } from 'playwright-core';
import { addJob } from '../../dev/cloud/node/job-command';
import type { ServedCloud } from '../../dev/cloud/node/served-cloud';
import type { Job } from '../../dev/cloud/services/monitoring-jobs';

/** Opens the player anew, with an agent that doesn't wait up to a minute and polls often. */
export async function openPlayer(page: Page, cloud: ServedCloud, address: string): Promise<void> {
  cloud.monitoring.pollingInterval = 200;
  cloud.monitoring.jobs.add('POLLING_FAST', '200');
  // The delay is drawn when the agent's first event has been taken.
  const release = cloud.fail('hold', { only: '/deviceEvents' });
  const starting = page.waitForEvent('worker');
  await page.goto(`${address}?splashscreen=false`);
  await (await starting).evaluate(() => void (Math.random = () => 0));
  release();
}

export function giveJob(cloud: ServedCloud, line: string): Job {
  const [, jobId] = addJob(cloud, line.split(' ')).split(' ');
  return cloud.monitoring.jobs.find(jobId)!;
}

/*
 * Turns on the log setting for the account, plays an experience and follows the log panel over it.
 * Remarks from the page fill the panel, a finger scrolls it, and its buttons send the entries to
 * the cloud and clear them.
 */
import { expect } from 'vitest';
import { demoAccount } from '../dev/cloud/services/accounts';
import { findButton } from './support/dashboard';
import { it } from './support/player';
import { playPublished } from './support/published';
import { experience, scene, text } from './support/stored';

it('shows the log over an experience as it grows, sends it to support and clears it', async ({
  signedInPage: page,
  cloud,
  touch,
}) => {
  cloud.settings.set(demoAccount, 'showLogs', true);
  await playPublished(page, cloud, experience([scene('Home', [text('Welcome')])]));
  const panel = page.locator('korvel-logger');
  await panel.getByText('Logs', { exact: true }).tap();
  await page.evaluate(() => {
    // A hundred lines are more than the panel can show, so there is something to scroll.
    for (let number = 1; number <= 100; number++) console.info(`Remark ${number}.`);
  });
  const newest = panel.getByText('Remark 100.');
  // Gives a position even for a line outside the view. Below 720 the newest line is on the screen,
  // so the panel has followed the log to its end. After the drag down it must lie beyond that.
  const findTop = async () => (await newest.boundingBox())!.y;
  await expect.poll(findTop).toBeLessThan(720);

  // The player screen keeps all other fingers from the browser.
  await touch.drag({ x: 640, y: 420 }, { x: 640, y: 680 });
  await expect.poll(findTop).toBeGreaterThan(720);

  await findButton(panel, 'Send logs to support').tap();
  // A map turns into an empty object in JSON, so its values are spread into a list first.
  const received = () => JSON.stringify([...cloud.diagnostics.received.values()]);
  await expect.poll(received).toContain('Remark 100.');
  await findButton(panel, 'Clear logs').tap();
  await expect.poll(() => panel.innerText()).not.toContain('Remark');
});

/*
 * The tests try to leave a playing experience, by its Exit action or the back button, and check
 * which way out the player takes. noteClosing and the recorded calls of the device make closing,
 * exiting and minimizing visible, and findOutcomes sums them up together with the address of the
 * page. The last two tests cover a kiosk, which must not be left, and the back button of a phone.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { demoAccount } from '../../dev/cloud/services/accounts';
import type { DeviceKind } from '../../dev/devices/device';
import { findButton, findCard, publishExhibits } from '../support/dashboard';
import { type TestDevice, useDevice } from '../support/device';
import { it } from '../support/player';
import { playPublished } from '../support/published';
import { action, experience, goTo, on, scene, text } from '../support/stored';

/**
 * Exit is followed by goTo, so the scene After shows that the exit did not end the experience.
 */
const exhibit = experience(
  [
    scene('Home', [text('Leave', { attachments: [on('Tapped', action('Exit'), goTo('After'))] })]),
    scene('After', [text('Still here')]),
  ],
  { id: 'exhibit' },
);

/** A browser closes only the windows that a program has opened. */
const noteClosing = (page: Page) =>
  page.addInitScript('window.close = () => (window.wasClosed = true)');

/**
 * Gives the names of all outcomes that have occurred, in the fixed order below and not in order of
 * time. Comparing the whole list also proves that no other outcome came along.
 */
async function findOutcomes(page: Page, { calls }: TestDevice): Promise<string[]> {
  const outcomes = {
    closed: await page.evaluate('window.wasClosed'),
    exited: calls.some(([name]) => name === 'App.exitApp'),
    minimized: calls.some(([name]) => name === 'App.minimizeApp'),
    dashboard: page.url().includes('/dashboard'),
  };
  return Object.entries(outcomes).flatMap(([name, hasHappened]) => (hasHappened ? [name] : []));
}

it.for<[DeviceKind, preference: string | undefined, outcome: string]>([
  ['desktop', undefined, 'closed'],
  ['desktop', 'exitXP', 'dashboard'],
  ['phone', undefined, 'exited'],
  ['brightsign', 'exitPlayer', 'dashboard'],
  ['tizen', 'exitPlayer', 'dashboard'],
])(
  'leaves an experience on %s with the preference %s: %s',
  async ([kind, preference, outcome], { signedInPage: page, cloud }) => {
    if (preference) cloud.settings.set(demoAccount, 'exitExperienceBehavior', preference);
    const device = await useDevice(page, kind);
    // An init script runs only in pages loaded later, so this has to come before the experience is
    // opened.
    await noteClosing(page);
    await playPublished(page, cloud, exhibit);
    await page.getByText('Leave').tap();
    await expect.poll(() => findOutcomes(page, device)).toEqual([outcome]);
    const toldOfStop = () =>
      cloud.monitoring.events.some(({ EventName }) => EventName === 'playerStopped');
    // The cloud must hear of a stop when the player really ends, not when it returns to the
    // dashboard.
    await expect.poll(toldOfStop).toBe(outcome !== 'dashboard');
  },
);

it('stays in the experience as a kiosk', async ({ signedInPage: page, cloud }) => {
  const device = await useDevice(page, 'desktop');
  await noteClosing(page);
  await page.goto(`${await playPublished(page, cloud, exhibit)}&kiosk=true`);
  await page.getByText('Leave').tap();
  await page.getByText('Still here').waitFor();
  await page.keyboard.press('Escape');
  // What doesn't happen can't be waited for.
  await page.waitForTimeout(1000);
  expect(await findOutcomes(page, device)).toEqual([]);
});

it('gives the back button of a phone to the screen that is shown', async ({
  signedInPage: page,
  address,
  cloud,
}) => {
  publishExhibits(cloud, 2);
  cloud.settings.set(demoAccount, 'exitExperienceBehavior', 'exitXP');
  const device = await useDevice(page, 'phone');
  await page.goto(`${address}?splashscreen=false`);
  const card = findCard(page, 'Exhibit 1');
  await card.tap();
  await findButton(card, 'Download').tap();
  await findButton(card, 'Play').tap();
  await page.getByText('Leave').waitFor();

  expect(await device.emit('App.backButton')).toBe(1);
  await card.waitFor();
  expect(await findOutcomes(page, device)).toEqual(['dashboard']);
  // The first press went from the experience to the dashboard. On the dashboard the second one
  // minimizes the app, and the address stays, so both outcomes are listed.
  expect(await device.emit('App.backButton')).toBe(1);
  await expect.poll(() => findOutcomes(page, device)).toEqual(['minimized', 'dashboard']);
});

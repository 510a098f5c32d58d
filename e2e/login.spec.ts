/*
 * Signs in by keyboard, by the player's own on-screen keys and as staff, and checks where the page
 * leads afterwards. Focus is the guide: typing goes on only when the expected field has it. The
 * last test also follows the environment record in local storage, from a damaged value through
 * switching on and off.
 */
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { signIn } from '../dev/cloud/node/sign-in';
import { type Account, demoAccount, staffAccount } from '../dev/cloud/services/accounts';
import { useDevice } from './support/device';
import { tapKeys } from './support/keyboard';
import { it } from './support/player';

const findFocus = (page: Page) => page.evaluate(() => document.activeElement?.ariaLabel);

/**
 * The line break is typed as Enter. The first one leads to the password field, and waiting for its
 * focus keeps the password from landing in the email field.
 */
async function typeIn(page: Page, { email, password }: Account): Promise<void> {
  await page.getByLabel('Email address').focus();
  await page.keyboard.type(`${email}\n`);
  await expect.poll(() => findFocus(page)).toBe('Password');
  await page.keyboard.type(`${password}\n`);
}

it('signs in by keyboard alone, after a refusal, and opens what was asked for', async ({
  page,
  address,
  expectedErrors,
}) => {
  expectedErrors.push(/status of 400/);
  // The address with its query must come back unchanged after the sign-in.
  const asked = `${address}dashboard?splashscreen=false&x=1`;
  await page.goto(asked);
  // Leaves out the last character of the password, so the cloud refuses it.
  await typeIn(page, { ...demoAccount, password: demoAccount.password.slice(0, -1) });
  // The button of the message already has the focus, so Enter alone closes it.
  await page.locator('[role=alertdialog] button:focus').waitFor();
  await page.keyboard.press('Enter');
  await expect.poll(() => findFocus(page)).toBe('Password');
  await page.setViewportSize({ width: 320, height: 568 });
  // On a narrow page the form must end before the right edge of the main part, so it is not cut
  // off there.
  const readRight = (selector: string) =>
    page.locator(selector).evaluate((node) => node.getBoundingClientRect().right);
  expect(await readRight('form')).toBeLessThan(await readRight('main'));
  // The field has kept what was typed. End puts the caret behind it, and the one missing character
  // completes the password.
  await page.keyboard.press('End');
  await page.keyboard.type(`${demoAccount.password.at(-1)}\n`);
  await page.waitForURL(asked);
});

it('signs in on a signage player with its own keyboard', async ({ page, touch, cloud }) => {
  // Short credentials keep the number of keys to tap small.
  cloud.accounts.all.push({ ...demoAccount, userId: 'user-ab', email: 'a@b', password: 'pw' });
  await useDevice(page, 'brightsign');
  // The page has already loaded without the device, so it has to start again with it.
  await page.reload();
  await touch.tap(page.getByLabel('Email address'));
  // The third key is reached through shift. The last letter then comes from a real keyboard, so
  // both kinds work on the same field.
  await tapKeys(page, touch, ['a', '{shift}', '@']);
  await page.keyboard.type('b');
  // The keyboard goes when the button takes the focus, and the button must stay where it is.
  await page.getByRole('button', { name: 'Next' }).click({ delay: 100 });
  await expect.poll(() => findFocus(page)).toBe('Password');
  expect(await page.getByRole('link').count()).toBe(0);
  await tapKeys(page, touch, ['p', 'w', '{enter}']);
  await page.waitForURL('**/dashboard');
});

it('lets staff point a device at another environment, for every account', async ({
  page,
  address,
  cloud,
  touch,
}) => {
  const readRecord = () => page.evaluate(() => JSON.parse(localStorage.getItem('env') ?? 'null'));
  // Waits for the page to be there, as the label would be missing from an empty page too.
  await page.getByRole('main').waitFor();
  expect(await page.getByText('Environment:').count()).toBe(0);
  // A record that cannot be parsed must hinder neither the sign-in nor the switch, and counts as
  // Production.
  await page.evaluate(() => localStorage.setItem('env', '{damaged'));
  await signIn(page, cloud, staffAccount);
  await page.goto(`${address}dashboard?splashscreen=false`);
  await touch.tap(page.getByText('Environment: Production'));
  await page.getByRole('switch').click();
  await page.getByRole('radio', { name: 'Integration' }).click();

  // The other environment has no session yet.
  await page.waitForURL('**/login');
  const switchEnabledBy = staffAccount.email;
  expect(await readRecord()).toEqual({ env: 'int', switchEnabled: true, switchEnabledBy });
  await typeIn(page, demoAccount);
  await page.waitForURL('**/dashboard*');
  // Another account can now use the switch. Turning it off clears who enabled it, but the device
  // stays with the chosen environment.
  await page.getByText('Environment: Integration').click();
  await page.getByRole('switch').click();
  await page.getByText('Environment switching is not enabled on this device.').waitFor();
  expect(await readRecord()).toEqual({ env: 'int', switchEnabled: false, switchEnabledBy: null });

  // The player must not show the label, even with a record that points to another environment.
  await page.goto(`${address}player?splashscreen=false`);
  await page.locator('korvel-player').waitFor();
  expect(await page.getByText('Environment:').count()).toBe(0);
});

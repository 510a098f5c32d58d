/*
 * Takes one user through the dashboard at three screen sizes: a wrong and a right password,
 * searching, downloading, playing, updating, deleting and logging out. The steps build on each
 * other, and the test changes the speed and the contents of the cloud on the way to bring about
 * the states it looks for.
 */
import { expect } from 'vitest';
import { publishExample } from '../dev/cloud/node/examples';
import { staffAccount } from '../dev/cloud/services/accounts';
import { findButton, findCard, findCards } from './support/dashboard';
import { it } from './support/player';

it.for([
  { width: 1920, height: 1080 },
  { width: 1080, height: 1920 },
  { width: 390, height: 844 },
])(
  'leads a newcomer from sign-in to logout at $width by $height',
  async (size, { page, cloud, expectedErrors }) => {
    // The guessed password below makes the browser log a refused request.
    expectedErrors.push(/status of 40[13]/, /login/i);
    const { name } = await publishExample(cloud, 'planetarium');
    const card = findCard(page, name);
    await page.setViewportSize(size);

    await page.getByLabel('Email address').fill(staffAccount.email);
    await findButton(page, 'Next').tap();
    await page.getByPlaceholder('Insert password').fill('a guess');
    await findButton(page, 'Login').tap();
    await findButton(page.getByRole('alertdialog'), 'OK').tap();
    await page.getByPlaceholder('Insert password').fill(staffAccount.password);
    await findButton(page, 'Login').tap();

    await page.getByText('No experiences to show').waitFor();
    await page.getByRole('tab', { name: 'Examples 1' }).tap();
    await card.locator('img[src^="blob:"]').waitFor();
    await page.getByPlaceholder('Search').fill('aquarium');
    await expect.poll(() => findCards(page).count()).toBe(0);
    // Part of the name in capitals has to be enough to find the card again.
    await page.getByPlaceholder('Search').fill('PLANET');

    // Slows the download down so that its progress can be seen. The pattern takes 1 to 99 percent,
    // neither 0 nor 100, and the rest then comes at full speed.
    cloud.storage.secondsPerDownload = 2;
    await card.tap();
    await findButton(card, 'Download').tap();
    await card.getByText(/Downloading [1-9]\d?%/).waitFor();
    cloud.storage.secondsPerDownload = 0;
    await findButton(card, 'Play').tap();
    await page.locator('korvel-scene').first().waitFor();

    await page.goBack();
    await page.getByRole('tab', { name: 'Examples 0' }).tap();
    await card.tap();
    await findButton(card, 'Play').waitFor();
    // Update may not be offered before a newer version has been published, which happens next.
    expect(await findButton(card, 'Update').count()).toBe(0);
    await publishExample(cloud, 'planetarium', new Date());
    await findButton(page, 'Refresh').tap();
    await findButton(card, 'Update').tap();
    await expect
      .poll(() => card.locator('.actions').innerText())
      .toMatch(/^play_circle_filled\sPlay/);

    await findButton(card, 'Delete').tap();
    await findButton(card, 'Download').waitFor();

    await findButton(page, 'LogOut').tap();
    await findButton(page.getByRole('alertdialog'), 'Logout').tap();
    await page.getByLabel('Email address').waitFor();
  },
);

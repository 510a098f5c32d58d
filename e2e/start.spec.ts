import { expect } from 'vitest';
import { version } from '../package.json';
import { it } from './support/player';

it('opens as the released version, with nothing to play yet', async ({ page }) => {
  const text = await page.getByRole('main').innerText();
  expect(text).toContain('Nothing can be played yet');
  expect(text).toContain(`Version ${version}`);
});

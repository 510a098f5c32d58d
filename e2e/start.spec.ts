import { expect } from 'vitest';
import { version } from '../package.json';
import { readLog } from './support/log';
import { it } from './support/player';

it('opens as the released version, on the dashboard', async ({ page }) => {
  const readText = () => page.getByRole('main').innerText();
  await expect.poll(readText).toContain(`Version ${version}`);
  expect(await readText()).toContain('No experience is playing');
});

it('keeps its log, and what is written to the console, on the device', async ({ page }) => {
  const printed: string[] = [];
  page.on('console', (message) => printed.push(message.text()));
  await page.getByRole('main').waitFor();
  await page.evaluate(() => console.warn('something odd'));
  await expect
    .poll(() => readLog(page))
    .toEqual(
      expect.arrayContaining([
        expect.objectContaining({ origin: 'player', args: ['Initializing application'] }),
        expect.objectContaining({ level: 'warning', origin: 'console', args: ['something odd'] }),
      ]),
    );
  expect(printed).toEqual([]);
});

import { fileURLToPath } from 'node:url';
import { chromium, type Browser, type Page } from 'playwright-core';
import { test } from 'vitest';
import { serve } from '../../scripts/serve.js';
import { readLog } from './log';

interface Surroundings {
  browser: Browser;
  address: string;
  /** A fresh browser profile in which the built player is open. */
  page: Page;
}

/** A test on the built player. It fails as well when the page reports an error that nobody expected. */
export const it = test.extend<Surroundings>({
  browser: [
    async ({}, use) => {
      const browser = await chromium.launch({ executablePath: process.env['CHROME_BIN'] });
      await use(browser);
      await browser.close();
    },
    { scope: 'worker' },
  ],
  address: [
    async ({}, use) => {
      const server = await serve(fileURLToPath(new URL('../../dist', import.meta.url)));
      await use(server.address);
      server.close();
    },
    { scope: 'worker' },
  ],
  page: async ({ browser, address }, use) => {
    const context = await browser.newContext();
    const page = await context.newPage();
    const errors: string[] = [];
    page.on('pageerror', (error) => errors.push(error.message));
    page.on('console', (message) => {
      if (message.type() === 'error') errors.push(`${message.text()} (${message.location().url})`);
    });
    await page.goto(address);
    await use(page);
    for (const { level, args } of await readLog(page)) {
      if (level === 'error') errors.push(args.join(' '));
    }
    await context.close();
    if (errors.length > 0) throw new Error(`The page reported errors:\n${errors.join('\n')}`);
  },
});

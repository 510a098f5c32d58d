import { mkdirSync, mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { chromium, type Browser, type Page } from 'playwright-core';
import { onTestFinished, test } from 'vitest';
import { playAddress, startAuthoringTool } from '../../dev/authoring-tool/authoring-tool';
import { serveCloud, type ServedCloud } from '../../dev/cloud/node/served-cloud';
import { signIn } from '../../dev/cloud/node/sign-in';
import type { StoredFile } from '../../src/loading/conversion/stored-experience';
import { withoutBrowserExtras } from './browser-options';
import { readLog } from './log';
import { completeForDriver } from './older-browser';
import { TouchScreen } from './touch-screen';

/** By their paths under "player://data/". */
type Files = Record<string, string | Uint8Array>;

interface Surroundings {
  browser: Browser;
  /** The test's own stand-in for the cloud, with its accounts and without experiences. */
  cloud: ServedCloud;
  /** Addresses of the settings that don't lead to `cloud`, because the test answers them itself. */
  keptAddresses: string[];
  /** Of the built player. */
  address: string;
  /** A fresh browser profile of 1280 by 720 pixels, in which the built player opens its login screen. */
  page: Page;
  /** The same page, opened again with a session of the demo account: it shows the dashboard. */
  signedInPage: Page;
  /** What the page may report in this test: add a pattern for each error that is meant to happen. */
  expectedErrors: RegExp[];
  /**
   * Plays an experience, or the one in a folder, from the stand-in for the authoring tool. Completes when
   * its first scene is drawn, or a dialog says why not.
   */
  play: (experience: StoredFile | URL, files?: Files) => Promise<void>;
  touch: TouchScreen;
}

/** A test on the built player. It fails as well when the page reports an error that nobody expected. */
export const it = test.extend<Surroundings>({
  browser: [
    async ({}, use) => {
      const browser = await chromium.launch({
        executablePath: process.env['CHROME_BIN'],
        // Two cameras, for a page that is granted the permission.
        args: ['--use-fake-device-for-media-stream=device-count=2', withoutBrowserExtras],
      });
      await use(browser);
      await browser.close();
    },
    { scope: 'worker' },
  ],
  cloud: async ({}, use) => {
    const cloud = await serveCloud();
    await use(cloud);
    cloud.close();
  },
  keptAddresses: async ({}, use) => use([]),
  address: async ({ cloud, keptAddresses }, use) => {
    const folder = fileURLToPath(new URL('../../dist', import.meta.url));
    await use(await cloud.servePlayer(folder, keptAddresses));
  },
  expectedErrors: async ({}, use) => use([]),
  page: async ({ browser, address, expectedErrors }, use) => {
    const context = await browser.newContext({ hasTouch: true });
    const page = await context.newPage();
    await completeForDriver(page);
    const errors: string[] = [];
    page.on('pageerror', (error) => errors.push(error.message));
    page.on('console', (message) => {
      if (message.type() === 'error') errors.push(`${message.text()} (${message.location().url})`);
    });
    await page.goto(`${address}login?splashscreen=false`);
    await use(page);
    for (const { level, args } of page.isClosed() ? [] : await readLog(page)) {
      if (level === 'error') errors.push(args.join(' '));
    }
    await context.close();
    const unexpected = errors.filter((text) => !expectedErrors.some((known) => known.test(text)));
    if (unexpected.length > 0) {
      throw new Error(`The page reported errors:\n${unexpected.join('\n')}`);
    }
  },
  signedInPage: async ({ page, address, cloud }, use) => {
    await signIn(page, cloud);
    await page.goto(`${address}?splashscreen=false`);
    await page.locator('korvel-dashboard').waitFor({ state: 'attached' });
    await use(page);
  },
  play: async ({ page, address }, use) => {
    await use(async (experience, files = {}) => {
      const tool = await startAuthoringTool(
        experience instanceof URL ? fileURLToPath(experience) : writeFolder(experience, files),
      );
      onTestFinished(tool.close);
      await page.goto(playAddress(address, tool.port));
      await page.locator('korvel-scene, [role=alertdialog]').first().waitFor();
      await page.getByText('Loading Korvel Player').waitFor({ state: 'detached' });
    });
  },
  touch: async ({ page }, use) => use(await TouchScreen.of(page)),
});

function writeFolder(experience: StoredFile, files: Files): string {
  const folder = mkdtempSync(join(tmpdir(), 'korvel-experience-'));
  onTestFinished(() => rmSync(folder, { recursive: true }));
  writeFileSync(join(folder, 'kvx.json'), JSON.stringify(experience));
  for (const [path, content] of Object.entries(files)) {
    const file = join(folder, 'Files', path);
    mkdirSync(dirname(file), { recursive: true });
    writeFileSync(file, content);
  }
  return folder;
}

import { fileURLToPath } from 'node:url';
import type { JSHandle } from 'playwright-core';
import { onTestFinished } from 'vitest';
import type { DeviceKind, DeviceOptions } from '../../dev/devices/device';
import { serveBundle } from '../../scripts/page-bundle.js';
import type { deploymentSettings } from '../../src/core/environment/deployment-settings';
import type { CommonDeviceService } from '../../src/core/platform/device-service';
import type { CommonFileSystemService } from '../../src/core/platform/file-system-service';
import type { CommonInAppBrowserService } from '../../src/core/platform/in-app-browser-service';
import type { CommonPlayerUpdateService } from '../../src/core/platform/player-update-service';
import type { CommonScreenshotService } from '../../src/core/platform/screenshot-service';
import type { CommonSystemInfoService } from '../../src/core/platform/system-info-service';
import type { CommonUsbSerialService } from '../../src/core/platform/usb-serial-service';
import type { CachedDataType } from '../../src/core/storage/cached-data-type';
import { type TestDevice, useDevice } from '../support/device';
import { it as playerTest } from '../support/player';

/** What `services.page.ts` gives. */
interface Services {
  files: CommonFileSystemService;
  information: CommonSystemInfoService;
  screenshots: CommonScreenshotService;
  updates: CommonPlayerUpdateService;
  browser: CommonInAppBrowserService;
  screen: CommonDeviceService;
  createSerial(): CommonUsbSerialService;
  deploymentSettings: typeof deploymentSettings;
  hasOldCache(type: CachedDataType, name: string): Promise<boolean>;
  migrateOldCache(type: CachedDataType, name: string, mode: 'move'): Promise<boolean>;
}

export interface StartedDevice extends TestDevice {
  /** Its `evaluate` hands them to a function in the page. */
  services: JSHandle<Services>;
  countOpenFiles(): Promise<number>;
}

interface Surroundings {
  servicesAddress: string;
  start: (kind: DeviceKind, options?: DeviceOptions) => Promise<StartedDevice>;
}

/** A test of the services of a platform, on the stand-in for its host. */
export const it = playerTest.extend<Surroundings>({
  servicesAddress: [
    async ({}, use) => {
      // Bundling is done once for a worker, not for each test; the server closes after the last
      // test that uses it.
      const server = await serveBundle(fileURLToPath(new URL('services.page.ts', import.meta.url)));
      await use(server.address);
      server.close();
    },
    { scope: 'worker' },
  ],
  start: async ({ browser, servicesAddress }, use) => {
    // The value of the fixture is a function, so a test chooses its device and can start several,
    // each in a new page.
    await use(async (kind, options) => {
      const page = await browser.newPage();
      // Registered as soon as the page exists, so that it is also closed when a later step fails.
      onTestFinished(() => page.close());
      const device = await useDevice(page, kind, options);
      await page.goto(servicesAddress);
      // Given as text, so that the browser resolves `./main.js` against the page's address. The
      // handle points to the services themselves, as the promise is awaited first. Nothing
      // compares the result with `Services`, so the interface has to be kept in step with `start`
      // in `services.page.ts` by hand.
      const services = await page.evaluateHandle<Services>(
        `import('./main.js').then(({ start }) => start())`,
      );
      return { ...device, services, countOpenFiles: () => page.evaluate('standIn.openFiles') };
    });
  },
});

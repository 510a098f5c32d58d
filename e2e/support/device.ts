import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import type { Page } from 'playwright-core';
import { onTestFinished } from 'vitest';
import {
  type Device,
  type DeviceKind,
  type DeviceOptions,
  hostFolders,
  startDevice,
} from '../../dev/devices/device';

export interface TestDevice extends Device {
  /** Tells the player something as its host would (see `dev/devices/`). Gives how many have heard it. */
  emit(name: string, ...values: unknown[]): Promise<number>;
}

/**
 * From its next navigation on, the page runs on a device of this kind, with an empty disk that lasts
 * until the test ends. Its origin stays, and with it what the player has stored. A reload is a restart.
 */
export async function useDevice(
  page: Page,
  kind: DeviceKind,
  options?: DeviceOptions,
): Promise<TestDevice> {
  const device = await startDevice(kind, makeFolder(), options);
  onTestFinished(device.close);
  await becomeDevice(page, device);
  return {
    ...device,
    emit: (...event) => page.evaluate(`standIn.emit(...${JSON.stringify(event)})`),
  };
}

async function becomeDevice(page: Page, device: Device): Promise<void> {
  // What the player has installed as a browser's page would get between it and the device.
  await page.evaluate(async () => {
    const { serviceWorker } = navigator;
    if (!serviceWorker) return;
    serviceWorker.register = () => new Promise(() => undefined);
    await Promise.all((await serviceWorker.getRegistrations()).map((one) => one.unregister()));
  });
  await page.addInitScript(`if (window === top) {${device.script}}`);
  await leadHostFolders(page, device.address);
}

/** Not by the driver's routes: they switch off the browser's cache, and each start would load all code anew. */
async function leadHostFolders(page: Page, address: string): Promise<void> {
  const session = await page.context().newCDPSession(page);
  session.on('Fetch.requestPaused', ({ requestId, request }) => {
    const { pathname, search } = new URL(request.url);
    const url = new URL(pathname + search, address).href;
    // Fails when the page is closed or left meanwhile.
    session.send('Fetch.continueRequest', { requestId, url }).catch(() => undefined);
  });
  await session.send('Fetch.enable', {
    patterns: hostFolders.map((folder) => ({ urlPattern: `http://*/${folder}/*` })),
  });
}

/** An empty folder, until the test ends. */
export function makeFolder(): string {
  const folder = mkdtempSync(join(tmpdir(), 'korvel-device-'));
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }));
  return folder;
}

import type { Page } from 'playwright-core';
import type { ServedCloud } from '../../dev/cloud/node/served-cloud';
import type { Files } from '../../dev/cloud/publication';
import type { StoredFile } from '../../src/loading/conversion/stored-experience';

/** Publishes an experience, and has a signed-in page download and play it. Gives where it plays again. */
export async function playPublished(
  page: Page,
  cloud: ServedCloud,
  stored: StoredFile,
  files?: Files,
): Promise<string> {
  const { id } = cloud.storage.publish(stored, files);
  const address = new URL(`/player?id=${id}&splashscreen=false`, page.url()).href;
  await page.goto(`${address}&local=true`);
  await page.locator('korvel-scene').first().waitFor();
  return address;
}

import type { Page } from 'playwright-core';

const firstComplete = 105;

/** The driver asks each page for `checkVisibility`, which older browsers lack: its own code gets one. */
export async function completeForDriver(page: Page): Promise<void> {
  const version = parseInt(page.context().browser()?.version() ?? '');
  if (version >= firstComplete) return;
  const session = await page.context().newCDPSession(page);
  await session.send('Page.enable');
  await session.send('Page.addScriptToEvaluateOnNewDocument', {
    source: `Element.prototype.checkVisibility = ${isDrawn}`,
    worldName: `__playwright_utility_world_${(page as unknown as { _guid: string })._guid}`,
  });
}

function isDrawn(this: Element): boolean {
  return this.getClientRects().length > 0 || getComputedStyle(this).display === 'contents';
}

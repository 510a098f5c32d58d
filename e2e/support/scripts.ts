import type { Page } from 'playwright-core';

/**
 * Watches what code the pages from now on ask for. The function that it gives reads the scripts that are
 * new since its last call. The workers' are left out: they have limits of their own.
 */
export async function watchScripts(page: Page): Promise<() => Promise<string[]>> {
  // The login screen may still be fetching code of its own.
  await page.goto('about:blank');
  await page.addInitScript(withholdDialogs);
  const addresses = new Set<string>();
  page.on('request', (request) => {
    const address = request.url();
    if (address.endsWith('.js') && !address.includes('/worker-')) addresses.add(address);
  });
  let readCount = 0;
  return () => {
    const unread = [...addresses].slice(readCount);
    readCount = addresses.size;
    // From the server: the browser forgets its answers when the page is left.
    return Promise.all(unread.map(async (address) => (await fetch(address)).text()));
  };
}

/** Runs in the page. The player fetches its dialogs after 10 s, which a busy machine may need for a test. */
function withholdDialogs(): void {
  const start: Window['setTimeout'] = window.setTimeout;
  Object.assign(window, {
    setTimeout: (callback: TimerHandler, delay?: number, ...args: unknown[]) =>
      start(delay === 10_000 ? () => undefined : callback, delay, ...args),
  });
}

import type { Page } from 'playwright-core';

const shownFunctions = 25;

/** Prints the functions in which the page spent most of its own time during the work. */
export async function profile(page: Page, work: () => Promise<void>): Promise<void> {
  const session = await page.context().newCDPSession(page);
  await session.send('Profiler.enable');
  await session.send('Profiler.start');
  await work();
  const { nodes } = (await session.send('Profiler.stop')).profile;

  const samples = new Map<string, number>();
  for (const { callFrame, hitCount = 0 } of nodes) {
    // The place in the bundle tells functions of the same name apart.
    const name = `${callFrame.functionName || '(anonymous)'} @${callFrame.columnNumber}`;
    samples.set(name, (samples.get(name) ?? 0) + hitCount);
  }
  for (const [name, count] of [...samples].sort((a, b) => b[1] - a[1]).slice(0, shownFunctions)) {
    console.log(`${String(count).padStart(8)} samples  ${name}`);
  }
}

/*
 * Measures the frames in which a key press changes all texts of a scene, in the player and on a
 * plain page. Both pages get their keys through change, which runs press in the page and checks
 * that all texts followed.
 */
import type { Page } from 'playwright-core';
import { checkCount, compare } from './support/compare';
import { prepareManyTexts, textCounts } from './support/many-texts';
import type { Surroundings } from './support/surroundings';

export default async function (surroundings: Surroundings): Promise<void> {
  for (const count of textCounts) {
    const { page, plainAddress } = await prepareManyTexts(surroundings, { isBound: true, count });
    const plainPage = await page.context().newPage();
    await plainPage.goto(plainAddress);

    let presses = 0;
    const change = async (shown: Page) => {
      // Both pages belong to one browser context, and a hidden one may get no animation frames.
      await shown.bringToFront();
      // With three keys a page gets another one than before, whether it is pressed each time or
      // every second time: A, B, C or A, C, B. The same key twice would change nothing.
      const { milliseconds, changed } = await shown.evaluate(press, 'ABC'[presses++ % 3]);
      checkCount('changed texts', changed, count);
      return milliseconds;
    };
    await compare({
      title: `Frames in which ${count.toLocaleString('en')} texts change, until they are painted`,
      aim: count === 1000 ? 'at most 3 × the plain page' : 'at most 5 × the time of 1,000',
      runs: 11,
      contenders: { player: () => change(page), 'plain page': () => change(plainPage) },
    });
  }
}

/** Runs in the page. A frame is painted when the first task after its callbacks begins. */
async function press(key: string): Promise<{ milliseconds: number; changed: number }> {
  const texts = [...document.querySelectorAll('korvel-text')];
  const timeFrame = () =>
    new Promise<number>((resolve) => {
      requestAnimationFrame(() => {
        const start = performance.now();
        setTimeout(() => resolve(performance.now() - start));
      });
    });
  // Asked for before the key is pressed, so that it begins before the page's own callback.
  const firstFrame = timeFrame();
  window.dispatchEvent(new KeyboardEvent('keydown', { key, code: `Key${key}` }));
  let milliseconds = await firstFrame;
  const firstPainted = performance.now();
  const countChanged = () => texts.filter((text) => text.textContent === key).length;
  // The page may need more frames than the first and gets up to 8. If texts are still unchanged
  // then, the count that goes back is too low for the caller's check.
  for (let frame = 0; frame < 8 && countChanged() < texts.length; frame++) {
    await timeFrame();
    // Adds the time since the first frame was painted. This happens at most once, as the loop ends
    // when all texts have changed.
    if (countChanged() === texts.length) milliseconds += performance.now() - firstPainted;
  }
  return { milliseconds, changed: countChanged() };
}

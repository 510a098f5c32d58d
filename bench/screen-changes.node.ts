import type { Page } from 'playwright-core';
import { checkCount, compare } from './support/compare';
import { prepareManyTexts, textCount } from './support/many-texts';
import type { Surroundings } from './support/surroundings';

export default async function (surroundings: Surroundings): Promise<void> {
  const { page, plainAddress } = await prepareManyTexts(surroundings, { isBound: true });
  const plainPage = await page.context().newPage();
  await plainPage.goto(plainAddress);

  let presses = 0;
  const change = async (shown: Page) => {
    await shown.bringToFront();
    const { milliseconds, changed } = await shown.evaluate(press, 'ABC'[presses++ % 3]);
    checkCount('changed texts', changed, textCount);
    return milliseconds;
  };
  await compare({
    title: 'Script of the frames in which 1,000 texts change',
    aim: 'under 8 ms',
    contenders: { player: () => change(page), 'by hand': () => change(plainPage) },
  });
}

/** Runs in the page. What a frame callback leaves to promises is done before the next callback begins. */
async function press(key: string): Promise<{ milliseconds: number; changed: number }> {
  const request = window.requestAnimationFrame;
  let milliseconds = 0;
  window.requestAnimationFrame = (callback) => {
    let start = 0;
    request(() => (start = performance.now()));
    const identifier = request(callback);
    request(() => (milliseconds += performance.now() - start));
    return identifier;
  };
  window.dispatchEvent(new KeyboardEvent('keydown', { key, code: `Key${key}` }));
  for (let frame = 0; frame < 8; frame++) await new Promise(request);
  window.requestAnimationFrame = request;
  const texts = [...document.querySelectorAll('korvel-text')];
  return { milliseconds, changed: texts.filter((text) => text.textContent === key).length };
}

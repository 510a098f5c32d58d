import { checkCount, compare } from './support/compare';
import { prepareManyTexts, textCount } from './support/many-texts';
import type { Surroundings } from './support/surroundings';

interface Drawing {
  milliseconds: number;
  texts: number;
}

export default async function (surroundings: Surroundings): Promise<void> {
  const { page, playerAddress, plainAddress } = await prepareManyTexts(surroundings, {
    isBound: false,
  });
  await page.addInitScript(watchDrawing);
  const open = async (address: string) => {
    await page.goto('about:blank');
    await page.goto(address);
    const { milliseconds, texts } = await page.evaluate<Drawing>('window.drawing');
    checkCount('texts', texts, textCount);
    return milliseconds;
  };
  await compare({
    title: 'From the address to a drawn scene of 1,000 texts',
    aim: 'at most 4 × the plain page',
    runs: 11,
    contenders: { player: () => open(playerAddress), 'plain page': () => open(plainAddress) },
  });
}

/** Runs in the page. A frame is painted when the first task after its callbacks begins. */
function watchDrawing(): void {
  const drawing = new Promise<Drawing>((resolve) => {
    const count = () => document.querySelectorAll('korvel-text').length;
    const look = () => {
      if (count() === 0 || document.readyState === 'loading') {
        requestAnimationFrame(look);
      } else {
        setTimeout(() => resolve({ milliseconds: performance.now(), texts: count() }));
      }
    };
    requestAnimationFrame(look);
  });
  Object.assign(window, { drawing });
}

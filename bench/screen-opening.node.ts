/*
 * Measures how long a scene takes from its address to its painted texts, in the player and on a
 * plain page, and how long a kiosk takes to start while the cloud is silent. The watching script
 * is added to each browser page once and then runs in every document it loads. It leaves a promise
 * on window, which open awaits and checks.
 */
import type { Page } from 'playwright-core';
import { checkCount, compare } from './support/compare';
import { prepareManyTexts, textCounts } from './support/many-texts';
import type { Surroundings } from './support/surroundings';

interface Drawing {
  milliseconds: number;
  places: number;
}

/** A later visit: the browser has kept the player's files, and the player the converted record. */
export default async function (surroundings: Surroundings): Promise<void> {
  const single = await prepareManyTexts(surroundings, { count: 1 });
  await single.page.addInitScript(watchDrawing);
  for (const count of textCounts) {
    const many = await prepareManyTexts(surroundings, { count });
    await many.page.addInitScript(watchDrawing);
    await compare({
      title: `From the address to a painted scene of ${count.toLocaleString('en')} texts`,
      aim: count === 1000 ? 'at most 9 × the plain page' : undefined,
      runs: 7,
      warmUps: 1,
      contenders: {
        player: () => open(many.page, many.playerAddress, count),
        'plain page': () => open(many.page, many.plainAddress, count),
        // What the start costs, whatever is played.
        'player with one text': () => open(single.page, single.playerAddress, 1),
      },
    });
  }

  // Only the origin of the player's address is kept; its path and query are replaced.
  const startKiosk = () => open(single.page, new URL('/?kiosk=true', single.playerAddress).href, 1);
  await compare({
    title: 'From the start of a kiosk to its painted scene',
    aim: 'at most 6,000 ms more than with a healthy cloud',
    runs: 3,
    warmUps: 0,
    contenders: {
      'silent cloud': () => {
        // The silence begins before the address is opened and ends with the run, even a failed
        // one, so that the healthy contender isn't measured under it.
        single.cloud.fail('silence');
        return startKiosk().finally(() => single.cloud.recover());
      },
      'healthy cloud': startKiosk,
    },
  });
}

async function open(page: Page, address: string, count: number): Promise<number> {
  await page.goto('about:blank');
  await page.goto(address);
  const { milliseconds, places } = await page.evaluate<Drawing>('window.drawing');
  checkCount('texts, each in its own place', places, count);
  return milliseconds;
}

/** Runs in the page. A frame is painted when the first task after its callbacks begins. */
function watchDrawing(): void {
  const drawing = new Promise<Drawing>((resolve) => {
    const countPlaces = () => {
      const texts = [...document.querySelectorAll('korvel-text')];
      // Texts that lie exactly on top of each other have the same rectangle and count as one:
      // 1,000 texts at one spot would give 1.
      return new Set(texts.map((text) => JSON.stringify(text.getBoundingClientRect()))).size;
    };
    const look = () => {
      // A plain page may show its first texts while the rest is still being read, so the document
      // must have been read to its end as well.
      if (!document.querySelector('korvel-text') || document.readyState === 'loading') {
        requestAnimationFrame(look);
      } else {
        // The clock starts with the navigation, so its value is the whole duration. It is read
        // before the places are counted, which keeps that work out of the time.
        setTimeout(() => resolve({ milliseconds: performance.now(), places: countPlaces() }));
      }
    };
    requestAnimationFrame(look);
  });
  Object.assign(window, { drawing });
}

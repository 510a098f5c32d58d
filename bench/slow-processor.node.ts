import type { CDPSession, Page } from 'playwright-core';
import { publishExample } from '../dev/cloud/node/examples';
import { signIn } from '../dev/cloud/node/sign-in';
import { checkCount, compare } from './support/compare';
import { profile } from './support/profile';
import type { Surroundings } from './support/surroundings';

/** By how much displays and signage players are slower than a desktop. */
const slowdown = 6;

/** Through all scenes and back again: keys that are pressed, or the texts of buttons. */
const tours = {
  planetarium: [...Array<string>(6).fill('ArrowRight'), ...Array<string>(6).fill('ArrowLeft')],
  shop: ['All orders', 'Back to the shop'],
};

interface SceneChange {
  name: string;
  longestFrame: number;
}

/** The examples on the device, as on a display: opened, and led through their scenes. */
export default async function (surroundings: Surroundings): Promise<void> {
  const cloud = await surroundings.serveCloud();
  const player = await surroundings.servePlayer(cloud);
  const page = await (await surroundings.openProfile()).newPage();
  const session = await page.context().newCDPSession(page);
  await page.goto(`${player}login`);
  await signIn(page, cloud);

  for (const example of ['planetarium', 'shop'] as const) {
    const { id } = await publishExample(cloud, example);
    const address = `${player}player?id=${id}&splashscreen=false`;
    await page.goto(`${address}&local=true`);
    await page.locator('korvel-scene korvel-text').first().waitFor();
    const openWith = (rate: number) => () => open(page, session, address, rate);
    await compare({
      title: `From the address to the first scene of the ${example}`,
      runs: 7,
      warmUps: 1,
      contenders: { [`${slowdown} × slower`]: openWith(slowdown), 'this machine': openWith(1) },
    });

    const [slow, fast] = [`${slowdown} × slower`, 'this machine'];
    const all: Record<string, SceneChange[]> = { [slow]: [], [fast]: [] };
    const tourWith = (name: string, rate: number) => async () => {
      await open(page, session, address, 1);
      const changes = await tour(page, session, tours[example], rate);
      all[name].push(...changes);
      return Math.max(...changes.map(({ longestFrame }) => longestFrame));
    };
    await compare({
      title: `Longest frame of all scene changes of the ${example}`,
      runs: 3,
      warmUps: 0,
      contenders: { [slow]: tourWith(slow, slowdown), [fast]: tourWith(fast, 1) },
    });
    for (const [name, changes] of Object.entries(all)) printWorst(name, changes);
    if (process.argv.includes('--profile')) {
      await open(page, session, address, 1);
      await profile(page, async () => void (await tour(page, session, tours[example], slowdown)));
    }
  }
}

/** The three changes with the longest frames. */
function printWorst(contender: string, changes: SceneChange[]): void {
  const worst = new Map<string, number>();
  for (const { name, longestFrame } of changes.sort((a, b) => a.longestFrame - b.longestFrame)) {
    worst.delete(name);
    worst.set(name, longestFrame);
  }
  for (const [name, frame] of [...worst].slice(-3).reverse()) {
    console.log(`    ${contender}: ${Math.round(frame)} ms ${name}`);
  }
}

async function open(page: Page, session: CDPSession, address: string, rate: number) {
  await page.goto('about:blank');
  await session.send('Emulation.setCPUThrottlingRate', { rate });
  await page.goto(address);
  const milliseconds = await page.evaluate(waitForScene);
  await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  return milliseconds;
}

/** Scenes are built when they are first shown, so a tour of an experience that was just opened takes longest. */
async function tour(page: Page, session: CDPSession, steps: string[], rate: number) {
  // What the first scene does late is no part of a change.
  await page.waitForTimeout(1000);
  const changes: SceneChange[] = [];
  for (const step of steps) {
    await session.send('Emulation.setCPUThrottlingRate', { rate });
    const watched = await page.evaluateHandle(watchChange);
    await (step.startsWith('Arrow') ? page.keyboard.press(step) : page.getByText(step).click());
    changes.push(await watched.evaluate(({ change }) => change));
    await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  }
  checkCount('scene changes', changes.filter(({ name }) => name).length, steps.length);
  return changes;
}

/** Runs in the page. A frame is painted when the first task after its callbacks begins. */
function waitForScene(): Promise<number> {
  return new Promise((resolve) => {
    const look = () => {
      if (document.querySelector('korvel-scene korvel-text')) {
        setTimeout(() => resolve(performance.now()));
      } else {
        requestAnimationFrame(look);
      }
    };
    requestAnimationFrame(look);
  });
}

/**
 * Runs in the page. The transition has ended when one scene is left, and it is another. What that one
 * starts late may hold up a frame of the second after. Without a name, the scene has not changed.
 */
function watchChange(): { change: Promise<SceneChange> } {
  const readTitle = () =>
    document.querySelector<HTMLElement>('korvel-scene')?.innerText.split('\n')[0];
  const [former, title] = [document.querySelector('korvel-scene'), readTitle()];
  const start = performance.now();
  let [longestFrame, last, end] = [0, start, Infinity];
  const change = new Promise<SceneChange>((resolve) => {
    const look = () => {
      const now = performance.now();
      longestFrame = Math.max(longestFrame, now - last);
      last = now;
      const scenes = document.querySelectorAll('korvel-scene');
      const hasChanged = scenes.length === 1 && scenes[0] !== former;
      if (hasChanged) end = Math.min(end, now);
      if (now - end > 1000 || now - start > 20_000) {
        resolve({ name: hasChanged ? `from "${title}" to "${readTitle()}"` : '', longestFrame });
      } else {
        requestAnimationFrame(look);
      }
    };
    requestAnimationFrame(look);
  });
  return { change };
}

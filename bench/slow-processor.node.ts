import type { CDPSession, Page } from 'playwright-core';
import { publishExample } from '../dev/cloud/node/examples';
import { signIn } from '../dev/cloud/node/sign-in';
import { checkCount, compare } from './support/compare';
import { profile } from './support/profile';
import type { Surroundings } from './support/surroundings';

/** By how much displays and signage players are slower than a desktop. */
const slowdown = 6;

/** The examples on the device, as on a display: opened, and led to the next scene. */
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
    if (example === 'planetarium') {
      const changeWith = (rate: number) => () => changeScene(page, session, rate);
      await compare({
        title: 'Longest frame while the scene changes',
        runs: 9,
        contenders: {
          [`${slowdown} × slower`]: changeWith(slowdown),
          'this machine': changeWith(1),
        },
      });
      if (process.argv.includes('--profile')) {
        await profile(page, async () => void (await changeScene(page, session, slowdown)));
      }
    }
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

let isBack = false;

/** There and back, so that each run shows the same two scenes. */
async function changeScene(page: Page, session: CDPSession, rate: number): Promise<number> {
  await page.waitForTimeout(300);
  await session.send('Emulation.setCPUThrottlingRate', { rate });
  const { longest, changes } = await page.evaluate(timeChange, isBack ? 'ArrowLeft' : 'ArrowRight');
  await session.send('Emulation.setCPUThrottlingRate', { rate: 1 });
  isBack = !isBack;
  checkCount('scene changes', changes, 1);
  return longest;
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

/** Runs in the page. The transition has ended when one scene is left, and it is another. */
function timeChange(key: string): Promise<{ longest: number; changes: number }> {
  const former = document.querySelector('korvel-scene');
  const start = performance.now();
  let [longest, last] = [0, start];
  window.dispatchEvent(new KeyboardEvent('keydown', { key, code: key }));
  return new Promise((resolve) => {
    const look = () => {
      const now = performance.now();
      longest = Math.max(longest, now - last);
      last = now;
      const scenes = document.querySelectorAll('korvel-scene');
      const hasChanged = scenes.length === 1 && scenes[0] !== former;
      if (hasChanged || now - start > 20_000) {
        resolve({ longest, changes: Number(hasChanged) });
      } else {
        requestAnimationFrame(look);
      }
    };
    requestAnimationFrame(look);
  });
}

/*
 * Leads one page of the player through a long series of experience and scene changes, and measures
 * whether what it holds grows. Each experience is ordered through the cloud, awaited in its hall
 * and toured by `goRound`, which runs inside the page. At even distances the loop takes a reading
 * of the census, script data, media elements and workers, right after a round that lingers and
 * ends in the hall, so that the readings are comparable. Finally `reportGrowth` sets the last heap
 * against the first. Growth is only printed and doesn't fail the run.
 */
import type { Page } from 'playwright-core';
import { signIn } from '../dev/cloud/node/sign-in';
import { places } from '../e2e/everything/data';
import { serveEverything } from '../e2e/everything/outside';
import { scenes, type SceneName } from '../e2e/everything/scenes';
import { Census } from '../e2e/support/census';
import { giveJob, openPlayer } from '../e2e/support/jobs';
import { readLog } from '../e2e/support/log';
import { weighScriptData } from './support/heap';
import type { Surroundings } from './support/surroundings';

/** SOAK_EXPERIENCES=10 makes a short run. */
const experienceChanges = Number(process.env['SOAK_EXPERIENCES'] ?? 50);
/** With six scenes, 50 experiences make 2,100 scene changes. */
const roundsPerExperience = 7;
/** The first one ends the warm-up. */
const readingCount = 5;

/** What is there when a scene is in full swing. */
const signsOfLife: Record<SceneName, string[]> = {
  Hall: [],
  Basics: ['korvel-image img.shown'],
  Media: ['korvel-video video.loaded', 'korvel-book canvas', 'model-viewer.loaded'],
  Collections: ['korvel-asset-grid video.loaded', 'korvel-swap video.loaded'],
  Logic: [],
  World: ['korvel-map korvel-text', 'korvel-youtube iframe', 'korvel-web-browser iframe'],
};

export default async function (surroundings: Surroundings): Promise<void> {
  const cloud = await surroundings.serveCloud();
  const address = await surroundings.servePlayer(cloud);
  const page = await (await surroundings.openProfile()).newPage();
  page.setDefaultTimeout(120_000);
  page.on('pageerror', (error) => console.error(error));
  await page.setViewportSize({ width: 480, height: 270 });
  const outside = await serveEverything(page, cloud);
  surroundings.atEnd(outside.rest.close);
  const ids = [outside.id, await outside.publish('everything-else')];
  const census = await Census.of(page);
  await page.goto(`${address}login?splashscreen=false`);
  await signIn(page, cloud);
  await openPlayer(page, cloud, address);

  const readings: Record<string, Record<string, number>> = {};
  const heaps: Map<string, number>[] = [];
  let sceneChanges = 0;
  for (let change = 1; change <= experienceChanges; change++) {
    // The two experiences alternate, beginning with the second: change 1 takes `ids[1]`, change 2
    // takes `ids[0]`. Both are thus ordered once with UPDATE_EXP before a PLAY names them.
    const id = ids[change % ids.length];
    await changeExperience(page, () =>
      giveJob(cloud, change <= ids.length ? `UPDATE_EXP id=${id} play=true` : `PLAY id=${id}`),
    );
    for (let round = 1; round <= roundsPerExperience; round++) {
      // Odd rounds lack the first place and even ones have all, so the collections change while
      // they are in use. The last round is odd but gets all, which gives each reading the same
      // data.
      const shown = round === roundsPerExperience ? places : places.slice(round % 2);
      // Replaces the contents and keeps the array, because the list that is served must be the one
      // that changes.
      outside.rest.list('places').splice(0, Infinity, ...shown);
      // The other rounds leave each scene while it is still loading.
      const lingers = round === 1 || round === roundsPerExperience;
      sceneChanges += await page.evaluate(goRound, {
        signsOfLife,
        lingers,
        names: Object.keys(scenes),
      });
    }
    // For 50 experiences, this reads after 10, 20, 30, 40 and 50, the first time after 10 × 7 × 6
    // = 420 scene changes. With a remainder there can be fewer readings: 12 experiences give four,
    // after 3, 6, 9 and 12.
    if (change % Math.ceil(experienceChanges / readingCount) === 0) {
      const counts = await census.count();
      const heap = await weighScriptData(page);
      const reading = {
        ...counts,
        mediaElements: await countMediaElements(page),
        workers: page.workers().length,
        'script data, kB': Math.round(sum(heap) / 1000),
      };
      heaps.push(heap);
      readings[`${change} experiences, ${sceneChanges} scenes`] = reading;
      console.log(`${change} of ${experienceChanges} experiences:`, JSON.stringify(reading));
    }
  }
  console.table(readings);
  reportGrowth(heaps[0], heaps[heaps.length - 1]);
  const errors = (await readLog(page)).filter(({ level }) => level === 'error');
  console.log('Errors in the log:', [...new Set(errors.map(({ args }) => args.join(' ')))]);
}

/**
 * The previous tour ended in a hall too, so its scene is marked first. Without the mark, the wait
 * would find the old hall and end before the new experience is there.
 */
async function changeExperience(page: Page, order: () => unknown): Promise<void> {
  await page.evaluate(() => document.querySelector('korvel-scene')?.classList.add('former'));
  order();
  await page.locator('korvel-scene:not(.former)').getByText('Scene Hall').waitFor();
}

/** Runs in the page, from the hall to the hall. Gives the number of scene changes. */
async function goRound(round: {
  names: string[];
  /**
   * Handed over as an argument, since the function is sent to the page as text and can't reach the
   * constants of this module.
   */
  signsOfLife: Record<string, string[]>;
  lingers: boolean;
}): Promise<number> {
  const until = async (isDone: () => unknown, what: string) => {
    const deadline = Date.now() + 120_000;
    while (!isDone()) {
      if (Date.now() > deadline) throw new Error(`${what} does not appear.`);
      await new Promise(requestAnimationFrame);
    }
  };
  const [hall, ...others] = round.names;
  // The hall is already showing, so it comes last. The names must be in the order in which the key
  // leads through the scenes, or the wait for the next one runs into its deadline.
  for (const name of [...others, hall]) {
    dispatchEvent(new KeyboardEvent('keydown', { key: 'F2', code: 'F2' }));
    await until(
      () => document.querySelector('korvel-scene')?.textContent.includes(`Scene ${name}`),
      name,
    );
    for (const sign of round.lingers ? round.signsOfLife[name] : []) {
      await until(() => document.querySelector(sign), sign);
    }
  }
  return round.names.length;
}

/** Also those that have left the page and are still held. */
async function countMediaElements(page: Page): Promise<number> {
  const session = await page.context().newCDPSession(page);
  const prototype = await session.send('Runtime.evaluate', {
    expression: 'HTMLMediaElement.prototype',
  });
  const { objects } = await session.send('Runtime.queryObjects', {
    prototypeObjectId: prototype.result.objectId ?? '',
  });
  const { result } = await session.send('Runtime.callFunctionOn', {
    objectId: objects.objectId,
    // The prototypes of videos and sounds are found too.
    functionDeclaration: `function () { return this.filter((one) => !Object.hasOwn(one, 'constructor')).length; }`,
  });
  // The handles to the elements found belong to this session. Left open, it would keep alive the
  // very elements that later readings count.
  await session.detach();
  return result.value;
}

function reportGrowth(first: Map<string, number>, last: Map<string, number>): void {
  const percent = (100 * (sum(last) / sum(first) - 1)).toFixed(1);
  console.log(`Script data since the warm-up: ${percent} % (aim: within 2 %, and no count grows)`);
  // A kind that the first heap lacks counts from 0. Kinds that are gone from the last heap are not
  // listed, though the percentage reflects them.
  const growths = [...last]
    .map(([kind, bytes]) => ({ kind, bytes: bytes - (first.get(kind) ?? 0) }))
    .sort((one, other) => other.bytes - one.bytes);
  const most = growths.slice(0, 5).map(({ kind, bytes }) => `${kind} ${bytes}`);
  console.log(`Grown most, in bytes: ${most.join(', ')}`);
}

function sum(heap: Map<string, number>): number {
  return [...heap.values()].reduce((total, bytes) => total + bytes, 0);
}

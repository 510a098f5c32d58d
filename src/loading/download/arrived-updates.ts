import { EnvironmentService } from '../../core/environment/environment-service';
import { PlayerScreen } from '../../core/experience/player-screen';
import { LoggerService } from '../../core/logging/logger-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { ArrivedUpdate } from '../../core/storage/database-records';
import type { ExperiencesDatabase } from '../../core/storage/databases';
import { DatabaseService } from '../../core/storage/database-service';
import { runExclusively } from '../../core/utils/run-exclusively';
import { deleteIndexRows } from '../fetch/cache-index';
import { FetchService } from '../fetch/fetch-service';
import { ExperienceCache } from './experience-cache';
import { recordVersion } from './recorded-version';
import { hasSameDeclaration } from './resources-map';

// From the moment when an update's files are all on the device, its new version is the one to play. The
// experience's record says so until it is finished, and whoever finds that there finishes it: power may have
// gone in the middle.

/** How long a page waits for another one, which the browser may have frozen in the middle. */
const patience = 20_000;
/** How long nothing may get to its place before nobody waits any more. */
const longestSilence = 60_000;

/**
 * Whoever lists or plays experiences asks for this first. It never fails: the next one tries again. Nor does
 * it last for good, though a browser's storage may never answer: the work then goes on alone, and keeps its
 * turn, so that no other update mixes its files with these.
 */
export async function finishUpdates(experienceId?: string): Promise<void> {
  const { experiences } = openDatabase();
  const report = (failure: unknown) => {
    LoggerService.error('player', 'Fail to finish an update.', failure);
  };
  const reading = experienceId ? experiences.bulkGet([experienceId]) : experiences.toArray();
  const records = (await reading.catch(report)) ?? [];
  await waitWhileActive(async (onActivity) => {
    for (const record of records) {
      if (record?.arrivedUpdate) {
        await finishUpdate(record.experienceId, onActivity).catch(report);
      }
    }
  }).catch(report);
}

/** Fails when nothing has been heard of the work for too long. */
function waitWhileActive(work: (onActivity: () => void) => Promise<void>): Promise<void> {
  return new Promise((resolve, reject) => {
    let timer: ReturnType<typeof setTimeout>;
    const restartTimer = () => {
      clearTimeout(timer);
      timer = setTimeout(() => reject(new Error('The storage is silent.')), longestSilence);
    };
    restartTimer();
    void work(restartTimer)
      .then(resolve, reject)
      .finally(() => clearTimeout(timer));
  });
}

/** Begun again, it goes on where it was cut off. Another page of the player may be at it already. */
export function finishUpdate(experienceId: string, onActivity?: () => void): Promise<void> {
  return runInTurn(experienceId, async () => {
    const database = openDatabase();
    const update = (await database.experiences.get(experienceId))?.arrivedUpdate;
    if (!update) {
      return;
    }
    const cache = new ExperienceCache(experienceId);
    const temporary = new ExperienceCache(experienceId, true);
    for (const url of sortBySize(update)) {
      await cache.takeResource(url, temporary, onActivity);
      onActivity?.();
    }
    await cache.putJson(update.jsonUrl, JSON.stringify(update.json));
    const dropped = await recordVersion(update, database, true);

    // Scenes that the visitor enters later still need their files.
    if (!PlayerScreen.isShowing(experienceId)) {
      await removeDroppedFiles(dropped, update, database);
    }
    await FetchService.deleteCache(CachedDataType.Experience, temporary.name, false, false);
  });
}

/** The largest first: when the disk has no room for its second copy, the old version is still whole. */
function sortBySize({ arrived, items }: ArrivedUpdate): string[] {
  const lengths = new Map(items.map(({ url, length }) => [url, length ?? 0]));
  return [...arrived].sort((a, b) => (lengths.get(b) ?? 0) - (lengths.get(a) ?? 0));
}

/** Before the temporary cache is used again. What couldn't be finished is fetched anew. */
export function clearArrivedUpdate(experienceId: string): Promise<void> {
  return runInTurn(experienceId, async () => {
    const { experiences, resources } = openDatabase();
    const update = (await experiences.get(experienceId))?.arrivedUpdate;
    if (update) {
      const { arrived, items } = update;
      const known = (await resources.get(experienceId)) ?? {};
      // One that was only lost is still what its entry tells, with what visitors have entered.
      const unchanged = items.filter((item) => hasSameDeclaration(known[item.url], item));
      const kept = new Set(unchanged.map(({ url }) => url));
      const replaced = arrived.filter((url) => !kept.has(url));
      await forgetFiles(resources, experienceId, replaced);
      await experiences.update(experienceId, { arrivedUpdate: undefined });
    }
  });
}

/** Fails when another page keeps its turn. */
async function runInTurn(experienceId: string, operation: () => Promise<void>): Promise<void> {
  const waiting = new AbortController();
  const timer = setTimeout(() => waiting.abort(), patience);
  try {
    await runExclusively(`finish update of ${experienceId}`, operation, waiting.signal);
  } finally {
    clearTimeout(timer);
  }
}

function openDatabase(): ExperiencesDatabase {
  return DatabaseService.experiencesDB(EnvironmentService.environment);
}

/** What can't be removed keeps its entry, so that the next update tries again. */
async function removeDroppedFiles(
  urls: readonly string[],
  { record: { experienceId }, items }: ArrivedUpdate,
  { resources }: ExperiencesDatabase,
): Promise<void> {
  LoggerService.log('player', 'Start removing old resources.');
  const cache = new ExperienceCache(experienceId);
  const placesInUse = new Set(items.map(({ url }) => cache.getPlace(url)));
  const removed: string[] = [];
  for (const url of urls) {
    try {
      const isInUse = placesInUse.has(cache.getPlace(url));
      await (isInUse ? deleteIndexRows([url], cache.name) : cache.remove(url));
      removed.push(url);
    } catch (error) {
      LoggerService.warn('player', `Fail to delete resource '${url}'`, error);
    }
  }
  await forgetFiles(resources, experienceId, removed).catch((error: unknown) => {
    LoggerService.warn('player', 'Fail to forget the old resources.', error);
  });
}

async function forgetFiles(
  resources: ExperiencesDatabase['resources'],
  experienceId: string,
  urls: readonly string[],
): Promise<void> {
  await resources
    .where(':id')
    .equals(experienceId)
    .modify((map) => urls.forEach((url) => delete map[url]));
}

/*
 * Checks how files that have vanished from the device are noticed and brought back. A published
 * experience is downloaded and loses files, a start looks for them and sets missingResource on its
 * record, and the next update fetches what is lost and clears the mark. Further tests cover the
 * pace of the search, changed files, and content from visitors that an update must not replace.
 * The helpers work on the shared variable cloud, so a test has to fill it first, through download
 * or by itself.
 */
import { onTestFinished, vi } from 'vitest';
import type { ArrivedUpdate } from '../../core/storage/database-records';
import { CachedDataType } from '../../core/storage/cached-data-type';
import { EExperienceKind } from '../../core/storage/experience-kind';
import { ExperienceDownloaderService } from '../../loading/download/experience-downloader-service';
import { ExperienceCache } from '../../loading/download/experience-cache';
import { FetchService } from '../../loading/fetch/fetch-service';
import { useDevice } from '../../testing/stand-ins/device';
import { type MemoryFileSystem, useFileSystem } from '../../testing/stand-ins/file-system';
import { setPageAddress } from '../../testing/stand-ins/page-address';
import { PublishedExperience, toDate } from '../../testing/stand-ins/published-experience';
import { TestClock } from '../../testing/test-clock';
import { ExperienceLoad } from './experience-load';
import { noteMissingFiles } from './missing-files';

let cloud: PublishedExperience;
let fileSystem: MemoryFileSystem | undefined;

async function download() {
  cloud = new PublishedExperience();
  cloud.publish(1, { 'a.png': ['a', 1], 'b.png': ['b', 1] });
  await cloud.download();
  // Emptied so that requestedFiles later shows what the update has fetched, without the first
  // download.
  cloud.server.requests = [];
}

/**
 * The search runs after a failed load too, and the failure is still passed on. This works because
 * a load from the cache remembers its record before it opens the stored file.
 */
const start = () => {
  const load = new ExperienceLoad(new AbortController().signal);
  return load.obtain().finally(() => load.noteMissingFiles());
};
const readMark = async () => (await cloud.database.experiences.get('X1'))?.missingResource;
const storedFile = () => `${cloud.base}/kvx.json`;

function remove(url: string) {
  return FetchService.removeFromCache(url, CachedDataType.Experience, 'X1');
}

/**
 * A power cut can leave a file with nothing in it. Packaged players have the pictures in the file
 * system, but the stored file is read through the Cache API there too, hence the exception.
 */
async function empty(url: string) {
  if (fileSystem && url !== storedFile()) {
    await fileSystem.writeFile(FetchService.getCachePath(url, CachedDataType.Experience, 'X1'), '');
  } else {
    await (await caches.open('experiences/X1')).put(url, new Response(''));
  }
}

describe.each([
  ['in a browser', () => void useDevice()],
  ['on a packaged player', () => useFileSystem()],
])('after a power cut %s', (_, usePlatform) => {
  beforeEach(async () => {
    // In a browser this gives undefined, which sends empty to the Cache API for the pictures as
    // well.
    fileSystem = usePlatform();
    await download();
    setPageAddress('player?id=X1');
  });

  it.each([
    ['a picture', ['a.png'], () => remove(cloud.urlOf('a.png'))],
    ['what is in a picture', ['b.png'], () => empty(cloud.urlOf('b.png'))],
    ['the stored file', [], () => remove(storedFile())],
    ['what is in the stored file', [], () => empty(storedFile())],
  ])('that took %s, an update is due until it has fetched %j', async (_, lost, lose) => {
    await lose();
    // Without a readable stored file the load rejects, as an empty text is no JSON either. The
    // mark must be set all the same.
    await start().catch(() => undefined);
    await expect.poll(readMark).toBe(true);
    // The date given is that of the version on the device, so it is the mark that makes the
    // experience out of date.
    expect(await ExperienceDownloaderService.isOutDated('X1', toDate(1))).toBe(true);
    expect(await ExperienceDownloaderService.isOutDated('X1', null, 'kvx.json')).toBe(true);
    await cloud.update();
    expect(cloud.requestedFiles).toEqual(lost);
    expect(await readMark()).toBe(false);

    // The next start finds all there, though the list has a file that was never downloaded.
    const files = (await cloud.database.resources.get('X1'))!;
    const saved = { lastUpdateDate: 1, updatedContent: new Blob(['saved']) };
    await cloud.database.resources.put({ ...files, [cloud.urlOf('own.xlsx')]: saved }, 'X1');
    // Set by hand, so that the false below has to come from the search of this start.
    await cloud.database.experiences.update('X1', { missingResource: true });
    await start();
    await expect.poll(readMark).toBe(false);
  });
});

it('looks for one file at a time, with pauses in which the experience plays', async () => {
  useDevice();
  await download();
  const record = (await cloud.database.experiences.get('X1'))!;
  const files = await cloud.database.resources.get('X1');
  const look = vi.spyOn(ExperienceCache.prototype, 'findResponse');
  onTestFinished(() => look.mockRestore());
  const clock = TestClock.install();
  const openStoredFile = async () => new Response('{}');
  const looking = noteMissingFiles(record, { openStoredFile, files, folder: '' });
  // Two files mean two pauses: during the first no file has been looked for, during the second one
  // has. Each advance of 50 milliseconds lets the search go on.
  for (const count of [0, 1]) {
    await clock.until(() => clock.waitingTimers === 1);
    expect(look).toHaveBeenCalledTimes(count);
    await clock.advance(50);
  }
  await looking;
});

it('an update of missing files brings the changed ones too, of a version that its card does not know yet', async () => {
  useDevice();
  await download();
  await cloud.database.experiences.update('X1', { missingResource: true });
  await remove(cloud.urlOf('a.png'));
  // The three files are due for different reasons: a.png is lost though unchanged, b.png has
  // changed, and c.png is new.
  cloud.publish(2, { 'a.png': ['a', 1], 'b.png': ['new', 2], 'c.png': ['c', 1] });
  await ExperienceDownloaderService.downloadExperience({
    experienceInfo: { id: 'X1', lastModificationDate: toDate(1) },
    experienceKind: EExperienceKind.MINE,
    isUpdate: true,
  });
  expect(cloud.requestedFiles.sort()).toEqual(['a.png', 'b.png', 'c.png']);
});

describe('what visitors have entered stays', () => {
  const entered = { lastUpdateDate: 1, updatedContent: new Blob(['entered']) };

  async function enter(name: string): Promise<string> {
    const url = cloud.urlOf(name);
    const files = (await cloud.database.resources.get('X1'))!;
    // The old entry is spread first, so the file keeps its other details beside what was entered.
    await cloud.database.resources.put({ ...files, [url]: { ...files[url], ...entered } }, 'X1');
    return url;
  }

  async function loseAndStart(url: string) {
    await remove(url);
    setPageAddress('player?id=X1');
    await start();
    // The mark is awaited before the requests are cleared, so that nothing from the start counts
    // as fetched by the update.
    await expect.poll(readMark).toBe(true);
    cloud.server.requests = [];
  }

  async function expectUpdate(lost: string, url: string) {
    await cloud.update();
    expect(cloud.requestedFiles).toEqual([lost]);
    expect((await cloud.database.resources.get('X1'))?.[url]).toMatchObject(entered);
  }

  it('in a file without a date, when another is lost', async () => {
    useDevice();
    // These entries have a length but no date, so no date can show that b.xlsx is unchanged.
    // Fetching it again would put the entered content at risk.
    const resources = ['a.png', 'b.xlsx'].map((name) => ({
      type: 'uri',
      defaultValue: `player://data/${name}`,
      length: 1,
    }));
    cloud = new PublishedExperience();
    cloud.publish(1, { 'a.png': ['a', 1], 'b.xlsx': ['b', 1] }, { resources });
    await cloud.download();
    cloud.server.requests = [];
    const url = await enter('b.xlsx');
    await loseAndStart(cloud.urlOf('a.png'));
    await expectUpdate('a.png', url);
  });

  it('in a lost file, though the first update that brings it is cut off too', async () => {
    useDevice();
    await download();
    const url = await enter('a.png');
    await loseAndStart(url);
    const record = (await cloud.database.experiences.get('X1'))!;
    // Describes an update that was cut off when a.png had arrived but its record was not yet
    // finished. What was entered is still in the list of files, and has to outlast the next update
    // as well.
    const arrivedUpdate: ArrivedUpdate = {
      ...{ record, jsonUrl: storedFile(), json: {}, arrived: [url] },
      items: [{ url, length: 1, lastModificationDate: toDate(1) }],
    };
    await cloud.database.experiences.update('X1', { arrivedUpdate });
    await expectUpdate('a.png', url);
  });
});

it.each([
  ['waits to be finished', { arrivedUpdate: {} as ArrivedUpdate }],
  ['has come meanwhile', { downloadDate: new Date(1) }],
])('notes nothing of a version when an update %s', async (_, change) => {
  useDevice();
  await download();
  const record = (await cloud.database.experiences.get('X1'))!;
  await cloud.database.experiences.update('X1', change);
  // A stored file that can't be opened would normally set the mark. It stays false because the
  // record in the database has moved on from the one passed in: an arrivedUpdate is present, even
  // an empty one, or the download date is another.
  const openStoredFile = () => Promise.reject(new Error('Lost'));
  await noteMissingFiles(record, { openStoredFile, folder: '' });
  expect(await readMark()).toBe(false);
});

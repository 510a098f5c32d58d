import { AbortError } from '../../core/errors/abort-error';
import { ExperienceService } from '../../core/experience/experience-service';
import { ResourceService } from '../../core/resources/resource-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import { useDevice } from '../../testing/stand-ins/device';
import { type MemoryFileSystem, useFileSystem } from '../../testing/stand-ins/file-system';
import { PublishedExperience, toDate } from '../../testing/stand-ins/published-experience';
import { clearCaches, readResponseCache } from '../../testing/stand-ins/web-server';
import { TestClock } from '../../testing/test-clock';
import { readDescriptors } from '../conversion/descriptors';
import type { StoredFile } from '../conversion/stored-experience';
import { FetchService } from '../fetch/fetch-service';
import { finishUpdates } from './arrived-updates';
import { ExperienceCache } from './experience-cache';
import { ExperienceDownloaderService } from './experience-downloader-service';

/**
 * With `CacheOnly` a lost stored file shows up as a failure instead of being fetched again
 * unnoticed.
 */
const cached = {
  strategy: 'CacheOnly',
  cachedDataType: CachedDataType.Experience,
  cacheName: 'X1',
  useCacheAPI: true,
} as const;

let cloud: PublishedExperience;
/**
 * Undefined in the browser runs. The helpers choose by it between the file system and the Cache
 * API.
 */
let fileSystem: MemoryFileSystem | undefined;

// Without the reset, the test that makes X1 the running experience would have later updates spare
// their dropped files.
afterEach(() => {
  vi.restoreAllMocks();
  ExperienceService.getInstance().reset();
});

/**
 * Leaves version 1 installed and version 2 published but not fetched. The converted record marks
 * version 1 as the one that plays: recording a new version deletes it, and `findMissingFiles` goes
 * by that.
 */
async function downloadFirstVersion() {
  cloud.publish(1, { 'same.png': ['same', 1], 'changed.png': ['old', 1], 'dropped.png': ['x', 1] });
  await cloud.download();
  await cloud.database.convertedKVX.put({ experienceId: 'X1', convertedVersion: 9 });
  publishSecondVersion();
}

/**
 * One file of each kind: `same.png` keeps its content and day, `changed.png` moves from day 1 to
 * day 2, and `dropped.png` is no longer listed. The percent sign and blank in `100% new` break
 * code that encodes or decodes an address once too often.
 */
function publishSecondVersion() {
  cloud.publish(2, { 'same.png': ['same', 1], 'changed.png': ['new', 2], '100% new': ['y', 2] });
}

const firstVersion = { 'same.png': 'same', 'changed.png': 'old', 'dropped.png': 'x' };
const secondVersion = { 'same.png': 'same', 'changed.png': 'new', '100% new': 'y' };

/** The texts of all copies of resources, those of the temporary cache too, by their names. */
async function readCopies(): Promise<Record<string, string>> {
  // A browser run has no file system and contributes nothing here; its copies come from the caches
  // below.
  const copies = Object.entries((await fileSystem?.readAll()) ?? {});
  for (const name of await caches.keys()) {
    for (const [url, text] of Object.entries(await readResponseCache(name))) {
      // The part of the address after `/X1` is put behind the cache's name. In the temporary cache
      // `changed.png` becomes `experiences/X1-tmp/Files/changed.png`, which the prefix removal
      // below doesn't match. A leftover therefore stays visible under its long name and fails an
      // exact comparison.
      copies.push([`${name}${decodeURIComponent(url.split('/X1')[1])}`, text]);
    }
  }
  // The stored file is left out because it isn't a resource. If a file and a response share a
  // name, the later entry, the response, wins.
  return Object.fromEntries(
    copies
      .filter(([path]) => path !== 'experiences/X1/kvx.json')
      .map(([path, text]) => [path.replace('experiences/X1/Files/', ''), text]),
  );
}

async function readMap() {
  return (await cloud.database.resources.get('X1'))!;
}

/** The files that the version which the player screen would take names, but can't read. */
async function findMissingFiles(copies?: Record<string, string>): Promise<string[]> {
  const { experiencePath } = (await cloud.database.experiences.get('X1'))!;
  const storedFile = await FetchService.fetch(`${experiencePath}/kvx.json`, null, cached);
  const { presentation } = (await storedFile!.json()) as StoredFile;
  // While the converted record exists the old version plays, even if the stored file already
  // describes the new one. Its names are therefore fixed here, and the stored file is asked only
  // once that record is gone.
  const names = (await cloud.database.convertedKVX.get('X1'))
    ? ['same.png', 'changed.png', 'dropped.png']
    : presentation.resources!.map(({ defaultValue }) => defaultValue!.split('/').at(-1)!);
  const present = copies ?? (await readCopies());
  // Temporary copies have long names and don't count as present. An empty text would count as
  // missing.
  return names.filter((name) => !present[name]);
}

/** Calls `onStep` before everything that an update asks of the network, the caches or the databases. */
function watchSteps(onStep: () => void): () => void {
  // Prototypes are patched where instances are created out of reach of the test. In a browser
  // `fileSystem` is undefined, and the default `{}` below takes its wrappers without effect.
  const steps: [object | undefined, string[]][] = [
    [cloud.credentials, ['updateExperienceCredentials']],
    [globalThis, ['fetch']],
    [Cache.prototype, ['put', 'delete']],
    [CacheStorage.prototype, ['delete']],
    [IDBObjectStore.prototype, ['put', 'delete']],
    [fileSystem, ['writeFile', 'moveFile', 'deleteFile', 'deleteDirectory']],
  ];
  const restorers = steps.flatMap(([owner = {}, names]) =>
    names.map((name) => {
      const methods = owner as Record<string, (...args: unknown[]) => unknown>;
      const method = methods[name];
      methods[name] = function (...args) {
        // Runs before the real call, so a throw here means that the operation didn't happen at
        // all. `this` is passed on because one wrapper on a prototype serves many instances.
        onStep();
        return method.apply(this, args);
      };
      return () => (methods[name] = method);
    }),
  );
  return () => restorers.forEach((restore) => restore());
}

/** Its files are all there, and none is at its place. */
async function leaveUnfinished(code = 20405): Promise<void> {
  // With `takeResource` failing, the update gets as far as being noted in the database, then stops
  // before a file reaches its place. Callers continue from there with `finishUpdates`.
  const place = vi
    .spyOn(ExperienceCache.prototype, 'takeResource')
    .mockRejectedValue(new Error('Cut off'));
  await expect(cloud.update()).rejects.toMatchObject({ code });
  // Restores this spy alone, so that the following attempt can move files again.
  place.mockRestore();
}

/** From then on the disk has no room for copies of the file. Gives what makes room. */
function fillDisk(fileName: string, copiesThatFit = 0): () => void {
  const owner = fileSystem ?? Cache.prototype;
  const methods = owner as unknown as Record<string, (...args: unknown[]) => Promise<unknown>>;
  const name = fileSystem ? 'writeFile' : 'put';
  const write = methods[name];
  const spy = vi.spyOn(methods, name).mockImplementation(function (this: unknown, ...args) {
    // The counter falls only for writes whose first argument contains the name. With 0 the first
    // write gives -1 and fails; with 1 the first gives 0 and passes, and the second fails.
    const isFull = String(args[0]).includes(fileName) && --copiesThatFit < 0;
    return isFull
      ? Promise.reject(new DOMException('Full', 'QuotaExceededError'))
      : write.apply(this, args);
  });
  return () => spy.mockRestore();
}

function fail(): never {
  throw new Error('Cut off');
}

// `void` makes the browser variant return undefined, which is what `fileSystem` must be there.
describe.each([
  ['in a browser', () => void useDevice()],
  ['on a packaged player', () => useFileSystem()],
])('an update %s', (_, usePlatform) => {
  beforeEach(async () => {
    fileSystem = usePlatform();
    cloud = new PublishedExperience();
    await downloadFirstVersion();
  });

  it('fetches what is new or changed, and leaves nothing of the old version', async () => {
    await cloud.update();
    // `same.png` isn't requested, since its length and date are those in the map.
    expect(cloud.requestedFiles).toEqual(['100% new', 'changed.png']);
    expect(await readCopies()).toEqual(secondVersion);
    expect(Object.keys(await readMap())).toEqual(
      Object.keys(secondVersion).map((name) => cloud.urlOf(name)),
    );
    expect(await cloud.database.convertedKVX.count()).toBe(0);
    expect(await findMissingFiles()).toEqual([]);
  });

  // The first case fails the chosen step and those after it, the second that step alone. The third
  // doesn't throw: the step itself goes ahead and the cancel takes effect later.
  it.each<[string, (step: number, cut: number) => unknown]>([
    ['the page is closed', (step, cut) => step >= cut && fail()],
    ['one step fails', (step, cut) => step === cut && fail()],
    [
      'it is cancelled',
      (step, cut) => step === cut && ExperienceDownloaderService.cancelDownloadExperience('X1'),
    ],
  ])('leaves a whole version when %s, and the next one repairs it', async (_, cutOff) => {
    // The database library prints every failed write.
    vi.spyOn(console, 'trace').mockImplementation(() => undefined);
    const outcomes = new Set<string>();
    // Cuts at step 1, then 2, and so on, while `steps` is counted anew in each round. If an
    // undisturbed update takes 12 steps, round 13 counts 12, nothing is cut and the loop ends.
    for (let cut = 1, steps = 1; cut <= steps; cut++) {
      steps = 0;
      const stopWatching = watchSteps(() => cutOff(++steps, cut));
      const failure = await cloud.update().then(
        () => undefined,
        (error: unknown) => error,
      );
      // Must come before `finishUpdates`, or finishing would be cut as well.
      stopWatching();
      // Finishing has to manage with what is already on the device.
      cloud.server.isGone = true;
      await finishUpdates();
      cloud.server.isGone = false;
      const { name } = (await cloud.database.experiences.get('X1'))!.experienceInfo;
      outcomes.add(name);
      const isOld = name === 'Version 1';
      // Success must mean the new version and a cancel the old one. After another failure either
      // is right, as finishing may have completed the update.
      if (!failure || failure instanceof AbortError) {
        expect(isOld, `step ${cut}`).toBe(failure !== undefined);
      }
      const copies = await readCopies();
      expect(await findMissingFiles(copies), `step ${cut}`).toEqual([]);
      // A partial match, because leftovers of the attempt may remain until the next update. After
      // that one the comparison is exact.
      expect(copies, `step ${cut}`).toMatchObject(isOld ? firstVersion : secondVersion);

      await cloud.update();
      expect(await readCopies(), `step ${cut}`).toEqual(secondVersion);
      expect(Object.keys(await readMap()), `step ${cut}`).toHaveLength(3);
      // A step that failed may have kept later ones from being counted.
      steps += Number(steps === cut);
      // The next cut must start from an untouched first version, so files, caches and database are
      // emptied together.
      fileSystem?.files.clear();
      await Promise.all([clearCaches(), cloud.clearDatabase()]);
      await downloadFirstVersion();
    }
    // A set keeps the order of insertion: the earliest cut leaves the old version, and some later
    // round reaches the new one.
    expect([...outcomes]).toEqual(['Version 1', 'Version 2']);
  });

  it('keeps an update that could not be finished until the network can replace it', async () => {
    await leaveUnfinished();
    cloud.server.isGone = true;
    // Offline the attempt fails with another code, and it must not discard the update noted
    // before.
    await leaveUnfinished(20410);
    await finishUpdates();
    expect(await readCopies()).toEqual(secondVersion);
  });

  it('waits only for some time for another page that is finishing it', async () => {
    await leaveUnfinished();
    let thaw!: () => void;
    const frozen = new Promise<void>((resolve) => (thaw = resolve));
    // Holding the lock plays the other page; it is released when `thaw` resolves the promise.
    void navigator.locks.request('finish update of X1', () => frozen);
    const clock = TestClock.install();
    const passTime = async () => {
      // Advancing before the timer is set would leave it waiting for good.
      await clock.until(() => clock.waitingTimers > 0);
      await clock.advance(20_000);
    };
    const finishing = finishUpdates();
    await passTime();
    await finishing;
    expect((await cloud.database.experiences.get('X1'))?.arrivedUpdate).toBeDefined();
    thaw();
    await finishUpdates();
    expect(await readCopies()).toEqual(secondVersion);
  });

  it('waits a minute at most for the next file, and lets no other update begin meanwhile', async () => {
    await leaveUnfinished();
    const moves: (() => void)[] = [];
    // Taken before the spy is set, otherwise the replacement would call itself.
    const { takeResource } = ExperienceCache.prototype;
    vi.spyOn(ExperienceCache.prototype, 'takeResource').mockImplementation(async function (
      this: ExperienceCache,
      ...parameters
    ) {
      await new Promise<void>((resolve) => moves.push(resolve));
      return takeResource.apply(this, parameters);
    });
    const clock = TestClock.install();
    let isWaiting = true;
    const finishing = finishUpdates().then(() => (isWaiting = false));
    await clock.until(() => moves.length === 1);
    await clock.advance(59_000);
    moves[0]();
    await clock.until(() => moves.length === 2);
    // 118 seconds have passed in total but 59 since the last file, so the wait goes on. One more
    // second completes the minute.
    await clock.advance(59_000);
    expect(isWaiting).toBe(true);
    await clock.advance(1000);
    await finishing;
    // Giving up the wait doesn't give up the lock, which keeps another update out while the move
    // is still pending.
    const { held } = await navigator.locks.query();
    expect(held?.map(({ name }) => name)).toContain('finish update of X1');
    moves[1]();
    await finishUpdates();
    expect(await readCopies()).toEqual(secondVersion);
  });

  it('gives the room back that it has taken when the disk is full', async () => {
    const makeRoom = fillDisk('changed.png');
    await expect(cloud.update()).rejects.toMatchObject({ code: 20405 });
    // An exact match: the copy of `100% new` must be gone too, although it had room.
    expect(await readCopies()).toEqual(firstVersion);
    makeRoom();
    await cloud.update();
    expect(await readCopies()).toEqual(secondVersion);
  });

  it('does not take the stored file of an earlier, failed update for the newest', async () => {
    delete cloud.server.files[cloud.urlOf('100% new')];
    await expect(cloud.update()).rejects.toMatchObject({ code: 20405 });
    publishSecondVersion();
    // The failed attempt may have left its stored file behind. The update must report the lost
    // answer rather than fall back on that.
    cloud.server.files[`${cloud.base}/kvx.json`] = () => Promise.reject(new TypeError('Lost'));
    await expect(cloud.update()).rejects.toMatchObject({ code: 20410 });
  });

  it.each([
    ['takes', 2, 'new'],
    ['refuses', 3, 20410],
  ])('%s the copy of a failed update for a file of day %i', async (_, day, kept) => {
    // Both texts have three characters. With day 2 the declaration equals that of the failed
    // attempt, so its copy `new` stands in; with day 3 the date differs, the copy is removed and
    // the update fails.
    cloud.publish(2, { 'changed.png': ['new', 2], missing: ['m', 2] });
    delete cloud.server.files[cloud.urlOf('missing')];
    // Without the installed copy, only the one left by the failed attempt can stand in.
    await FetchService.removeFromCache(cloud.urlOf('changed.png'), cached.cachedDataType, 'X1');
    await expect(cloud.update()).rejects.toMatchObject({ code: 20405 });
    cloud.publish(3, { 'changed.png': ['3rd', day] });
    cloud.server.files[cloud.urlOf('changed.png')] = () => Promise.reject(new TypeError('Lost'));
    const outcome = await cloud.update().then(
      async () => (await readCopies())['changed.png'],
      ({ code }: { code: number }) => code,
    );
    expect(outcome).toBe(kept);
  });

  it('keeps the date on which the experience was last opened', async () => {
    const lastOpeningDate = new Date(toDate(5));
    await cloud.database.experiences.update('X1', { lastOpeningDate });
    await cloud.update();
    expect(await cloud.database.experiences.get('X1')).toMatchObject({ lastOpeningDate });
  });

  it('keeps the stored file when a portal answers a new download', async () => {
    cloud.server.files[`${cloud.base}/kvx.json`] = '<html>Sign in</html>';
    await expect(cloud.download()).rejects.toMatchObject({ code: 20410 });
    expect(await findMissingFiles()).toEqual([]);
  });

  it('keeps its files when the storage has moved', async () => {
    cloud.base = 'https://elsewhere.test/X1';
    publishSecondVersion();
    await cloud.update();
    expect(await readCopies()).toEqual(secondVersion);
    expect(Object.keys(await readMap()).join()).not.toContain('storage.test');
  });

  it('fetches a file again whose copy is lost, and all files when the map is', async () => {
    await FetchService.removeFromCache(cloud.urlOf('same.png'), cached.cachedDataType, 'X1');
    await cloud.update();
    expect(await readCopies()).toEqual(secondVersion);
    // Without a map no file can be shown to be unchanged, so all three are fetched.
    await cloud.database.resources.clear();
    publishSecondVersion();
    await cloud.update();
    expect(cloud.requestedFiles).toHaveLength(3);
  });

  it('spares the experience that plays: its dropped files, and what it saves meanwhile', async () => {
    ExperienceService.getInstance().experienceId = 'X1';
    // Saves visitor content while the update is under way, which recording must pick up by reading
    // the map again.
    cloud.server.files[cloud.urlOf('100% new')] = async () => {
      for (const name of ['same.png', 'changed.png']) {
        await ResourceService.saveUpdatedResourceToIndexedDB(cloud.urlOf(name), new Blob(['mine']));
      }
      return new Response('y');
    };
    await cloud.update();
    const map = await readMap();
    expect(await map[cloud.urlOf('same.png')].updatedContent?.text()).toBe('mine');
    // The new version of a changed file replaces what was saved for the old one.
    expect(map[cloud.urlOf('changed.png')]).toEqual({ length: 3, lastModificationDate: toDate(2) });
    expect(await readCopies()).toEqual({ ...secondVersion, 'dropped.png': 'x' });

    ExperienceService.getInstance().reset();
    await cloud.update();
    expect(await readCopies()).toEqual(secondVersion);
  });

  it('understands the keys of earlier players', async () => {
    // 01:00 at an offset of +01:00 is midnight UTC, so dates must be compared as moments, not as
    // text.
    const entry = { length: 1, lastModificationDate: '2024-01-01T01:00:00+01:00' };
    cloud.publish(2, { 'a b': ['a', 1], 'c d': ['c', 1], 'e f': ['e', 1] });
    await cloud.download();
    const api = 'https://api.dev.korvel.example/experience/X1';
    const map = { '/Files/a%20b': entry, '/Files/c d': entry, [`${api}/Files/e%20f`]: entry };
    await cloud.database.resources.put(map, 'X1');
    // Forgets the requests of the download, so that those of the update are counted alone.
    cloud.server.requests = [];
    await cloud.update();
    expect(cloud.requestedFiles).toEqual([]);
    expect(Object.keys(await readMap())).toEqual(['a b', 'c d', 'e f'].map((n) => cloud.urlOf(n)));
  });

  it('brings the current descriptors, listed or not, for a conversion without network', async () => {
    const descriptorPath = { defaultValue: 'player://data/Clock.kvd' };
    const externalAssets = [{ name: 'Clock', externalAssetName: 'Clock', descriptorPath }];
    const presentation = { id: 'X1', name: 'XP', externalAssets };
    const read = () => readDescriptors(presentation, { folder: `${cloud.base}/Files` });
    cloud.server.files[cloud.urlOf('Clock.kvd')] = '{ "protocol": "old" }';
    // Caches the old descriptor, which would answer the last read if the update left it there.
    await read();
    cloud.publish(
      2,
      { 'Clock.kvd': ['{ "protocol": "new" }', 2] },
      { externalAssets, resources: [] },
    );
    await cloud.update();
    cloud.server.isGone = true;
    expect([...(await read()).values()]).toEqual([{ protocol: 'new' }]);
  });
});

it('leaves the old version whole without room for a second copy of the largest file', async () => {
  useDevice();
  fileSystem = undefined;
  cloud = new PublishedExperience();
  await downloadFirstVersion();
  cloud.publish(2, { 'same.png': ['other', 2], 'changed.png': ['much larger', 2] });
  // The temporary copy fits, the one at its final place doesn't. `same.png` must then still hold
  // its old text, so no smaller file may be replaced before the largest has found room.
  const makeRoom = fillDisk('changed.png', 1);
  await expect(cloud.update()).rejects.toMatchObject({ code: 20405 });
  await finishUpdates();
  expect(await readCopies()).toMatchObject(firstVersion);
  makeRoom();
  await finishUpdates();
  expect(await readCopies()).toEqual({ 'same.png': 'other', 'changed.png': 'much larger' });
});

it('waits for a film that takes minutes to get to its place', async () => {
  useDevice();
  fileSystem = undefined;
  cloud = new PublishedExperience();
  await downloadFirstVersion();
  await leaveUnfinished();
  let film!: ReadableStreamDefaultController;
  const body = new ReadableStream({ start: (controller) => void (film = controller) });
  vi.spyOn(ExperienceCache.prototype, 'findResponse').mockResolvedValueOnce(new Response(body));
  const clock = TestClock.install();
  let isWaiting = true;
  const finishing = finishUpdates().then(() => (isWaiting = false));
  // A locked body means that copying has begun to read it.
  await clock.until(() => body.locked);
  for (let minute = 0; minute < 3; minute++) {
    await clock.advance(59_000);
    film.enqueue(new Uint8Array(1));
    // The queue holds one chunk by default, so a desired size of 1 means that the chunk has been
    // taken. Each one restarts the minute, and the wait lasts 177 seconds in total.
    await clock.until(() => film.desiredSize === 1);
  }
  expect(isWaiting).toBe(true);
  film.close();
  await finishing;
  expect((await cloud.database.experiences.get('X1'))?.arrivedUpdate).toBeUndefined();
});

it('finishes an update after a power cut that has taken its responses, which no device flushes', async () => {
  fileSystem = useFileSystem();
  cloud = new PublishedExperience();
  await downloadFirstVersion();
  vi.spyOn(fileSystem, 'moveFile').mockRejectedValue(new Error('Cut off'));
  await expect(cloud.update()).rejects.toMatchObject({ code: 20405 });
  vi.restoreAllMocks();
  // The files written to the device remain, and finishing must get by with them.
  await caches.delete('experiences/X1-tmp');
  await finishUpdates();
  expect(await readCopies()).toEqual(secondVersion);
  expect(await findMissingFiles()).toEqual([]);
});

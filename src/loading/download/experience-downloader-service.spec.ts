/*
 * Drives downloads, updates, cancels and deletions through the downloader service, and checks them
 * by the requests that reach the server, the caches that remain and the rows in the database. Each
 * test starts from a newly published version 1 with two pictures, and bends the server by
 * replacing the answers in its table of files, or the storage by spying on it. Tests that depend
 * on timing wait until a request or a cache lookup has really begun before they cancel or move the
 * clock.
 */
import { EnvironmentService } from '../../core/environment/environment-service';
import { AbortError } from '../../core/errors/abort-error';
import { PlayerScreen } from '../../core/experience/player-screen';
import { DeviceService } from '../../core/platform/device-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { ExperienceInfo } from '../../core/storage/database-records';
import { EExperienceKind } from '../../core/storage/experience-kind';
import { useDevice } from '../../testing/stand-ins/device';
import { useFileSystem } from '../../testing/stand-ins/file-system';
import { PublishedExperience, toDate } from '../../testing/stand-ins/published-experience';
import { silenceCache } from '../../testing/stand-ins/silent-cache';
import { breakOff } from '../../testing/stand-ins/web-server';
import { FetchService } from '../fetch/fetch-service';
import type { DownloadProgressReport } from './download-progress';
import { ExperienceDownloaderService as Downloader } from './experience-downloader-service';

const { MINE, MARKET } = EExperienceKind;

/**
 * Replaced before each test. The helpers below read it when they run, so they must not be called
 * while the tests are still being collected.
 */
let cloud: PublishedExperience;

beforeEach(() => {
  useDevice();
  cloud = new PublishedExperience();
  // One byte and three, which the progress test adds up to 4.
  cloud.publish(1, { 'a.png': ['a', 1], 'b.png': ['bbb', 1] });
});

afterEach(() => {
  vi.restoreAllMocks();
  // A plain static field, which restoring the mocks doesn't reset.
  PlayerScreen.isOpen = false;
});

/** The file is never answered. Completes when it is asked for. */
function holdBack(name: string): Promise<void> {
  return new Promise((onRequest) => {
    cloud.server.files[cloud.urlOf(name)] = (init) =>
      new Promise((_, reject) => {
        // Stands for a real fetch, which rejects on abort. Without this, a cancelled download
        // would wait for the file forever.
        init?.signal?.addEventListener('abort', () => reject(init.signal?.reason));
        onRequest();
      });
  });
}

it('fetches every file that the experience needs once, and records it', async () => {
  const file = (name: string) => ({ URI: `player://data/${name}`, length: 1 });
  // "shared" is named by two resources but may be requested once, and the generated script not at
  // all.
  const resources = [
    { type: 'font', defaultValue: 'Family', dependencies: [file('font'), file('shared')] },
    { type: 'generated', defaultValue: 'player://data/skipped.js' },
    {
      type: 'uri',
      defaultValue: 'player://data/photo',
      lastModificationDate: toDate(7),
      dependencies: [file('shared'), file('own')],
      alternates: [{ value: 'player://data/small' }],
    },
  ];
  const names = ['font', 'shared', 'photo', 'own', 'small'];
  cloud.publish(1, Object.fromEntries(names.map((name) => [name, ['x', 1]])), { resources });
  const info = { name: 'Listed', thumbnail: 'https://a.test/?id=1', sharedBy: 'Ada' };
  const request = { experiencePath: cloud.base, experienceInfo: info, experienceKind: MARKET };
  await Downloader.downloadExperience(request);
  // The same request again: a download that is no update fetches even unchanged files anew, so the
  // names are expected twice.
  await Downloader.downloadExperience(request);

  expect(cloud.requestedFiles).toEqual([...names, ...names]);
  expect(cloud.server.requests.at(-1)).toBe(`${cloud.urlOf('small')}?disable-sw=true`);
  expect(await caches.keys()).toEqual(['experiences/X1']);
  // The dependency has no date of its own, and gets that of the resource that names it.
  expect((await cloud.database.resources.get('X1'))?.[cloud.urlOf('own')]).toEqual({
    length: 1,
    lastModificationDate: toDate(7),
  });
  // The name in the stored file wins over "Listed", while "sharedBy", which only the caller knows,
  // stays. Both runs have worked on the same info object, yet the size is appended to the
  // thumbnail once.
  expect(await cloud.database.experiences.get('X1')).toEqual({
    experienceId: 'X1',
    experienceInfo: {
      id: 'X1',
      name: 'Version 1',
      lastModificationDate: toDate(1),
      thumbnail: 'https://a.test/?id=1&w=600&vrk=1',
      sharedBy: 'Ada',
    },
    experienceKind: MARKET,
    experiencePath: cloud.base,
    missingResource: false,
    downloadDate: expect.any(Date),
    cacheVersion: 3,
  });
});

it('only reads the stored file for the authoring tool, and forgets its conversion', async () => {
  await cloud.database.convertedKVX.put({ experienceId: 'X1', convertedVersion: 9 });
  // Empty on purpose: the identifier comes from the stored file, and is needed to find the
  // conversion to delete.
  const info: Partial<ExperienceInfo> = {};
  const file = await Downloader.downloadExperience({
    experiencePath: `${cloud.base}/`,
    experienceInfo: info,
    experienceKind: MINE,
    fileName: 'kvx.json',
    downloadResources: false,
  });
  expect([file.presentation.name, info.id, info['kvx']]).toEqual(['Version 1', 'X1', 'kvx.json']);
  expect([await caches.keys(), cloud.requestedFiles]).toEqual([[], []]);
  expect(await Downloader.isDownloaded('X1')).toBe(false);
  expect(await cloud.database.convertedKVX.count()).toBe(0);
});

it('reports the progress by the declared lengths', async () => {
  useFileSystem();
  const reports: DownloadProgressReport[] = [];
  // The longer body still counts as the 3 bytes declared for b.png, so the progress ends at 4 of 4
  // and not above 100 percent.
  cloud.server.files[cloud.urlOf('b.png')] = () => new Response('of a size that nobody tells');
  await cloud.download(false, (report) => reports.push(report));
  expect(reports).toEqual([
    { totalPercentage: 25, totalBytes: 4, totalDownloaded: 1 },
    { totalPercentage: 100, totalBytes: 4, totalDownloaded: 4 },
  ]);
});

it('has ten files in flight, and drops the waiting ones when it is cancelled', async () => {
  const names = Array.from({ length: 15 }, (_, index) => `${index}.png`);
  cloud.publish(1, Object.fromEntries(names.map((name) => [name, ['x', 1]])));
  const requests = names.map(holdBack);
  const download = cloud.download();
  // Index 9 is the tenth file. As none is answered, no place becomes free for the other five, and
  // after the cancel they must not be asked for.
  await requests[9];
  Downloader.cancelDownloadExperience('X1');
  await expect(download).rejects.toStrictEqual(new AbortError('Cancelled'));
  expect(cloud.requestedFiles).toHaveLength(10);
  expect(await Downloader.isDownloaded('X1')).toBe(false);
});

it('ends as cancelled when it is cancelled while the stored file arrives', async () => {
  const isAsked = new Promise<void>((onRequest) => {
    cloud.server.files[`${cloud.base}/kvx.json`] = (init) => {
      const start = (body: ReadableStreamDefaultController) => {
        // One byte makes the answer begin, so the cancel hits the reading of the body and not the
        // request. The error that follows looks like a network failure, and only the aborted
        // signal tells that it was a cancel.
        body.enqueue(new TextEncoder().encode('{'));
        // As a browser may name it.
        init?.signal?.addEventListener('abort', () => body.error(new TypeError('network error')));
        onRequest();
      };
      return new Response(new ReadableStream({ start }));
    };
  });
  const download = cloud.download();
  await isAsked;
  Downloader.cancelDownloadExperience('X1');
  await expect(download).rejects.toStrictEqual(new AbortError('Cancelled'));
});

it('waits while another page downloads the same experience, and fetches nothing twice', async () => {
  await cloud.download();
  cloud.publish(2, { 'a.png': ['new', 2] });
  let end!: () => void;
  const otherPage = new Promise<void>((resolve) => (end = resolve));
  // The lock has the name that the download itself takes, and is held until the promise resolves.
  void navigator.locks.request('download X1', () => otherPage);
  const update = cloud.update();
  await new Promise((resolve) => setTimeout(resolve, 100));
  // Not even the stored file is asked for before the lock is free, since the other page may still
  // change what is on the device.
  expect(cloud.server.requests).toEqual([]);
  end();
  await update;
  expect(cloud.requestedFiles).toEqual(['a.png']);
});

// A first download fills the experience's own cache. An update fills the one beside it, because
// the version that plays must survive.
it.each([
  ['download', 'experiences/X1'],
  ['update', 'experiences/X1-tmp'],
] as const)('replaces a cache that has fallen silent: %s', async (operation, name) => {
  if (operation === 'update') {
    await cloud.download();
    cloud.publish(2, { 'a.png': ['new', 2], 'b.png': ['bbb', 1] });
  }
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const silent = await silenceCache(name);
  const run = cloud[operation]();
  await silent.isAsked;
  // A busy one answers late.
  vi.advanceTimersByTime(19_999);
  // At 19,999 ms the cache still has its chance; the next millisecond completes the 20 seconds
  // after which it is replaced.
  expect(await caches.has(name)).toBe(true);
  vi.advanceTimersByTime(1);
  await run;
  // The update still finds the copy of b.png in the cache of the playing version, and asks only
  // for what has changed.
  expect(cloud.requestedFiles).toEqual(operation === 'update' ? ['a.png'] : ['a.png', 'b.png']);
  expect(await caches.keys()).toEqual(['experiences/X1']);
});

it('fails without network, though the cache that may have a copy has fallen silent', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const silent = await silenceCache('experiences/X1');
  cloud.server.isGone = true;
  const download = cloud.download();
  await silent.isAsked;
  vi.advanceTimersByTime(20_000);
  await expect(download).rejects.toMatchObject({ code: 20410 });
  // A silent cache is dropped only once the stored file has arrived from the network. Here it
  // never does, so the cache, which may hold the only copy, stays.
  expect(await caches.has('experiences/X1')).toBe(true);
});

/**
 * Gives a function instead of acting at once, because the table below is built before there is a
 * cloud.
 */
const answerAs =
  (type: string, text: string, path = 'Files/a.png') =>
  () => {
    const headers = { 'content-type': type };
    cloud.server.files[`${cloud.base}/${path}`] = () => new Response(text, { headers });
  };
const page = '<html>Sign in</html>';

// The refused pictures are wrong in both type and length, while those accepted are wrong in only
// one: "a" has the declared single byte, and "longer" comes as a picture. For the stored file,
// JSON without a presentation is no answer either.
it.each([
  ['a page', answerAs('text/html; charset=utf-8', page), 20410],
  ['an error', answerAs('application/json', '{}'), 20410],
  ['itself under a wrong type', answerAs('text/html', 'a'), undefined],
  ['itself in another length', answerAs('image/png', 'longer'), undefined],
  ['an error for the stored file', answerAs('application/json', '{"error":1}', 'kvx.json'), 20410],
])('gets %s with status 200 in place of a picture: %#', async (_, arrange, code) => {
  arrange();
  // Turns a failure into a value, so that one expectation serves both kinds of row.
  const outcome = await cloud.download().catch((failure: { code: number }) => failure);
  expect(outcome).toMatchObject(code ? { code } : { presentation: {} });
});

it('fetches pages and data as what they are', async () => {
  cloud.publish(1, { 'a.html': [page, 1], 'b.json': ['{}', 1] });
  answerAs('text/html', page, 'Files/a.html')();
  // Ten bytes where two are declared, but of the type that the name promises, so the file is
  // accepted.
  answerAs('application/json', '{"more":1}', 'Files/b.json')();
  await cloud.download();
  expect(await Downloader.isDownloaded('X1')).toBe(true);
});

const refuse = (path: string, status: number) => () => {
  cloud.server.files[`${cloud.base}/${path}`] = () => new Response('', { status });
};
const fillCacheBefore = (name: string) => () => {
  // Taken before the spy is in place, so that other files are still written. The replacement is no
  // arrow function, as it needs the cache it is called on.
  const { put } = Cache.prototype;
  vi.spyOn(Cache.prototype, 'put').mockImplementation(async function (this: Cache, key, response) {
    return String(key).endsWith(name) ? Promise.reject('Full') : put.call(this, key, response);
  });
};

const fillDisk = () => {
  // With a file system in place, the files are written to it, and the write fails as on a full
  // disk.
  vi.spyOn(useFileSystem(), 'writeFile').mockRejectedValue(new Error('ENOSPC'));
};
const breakOffOnDisk = () => {
  useFileSystem();
  cloud.server.files[cloud.urlOf('b.png')] = breakOff;
};

// The code tells whom to blame: 20409 and 20410 the connection, 20405 a refused file or full
// storage. A forbidden stored file has a code of its own, 20408.
it.each([
  [
    'the device is offline',
    20409,
    () => vi.spyOn(navigator, 'onLine', 'get').mockReturnValue(false),
  ],
  ['the server is gone', 20410, () => (cloud.server.isGone = true)],
  ['the stored file is forbidden', 20408, refuse('kvx.json', 403)],
  ['the stored file is missing', 20405, refuse('kvx.json', 404)],
  ['a resource is forbidden', 20405, refuse('Files/a.png', 403)],
  ['the stored file does not fit', 20405, fillCacheBefore('kvx.json')],
  ['a resource does not fit', 20405, fillCacheBefore('b.png')],
  ['a file does not fit on the disk', 20405, fillDisk],
  ['the network breaks a write off', 20410, breakOffOnDisk],
])('records nothing when %s, and fails with %i', async (_, code, arrange) => {
  arrange();
  await expect(cloud.download()).rejects.toMatchObject({ code });
  expect(await Downloader.isDownloaded('X1')).toBe(false);
});

it('does without a refused file in the page of a shared experience', async () => {
  EnvironmentService.applicationKind = 'embedded-experience';
  refuse('Files/a.png', 404)();
  await cloud.download();
  // The missing file is recorded instead of failing the download. The mark makes any later version
  // count as an update, which gives the copy a chance to become whole.
  expect(await cloud.database.experiences.get('X1')).toMatchObject({ missingResource: true });
});

it('refuses a second download without disturbing the first', async () => {
  const allowSleep = vi.spyOn(DeviceService.getInstance(), 'allowSleep');
  const isRequested = holdBack('a.png');
  const first = cloud.download();
  await isRequested;
  await expect(cloud.update()).rejects.toMatchObject({ code: 20410 });
  // The refused call must not clean up what the first still uses: its credentials and the lit
  // screen. Both are released only when the first ends.
  expect(cloud.credentials.stopExperienceCredentialRefresh).not.toHaveBeenCalled();
  expect(allowSleep).not.toHaveBeenCalled();

  Downloader.cancelDownloadExperience('X1');
  await expect(first).rejects.toThrow(AbortError);
  expect(cloud.credentials.stopExperienceCredentialRefresh).toHaveBeenCalledWith('X1');
  expect(allowSleep).toHaveBeenCalledOnce();
});

it('keeps the screen awake while an experience is on it', async () => {
  const allowSleep = vi.spyOn(DeviceService.getInstance(), 'allowSleep');
  PlayerScreen.isOpen = true;
  await cloud.download();
  expect(allowSleep).not.toHaveBeenCalled();
});

// Layouts below 2 are old. With version 1 the old file is taken over and, its date being
// unchanged, not fetched again; with version 3 the old directory is a leftover, and is deleted.
it.each([
  [1, 'of the old cache'],
  [3, 'a'],
])('takes an old cache over only for an old record (version %i)', async (cacheVersion, text) => {
  const fileSystem = useFileSystem();
  await cloud.download();
  await cloud.database.experiences.update('X1', { cacheVersion });
  // Written after the download, which would have removed it.
  await fileSystem.writeFile('experience-X1/Files/a.png', 'of the old cache');
  expect(await Downloader.isMigrationRequired('X1')).toBe(cacheVersion === 1);
  // The dates are equal, so the old layout alone makes the copy outdated.
  expect(await Downloader.isOutDated('X1', toDate(1))).toBe(cacheVersion === 1);
  await cloud.update();
  expect(await fileSystem.readAll()).toEqual({
    'experiences/X1/Files/a.png': text,
    'experiences/X1/Files/b.png': 'bbb',
  });
  expect(await Downloader.isMigrationRequired('X1')).toBe(false);
});

it('knows whether the server has a newer version', async () => {
  // Nothing is on the device yet, and what isn't there can't be outdated.
  expect(await Downloader.isOutDated('X1', toDate(2))).toBe(false);
  await cloud.download();
  expect(await Downloader.isOutDated('X1', toDate(2))).toBe(true);
  // Without a date, the file name has the date read from the stored file on the server: equal at
  // first, newer after version 2 is published.
  expect(await Downloader.isOutDated('X1', null, 'kvx.json')).toBe(false);
  cloud.publish(2, {});
  expect(await Downloader.isOutDated('X1', null, 'kvx.json')).toBe(true);
  expect(await Downloader.isOutDated('X1')).toBe(false);
  answerAs('application/json', '{"error":"Busy"}', 'kvx.json')();
  // An unreadable answer must not pass for "up to date".
  await expect(Downloader.isOutDated('X1', null, 'kvx.json')).rejects.toThrow();
});

describe('deleting', () => {
  const countRows = () => Promise.all(cloud.database.tables.map((table) => table.count()));

  it('removes an experience with the caches of its plug-ins, and frees their room at once', async () => {
    await cloud.download();
    // In turn: a plug-in's cache, the old layout, an update's cache and the current one.
    const names = ['data/cdk/X1/other', 'experience-X1', 'experiences/X1-tmp', 'experiences/X1'];
    // Whoever has opened one would keep what is in it.
    const held = await Promise.all(names.map((name) => caches.open(name)));
    await Promise.all(held.map((cache) => cache.put('/a', new Response('a'))));
    await Downloader.deleteExperience('X1');
    expect([await caches.keys(), await countRows()]).toEqual([[], [0, 0, 0]]);
    // A deleted cache lives on for those who hold it open, so the entries themselves must be gone
    // for their room to be free.
    expect((await Promise.all(held.map((cache) => cache.keys()))).flat()).toEqual([]);
  });

  it('removes all experiences but those whose files stay', async () => {
    const fileSystem = useFileSystem();
    await cloud.download();
    await Downloader.downloadExperience({
      experiencePath: cloud.base,
      experienceInfo: { id: 'X2' },
      experienceKind: MINE,
    });
    // Only the first deletion fails. The keys come in order, so it hits X1, and X2 shows that the
    // loop goes on.
    vi.spyOn(fileSystem, 'deleteDirectory').mockRejectedValueOnce(new Error('Locked'));
    await Downloader.deleteAllExperiences();
    expect(await cloud.database.experiences.toCollection().primaryKeys()).toEqual(['X1']);
    expect(await caches.keys()).toEqual(['experiences/X1']);
  });

  it('removes the headless content of this cloud environment only', async () => {
    const hosts = { here: 'content.test.korvel.example', there: 'content.korvel.example' };
    for (const [cacheName, host] of Object.entries(hosts)) {
      await caches.open(`hcms/${cacheName}`);
      const options = { cachedDataType: CachedDataType.HCMS, cacheName };
      // Records the source address, by whose host the deletion tells the environments apart.
      await FetchService.updateCacheDatabase([{ request: `https://${host}/a` }], options);
    }
    await Downloader.deleteHCMSCache();
    expect(await caches.keys()).toEqual(['hcms/there']);
  });
});

it('adds no second slash to a base address', async () => {
  await Downloader.downloadExperience({
    experiencePath: `${cloud.base}/`,
    experienceInfo: { id: 'X1' },
    experienceKind: MINE,
  });
  expect((await cloud.database.experiences.get('X1'))?.experiencePath).toBe(cloud.base);
  // The key stands in an array because the dots of an address would otherwise be read as a path of
  // properties.
  expect(await cloud.database.resources.get('X1')).toHaveProperty([cloud.urlOf('a.png')]);
});

it('gives a silent file up a minute after the last byte of any file', async () => {
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const isAsked = holdBack('a.png');
  let onRead: (body: ReadableStreamDefaultController) => void;
  const nextRead = () =>
    new Promise<ReadableStreamDefaultController>((resolve) => (onRead = resolve));
  let read = nextRead();
  cloud.server.files[cloud.urlOf('b.png')] = (init) => {
    const start = (body: ReadableStreamDefaultController) =>
      init?.signal?.addEventListener('abort', () => body.error(init.signal?.reason));
    // With no buffer, "pull" runs only when the reader wants more, which shows that the byte
    // before has been consumed.
    return new Response(
      new ReadableStream({ start, pull: (body) => onRead(body) }, { highWaterMark: 0 }),
    );
  };
  const download = cloud.download();
  await isAsked;
  for (let chunk = 0; chunk < 3; chunk++) {
    const body = await read;
    // Must be renewed before the byte is handed over, or the next pull would resolve the old
    // promise and be missed.
    read = nextRead();
    // Three waits of 59 seconds make 177, far more than a minute for a.png, yet each byte of b.png
    // starts the minute again.
    vi.advanceTimersByTime(59_000);
    body.enqueue(new Uint8Array(1));
  }
  // The last byte has been read by now, so the full minute of silence counts from here.
  await read;
  vi.advanceTimersByTime(60_000);
  await expect(download).rejects.toMatchObject({ code: 20410 });
});

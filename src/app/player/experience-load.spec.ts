/*
 * Runs whole loads from page addresses and checks both what they give and what they leave on the
 * device. The helper obtain sets an address and starts a load, and the query picks the route: the
 * authoring tool, the cache, an account or the replay of a scenario. Device, web server and
 * storage credentials are simulated, while downloader, converter and database do their own work.
 * Within a test the order of loads matters, as a later one meets what an earlier one has kept.
 */
import { onTestFinished, vi } from 'vitest';
import { StorageCredentials } from '../../core/cloud/storage-credentials';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ErrorCode } from '../../core/errors/error-code';
import { ResourceService } from '../../core/resources/resource-service';
import { DatabaseService } from '../../core/storage/database-service';
import { OldKVXConverterService } from '../../loading/conversion/old-kvx-converter-service';
import { ExperienceDownloaderService } from '../../loading/download/experience-downloader-service';
import { useDevice } from '../../testing/stand-ins/device';
import { experiencePath, keepExperience } from '../../testing/kept-experience';
import { setPageAddress } from '../../testing/stand-ins/page-address';
import { recordLog } from '../../testing/recorded-log';
import { useWebServer } from '../../testing/stand-ins/web-server';
import { ExperienceLoad } from './experience-load';

const { ConverterVersion } = OldKVXConverterService;

const picture = { type: 'uri', defaultValue: 'player://data/Old Harbour.jpg' };
const storedFile = { presentation: { id: 'A', name: 'Harbour', resources: [picture] } };

beforeEach(() => void useDevice());

const database = () => DatabaseService.experiencesDB(EnvironmentService.environment);

/**
 * The address has to be set first, because ExperienceLoad reads the page's parameters into its
 * fields while it is being constructed.
 */
function obtain(query: string, signal = new AbortController().signal) {
  setPageAddress(`player?${query}`);
  return new ExperienceLoad(signal).obtain();
}

it('gives nothing for an address that names no experience', async () => {
  expect(await obtain('t=1')).toBeUndefined();
});

describe('from the authoring tool', () => {
  // Port 9000 is taken, while 0 and 65536, just outside the range of ports, fall back to 8000. So
  // does "9000/other?x=", which is refused whole rather than cut to 9000: put into the tool's
  // address, it would lead to another path.
  it.each([
    ['&port=9000', 9000],
    ['', 8000],
    ['&port=9000/other?x=', 8000],
    ['&port=0', 8000],
    ['&port=65536', 8000],
  ])('"%s" reads from port %i, and keeps nothing', async (parameter, port) => {
    const tool = `http://localhost:${port}/korvel`;
    useWebServer({ [`${tool}/experience/kvx.json`]: JSON.stringify(storedFile) });
    expect(await obtain(`scrivel${parameter}`)).toMatchObject({
      configuration: { name: 'Harbour' },
      experienceUrl: `${tool}/player/data/`,
    });
    expect(await database().convertedKVX.get('A')).toBeUndefined();
  });
});

describe('from the cache', () => {
  // The name is looked for in experienceKvx, then in experienceInfo.kvx, and is kvx.json without
  // either; the three cases end at different steps.
  it.each([
    ['the default name', {}, 'kvx.json'],
    [
      'the name in its description',
      { experienceInfo: { id: 'A', name: '', kvx: 'a.json' } },
      'a.json',
    ],
    ['the name that earlier versions wrote', { experienceKvx: 'old.json' }, 'old.json'],
  ])('converts the file of %s once, without the network', async (_, record, fileName) => {
    const server = useWebServer();
    await keepExperience('A', storedFile.presentation, record, fileName);
    const first = await obtain('id=A');
    expect(first).toMatchObject({
      configuration: { resources: [{ uri: `${experiencePath('A')}/Files/Old%20Harbour.jpg` }] },
      experienceUrl: experiencePath('A'),
    });
    // With the cached files gone, the second load has to live on the converted record. It also
    // names the experience by scenario, which serves as the id when the address has none.
    await caches.delete('experiences/A');
    expect(await obtain('scenario=A')).toEqual(first);
    expect(server.requests).toEqual([]);
  });

  // The versions are compared for equality, so a record from a newer converter is converted again
  // too. Version 1 alone keeps the space in the file's address.
  it.each([
    [ConverterVersion - 1, 'Old%20Harbour.jpg'],
    [ConverterVersion + 1, 'Old%20Harbour.jpg'],
    [1, 'Old Harbour.jpg'],
  ])('converts a record of version %i again', async (convertedVersion, fileName) => {
    const log = recordLog();
    await keepExperience('A', storedFile.presentation);
    await database().convertedKVX.put({ experienceId: 'A', convertedVersion });
    await obtain('id=A');
    expect(await database().convertedKVX.get('A')).toMatchObject({
      convertedVersion: ConverterVersion,
      resources: [{ uri: `${experiencePath('A')}/Files/${fileName}` }],
    });
    expect(log.flatMap(({ args }) => args)).toContain(
      `Converted version mismatch between kvx (${convertedVersion}) and converter (${ConverterVersion}).\nExperience will be re-converted.`,
    );
  });
});

it('plays from a full disk, which takes no conversion', async () => {
  await keepExperience('A', storedFile.presentation);
  const full = new DOMException('Full', 'QuotaExceededError');
  // The rejected put makes the storing transaction fail. The load catches and logs that, and still
  // gives the configuration it has just converted.
  const put = vi.spyOn(database().convertedKVX, 'put').mockRejectedValue(full);
  onTestFinished(() => put.mockRestore());
  expect(await obtain('id=A')).toMatchObject({ configuration: { name: 'Harbour' } });
});

it('keeps no conversion of a version that an update has replaced meanwhile', async () => {
  const descriptorPath = { defaultValue: 'player://data/Clock.kvd' };
  const externalAssets = [{ name: 'Clock', externalAssetName: 'Clock', descriptorPath }];
  await keepExperience('A', { externalAssets }, { downloadDate: new Date(1) });
  // The conversion fetches the clock's descriptor, which lets the test act in the midst of it: the
  // answer moves downloadDate from 1 to 2. Before storing, the load compares the date it began
  // with to the one in the database, finds 1 against 2 and stores nothing.
  useWebServer({
    [`${experiencePath('A')}/Files/Clock.kvd`]: async () => {
      await database().experiences.update('A', { downloadDate: new Date(2) });
      return new Response('{}');
    },
  });
  expect(await obtain('id=A')).toBeDefined();
  expect(await database().convertedKVX.get('A')).toBeUndefined();
});

describe('with a download', () => {
  const storage = 'https://scenarios.korvel.example/vrk/A';
  const content = JSON.stringify(storedFile);
  const pictureUrl = `${storage}/Files/Old%20Harbour.jpg`;

  beforeEach(() => {
    const credentials = vi.spyOn(StorageCredentials, 'getInstance').mockReturnValue({
      updateExperienceCredentials: async () => storage,
      stopExperienceCredentialRefresh: () => {},
    });
    // Were the experience left on the device, the next test's first account download would run as
    // an update.
    onTestFinished(async () => {
      credentials.mockRestore();
      await ExperienceDownloaderService.deleteExperience('A');
    });
  });

  // In the second query the id names the record and the scenario names the file, encoded: "Two
  // taps" is fetched as Two%20taps.kvx.json.
  it.each([
    ['local=true&id=A', 'kvx.json'],
    ['quillon=true&id=A&scenario=Two taps', 'Two%20taps.kvx.json'],
  ])('"%s" keeps the experience and its conversion', async (query, fileName) => {
    useWebServer({ [`${storage}/${fileName}`]: content, [pictureUrl]: 'picture' });
    expect(await obtain(query)).toMatchObject({ experienceUrl: storage });
    expect(await ExperienceDownloaderService.isDownloaded('A')).toBe(true);
    expect(await database().convertedKVX.get('A')).toMatchObject({
      resources: [{ uri: pictureUrl }],
    });
  });

  it('leaves the version on the device whole, and plays it, when the next one is cut off', async () => {
    const server = useWebServer({ [`${storage}/kvx.json`]: content, [pictureUrl]: 'old' });
    const former = await obtain('local=true&id=A');
    // The first version gave no length, so this one differs from it and the update has a changed
    // picture to bring besides the file that fails.
    const changed = { ...picture, length: 3 };
    const lost = { ...picture, defaultValue: 'player://data/lost.jpg' };
    const presentation = { ...storedFile.presentation, resources: [changed, lost] };
    server.files = {
      [`${storage}/kvx.json`]: JSON.stringify({ presentation }),
      [pictureUrl]: 'new',
      [`${storage}/Files/lost.jpg`]: () => Promise.reject(new TypeError('Lost')),
    };
    // After a network failure the load reads the former version's stored file again. The equal
    // result shows that the old kvx.json is still in place, and the text 'old' that the update has
    // not written over the picture.
    expect(await obtain('local=true&id=A')).toEqual(former);
    const copy = await caches.match(pictureUrl, { cacheName: 'experiences/A' });
    expect(await copy?.text()).toBe('old');
  });

  it('brings a scenario afresh each time, and fails when one of its files is lost', async () => {
    // Length and date are the same in all runs, and 7 is the length of 'picture', so the
    // description gives no reason to fetch it again. The written content goes because a replay
    // asks for a download anew.
    const resources = [{ ...picture, length: 7, lastModificationDate: '2026-01-01' }];
    const server = useWebServer({
      [`${storage}/One.kvx.json`]: JSON.stringify({
        presentation: { ...storedFile.presentation, resources },
      }),
      [pictureUrl]: 'picture',
    });
    const run = () => obtain('quillon=true&id=A&scenario=One');
    await run();
    await ResourceService.saveUpdatedResourceToIndexedDB(pictureUrl, new Blob(['written']), 'A');
    await run();
    const files = await database().resources.get('A');
    expect(files?.[pictureUrl]).not.toHaveProperty('updatedContent');
    // Without the scenario's own file, what is on the device stays there.
    for (const [url, isKept] of [
      [`${storage}/One.kvx.json`, true],
      [pictureUrl, false],
    ] as const) {
      const file = server.files[url];
      server.files[url] = () => Promise.reject(new TypeError('Lost'));
      // A replay returns before the fallback to a former version, so the network failure reaches
      // the caller.
      await expect(run()).rejects.toMatchObject({
        code: ErrorCode.ExperienceDownloadNetworkIssues_20410,
      });
      expect(await ExperienceDownloaderService.isDownloaded('A')).toBe(isKept);
      server.files[url] = file;
    }
  });

  it('is not kept from it by the download of the load that it overtakes', async () => {
    const server = useWebServer({
      // This request is never answered and ends when its signal is aborted, which keeps the first
      // download open.
      [`${storage}/kvx.json`]: (init) =>
        new Promise((_, reject) =>
          init?.signal?.addEventListener('abort', () => reject(init.signal?.reason)),
        ),
      [pictureUrl]: 'picture',
    });
    const first = new AbortController();
    const overtaken = obtain('local=true&id=A', first.signal).catch(() => 'given up');
    // The first load must have sent its request before it is aborted. Otherwise it would stop at
    // its own check of the signal, with no running download to cancel.
    await expect.poll(() => server.requests).toHaveLength(1);
    server.files[`${storage}/kvx.json`] = content;
    first.abort();
    // This load waits behind the cancelled download, and then finds the answer that was put in
    // place before the abort.
    expect(await obtain('local=true&id=A&t=2')).toMatchObject({ experienceUrl: storage });
    expect(await overtaken).toBe('given up');
  });
});

import { CachedDataType } from '../../core/storage/cached-data-type';
import { useDevice } from '../../testing/stand-ins/device';
import { useFileSystem } from '../../testing/stand-ins/file-system';
import { recordLog } from '../../testing/recorded-log';
import { silenceCache } from '../../testing/stand-ins/silent-cache';
import { readResponseCache, useWebServer } from '../../testing/stand-ins/web-server';
import { FetchService } from './fetch-service';

const { HCMS, Experience } = CachedDataType;
const picture = 'https://content.test/b/B7/media/M1/my photo.jpg';
const longText = 'https://content.test/b/B7/media/M2/my text.txt';
const options = { strategy: 'NetworkFirst', cachedDataType: HCMS, cacheName: 'B7' } as const;

beforeEach(() => void useWebServer({ [picture]: 'picture', [longText]: 'text' }));

/** A packaged player has the picture as a file, and the text in its response cache. */
async function storeBoth() {
  // Has to be in place before the download, which writes the picture into it.
  const fileSystem = useFileSystem();
  await FetchService.downloadFile(picture, null, options);
  // useCacheAPI sends the text to the response cache although a file system is present.
  await FetchService.fetch(longText, null, { ...options, useCacheAPI: true });
  return fileSystem;
}

async function listUrls(verify: boolean) {
  // Rows come in the order of their key, so the picture under M1 precedes the text under M2.
  return (await FetchService.listCacheEntries(HCMS, 'B7', verify)).map((row) => row.sourceUrl);
}

it('drops the rows of copies that are gone, and only those', async () => {
  const fileSystem = await storeBoth();
  expect(await listUrls(true)).toEqual([picture, longText]);
  // Empties the store behind the index's back, so the picture's row now points to nothing.
  fileSystem.files.clear();
  expect(await listUrls(false)).toEqual([picture, longText]);
  expect(await listUrls(true)).toEqual([longText]);
  // Listed without verifying, to show that the call before deleted the row and didn't just filter
  // it out of its answer.
  expect(await listUrls(false)).toEqual([longText]);
});

it('removes copies from whichever store has them', async () => {
  const fileSystem = await storeBoth();
  const rows = await FetchService.listCacheEntries(HCMS, 'B7');
  // Reversed, so that the text comes first, the one the file system doesn't have, and the picture
  // must still be removed after it.
  await FetchService.removeFilesFromCache(rows.reverse(), HCMS, 'B7');
  expect(fileSystem.files.size).toBe(0);
  expect(await readResponseCache('hcms/B7')).toEqual({});
  expect(await listUrls(false)).toEqual([]);
});

it('deletes a whole cache, and not its neighbour', async () => {
  const fileSystem = await storeBoth();
  // "B77" begins with "B7", so a deletion by mere prefix would take this row too. Only a row is
  // written, without a copy, which is why no response cache is expected below.
  await FetchService.updateCacheDatabase([{ request: `${picture}?k=1` }], {
    ...options,
    cacheName: 'B77',
  });
  await FetchService.deleteCache(HCMS, 'B7');
  expect([fileSystem.files.size, await caches.keys()]).toEqual([0, []]);
  expect(await FetchService.listCacheEntries(HCMS)).toMatchObject([
    { cacheName: 'B77', sourceUrl: picture },
  ]);
});

it('deletes a cache that has fallen silent', async () => {
  // Only these two are faked, so the other timers and the clock stay real while the test awaits
  // promises.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout'] });
  onTestFinished(() => void vi.useRealTimers());
  const silent = await silenceCache('hcms/B7');
  const deletion = FetchService.deleteCache(HCMS, 'B7');
  // The time may be advanced only once the cache has been asked: a timeout set after that would
  // never fire under the fake timers.
  await silent.isAsked;
  expect(await caches.keys()).toEqual([]);
  vi.advanceTimersByTime(5000);
  await deletion;
});

it('tells of a cache that cannot be deleted as its caller wishes', async () => {
  const log = recordLog();
  const failure = new Error('Locked');
  useFileSystem().deleteDirectory = () => Promise.reject(failure);
  // The last argument turns the failure into a log entry, so this call must resolve.
  await FetchService.deleteCache(HCMS, 'B7', false, false);
  expect(log[0].args[0]).toBe('Fail to delete cache hcms/B7');
  await expect(FetchService.deleteCache(HCMS, 'B7')).rejects.toMatchObject({
    code: 20407,
    innerError: failure,
  });
  // For a name that begins with "cdk" the very same error object comes out, not one wrapped in a
  // PlayerError.
  await expect(FetchService.deleteCache(CachedDataType.File, 'cdk/a')).rejects.toBe(failure);
});

describe('the caches of an earlier generation', () => {
  it('are copied or moved to their new folders', async () => {
    const fileSystem = useFileSystem();
    await fileSystem.writeFile('experience-X1/Files/a.png', 'a');
    await fileSystem.writeFile('experiences/X1/Files/half.png', 'b');
    await fileSystem.writeFile('B7/media/images/M1/photo.jpg', 'c');
    // Without a mode the old folder is copied and stays. The half.png already lying in the new
    // folder is gone afterwards, so the target is replaced and not merged.
    expect(await FetchService.migrateOldCache(Experience, 'X1')).toBe(true);
    expect(await FetchService.migrateOldCache(HCMS, 'B7', 'move')).toBe(true);
    // The first move left nothing behind, so a second finds no old cache.
    expect(await FetchService.migrateOldCache(HCMS, 'B7', 'move')).toBe(false);
    expect(await fileSystem.readAll()).toEqual({
      'experience-X1/Files/a.png': 'a',
      'experiences/X1/Files/a.png': 'a',
      'hcms/B7/M1.jpg': 'c',
    });
  });

  it('are told from other folders that have the name of a content base', async () => {
    const fileSystem = useFileSystem();
    const files = ['Player/index.html', 'Player/media/icons.woff', 'Setup/network.json'];
    await Promise.all(files.map((file) => fileSystem.writeFile(file, '')));
    expect(await FetchService.migrateOldCache(HCMS, 'Player', 'move')).toBe(false);
    expect(await FetchService.migrateOldCache(HCMS, 'Setup', 'move')).toBe(false);
    // Sorted because the files are written concurrently, and the list above is already in
    // alphabetical order.
    expect(Object.keys(await fileSystem.readAll()).sort()).toEqual(files);
  });

  it('are found again in a browser, whatever query they were stored with', async () => {
    useDevice();
    await (await caches.open('B7')).put(`${picture}?k=1`, new Response('old'));
    expect(await FetchService.migrateOldCache(HCMS, 'B7', 'move')).toBe(true);
    // The copy was put under "?k=1" and is asked for without it, so migration has to store it
    // under the key that later lookups use.
    expect(await (await FetchService.fetchFromCache(picture, options))?.text()).toBe('old');
    expect(await caches.keys()).toEqual(['hcms/B7']);
  });
});

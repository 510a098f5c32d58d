import { ExperienceService } from '../../core/experience/experience-service';
import { useDevice } from '../../testing/stand-ins/device';
import { useFileSystem } from '../../testing/stand-ins/file-system';
import { useWebServer, type WebServer } from '../../testing/stand-ins/web-server';
import { CacheService } from './cache-service';

const data = 'https://plugin.test/data.json';
const picture = 'https://plugin.test/picture.png';

let server: WebServer;

beforeEach(() => {
  server = useWebServer({ [data]: '{}', [picture]: 'dots' });
  play('12');
});

afterEach(() => {
  ExperienceService.getInstance().reset();
});

function play(experienceId: string) {
  ExperienceService.getInstance().experienceId = experienceId;
}

// Only "player" gives the shared folder, so "custom" falls back to the experience. A blank name
// becomes `other`.
it.each([
  [' /images ', 'experience', 'cdk/12/images'],
  [' ', 'custom', 'cdk/12/other'],
  ['a/b-c_1', 'player', 'cdk/shared/a/b-c_1'],
])('places the cache "%s" of the scope "%s" at %s', (name, scope, expected) => {
  expect(CacheService.computeCacheName(name, scope)).toBe(expected);
});

it.each(['../X1', 'a b'])('refuses the name "%s" before it reads anything', async (cacheName) => {
  await expect(CacheService.fetch(data, null, { cacheName })).rejects.toThrow('Invalid cacheName');
  await expect(CacheService.listCacheEntries(cacheName)).rejects.toThrow('Invalid cacheName');
  expect(server.requests).toEqual([]);
});

describe.each([
  ['in a browser', useDevice],
  ['on a packaged player', useFileSystem],
])('%s', (_, usePlatform) => {
  beforeEach(() => void usePlatform());

  async function storeBoth(cacheScope?: string) {
    // `fetch` keeps nothing by default, hence the strategy; downloads are kept without one.
    await CacheService.fetch(data, null, { strategy: 'NetworkFirst', cacheName: 'c', cacheScope });
    await CacheService.downloadFile(`${picture}?size=1`, null, { cacheName: 'c', cacheScope });
  }

  async function listUrls(scope?: string) {
    return (await CacheService.listCacheEntries('c', scope)).map(({ sourceUrl }) => sourceUrl);
  }

  it('keeps files, and data only when asked to', async () => {
    await CacheService.fetch(data);
    await CacheService.downloadFile(`${picture}?size=1`);
    await CacheService.downloadFile(`${picture}?size=2`);
    // One request for the data and one for the picture: with the query ignored, `size=2` is
    // answered by the copy of `size=1`.
    expect(server.requests).toHaveLength(2);
    expect(await CacheService.listCacheEntries('other')).toMatchObject([
      { cacheName: 'other', sourceUrl: picture, associatedExperience: '12' },
    ]);
  });

  it('removes one entry, or the whole cache', async () => {
    await storeBoth();
    // Stored with `?size=1`, but removed by its address without the query.
    await CacheService.removeFromCache(picture, 'c');
    expect(await listUrls()).toEqual([data]);
    await storeBoth();
    await CacheService.deleteCache('c');
    // Without the server a download could succeed only from a copy, so the rejection shows that
    // the file went too, not just its listing.
    server.isGone = true;
    expect(await listUrls()).toEqual([]);
    await expect(CacheService.downloadFile(picture, null, { cacheName: 'c' })).rejects.toThrow();
  });

  it('deletes the caches of one experience, and neither the shared ones nor a namesake’s', async () => {
    await storeBoth();
    await storeBoth('player');
    play('123');
    await storeBoth();
    await CacheService.deleteCdkCachesForXp('12');
    // Two entries of experience 123 and two shared ones make 4.
    expect([await listUrls(), await listUrls('player')].flat()).toHaveLength(4);
    play('12');
    const options = { strategy: 'CacheOnly', cacheName: 'c' } as const;
    // `CacheOnly` doesn't turn to the network, so null means that no copy is left.
    expect(await CacheService.fetch(data, null, options)).toBeNull();
    expect(await CacheService.downloadFile(picture, null, options)).toBeNull();
  });
});

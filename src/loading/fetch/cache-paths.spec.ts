/*
 * Pins the path computed for an address of each cache type, and the cache options found again from
 * a path or web address. Both tables go through FetchService and compare exact results, so a
 * changed rule for decoding, hashing or cleaning shows up as a failing row.
 */
import { CachedDataType } from '../../core/storage/cached-data-type';
import { FetchService } from './fetch-service';

/**
 * Hides the global File and Request in this module, where the names stand for cache types.
 */
const { Experience, HCMS, File, Request } = CachedDataType;

// The hashes are written out: devices in the field hold files of these names.
it.each([
  [Experience, 'X1', null, 'experiences/X1'],
  [
    Experience,
    'X1-tmp',
    'https://a.test/X1/Files/img%20a.png?k=1',
    'experiences/X1-tmp/Files/img a.png',
  ],
  [Experience, 'X1', 'https://a.test/X1/100% cotton.png', 'experiences/X1/100% cotton.png'],
  [Experience, 'X1', 'https://a.test/X1/100%25%20cotton.png', 'experiences/X1/100% cotton.png'],
  [Experience, 'X1', 'https://a.test/b.png', 'experiences/X1https:/a.test/b.png'],
  [Experience, 'X1', 'https://a.test/X1/a/../%252e%252e/X2/b.png', 'experiences/X1/X2/b.png'],
  [Experience, 'X1', 'https://a.test/X1/%252&tab;e./X2/b.png', 'experiences/X1/X2/b.png'],
  [HCMS, 'B7', 'https://a.test/b/B7/media/images/M42/photo.jpg?k=1', 'hcms/B7/M42.jpg'],
  [HCMS, 'B7', 'https://a.test/b/B7/media/images/M42/a%2Fb.jpg', 'hcms/B7/M42.jpg'],
  [HCMS, 'B7', 'https://a.test/b/B7/media/texts/M42/notes', 'hcms/B7/M42notes'],
  [HCMS, 'B7', 'https://a.test/b/B7/my%20base.json', 'hcms/B7/my base.json'],
  [File, 'c', 'https://a.test/v1.2/a.tar.gz?k=1', 'binaries/c/fc830612ae60ca2892730741467cd95d.gz'],
  [File, 'c', 'https://b.test/v1.2/a/', 'binaries/c/49eaa69ad54fc7dbd4ca1491553abf0c'],
  [Request, undefined, 'https://a.test/a.json?k=1', 'data/f13368786642ed9a1a81db902d5c0024'],
])('keeps a copy of the type %s in cache %s from %s at %s', (type, name, url, path) => {
  // The suffix of "X1-tmp" stays in the folder but is taken off before the address is searched, so
  // "/Files/img a.png" is what follows "X1". Dot segments stop at the cache's folder: the row with
  // "a/../" ends in "experiences/X1/X2/b.png", not in the cache of X2.
  expect(FetchService.getCachePath(url, type, name)).toBe(path);
});

it.each([
  ['file:///data/experiences/X1/Files/a.png', Experience, 'X1'],
  ['https://api.test/experience/X2/Files/a.png', Experience, 'X2'],
  ['hcms/B7/M42.jpg', HCMS, 'B7'],
  ['https://content.korvel.example/bucket/B8/media/M1/a.jpg', HCMS, 'B8'],
  ['https://a.test/my-experiences/a.png', File, undefined],
])('finds the cache of %s', (address, cachedDataType, cacheName) => {
  // A folder must match a whole segment, so "my-experiences" falls through to File. That result
  // has no cacheName, which toEqual treats like undefined.
  expect(FetchService.getCacheOptionsPath(address)).toEqual({
    strategy: 'CacheFirst',
    cachedDataType,
    cacheName,
  });
});

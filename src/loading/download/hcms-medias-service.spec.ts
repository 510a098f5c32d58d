import { onTestFinished, vi } from 'vitest';
import { AgentActionType } from '../../core/cloud/agent-action-type';
import { EnvironmentService } from '../../core/environment/environment-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import type { CacheEntry } from '../../core/storage/database-records';
import { answerCloudRequests } from '../../testing/stand-ins/cloud-requests';
import { useDevice } from '../../testing/stand-ins/device';
import { useFileSystem } from '../../testing/stand-ins/file-system';
import { recordLog } from '../../testing/recorded-log';
import { TestClock } from '../../testing/test-clock';
import {
  type WebServer,
  readResponseCache,
  useWebServer,
} from '../../testing/stand-ins/web-server';
import { FetchService } from '../fetch/fetch-service';
import type { MediaElement } from './hcms-media';
import type { MediaDownloadResult } from './hcms-media-run';
import { HCMSMediasService } from './hcms-medias-service';

function media(mediaId: string, size: number, fileName = 'a', elementType = 'image'): MediaElement {
  const place = { bucketName: 'bucket', category: 'images', fileExtension: 'jpg' };
  return { elementType, media: { mediaId, size, fileName, ...place } };
}

/**
 * The sizes are the lengths of the bodies served below: 5 for 'photo', 6 for 'poster' and 4 for
 * 'once', 15 in all.
 */
const photo = media('M1', 5, 'my photo');
const poster = media('M2', 6);
const story = media('M3', 4, 'story', 'longText');
const pathOf = (element: MediaElement) => HCMSMediasService.createMediaFilePath('B7', element);

let server: WebServer;
/** As "received/total". */
let progress: string[];

beforeEach(() => {
  useDevice();
  server = useWebServer({
    [pathOf(photo)]: 'photo',
    // Of unannounced size.
    [pathOf(poster)]: () => new Response('poster'),
    [pathOf(story)]: 'once',
  });
  progress = [];
  HCMSMediasService.addHcmsProtocol('B7', {
    updateDownloadProgress: ({ receivedLength, contentLength }) =>
      progress.push(`${receivedLength}/${contentLength}`),
  });
  // The service keeps its bases in a module-wide map, so a base left there would bring its run and
  // signature into the next test.
  onTestFinished(() => {
    HCMSMediasService.dispose('B7');
  });
});

async function sign(): Promise<void> {
  answerCloudRequests(() => ({ signedUrl: 'key=secret', expireDelay: 60_000 }));
  await HCMSMediasService.getSignedUrlForMedias('B7');
}

function start(elements: MediaElement[], rows: CacheEntry[] = []): Promise<MediaDownloadResult> {
  return new Promise((resolve) => {
    HCMSMediasService.downloadMedias('B7', elements, rows, resolve);
  });
}

async function synchronize(...elements: MediaElement[]): Promise<MediaDownloadResult> {
  progress.length = 0;
  server.requests.length = 0;
  const rows = await FetchService.listCacheEntries(CachedDataType.HCMS, 'B7');
  return start(elements, rows);
}

/** An answer that does not come. */
function hang(init?: RequestInit): Promise<Response> {
  return new Promise((_, reject) => {
    init?.signal?.addEventListener('abort', () => reject(init.signal?.reason));
  });
}

describe.each([
  ['in a browser', useDevice, pathOf(photo)],
  ['on a packaged player', useFileSystem, 'file:///data/hcms/B7/M1.jpg'],
])('downloading %s', (_, usePlatform, photoUri) => {
  beforeEach(async () => {
    usePlatform();
    await sign();
  });

  it('brings each media once, and needs no network the next time', async () => {
    // The photo is given twice but kept once under its identifier: three requests, and a total of
    // 15 rather than 20.
    expect(await synchronize(photo, poster, story, photo)).toEqual({ ok: true, error: null });
    expect(server.requests.sort()).toEqual(
      [photo, poster, story].map((element) => `${pathOf(element)}?key=secret`),
    );
    expect([progress[0], progress.at(-1)]).toEqual(['0/15', '15/15']);
    expect(photo.media.mediaUrl).toMatch(/\/bucket\/B7\/media\/images\/M1\/my%20photo\.jpg$/);

    server.isGone = true;
    expect((await synchronize(photo, poster, story)).ok).toBe(true);
    // Every media now has its row, so the run counts none as missing and reports no progress at
    // all.
    expect([server.requests, progress]).toEqual([[], []]);
    expect(await HCMSMediasService.getMediaPath('B7', photo)).toBe(photoUri);
    expect(await HCMSMediasService.getLongTextValue('B7', story)).toBe('once');
    expect(HCMSMediasService.getMediaSizeFromUrl(photoUri)).toBe(5);
  });

  it('goes on after failures, keeps the signature out of the log, and mends them next time', async () => {
    const log = recordLog();
    const files = server.files;
    server.files = { [pathOf(photo)]: 'photo' };

    expect((await synchronize(photo, poster, story)).ok).toBe(false);
    expect(await HCMSMediasService.getMediaPath('B7', photo)).toBe(photoUri);
    expect(await HCMSMediasService.getMediaPath('B7', poster)).toBe(pathOf(poster));
    expect(await HCMSMediasService.getLongTextValue('B7', story)).toBeUndefined();
    const logged = log.flatMap(({ args }) => args).join();
    expect(logged).toContain('Fail to download media.');
    expect(logged).not.toContain('secret');

    server.files = files;
    expect((await synchronize(photo, poster, story)).ok).toBe(true);
    // The photo has its row and is left out: two requests, and 6 + 4 = 10 bytes to receive.
    expect([server.requests.length, progress.at(-1)]).toEqual([2, '10/10']);
  });

  it('counts copies that an interrupted run left without rows as received', async () => {
    await synchronize(photo);
    server.isGone = true;

    // Without rows the photo counts as missing, so the total is 5. Its copy then comes from the
    // cache without a report, and completing the media raises the count from 0 to 5.
    expect((await start([photo])).ok).toBe(true);
    expect(progress.at(-1)).toBe('5/5');
  });
});

describe('on a packaged player', () => {
  it('removes what left the base, and keeps a renamed media and the manifests', async () => {
    const disk = useFileSystem();
    const manifest = 'https://files.test/B7/Element.json';
    server.files[manifest] = '{}';
    await FetchService.fetch(manifest, undefined, {
      strategy: 'NetworkFirst',
      cachedDataType: CachedDataType.HCMS,
      cacheName: 'B7',
      useCacheAPI: true,
    });
    await synchronize(story, photo, poster);
    // Same identifier, other name: the address differs from the poster's, whose row is therefore
    // stale, yet both are stored as M2.jpg. If the removal came after the download, it would take
    // the new file away.
    const renamed = media('M2', 7, 'b');
    server.files[pathOf(renamed)] = 'renamed';

    await synchronize(renamed);

    expect(await disk.readAll()).toEqual({ 'hcms/B7/M2.jpg': 'renamed' });
    expect(await readResponseCache('hcms/B7')).toEqual({ [manifest]: '{}' });
  });

  it('writes one file at a time', async () => {
    useFileSystem();
    recordLog();
    server.files[pathOf(photo)] = hang;

    const result = start([photo, poster, story]);
    // Long texts don't queue behind the file writes, so this one arrives while the photo hangs and
    // the poster waits its turn.
    await HCMSMediasService.getLongTextValue('B7', story);
    HCMSMediasService.dispose('B7');
    await result;

    // Cancelling ends the photo's request and lets the poster's turn come, but a cancelled run
    // asks for nothing more. The addresses are unsigned, as this test obtains no query.
    expect(server.requests.sort()).toEqual([pathOf(photo), pathOf(story)]);
  });
});

describe('a cancelled run', () => {
  /** More than run at once. */
  const many = Array.from({ length: 12 }, (_, index) => media(`N${index}`, 1));

  async function startHanging() {
    recordLog();
    many.forEach((element) => (server.files[pathOf(element)] = hang));
    const result = start([...many, story]);
    // Ten of the thirteen items are under way; the last two images and the story still wait in the
    // pool.
    await expect.poll(() => server.requests).toHaveLength(10);
    const values = Promise.all([
      HCMSMediasService.getMediaPath('B7', many[0]),
      HCMSMediasService.getLongTextValue('B7', story),
    ]);
    // Wrapped in an object, because an async function that returned one of these promises itself
    // would wait for it, and they don't settle before the run is cancelled.
    return { result, values };
  }

  it('hands those who wait over to the new run', async () => {
    const { result, values } = await startHanging();

    const next = start([story]);

    // Both waits notice that the run has changed and ask the new one. It doesn't know the image,
    // which falls back to its remote address, but it brings the story.
    expect(await values).toEqual([pathOf(many[0]), 'once']);
    expect([(await result).ok, (await next).ok]).toEqual([false, true]);
  });

  it('lets them go when the base is disposed', async () => {
    const { values } = await startHanging();

    HCMSMediasService.dispose('B7');

    expect(await values).toEqual([pathOf(many[0]), undefined]);
  });
});

describe('in the embedded application', () => {
  beforeEach(() => {
    EnvironmentService.applicationKind = 'embedded-experience';
  });

  it('reads a long text when it is asked for, once for all who ask', async () => {
    await sign();

    const texts = [story, story].map((text) => HCMSMediasService.getLongTextValue('B7', text));

    expect(await Promise.all(texts)).toEqual(['once', 'once']);
    expect(server.requests).toEqual([`${pathOf(story)}?key=secret`]);
  });

  it('counts a failed run as done: media are streamed', async () => {
    recordLog();
    server.isGone = true;

    expect((await start([photo])).ok).toBe(true);
    expect(await HCMSMediasService.getLongTextValue('B7', story)).toBeUndefined();
  });
});

describe('the signature', () => {
  it('goes to the content of its base only', async () => {
    await sign();
    // The first names the base on another host, the second is on the content host but of another
    // base: each meets just one of the two conditions.
    const foreign = ['https://elsewhere.test/B7/a.jpg', pathOf(photo).replace('B7', 'C8')];

    expect(HCMSMediasService.signUrl(`${pathOf(photo)}?old`, 'B7')).toBe(
      `${pathOf(photo)}?key=secret`,
    );
    expect(foreign.map((url) => HCMSMediasService.signUrl(url, 'B7'))).toEqual(foreign);
  });

  it('is renewed before it expires by one timer, and stays when that fails', async () => {
    const clock = TestClock.install();
    const requests = answerCloudRequests(() => {
      if (requests.length === 3) {
        throw new Error('offline');
      }
      return { signedUrl: `key=${requests.length}`, expireDelay: 60_000 };
    });
    const query = () => HCMSMediasService.signUrl(pathOf(photo), 'B7').split('?')[1];
    await HCMSMediasService.getSignedUrlForMedias('B7');
    await HCMSMediasService.getSignedUrlForMedias('B7');
    expect(requests[0]).toMatchObject({
      action: AgentActionType.GetHCMSSignedUrlForMedias,
      params: { baseId: 'B7', isScrivel: false },
    });

    await clock.advance(57_000);
    // A second timer from the two calls above would make this four requests. The third fails, so
    // the query of the second stays in use, and the next attempt comes 285,000 ms later.
    expect([requests.length, query()]).toEqual([3, 'key=2']);
    await clock.advance(284_999);
    expect(query()).toBe('key=2');
    await clock.advance(1);
    expect(query()).toBe('key=4');
  });

  it('is not renewed at once when it is valid for months', async () => {
    const clock = TestClock.install();
    const setTimer = vi.spyOn(globalThis, 'setTimeout');
    answerCloudRequests(() => ({ signedUrl: 'key=1', expireDelay: 2 ** 33 }));

    await HCMSMediasService.getSignedUrlForMedias('B7');

    // Timers take at most 2^31 - 1 milliseconds, about 24.8 days, and fire at once beyond that. A
    // validity of 2^33 must therefore be cut down to this limit.
    expect([clock.waitingTimers, setTimer.mock.lastCall?.[1]]).toEqual([1, 2 ** 31 - 1]);
    setTimer.mockRestore();
  });

  it('leaves no timer when its base is disposed while it is asked for, or before', async () => {
    const clock = TestClock.install();
    // The base is disposed while its request is being answered; by the second call below it is no
    // longer registered.
    answerCloudRequests(() => HCMSMediasService.dispose('B7'));

    await HCMSMediasService.getSignedUrlForMedias('B7');
    await HCMSMediasService.getSignedUrlForMedias('B7');

    expect(clock.waitingTimers).toBe(0);
  });
});

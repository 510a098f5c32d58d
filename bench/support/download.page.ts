import { EnvironmentService } from '../../src/core/environment/environment-service';
import { Platform } from '../../src/core/platform/platform';
import { EExperienceKind } from '../../src/core/storage/experience-kind';
import type { StoredFile } from '../../src/loading/conversion/stored-experience';
import { ExperienceDownloaderService } from '../../src/loading/download/experience-downloader-service';

// The page's side of download.node.ts. `base` is the address of an experience, and ends with its identifier.

EnvironmentService.applicationKind = 'player';
EnvironmentService.platform = Platform.Web;

/** More than the downloader lets be in flight together. */
const heavy = 250 * 1024 * 1024;

const getId = (base: string) => base.slice(base.lastIndexOf('/') + 1);

/** Ten at a time and the heavy ones alone, without progress, index or record. */
async function downloadByHand(base: string, pass: (response: Response) => Response): Promise<void> {
  const cache = await caches.open(`experiences/${getId(base)}`);
  const store = async (url: string) =>
    cache.put(url, pass(await fetch(`${url}?disable-sw=true`, { cache: 'no-store' })));
  await store(`${base}/kvx.json`);
  const { presentation } = (await (await cache.match(`${base}/kvx.json`))!.json()) as StoredFile;
  const storeAll = async (areHeavy: boolean, atOnce: number) => {
    const queue = presentation.resources!.filter(({ length }) => length! > heavy === areHeavy);
    const work = async () => {
      for (let file = queue.shift(); file; file = queue.shift()) {
        await store(file.defaultValue!.replace('player://data', `${base}/Files`));
      }
    };
    await Promise.all(Array.from({ length: atOnce }, work));
  };
  await storeAll(false, 10);
  await storeAll(true, 1);
}

const actions = {
  async download(base: string): Promise<void> {
    let percentage = 0;
    await ExperienceDownloaderService.downloadExperience({
      experiencePath: base,
      experienceInfo: { id: getId(base) },
      experienceKind: EExperienceKind.MINE,
      onProgress: (report) => (percentage = report.totalPercentage),
    });
    if (percentage !== 100) throw new Error(`The progress ended at ${percentage} %.`);
  },

  downloadByHand: (base: string) => downloadByHand(base, (response) => response),

  /** What any progress bar costs: the bytes pass through the page. */
  countByHand: (base: string) =>
    downloadByHand(base, ({ body }) => new Response(body!.pipeThrough(new TransformStream()))),

  /** As a video does that seeks. Gives the number of bytes. */
  async readEndOfLargeFile(base: string): Promise<number> {
    const response = await fetch(`${base}/Files/large`, { headers: { range: 'bytes=-1000' } });
    return (await response.arrayBuffer()).byteLength;
  },

  /** Gives the number of copies that there were. */
  async remove(base: string): Promise<number> {
    const { length } = await (await caches.open(`experiences/${getId(base)}`)).keys();
    await ExperienceDownloaderService.deleteExperience(getId(base));
    return length;
  },
};

Object.assign(globalThis, { actions });
await navigator.serviceWorker.register('sw.debug.worker.js');
await navigator.serviceWorker.ready;

/*
 * Measures downloads of whole experiences in a real browser: first the time, against two ways by
 * hand, then the peak memory for a large and a smaller file. A local server makes up the files
 * from the identifier in the address, and a bundled page offers the actions that the runs call by
 * name. Each run removes its copies at the end, so that the next one downloads again.
 */
import { execFile } from 'node:child_process';
import { randomBytes } from 'node:crypto';
import { once } from 'node:events';
import { createServer } from 'node:http';
import type { AddressInfo } from 'node:net';
import { Readable } from 'node:stream';
import { fileURLToPath } from 'node:url';
import { promisify } from 'node:util';
import type { BrowserContext } from 'playwright-core';
import { serveBundle } from '../scripts/page-bundle.js';
import { checkCount, compare, time } from './support/compare';
import type { Surroundings } from './support/surroundings';

const megabyte = 1_000_000;
const smallFileLength = 20_000;
const noise = randomBytes(megabyte);

export default async function (surroundings: Surroundings): Promise<void> {
  const bundle = await serveBundle(
    fileURLToPath(new URL('support/download.page.ts', import.meta.url)),
  );
  surroundings.atEnd(bundle.close);
  const storage = await serveExperiences(surroundings);

  async function openPage() {
    const profile = await surroundings.openProfile();
    const page = await profile.newPage();
    await page.goto(bundle.address);
    // The empty then spares Playwright from carrying the module's exports back to Node.
    await page.evaluate('import("./main.js").then(() => {})');
    const run = (action: string, id: string) =>
      page.evaluate<number>(`actions.${action}("${storage}/${id}")`);
    return { profile, run };
  }

  const { profile, run } = await openPage();
  const timeDownload = (action: string) => async () => {
    const duration = await time(() => run(action, '500-500'));
    // The 500 small files, the large one and kvx.json make 502 copies. Removing them lies outside
    // the timed part.
    checkCount('copies', await run('remove', '500-500'), 502);
    return duration;
  };
  await compare({
    title: 'Downloading 500 small files and one of 500 MB',
    runs: 5,
    warmUps: 1,
    contenders: {
      Korvel: timeDownload('download'),
      'by hand': timeDownload('downloadByHand'),
      'by hand, through the page': timeDownload('countByHand'),
    },
  });
  await profile.close();

  // A browser keeps memory that it has once taken, so each run gets a new one.
  const weighDownload = (id: string) => async () => {
    const { profile, run } = await openPage();
    const peak = await findPeakMemory(profile, async () => {
      await run('download', id);
      // Reading the range is part of the watched work, so memory taken for seeking counts too.
      checkCount('bytes of the range', await run('readEndOfLargeFile', id), 1000);
    });
    await run('remove', id);
    await profile.close();
    return peak;
  };
  await compare({
    title: 'Peak memory of the whole browser, downloading one file and seeking in it',
    aim: 'about 1 ×',
    unit: 'MB',
    runs: 3,
    warmUps: 0,
    contenders: { '1,000 MB': weighDownload('0-1000'), '250 MB': weighDownload('0-250') },
  });
}

/** The experience "3-50" has 3 small files, and a large one of 50 MB. Gives the server's address. */
async function serveExperiences(surroundings: Surroundings): Promise<string> {
  const server = createServer(({ url = '' }, response) => {
    // For "/3-50/Files/large" the id is "3-50" and the path ends in "large"; the leading slash
    // gives the empty first part.
    const [, id, ...path] = url.split('?')[0].split('/');
    const [count, megabytes] = id.split('-').map(Number);
    // The page comes from another port and so from another origin; without this header it couldn't
    // read the answers.
    response.setHeader('access-control-allow-origin', '*');
    if (path.at(-1) === 'kvx.json') {
      const resources = [
        describeFile('large', megabytes * megabyte),
        ...Array.from({ length: count }, (_, index) => describeFile(`${index}`, smallFileLength)),
      ];
      response.end(JSON.stringify({ presentation: { id, name: id, resources } }));
    } else if (path.at(-1) === 'large') {
      response.setHeader('content-length', megabytes * megabyte);
      // The array holds the same buffer many times, so the server needs 1 MB of noise even for a
      // file of 1,000 MB.
      Readable.from(Array<Buffer>(megabytes).fill(noise)).pipe(response);
    } else {
      response.end(noise.subarray(0, smallFileLength));
    }
  });
  await once(server.listen(0, 'localhost'), 'listening');
  // Closing alone would wait for connections that the browser still keeps open.
  surroundings.atEnd(() => server.close().closeAllConnections());
  return `http://localhost:${(server.address() as AddressInfo).port}`;
}

function describeFile(name: string, length: number) {
  return { type: 'uri', defaultValue: `player://data/${name}`, length };
}

/** Bodies lie outside the script heap, and pass through several processes: all of these are weighed. */
async function findPeakMemory(profile: BrowserContext, work: () => Promise<void>): Promise<number> {
  const session = await profile.browser()!.newBrowserCDPSession();
  // The processes are listed once, before the work, so the page has to be open by then.
  const { processInfo } = await session.send('SystemInfo.getProcessInfo');
  const parameters = ['-o', 'rss=', '-p', processInfo.map(({ id }) => id).join()];
  let isWorking = true;
  let peak = 0;
  const watch = async () => {
    while (isWorking) {
      const { stdout } = await promisify(execFile)('ps', parameters);
      // There is a line for each process, in units of 1,024 bytes, and the empty last line adds 0.
      // A sum of 500,000 thus becomes 512 MB.
      const kibibytes = stdout.split('\n').reduce((sum, line) => sum + Number(line), 0);
      peak = Math.max(peak, (kibibytes * 1024) / megabyte);
    }
  };
  // Work that fails ends the watch too, which would otherwise go on for good.
  await Promise.all([watch(), work().finally(() => (isWorking = false))]);
  return peak;
}

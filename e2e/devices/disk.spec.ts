/*
 * These tests run DiskFileSystemService in Node itself, on folders made for each test.
 * createService hands it the file modules through a stubbed global require, where a test can also
 * replace single functions. Together they cover a writer that is killed, the mapping of paths to
 * roots, paths that lead out of the working directory, a refused rename, and a watch that outlives
 * a write.
 */
import { spawn } from 'node:child_process';
import { once } from 'node:events';
import * as fs from 'node:fs';
import { join } from 'node:path';
import { fileURLToPath } from 'node:url';
import { expect, it, onTestFinished, vi } from 'vitest';
import { typeScriptOption } from '../../scripts/tools.js';
import {
  DiskFileSystemService,
  type DiskLayout,
} from '../../src/app/platforms/disk/disk-file-system-service';
import { makeFolder } from '../support/device';

// The disk service on the real file modules, without a page.

function createService(layout: Partial<DiskLayout> = {}, changes: object = {}) {
  // The name fs gets the real module, and every other name its promise functions with the changes
  // laid over them, so { rename } replaces that one function.
  vi.stubGlobal('require', (name: string) => (name === 'fs' ? fs : { ...fs.promises, ...changes }));
  onTestFinished(() => void vi.unstubAllGlobals());
  const folder = makeFolder();
  const files = new DiskFileSystemService({
    workingDirectory: folder,
    sourcePrefix: 'media:///',
    ...layout,
  });
  return { files, folder };
}

it('leaves the earlier file whole when the process is killed', async () => {
  const folder = makeFolder();
  const film = join(folder, 'film.mp4');
  fs.writeFileSync(film, 'earlier');
  const script = fileURLToPath(new URL('disk-process.ts', import.meta.url));
  const writer = spawn(process.execPath, [typeScriptOption, script, folder, 'Infinity']);
  // Listening starts before the kill, so the exit can't be missed. The writer never ends by
  // itself, hence the kill in finally, also when the poll fails.
  const exit = once(writer, 'exit');
  try {
    await expect.poll(() => fs.statSync(`${film}.part`).size).toBeGreaterThan(5_000_000);
  } finally {
    writer.kill('SIGKILL');
    await exit;
  }
  expect(fs.readFileSync(film, 'utf8')).toBe('earlier');
});

it('keeps headless content under a root of its own', async () => {
  const { files, folder } = createService({ dataRoot: 'data', contentRoot: 'content' });
  // The leading hcms is replaced by contentRoot, so this lands in content/base/a b.png, while
  // experiences goes below data. The returned address has the space encoded as %20.
  expect(await files.writeFile('hcms/base/a b.png', 'a')).toBe('media:///hcms/base/a%20b.png');
  await files.copyFile('media:///hcms/base/a b.png', 'media:///experiences/b.png');
  expect(await files.lsFilesFromDirectory('hcms/base')).toEqual(['hcms/base/a b.png']);
  expect(await files.lsFilesFromDirectory('hcms')).toEqual([]);
  expect(fs.existsSync(join(folder, 'content/base/a b.png'))).toBe(true);
  expect(fs.existsSync(join(folder, 'data/experiences/b.png'))).toBe(true);
  await expect(files.deleteDirectory('hcms')).rejects.toThrow();
  // Windows takes "Content" and "data." for the same folders as "content" and "data", so these
  // spellings must not count as old data either.
  expect(['data', 'Content', 'data.'].map((name) => files.getOldDataPath(name))).toEqual(
    Array(3).fill(undefined),
  );
  expect(await files.convertFileSource('media:///a%20b.png')).toBe('media:///a%20b.png');
});

it('stays in the working directory when it is given no roots', async () => {
  const { files, folder } = createService();
  await files.writeFile('hcms/a.txt', 'a');
  expect(fs.readFileSync(join(folder, 'hcms/a.txt'), 'utf8')).toBe('a');
  await expect(files.writeFile('../a.txt', 'a')).rejects.toThrow('Failed to write file at path');
  await expect(files.readFile('/etc/hostname')).rejects.toThrow(
    'Failed to read file at path /etc/hostname',
  );
});

it('overwrites a file that is in use and can not be renamed over', async () => {
  // With the rename refused, a.txt is overwritten all the same. For new.txt there is nothing to
  // overwrite, so the error comes through, and no partial file may stay behind.
  const rename = () => Promise.reject(Object.assign(new Error('in use'), { code: 'EPERM' }));
  const { files, folder } = createService({}, { rename });
  fs.writeFileSync(join(folder, 'a.txt'), 'earlier');
  await files.writeFile('a.txt', 'later');
  expect(await files.readFile('a.txt')).toBe('later');
  await expect(files.writeFile('new.txt', 'new')).rejects.toThrow('in use');
  expect(fs.readdirSync(folder)).toEqual(['a.txt']);
});

it('watches a path through one write after another', async () => {
  const { files } = createService();
  await files.writeFile('prices.xlsx', '');
  let size: number | undefined;
  files.watchFile('prices.xlsx', (current) => (size = current.size));
  try {
    // Two sizes, 1 and then 2, show that the watch still works after the file has been written
    // anew.
    for (const text of ['a', 'ab']) {
      // The watch may take its first look only after a write.
      const writeAndLook = () => files.writeFile('prices.xlsx', text).then(() => size);
      await expect.poll(writeAndLook, { interval: 200 }).toBe(text.length);
    }
  } finally {
    files.unwatchFile('prices.xlsx');
  }
});

/*
 * One set of tests holds the file service to the same behavior on every kind of device in
 * dataFolders, and on an older display as well. The operations run through the services of a
 * started device, and their results are then compared with what really lies on its disk. For that,
 * plant and readAll work on the disk directly, past the service, so a mistake in the service can't
 * hide itself. Each test starts its own device and expects to find its own files there and no
 * others.
 */
import { mkdirSync, readdirSync, readFileSync, writeFileSync } from 'node:fs';
import { dirname, join, relative } from 'node:path';
import { describe, expect } from 'vitest';
import { dataFolders, type DeviceKind, type DeviceOptions } from '../../dev/devices/device';
import { CachedDataType } from '../../src/core/storage/cached-data-type';
import { it, type StartedDevice } from './services';

/** The texts of all files below a folder of the device, by their paths. */
function readAll({ disk }: StartedDevice, path: string): Record<string, string> {
  const folder = disk.locate(path);
  // Folders are dropped here, so an empty folder leaves no trace in the result, and tests that
  // compare it say nothing about such folders.
  const files = readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => join(parentPath, name));
  return Object.fromEntries(
    files.map((file) => [relative(folder, file), readFileSync(file, 'utf8')]),
  );
}

function plant({ disk }: StartedDevice, path: string, text: string): void {
  mkdirSync(dirname(disk.locate(path)), { recursive: true });
  writeFileSync(disk.locate(path), text);
}

// The first entry is the title of the test run. For the plain kinds it is the kind itself; the
// older display is a tizen too, but with options of its own.
describe.for<[string, DeviceKind, DeviceOptions?]>([
  ...(Object.keys(dataFolders) as DeviceKind[]).map((kind): [string, DeviceKind] => [kind, kind]),
  ['an older display', 'tizen', { tizenVersion: '4.0' }],
])('the files of %s', ([, kind, options]) => {
  const root = dataFolders[kind];

  it('come back as they were written, in every encoding', async ({ start }) => {
    const device = await start(kind, options);
    // The bytes count from 0 to 255 over and over, so every byte value occurs and a detour through
    // text would spoil them. The last index is 119,999, so the file ends in 190 and 191, which the
    // slice of the blob below must return.
    const bytes = Buffer.from(Array.from({ length: 120_000 }, (_, index) => index % 256));
    const read = await device.services.evaluate(async ({ files }, length) => {
      const bytes = Uint8Array.from({ length }, (_, index) => index % 256);
      const announce = (length: number) =>
        new Response(bytes.slice(0, length), { headers: { 'content-length': String(length) } });
      // All sources go to the same path, one after another. The announced lengths of 300 and 0
      // come last because they are shorter than the file they replace: bytes left over from the
      // earlier content would show up in the base64 text.
      const sources = [
        new Blob([bytes]),
        new Blob([bytes]).stream(),
        new Response(bytes),
        announce(length),
        announce(300),
        announce(0),
      ];
      const base64 = [];
      for (const source of sources) {
        await files.writeFile('binaries/Font #1.kvf', source);
        base64.push(await files.readFile('binaries/Font #1.kvf', 'base64'));
      }
      // The last source has left the file empty, so the whole content is written again before the
      // blob and the size are read.
      await files.writeFile('binaries/Font #1.kvf', new Blob([bytes]));
      // The written blob had no type, so the font/ttf expected below has to come from the service.
      const blob = await files.readFile('binaries/Font #1.kvf', 'blob');
      // The returned address must be ready to fetch. A space, # or ? that was not encoded would
      // cut the path short or change it.
      const address = await files.writeFile('data/Photo #3? é.json', 'Météo ☀');
      return {
        base64,
        blob: [blob.type, ...new Uint8Array(await blob.slice(-2).arrayBuffer())],
        size: (await files.statFile('binaries/Font #1.kvf')).size,
        text: await files.readFile('data/Photo #3? é.json'),
        loaded: await (await fetch(address)).text(),
      };
    }, bytes.length);

    const whole = bytes.toString('base64');
    expect(read).toEqual({
      base64: [whole, whole, whole, whole, bytes.toString('base64', 0, 300), ''],
      blob: ['font/ttf', ...bytes.subarray(-2)],
      size: bytes.length,
      text: 'Météo ☀',
      loaded: 'Météo ☀',
    });
    expect(await device.countOpenFiles()).toBe(0);
  });

  it('are listed, copied and deleted under the paths of the caches', async ({ start }) => {
    const device = await start(kind, options);
    const names = ['Files/100% é.svg', 'Files/deep/Photo #3.png', 'kvx.json'];
    const listings = await device.services.evaluate(async ({ files }, names) => {
      for (const name of names) await files.writeFile(`experiences/xp-tmp/${name}`, name);
      await files.createDirectory('experiences/xp-tmp/empty');
      // Creating a folder that exists and, below, deleting one that is gone must both pass without
      // an error.
      await files.createDirectory('experiences/xp-tmp/empty');
      await files.copyDirectory('experiences/xp-tmp', 'experiences/xp');
      await files.copyFile('experiences/xp/Files/deep/Photo #3.png', 'hcms/base/1.png');
      await files.deleteDirectory('experiences/xp-tmp');
      await files.deleteDirectory('experiences/xp-tmp');
      // The order of a listing is not part of what is tested, hence the sort. A missing folder has
      // to give an empty list and not a rejection.
      const list = async (path: string) => (await files.lsFilesFromDirectory(path, true)).sort();
      const listings = await Promise.all(['experiences', 'hcms/base', 'missing'].map(list));
      // Deleted only after the listings were taken, so kvx.json is in the expected listing but no
      // longer on the disk.
      await files.deleteFile('experiences/xp/kvx.json', true);
      return listings;
    }, names);

    const paths = names.map((name) => `experiences/xp/${name}`);
    expect(listings).toEqual([paths, ['hcms/base/1.png'], []]);
    expect(readAll(device, root)).toEqual({
      [paths[0]]: names[0],
      [paths[1]]: names[1],
      'hcms/base/1.png': names[1],
    });
  });

  it('stay as they were when a write breaks', async ({ start }) => {
    const device = await start(kind, options);
    const earlier = { 'data/a.txt': 'earlier', 'data/long.txt': 'x'.repeat(100) };
    Object.entries(earlier).forEach(([path, text]) => plant(device, `${root}/${path}`, text));
    // With 20 bytes free, the 5 bytes of a stream that is cut off still fit, while a text or a
    // copy of 100 bytes does not. So both kinds of failure occur under the same limit. The planted
    // files are already on the disk by then.
    device.disk.freeBytes = 20;
    const outcomes = await device.services.evaluate(async ({ files }) => {
      // The first pull hands out 5 bytes and the second one fails, so the write breaks after it
      // has begun and not before.
      const cutOff = () => {
        const chunks = [new Uint8Array(5)];
        return new ReadableStream({
          pull: (stream) =>
            chunks.length ? stream.enqueue(chunks.pop()) : stream.error(new Error('cut off')),
        });
      };
      const outcomes = await Promise.allSettled([
        files.writeFile('data/a.txt', cutOff()),
        files.writeFile('data/new.txt', cutOff()),
        files.writeFile('data/a.txt', new Response(null)),
        files.writeFile('data/a.txt', 'y'.repeat(100)),
        files.copyFile('data/long.txt', 'data/a.txt'),
      ]);
      return outcomes.map((outcome) => outcome.status === 'rejected' && outcome.reason.message);
    });

    const full = expect.stringContaining('no space');
    // A response without any body is an error and must not empty a.txt. That differs from the
    // response of length 0 in the first test, which has a body and does give an empty file.
    expect(outcomes).toEqual(['cut off', 'cut off', 'Empty body', full, full]);
    expect(readAll(device, root)).toEqual(earlier);
    expect(await device.countOpenFiles()).toBe(0);
  });

  it('hold the last of several writes at once', async ({ start }) => {
    const device = await start(kind, options);
    // The writes start together, and the first is by far the longest. If they did not wait for one
    // another, it could finish last and win over the text that was written last.
    await device.services.evaluate(({ files }) =>
      Promise.all(
        ['x'.repeat(200_000), 'middle', 'last'].map((text) =>
          files.writeFile('data/a.txt', new Blob([text]).stream()),
        ),
      ),
    );
    expect(readAll(device, root)).toEqual({ 'data/a.txt': 'last' });
  });

  it('are all that any path can reach', async ({ start }) => {
    const device = await start(kind, options);
    // This folder lies beside the root and its path begins with the same characters, so comparing
    // beginnings without a closing slash would take it for a part of the root.
    const outside = `${root}-old`;
    const name = outside.split('/').at(-1)!;
    plant(device, `${outside}/secret.txt`, 'secret');
    plant(device, `${root}/own.txt`, 'own');
    const readOutside = () => {
      // The slash in the comparison below keeps the neighboring folder in the result, although its
      // name starts like that of the own folder.
      const ownFolder = relative(device.disk.folder, device.disk.locate(root));
      const files = Object.entries(readAll(device, '/'));
      return files.filter(([path]) => !path.startsWith(`${ownFolder}/`));
    };
    const before = readOutside();
    // Different spellings of the way to the neighboring folder: its full path, steps to the
    // parent, dots that are encoded or have an invisible character between them, a backslash, and
    // the prefixes of media addresses and of the card.
    const folders = [
      outside,
      `file://${outside}`,
      ...['..', 'a/../..', '%2e%2e', '.\u200b.', 'hcms/../..', root + '/..'].map(
        (way) => `${way}/${name}`,
      ),
      `..\\${name}`,
      `media:///../${name}`,
      `/sd:/KorvelData/../${name}`,
    ];

    const seen = await device.services.evaluate(async ({ files }, folders) => {
      const seen: unknown[] = [];
      // A refusal becomes false, just like the answer that a file doesn't exist. Both are filtered
      // out at the end, together with empty lists, so whatever remains in seen is something that
      // got through.
      const attempt = (operation: Promise<unknown>) => operation.catch(() => false);
      for (const folder of folders) {
        const file = `${folder}/secret.txt`;
        seen.push(await files.existsFile(file), await attempt(files.readFile(file)));
        seen.push(await attempt(files.statFile(file)), await attempt(files.copyFile(file, 'b')));
        seen.push(await attempt(files.lsFilesFromDirectory(folder, true)));
        // The results of these calls are not collected, because their effects would show on the
        // disk: as a change in readOutside, or as an additional file below the root.
        await attempt(files.copyDirectory(folder, 'copy'));
        await attempt(files.deleteFile(file, true));
        await attempt(files.writeFile(file, 'changed'));
        await attempt(files.copyFile('own.txt', `${folder}/new.txt`));
        await attempt(files.deleteDirectory(folder));
      }
      // These paths all mean the root itself or something above it. The root must be neither
      // deleted nor replaced by a file.
      for (const root of ['', '.', '..', '/', 'a/..']) {
        seen.push(await attempt(files.deleteDirectory(root)));
        seen.push(await attempt(files.writeFile(root, 'beside the root')));
      }
      return seen.flat().filter(Boolean);
    }, folders);

    expect(seen).toEqual([]);
    expect(readOutside()).toEqual(before);
    expect(readAll(device, root)).toEqual({ 'own.txt': 'own' });
  });

  it('take over an old cache, and nothing else for one', async ({ start }) => {
    const device = await start(kind, options);
    // On these two kinds the old caches lie outside the present data folder; on tizen and phone
    // they are in the root itself.
    const oldFolders = { brightsign: '/storage/sd', desktop: 'C:/Programs/Korvel' };
    const oldFolder = { tizen: root, phone: root, ...oldFolders }[kind];
    plant(device, `${oldFolder}/experience-xp/Files/a.txt`, 'old');
    // The photo moves to hcms/B7/M1.jpg: its folder M1 gives the name, and the file itself only
    // the extension.
    plant(device, `${oldFolder}/B7/media/images/M1/photo.jpg`, 'photo');
    // This folder has a media folder like B7, but it holds the player and is no cache. Asking for
    // its migration must leave both files where they are.
    const player = { 'index.html': 'page', 'media/icons.woff': 'font' };
    for (const [path, text] of Object.entries(player)) {
      plant(device, `${oldFolder}/KorvelPlayer/${path}`, text);
    }
    const found = await device.services.evaluate(
      async ({ hasOldCache, migrateOldCache }, { Experience, HCMS }) => {
        await migrateOldCache(Experience, 'xp', 'move');
        await migrateOldCache(HCMS, 'B7', 'move');
        await migrateOldCache(HCMS, 'KorvelPlayer', 'move');
        // Names of the folder itself, its parent and the new data folders, none of which may be
        // taken for an old cache.
        const names = ['', '.', '..', 'KorvelData', 'experiences', 'experiences/xp', '%2e'];
        return Promise.all(names.map((name) => hasOldCache(HCMS, name)));
      },
      { Experience: CachedDataType.Experience, HCMS: CachedDataType.HCMS },
    );
    expect(found).not.toContain(true);
    expect(readAll(device, root)).toMatchObject({
      'experiences/xp/Files/a.txt': 'old',
      'hcms/B7/M1.jpg': 'photo',
    });
    expect(readAll(device, `${oldFolder}/KorvelPlayer`)).toEqual(player);
    // Two migrated files and two of the player make four. A higher number would mean that the move
    // had left its sources behind.
    expect(Object.keys(readAll(device, '/'))).toHaveLength(4);
  });
});

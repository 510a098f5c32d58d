import { existsSync, readdirSync, readFileSync, statSync } from 'node:fs';
import { join, relative, sep } from 'node:path';
import { projectFolder } from '../../../scripts/tools.js';
import type { StoredFile } from '../../../src/loading/conversion/stored-experience';
import { readStoredFile } from '../../read-stored-file';
import { experienceName } from '../../stored';
import type { Publication } from '../publication';
import type { StandInCloud } from '../stand-in-cloud';

export const examplesFolder = join(projectFolder, 'dev', 'examples');

/** Gives the names of their folders by their identifiers. One that is broken is told and left out. */
export async function publishExamples(cloud: StandInCloud): Promise<Map<string, string>> {
  const names = new Map<string, string>();
  for (const entry of readdirSync(examplesFolder, { withFileTypes: true })) {
    if (!entry.isDirectory()) continue;
    try {
      // The identifier comes from the experience and may differ from the folder's name, so the map
      // is needed to find the folder again. If two folders share an identifier, the later one
      // stays in the map.
      names.set((await publishExample(cloud, entry.name)).id, entry.name);
    } catch (failure) {
      console.error(`The example "${entry.name}" could not be published. ${failure}`);
    }
  }
  return names;
}

/**
 * Publishes a folder of "dev/examples" as it is now.
 * @param date without one that of its newest file, so that a restart of the cloud makes no new version
 */
export async function publishExample(
  cloud: StandInCloud,
  folderName: string,
  date?: Date,
): Promise<Publication> {
  const folder = join(examplesFolder, folderName);
  const stored = JSON.parse(await readStoredFile(folder)) as StoredFile;
  const paths = listFiles(folder);
  const read = (path: string) => readFileSync(join(folder, path));
  // The keys lose the prefix: "Files/Photos/a.jpg" is published as "Photos/a.jpg".
  const files = paths
    .filter((path) => path.startsWith('Files/'))
    .map((path) => [path.slice('Files/'.length), read(path)]);
  const thumbnail = paths.find((path) => path.startsWith('thumbnail.'));
  const readMe = existsSync(join(folder, 'README.md')) ? read('README.md').toString() : '';
  const { id, name } = stored.presentation;
  // The description is the first sentence of the README's first line, up to a full stop before
  // white space or the end: "Version 1.2 is out. More" gives "Version 1.2 is out." Without such a
  // stop there is none.
  return cloud.storage.publish(stored, Object.fromEntries(files), {
    name: name === experienceName ? toTitle(id) : name,
    description: /^.*?\.(?=\s|$)/.exec(readMe)?.[0],
    thumbnail: thumbnail ? { fileName: thumbnail, content: read(thumbnail) } : undefined,
    isExample: true,
    date: date ?? new Date(Math.max(...paths.map((path) => statSync(join(folder, path)).mtimeMs))),
  });
}

function listFiles(folder: string): string[] {
  // Slashes replace the system's separator, since callers compare prefixes such as "Files/".
  return readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map(({ parentPath, name }) => relative(folder, join(parentPath, name)).replaceAll(sep, '/'));
}

function toTitle(id: string): string {
  // "little-planetarium" becomes "Little Planetarium".
  return id.replaceAll('-', ' ').replace(/\b\w/g, (letter) => letter.toUpperCase());
}

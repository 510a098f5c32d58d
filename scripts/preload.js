import { readFileSync, rmSync, writeFileSync } from 'node:fs';
import { join } from 'node:path';

/** @typedef {{ entryPoint?: string, imports: { path: string, kind: string }[] }} Chunk */

/** What every start of an experience loads. */
const firstModules = ['src/app/start-up.ts', 'src/app/player/player-component.ts'];

/**
 * Names the first chunks in the built page, so that the browser fetches and compiles them side by side.
 * Left to itself it learns of them in four rounds, each after the one before. They still run only when
 * they are imported.
 * @param {string} folder holds the built player and the bundler's "browser-stats.json", which is used up
 */
export function preloadFirstChunks(folder) {
  const statistics = join(folder, 'browser-stats.json');
  /** @type {Record<string, Chunk>} */
  const chunks = JSON.parse(readFileSync(statistics, 'utf8')).outputs;
  rmSync(statistics);

  const files = new Set(firstModules.map((source) => findChunk(chunks, source)));
  for (const file of files) {
    for (const { path, kind } of chunks[file].imports) {
      if (kind === 'import-statement') files.add(path);
    }
  }
  const links = [...files].map((file) => `<link rel="modulepreload" href="${file}">`).join('');
  const page = join(folder, 'index.html');
  writeFileSync(page, readFileSync(page, 'utf8').replace('</head>', `${links}</head>`));
}

/**
 * @param {Record<string, Chunk>} chunks
 * @param {string} source
 */
function findChunk(chunks, source) {
  const file = Object.keys(chunks).find((name) => chunks[name].entryPoint === source);
  if (!file) throw new Error(`No chunk of the build begins with ${source}.`);
  return file;
}

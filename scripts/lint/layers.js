/** @import { Module } from './modules.js' */

/** The parts of src, lowest first. A file imports from its own rank or a lower one. */
const ranks = [
  ['core'],
  ['loading', 'cloud'],
  [
    'runtime/element',
    'runtime/collections',
    'runtime/triggers',
    'runtime/snapshots',
    'runtime/interface-assets',
  ],
  ['behaviors'],
  ['runtime'],
  ['plugins'],
  ['views'],
  ['elements', 'interface-assets', 'keyboard'],
  ['app', 'screens', 'main.ts'],
  ['testing'],
];

/**
 * Imports that reach up, or go through an index.
 * @param {Map<string, Module>} modules
 * @returns {string[]}
 */
export function findWrongImports(modules) {
  const product = [...modules].filter(([file]) => /^src\/.*(?<!\.spec|\.d)\.ts$/.test(file));
  return product.flatMap(([file, { imports }]) => {
    const rank = rankOf(file);
    if (rank < 0) return [`${file}: scripts/lint/layers.js has no rank for this folder. Add it.`];
    return imports.flatMap((imported) => {
      if (!imported.file?.startsWith('src/') || imported.isTypeOnly) return [];
      const sentence = `${file}:${imported.line}: imports ${imported.file}`;
      if (rankOf(imported.file) > rank || areStrangers(file, imported.file)) {
        return [
          `${sentence}, but ${partOf(file)} must not know ${partOf(imported.file)}. ` +
            'Move what both need down, let the upper part register itself with the lower one, ' +
            'or write "import type" where only the type is needed.',
        ];
      }
      const isIndex = imported.file.endsWith('/index.ts') && imported.names.length > 0;
      if (isIndex && !file.startsWith('src/plugins/')) {
        return [`${sentence}. Import the file that declares it.`];
      }
      return [];
    });
  });
}

/** @param {string} file */
function rankOf(file) {
  return ranks.findIndex((parts) => parts.includes(partOf(file)));
}

/**
 * The longest listed path that holds the file.
 * @param {string} file
 */
function partOf(file) {
  const path = file.replace('src/', '').split('/');
  const two = path.slice(0, 2).join('/');
  return ranks.flat().includes(two) ? two : path[0];
}

/**
 * Whether the files belong to two parts that know only the core, not each other.
 * @param {string} file
 * @param {string} imported
 */
function areStrangers(file, imported) {
  const parts = new Set([partOf(file), partOf(imported)]);
  return parts.has('loading') && parts.has('cloud');
}

/**
 * Files that load each other in a circle: one of them runs while what it imports is still undefined.
 * @param {Map<string, Module>} modules
 * @returns {string[]}
 */
export function findCycles(modules) {
  /** @type {Set<string>} */
  const reported = new Set();
  return [...modules.keys()].flatMap((file) => {
    const circle = reported.has(file) ? undefined : wayBack(file, modules);
    if (!circle) return [];
    circle.forEach((member) => reported.add(member));
    return [
      `${file}: is part of an import cycle: ${[...circle, file].join(' → ')}. ` +
        'Move what they share into a file of its own, or write "import type" where only the type is needed.',
    ];
  });
}

/**
 * The shortest way along the imports from a file back to itself.
 * @param {string} start
 * @param {Map<string, Module>} modules
 */
function wayBack(start, modules) {
  /** @type {Map<string, string>} */
  const importers = new Map();
  const waiting = [start];
  for (const file of waiting) {
    for (const imported of modules.get(file)?.imports ?? []) {
      if (!imported.file || imported.isTypeOnly || imported.isDeferred) continue;
      if (imported.file === start) {
        const way = [file];
        while (way[0] !== start) way.unshift(importers.get(way[0]) ?? start);
        return way;
      }
      if (importers.has(imported.file)) continue;
      importers.set(imported.file, file);
      waiting.push(imported.file);
    }
  }
  return undefined;
}

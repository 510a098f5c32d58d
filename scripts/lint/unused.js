import { readFileSync } from 'node:fs';
import { projectFolder } from '../tools.js';
/** @import { Module } from './modules.js' */

/** Packages that work without being imported, and what needs them. */
const neededBy = new Map(
  Object.entries({
    '@angular/build': 'ng build, ng test',
    '@angular/cli': 'ng',
    '@angular/compiler': 'ng test',
    '@angular/compiler-cli': 'ng build, ngc',
    '@angular/forms': '@angular/material',
    '@types/node': 'tsconfig.node.json',
    '@vitest/browser-playwright': 'ng test',
    'material-icons': 'screen-theme.scss',
    draco3dgltf: 'e2e/mesh-model.spec.ts (it has no types to import)',
    node: 'everything, where the machine has an older one',
    prettier: 'npm run format',
    rxjs: '@angular/core',
    three: '@google/model-viewer',
    tslib: 'the compiler (importHelpers)',
  }),
);

/** Their names are a contract with published plug-ins. */
const contract = /^src\/(core|runtime|behaviors)\//;

/** Tools load these by their names. */
const entries = [
  /(^|\/)(index|[\w.-]+\.(config|node))\.[jt]s$/,
  /^(dev|e2e)\/.*\.page\.ts$/,
  /^scripts\/test-reporter\.js$/,
];

/**
 * @param {Map<string, Module>} modules
 * @returns {string[]}
 */
export function findUnusedExports(modules) {
  /** @type {Map<string, Set<string>>} */
  const usedNames = new Map();
  for (const { file, names } of [...modules.values()].flatMap(({ imports }) => imports)) {
    if (!file) continue;
    const used = usedNames.get(file) ?? new Set();
    // A file that is loaded for its effect registers what it exports.
    for (const name of names === 'all' || names.length === 0 ? ['*'] : names) used.add(name);
    usedNames.set(file, used);
  }
  return [...modules].flatMap(([file, { exports }]) => {
    const used = usedNames.get(file);
    if (contract.test(file) || entries.some((entry) => entry.test(file)) || used?.has('*'))
      return [];
    return [...exports]
      .filter(([name, { isType, isUsedInside }]) => !used?.has(name) && !(isType && isUsedInside))
      .map(([name, { isUsedInside, line }]) => {
        const advice = isUsedInside ? 'Take away its "export".' : 'Remove it.';
        return `${file}:${line}: nobody imports "${name}". ${advice}`;
      });
  });
}

/**
 * Packages that nobody uses, and imports of packages that package.json doesn't offer them.
 * @param {Map<string, Module>} modules
 * @returns {string[]}
 */
export function findWrongDependencies(modules) {
  const { dependencies, devDependencies } = JSON.parse(
    readFileSync(`${projectFolder}/package.json`, 'utf8'),
  );
  const installed = new Set(Object.keys({ ...dependencies, ...devDependencies }));
  /** @type {string[]} */
  const faults = [];

  /** @type {Set<string>} */
  const used = new Set(neededBy.keys());
  for (const [file, { imports }] of modules) {
    const isShipped = file.startsWith('src/') && !/^src\/testing\/|\.spec\.ts$/.test(file);
    const offered = isShipped ? new Set(Object.keys(dependencies)) : installed;
    for (const { packageName, isTypeOnly, line } of imports) {
      if (!packageName) continue;
      used.add(packageName).add(`@types/${packageName}`);
      if (offered.has(packageName) || isTypeOnly) continue;
      const list = isShipped ? 'dependencies' : 'devDependencies';
      faults.push(`${file}:${line}: "${packageName}" is missing in the ${list} of package.json.`);
    }
  }

  for (const name of installed) {
    if (used.has(name)) continue;
    faults.push(`package.json: nothing uses "${name}". Run "npm uninstall ${name}".`);
  }
  return faults;
}

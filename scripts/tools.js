import { spawn, spawnSync } from 'node:child_process';
import { existsSync, readFileSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { fileURLToPath } from 'node:url';

// These scripts start on the machine's own Node, before any package is installed: they need Node 20 and nothing else.

export const projectFolder = fileURLToPath(new URL('..', import.meta.url));

/** With it, the project's Node runs TypeScript. */
export const typeScriptOption = `--import=${new URL('typescript-loader.js', import.meta.url)}`;

/**
 * Runs a command of the project's packages (or any other) and shows what it prints.
 * @param {string} command
 * @param {string[]} parameters
 * @param {NodeJS.ProcessEnv} [environment]
 * @returns {boolean} whether it succeeded
 */
export function run(command, parameters, environment = {}) {
  const { status, error } = spawnSync(command, parameters, {
    ...processOptions(environment),
    stdio: 'inherit',
  });
  if (error) console.error(`Could not start ${command}: ${error.message}`);
  return status === 0;
}

/**
 * Starts a command that runs beside this script, which reads what it prints.
 * @param {string} command
 * @param {string[]} parameters
 */
export function start(command, parameters) {
  return spawn(command, parameters, { ...processOptions(), stdio: ['ignore', 'pipe', 'inherit'] });
}

/** @param {NodeJS.ProcessEnv} [environment] */
function processOptions(environment = {}) {
  // The project's own Node stands in this folder too, before the machine's.
  const path = join(projectFolder, 'node_modules', '.bin') + delimiter + process.env.PATH;
  return {
    cwd: projectFolder,
    shell: process.platform === 'win32',
    env: { ...process.env, ...environment, PATH: path },
  };
}

export function installMissingPackages() {
  if (hasAllPackages()) return;
  console.log('Installing packages …');
  if (!run('npm', ['ci', '--no-audit', '--no-fund', '--loglevel=error'])) {
    console.error('The packages could not be installed: npm says why above.');
    process.exit(1);
  }
}

function hasAllPackages() {
  const installedList = join(projectFolder, 'node_modules', '.package-lock.json');
  if (!existsSync(installedList)) return false;
  const installed = packagesIn(installedList);
  return Object.entries(packagesIn(join(projectFolder, 'package-lock.json'))).every(
    ([path, { version, optional }]) =>
      path === '' ||
      optional ||
      (installed[path]?.version === version && existsSync(join(projectFolder, path))),
  );
}

/**
 * @param {string} lockFile
 * @returns {Record<string, { version: string, optional?: boolean }>}
 */
function packagesIn(lockFile) {
  return JSON.parse(readFileSync(lockFile, 'utf8')).packages;
}

/*
 * Builds the player with Angular's command line, then reworks the result in dist, which must exist
 * by then. A failed build skips those steps and sets the exit code.
 */
import { readFileSync } from 'node:fs';
import { compileCopiedScripts } from './copied-scripts.js';
import { addLicensesOfCopies } from './licenses.js';
import { preloadFirstChunks } from './preload.js';
import { installMissingPackages, projectFolder, run } from './tools.js';

installMissingPackages();
const { version } = JSON.parse(readFileSync(`${projectFolder}/package.json`, 'utf8'));
/**
 * Each value is inserted as code, so the version needs quotes of its own.
 */
const constants = [`KORVEL_VERSION='${version}'`, 'KORVEL_CLOUD_PORT=undefined'];
const options = [
  '--no-progress',
  '--stats-json',
  ...constants.flatMap((text) => ['--define', text]),
];
if (run('ng', ['build', ...options])) {
  preloadFirstChunks(`${projectFolder}/dist`);
  await compileCopiedScripts(`${projectFolder}/dist`);
  addLicensesOfCopies(`${projectFolder}/dist`);
} else {
  process.exitCode = 1;
}

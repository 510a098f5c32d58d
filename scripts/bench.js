/*
 * Runs the benchmark script in Node with the caller's arguments, handing it the browser's path in
 * CHROME_BIN.
 */
import { findBrowser } from './browser.js';
import { installMissingPackages, run, typeScriptOption } from './tools.js';

installMissingPackages();
const parameters = [typeScriptOption, 'bench/support/run.ts'];
const succeeded = run('node', [...parameters, ...process.argv.slice(2)], {
  CHROME_BIN: findBrowser(),
});
if (!succeeded) process.exitCode = 1;

import { findBrowser } from './browser.js';
import { installMissingPackages, run } from './tools.js';

installMissingPackages();
const parameters = ['--import=./bench/support/typescript-loader.js', 'bench/support/run.ts'];
const succeeded = run('node', [...parameters, ...process.argv.slice(2)], {
  CHROME_BIN: findBrowser(),
});
if (!succeeded) process.exitCode = 1;

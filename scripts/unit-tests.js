import { findBrowser } from './browser.js';
import { installMissingPackages, run } from './tools.js';

// With paths as parameters, only the tests in those folders or files are built and run.
installMissingPackages();
const paths = process.argv.slice(2).flatMap((path) => ['--include', path]);
if (!run('ng', ['test', '--no-progress', ...paths], { CHROME_BIN: findBrowser() }))
  process.exitCode = 1;

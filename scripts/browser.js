/*
 * Looks for a Chromium or Chrome on this machine and, if there is none, tries to install one as
 * root through apt-get and looks again. When that fails too, the process ends, so no caller goes
 * on without a path.
 */
import { existsSync } from 'node:fs';
import { delimiter, join } from 'node:path';
import { run } from './tools.js';

const commands = [
  'chromium',
  'chromium-browser',
  'google-chrome',
  'google-chrome-stable',
  'chrome.exe',
];
const macApplications = [
  '/Applications/Chromium.app/Contents/MacOS/Chromium',
  '/Applications/Google Chrome.app/Contents/MacOS/Google Chrome',
];

/** The path of the Chromium that runs the tests; installs it where that needs no question. */
export function findBrowser() {
  const found = installedBrowser() ?? (installFromDebian() ? installedBrowser() : undefined);
  if (found) return found;
  console.error(
    'No Chromium found: install it, or set CHROME_BIN to the path of a Chromium or Chrome.',
  );
  process.exit(1);
}

function installedBrowser() {
  // The variable goes before any search and is returned as it stands.
  if (process.env.CHROME_BIN) return process.env.CHROME_BIN;
  const folders = (process.env.PATH ?? '').split(delimiter);
  const candidates = folders.flatMap((folder) => commands.map((command) => join(folder, command)));
  // An earlier folder of PATH wins, whichever command it holds.
  return [...candidates, ...macApplications].find((path) => existsSync(path));
}

function installFromDebian() {
  // Windows has no getuid, so the result is undefined there and this returns too.
  if (process.getuid?.() !== 0 || !existsSync('/usr/bin/apt-get')) return false;
  console.log('Installing Chromium …');
  const install = 'apt-get update -qq && apt-get install -qq --no-install-recommends chromium';
  return run('sh', ['-c', `(${install}) >/dev/null`], { DEBIAN_FRONTEND: 'noninteractive' });
}

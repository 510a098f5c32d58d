/*
 * Builds the player, and starts the device script only if that succeeded.
 */
import { installMissingPackages, run, typeScriptOption } from './tools.js';

installMissingPackages();
const succeeded =
  run('npm', ['run', '--silent', 'build']) &&
  run('node', [typeScriptOption, 'dev/devices/start.ts', ...process.argv.slice(2)]);
if (!succeeded) process.exitCode = 1;

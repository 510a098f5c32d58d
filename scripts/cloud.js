/*
 * Runs a TypeScript script in Node, passing on arguments and failure.
 */
import { installMissingPackages, run, typeScriptOption } from './tools.js';

installMissingPackages();
if (!run('node', [typeScriptOption, 'dev/cloud/node/steer.ts', ...process.argv.slice(2)])) {
  process.exitCode = 1;
}

/*
 * Installs what is missing, then runs dev/start.ts in a child process, passing on its output, exit
 * code and stop signals.
 */
import { installMissingPackages, start, typeScriptOption } from './tools.js';

installMissingPackages();
const servers = start('node', [typeScriptOption, 'dev/start.ts']);
servers.stdout.pipe(process.stdout);
servers.on('exit', (code) => process.exit(code ?? 0));
for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => servers.kill());

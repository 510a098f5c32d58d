import { createServer } from 'node:net';
import { installMissingPackages, run } from './tools.js';

installMissingPackages();
run('ng', ['serve', '--port', String(await freePort(4200))]);

/**
 * The first free port from this one on, so that several copies of the project can be served at once.
 * @param {number} port
 * @returns {Promise<number>}
 */
function freePort(port) {
  return new Promise((resolve) => {
    const server = createServer();
    server.once('error', () => resolve(freePort(port + 1)));
    server.listen(port, 'localhost', () => server.close(() => resolve(port)));
  });
}

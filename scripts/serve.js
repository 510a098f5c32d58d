import { createReadStream, existsSync, readFileSync, statSync } from 'node:fs';
import { createServer } from 'node:http';
import { extname, join, normalize } from 'node:path';
/** @import { IncomingMessage, ServerResponse } from 'node:http' */

/** @typedef {{ port: number, address: string, close: () => void }} Server */

/** @type {Record<string, string>} */
const contentTypes = {
  '.css': 'text/css',
  '.html': 'text/html',
  '.jpg': 'image/jpeg',
  '.js': 'text/javascript',
  '.mjs': 'text/javascript',
  '.json': 'application/json',
  '.mp4': 'video/mp4',
  '.png': 'image/png',
  '.svg': 'image/svg+xml',
  '.wasm': 'application/wasm',
  '.webm': 'video/webm',
};

/** Such a file never changes, so the browser may keep it, and the code that it has compiled from it. */
const hashedName = /^\/(main|chunk|styles|worker)-[\w-]{8}\.(js|css)$/;

/**
 * Serves a built player on a free port of this machine. A path without an ending names one of its screens.
 * @param {string} folder
 * @param {(script: string) => string} [rewrite] changes the player's own scripts on their way
 */
export function serve(folder, rewrite) {
  return listen((path, response) => {
    if (hashedName.test(path)) response.setHeader('cache-control', 'max-age=31536000, immutable');
    if (rewrite && /^\/[\w-]+\.js$/.test(path) && existsSync(join(folder, path))) {
      response.writeHead(200, { 'content-type': contentTypes['.js'] });
      response.end(rewrite(readFileSync(join(folder, path), 'utf8')));
    } else {
      sendFile(response, folder, extname(path) ? path : 'index.html');
    }
  });
}

/**
 * @param {(path: string, response: ServerResponse) => void} answer gets the decoded path of each request
 * @param {number} [port] any free one, when none is given
 * @returns {Promise<Server>}
 */
export function listen(answer, port) {
  const server = createServer((request, response) => {
    answer(readPath(request), response);
  });
  return open(server, port);
}

/**
 * Lets a server listen on this machine only.
 * @param {import('node:http').Server} server
 * @param {number} [port] any free one, when none is given
 * @returns {Promise<Server>}
 */
export async function open(server, port = 0) {
  await new Promise((resolve) => server.listen(port, 'localhost', () => resolve(undefined)));
  const address = server.address();
  if (address === null || typeof address === 'string') throw new Error('No port to listen on.');
  return {
    port: address.port,
    address: `http://localhost:${address.port}/`,
    close: () => {
      server.closeAllConnections();
      server.close();
    },
  };
}

/**
 * Sends a file of the folder, or the range of it that is asked for: videos can't seek without that.
 * @param {ServerResponse} response
 * @param {string} folder
 * @param {string} path
 */
export function sendFile(response, folder, path) {
  const file = join(folder, normalize(`/${path}`));
  const found = statSync(file, { throwIfNoEntry: false });
  if (!found?.isFile()) {
    response.writeHead(404).end();
    return;
  }
  response.setHeader('content-type', contentTypes[extname(file)] ?? 'application/octet-stream');
  response.setHeader('accept-ranges', 'bytes');
  const range = /^bytes=(\d+)-(\d*)$/.exec(response.req.headers.range ?? '');
  const start = Number(range?.[1]);
  const end = Math.min(Number(range?.[2] || Infinity), found.size - 1);
  if (start <= end) {
    response.writeHead(206, { 'content-range': `bytes ${start}-${end}/${found.size}` });
    createReadStream(file, { start, end }).pipe(response);
  } else {
    response.writeHead(200, { 'content-length': found.size });
    createReadStream(file).pipe(response);
  }
}

/** @param {IncomingMessage} request */
function readPath({ url = '/' }) {
  const [path] = url.split('?');
  try {
    return decodeURIComponent(path);
  } catch {
    // A file's name may hold a "%" of its own.
    return path;
  }
}

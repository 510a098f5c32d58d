import type { ServerResponse } from 'node:http';
import { join } from 'node:path';
import { listen, sendFile } from '../../scripts/serve.js';
import { demoAccount } from '../cloud/services/accounts';
import { readStoredFile } from '../read-stored-file';

const storedFilePath = '/korvel/experience/kvx.json';
/** Who is signed in to the tool. */
const userPath = '/korvel/user';
/** The desktop shell asks there who it is. */
const devicePath = '/korvel/scrivel/device';
const filesPath = '/korvel/player/data/';

/**
 * Serves an experience as the authoring tool does when its author presses "Play". Files are read at each
 * request, so a reload of the player shows what has changed.
 * @param folder holds "kvx.json" or a script "kvx.ts" that prints it, and under "Files" what
 *   that calls "player://data"
 */
export function startAuthoringTool(folder: string, port?: number) {
  return listen((path, response) => {
    response.setHeader('access-control-allow-origin', '*');
    response.setHeader('cache-control', 'no-cache');
    if (path === storedFilePath) {
      void sendStoredFile(response, folder);
    } else if (path === userPath) {
      const { userId, licenseId } = demoAccount;
      response.writeHead(200, { 'content-type': 'application/json' });
      response.end(JSON.stringify({ userId, licenseId }));
    } else if (path === devicePath) {
      response.end(JSON.stringify({ Id: 'authoring-tool', CompleteVersion: '7.0.0' }));
    } else if (path.startsWith(filesPath)) {
      sendFile(response, join(folder, 'Files'), path.slice(filesPath.length));
    } else {
      response.writeHead(404).end();
    }
  }, port);
}

/**
 * The address at which the authoring tool opens the player.
 * @param port the tool's
 */
export function playAddress(playerAddress: string, port: number) {
  return `${playerAddress}player?scrivel&port=${port}`;
}

async function sendStoredFile(response: ServerResponse, folder: string) {
  try {
    const storedFile = await readStoredFile(folder);
    response.writeHead(200, { 'content-type': 'application/json' }).end(storedFile);
  } catch (failure) {
    const isMissing = (failure as NodeJS.ErrnoException).code === 'ENOENT';
    if (!isMissing) console.error(String(failure));
    response.writeHead(isMissing ? 404 : 500).end();
  }
}

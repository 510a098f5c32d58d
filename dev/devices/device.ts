import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import type { ServerResponse } from 'node:http';
import { extname, join } from 'node:path';
import { buffer } from 'node:stream/consumers';
import { fileURLToPath } from 'node:url';
import { build } from 'esbuild';
import hardware from 'systeminformation';
import { listen, sendFile } from '../../scripts/serve.js';
import { projectFolder } from '../../scripts/tools.js';
import { Disk } from './disk';

/** The data folder of each kind of device, as a path on its disk. */
export const dataFolders = {
  tizen: 'wgt-private',
  brightsign: '/storage/sd/KorvelData',
  desktop: 'C:/ProgramData/Korvel',
  phone: '/data/korvel/files',
};

export type DeviceKind = keyof typeof dataFolders;

export interface DeviceOptions {
  /** Of a display's web interface: before 5, it has other file operations. */
  tizenVersion?: string;
  port?: number;
  onCall?: (call: HostCall) => void;
}

/** What the player has asked of its host: the name, and the values. */
type HostCall = [name: string, ...values: unknown[]];

export interface Device {
  /** Serves the built player as this device. */
  address: string;
  /** Makes any page this device, if it runs first and `hostFolders` of the page's origin lead to `address`. */
  script: string;
  disk: Disk;
  calls: HostCall[];
  close(): void;
}

/** What the hosts serve on the page's own origin. */
export const hostFolders = ['sd:', '_disk_', '$B2BAPIS', '$WEBAPIS'];

const playerFolder = join(projectFolder, 'dist');
/** A signage player has its own files on the card, and takes the PDF worker from there. */
const playerOnCard = '/sd:/KorvelPlayer/';

/** @param folder stands for the device's whole disk */
export async function startDevice(
  kind: DeviceKind,
  folder: string,
  { tizenVersion = '6.5', port, onCall }: DeviceOptions = {},
): Promise<Device> {
  const disk = new Disk(folder);
  disk.createFolder(dataFolders[kind]);
  const calls: HostCall[] = [];
  // Only the page that was given it can use the disk.
  const secret = `/${randomUUID()}`;

  async function perform(path: string, response: ServerResponse): Promise<unknown> {
    const { searchParams } = new URL(response.req.url!, server.address);
    const values = JSON.parse(searchParams.get('values') ?? '[]') as HostCall;
    const body = await buffer(response.req);
    const [, subject, name] = path.split('/');
    switch (subject) {
      case 'disk':
        return invoke(disk, name, name === 'append' ? [...values, body] : values);
      case 'hardware':
        return invoke(hardware, name, []);
      case 'blob': {
        const file = path.slice('/blob'.length);
        disk.create(file);
        disk.append(file, body);
        response.statusCode = 204;
        return undefined;
      }
      default: {
        const call = JSON.parse(body.toString()) as HostCall;
        calls.push(call);
        return onCall?.(call);
      }
    }
  }

  const server = await listen((path, response) => {
    const hostFolder = hostFolders.find((name) => path.startsWith(`/${name}/`));
    if (path.startsWith(`${secret}/`)) {
      response.setHeader('access-control-allow-origin', '*');
      response.setHeader('access-control-allow-methods', 'PUT');
      response.setHeader('access-control-allow-headers', '*, authorization');
      if (response.req.method === 'OPTIONS') return void response.end();
      // A failure is an answer like any other: the browser would report a failed request.
      perform(path.slice(secret.length), response).then(
        (result) => response.end(JSON.stringify({ result })),
        ({ message, code }) => response.end(JSON.stringify({ failure: { message, code } })),
      );
    } else if (hostFolder?.startsWith('$')) {
      response.writeHead(200, { 'content-type': 'text/javascript' });
      response.end(`standIn.emit('${hostFolder}')`);
    } else if (path.startsWith(playerOnCard)) {
      sendFile(response, playerFolder, path.slice(playerOnCard.length));
    } else if (hostFolder) {
      const root = disk.locate(hostFolder === 'sd:' ? '/storage/sd' : '/');
      sendFile(response, root, path.slice(`/${hostFolder}/`.length));
    } else if (path === '/stand-in.js') {
      response.writeHead(200, { 'content-type': 'text/javascript' }).end(script);
    } else if (extname(path)) {
      sendFile(response, playerFolder, path);
    } else {
      const page = readFileSync(join(playerFolder, 'index.html'), 'utf8');
      response.writeHead(200, { 'content-type': 'text/html' });
      response.end(page.replace('</title>', '</title><script src="/stand-in.js"></script>'));
    }
  }, port);

  const { outputFiles } = await build({
    entryPoints: [fileURLToPath(new URL(`${kind}.page.ts`, import.meta.url))],
    bundle: true,
    write: false,
    define: {
      SETTINGS: JSON.stringify({
        server: new URL(secret, server.address),
        dataFolder: dataFolders[kind],
        tizenVersion,
      }),
    },
  });
  const script = outputFiles[0].text;
  return { address: server.address, script, disk, calls, close: server.close };
}

function invoke(subject: object, name: string, values: unknown[]): unknown {
  return (subject as Record<string, (...values: unknown[]) => unknown>)[name](...values);
}

/*
 * Builds the file, watching and serial modules that the signage player and the desktop share, and
 * a global require that hands them out. File operations become requests to the server's Disk,
 * whose contents travel as base64 when read and as raw bodies when appended. Serial traffic is
 * noted with the server on its way out and comes in as "serial" events of standIn.
 */
import type {
  HostFile,
  HostFiles,
  HostFileWatching,
} from '../../src/app/platforms/disk/host-files';
import type { SerialStream } from '../../src/app/platforms/shared/stream-serial-service';
import {
  ask,
  type Entry,
  type Listener,
  note,
  standIn,
  type Status,
  toBytes,
  toText,
} from './host.page';

// What signage players and the desktop shell both offer through their module loader.

async function stat(path: string) {
  const { size, mtimeMs } = await ask<Status>('disk/stat', [path]);
  return { size, mtimeMs, mtime: new Date(mtimeMs) };
}

async function readFile(path: string, encoding?: string) {
  const base64 = await ask<string>('disk/read', [path]);
  if (encoding === undefined) return toBytes(base64);
  if (encoding === 'base64') return base64;
  // For other encodings, atob gives one character per byte, as "latin1" would.
  return /^utf-?8$/.test(encoding) ? toText(base64) : atob(base64);
}

async function open(path: string, mode: string): Promise<HostFile> {
  // Mode "w" empties or creates the file. Other modes just ask for its status, so that a missing
  // file fails here and not at the first read.
  await ask(mode === 'w' ? 'disk/create' : 'disk/stat', [path]);
  // Counted after the request, so a failed open leaves the count as it was.
  standIn.openFiles++;
  return {
    async read(buffer, offset, length, position) {
      // Near the end of the file fewer bytes come back than asked for, and none beyond it, which
      // gives a bytesRead of 0.
      const bytes = toBytes(await ask<string>('disk/read', [path, position, length]));
      buffer.set(bytes, offset);
      return { bytesRead: bytes.length };
    },
    writeFile: (data) => ask('disk/append', [path], data),
    sync: async () => undefined,
    close: async () => void standIn.openFiles--,
  };
}

const files: HostFiles = {
  stat,
  open,
  readFile: readFile as HostFiles['readFile'],
  readdir: async (path) =>
    (await ask<Entry[]>('disk/list', [path])).map(({ name, isDirectory }) => ({
      name,
      isDirectory: () => isDirectory,
    })),
  mkdir: (path) => ask('disk/createFolder', [path]),
  rm: (path, options) => ask('disk/remove', [path, options]),
  copyFile: (source, target) => ask('disk/copy', [source, target]),
  rename: (source, target) => ask('disk/rename', [source, target]),
};

const watchTimers = new Map<string, ReturnType<typeof setInterval>>();

const watching: HostFileWatching = {
  watchFile(path, { interval }, watcher) {
    // A missing file counts as one of size 0 and time 0, so its appearance and its removal both
    // show up as changes.
    const look = () => stat(path).catch(() => ({ size: 0, mtimeMs: 0 }));
    let last = look();
    const compare = async () => {
      // The array is evaluated from left to right: the old promise is taken before look replaces
      // it, and the new one is what the next round compares with.
      const [previous, current] = await Promise.all([last, (last = look())]);
      if (current.mtimeMs !== previous.mtimeMs) watcher(current, previous);
    };
    watchTimers.set(path, setInterval(compare, interval));
  },
  unwatchFile: (path) => clearInterval(watchTimers.get(path)),
};

/** The serial library needs a native binding, which a page can't have. */
export class SerialPort implements SerialStream {
  isOpen = false;
  private readonly listeners = new Map<string, Listener>();
  /**
   * A field and not a method, since on and off must be given the same bound function.
   */
  private readonly receive = (text: string) => {
    this.listeners.get('data')?.(new TextEncoder().encode(text));
  };

  constructor(private readonly options: object) {}

  static async list() {
    return [{ path: 'COM3' }];
  }

  open(done: () => void): void {
    note('serial.open', this.options);
    this.isOpen = true;
    standIn.on('serial', this.receive);
    done();
  }

  write(text: string, done: () => void): void {
    note('serial.write', text);
    done();
  }

  close(done: () => void): void {
    note('serial.close');
    this.isOpen = false;
    // Stops incoming data before the "close" listener runs.
    standIn.off('serial', this.receive);
    this.listeners.get('close')?.();
    done();
  }

  on(event: string, listener: Listener): void {
    // Keeps one listener per event: a second one for "data" takes the place of the first.
    this.listeners.set(event, listener);
  }
}

export function offerModules(ownModules: Record<string, unknown>): void {
  // The host's own modules come last, so they win over shared ones of the same name.
  const modules = new Map(Object.entries({ 'fs/promises': files, fs: watching, ...ownModules }));
  Object.assign(globalThis, {
    require(name: string) {
      if (!modules.has(name)) throw new Error(`Cannot find module '${name}'`);
      return modules.get(name);
    },
  });
}

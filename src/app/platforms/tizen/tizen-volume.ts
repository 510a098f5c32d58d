import { LogLevel } from '../../../core/logging/log-level';
import { LoggerService } from '../../../core/logging/logger-service';
import type { FileStatus } from '../../../core/platform/file-system-service';
import { fromBase64, toBase64 } from '../../../core/utils/base64';
import { decodeBase64, type FileData, isUtf8, readChunks } from '../shared/file-contents';
import { getParent } from '../shared/file-paths';
import { exists, type FolderEntry, renameOver, type Volume } from '../shared/volume';
import {
  capabilities,
  display,
  type DisplayError,
  type DisplayFile,
  resolveFile,
  useStream,
} from './display-interfaces';

/** The application's own folder. */
export const privateRoot = 'wgt-private';

/** How older displays say that a folder exists. */
const folderExists = /Directory already exist|UnknownError: PLATFORM ERROR other/;

export class TizenVolume implements Volume {
  private readonly hasHandles = readWebApiVersion() >= 5;

  async stat(location: string): Promise<FileStatus> {
    return { size: (await resolveFile(location, 'r')).fileSize };
  }

  async list(folder: string): Promise<FolderEntry[]> {
    const entries = (await listFiles(folder)).map(async ({ name }) => {
      const [listing] = await Promise.allSettled([listFiles(`${folder}/${name}`)]);
      return { name, isDirectory: listing.status === 'fulfilled' };
    });
    return Promise.all(entries);
  }

  async createFolder(folder: string): Promise<void> {
    if (await exists(this, folder)) {
      return;
    }
    const root = await resolveFile(privateRoot, 'w');
    const path = folder.slice(privateRoot.length + 1);
    if (this.hasHandles) {
      return new Promise((resolve, reject) => root.createDirectory(path, true, resolve, reject));
    }
    try {
      root.createDirectory(path);
    } catch (failure) {
      const { name, message } = failure as DisplayError;
      if (!folderExists.test(`${name}: ${message}`)) {
        throw failure;
      }
    }
  }

  async deleteFolder(folder: string): Promise<void> {
    const root = await resolveFile(privateRoot, 'rw');
    return new Promise((resolve, reject) => {
      root.deleteDirectory(folder, true, resolve, (error) =>
        error.name === 'NotFoundError' ? resolve() : reject(error),
      );
    });
  }

  async readText(file: string, encoding: string): Promise<string> {
    if (!this.hasHandles || !isUtf8(encoding)) {
      return decodeBase64(await readBase64(file), encoding);
    }
    const handle = display.tizen.filesystem.openFile(file, 'r');
    try {
      return handle.readString();
    } finally {
      handle.close();
    }
  }

  async readBytes(file: string): Promise<Uint8Array<ArrayBuffer>> {
    return fromBase64(await readBase64(file));
  }

  write(file: string, data: FileData): Promise<void> {
    return this.hasHandles ? writeToHandle(file, data) : writeToStream(file, data);
  }

  copy(source: string, target: string): Promise<void> {
    return transfer('copyTo', source, target);
  }

  rename(source: string, target: string): Promise<void> {
    return renameOver(this, target, () => transfer('moveTo', source, target));
  }

  async deleteFile(file: string): Promise<void> {
    const root = await resolveFile(privateRoot, 'rw');
    return new Promise((resolve, reject) => root.deleteFile(file, resolve, reject));
  }
}

/** Not a number when the display doesn't tell. */
function readWebApiVersion(): number {
  try {
    return parseFloat(display.tizen.systeminfo.getCapability(capabilities.webApiVersion) ?? '');
  } catch (failure) {
    LoggerService.debug(LogLevel.Warning, 'tizen', 'Fail to read the interface version.', failure);
    return NaN;
  }
}

async function listFiles(location: string): Promise<{ name: string }[]> {
  const folder = await resolveFile(location, 'r');
  return new Promise((resolve, reject) => folder.listFiles(resolve, reject));
}

async function transfer(operation: 'copyTo' | 'moveTo', from: string, to: string): Promise<void> {
  const root = await resolveFile(privateRoot, 'rw');
  return new Promise((resolve, reject) => root[operation](from, to, true, resolve, reject));
}

async function readBase64(location: string): Promise<string> {
  const file = await resolveFile(location, 'r');
  return useStream(file, 'r', (stream) => (file.fileSize ? stream.readBase64(file.fileSize) : ''));
}

async function writeToHandle(location: string, data: FileData): Promise<void> {
  const handle = display.tizen.filesystem.openFile(location, 'w');
  try {
    if (typeof data === 'string') {
      handle.writeString(data);
    } else if (data instanceof Blob) {
      handle.writeBlob(data);
    } else {
      for await (const chunk of readChunks(data)) {
        handle.write(chunk);
      }
    }
  } finally {
    handle.close();
  }
}

async function writeToStream(location: string, data: FileData): Promise<void> {
  await useStream(await createFile(location), 'w', async (stream) => {
    if (typeof data === 'string') {
      stream.write(data);
    } else if (data instanceof Blob) {
      stream.writeBytes(new Uint8Array(await data.arrayBuffer()));
    } else {
      for await (const chunk of readChunks(data)) {
        stream.writeBase64(toBase64(chunk));
      }
    }
  });
}

async function createFile(location: string): Promise<DisplayFile> {
  const parent = getParent(location);
  const name = location.slice(parent.length + 1);
  const folder = await resolveFile(parent, 'rw').catch((failure: unknown) => {
    console.error(`Failed to resolve file ${name}`);
    throw failure;
  });
  try {
    return folder.createFile(name);
  } catch (failure) {
    if (!(failure as DisplayError).message.includes('Overwrite is not allowed')) {
      console.error(`Failed to create file ${name}`);
      throw failure;
    }
    console.warn(`File '${name}' already exists. It will be overriden.`);
    return folder.resolve(name);
  }
}

import type { FileStatus } from '../../../core/platform/file-system-service';
import { type FileData, readChunks } from '../shared/file-contents';
import { exists, type FolderEntry, type Volume } from '../shared/volume';
import { type HostFile, loadFiles } from './host-files';

/** How Windows refuses to rename over a file that another program has open. */
const inUseCodes: unknown[] = ['EPERM', 'EBUSY', 'EACCES'];
const chunkLength = 1024 * 1024;

/** A disk, through the host's file module. What is written is flushed: a power cut may follow the renaming. */
export class DiskVolume implements Volume {
  private readonly files = loadFiles();

  stat(location: string): Promise<FileStatus> {
    return this.files.stat(location);
  }

  async list(folder: string): Promise<FolderEntry[]> {
    const entries = await this.files.readdir(folder, { withFileTypes: true });
    return entries.map((entry) => ({ name: entry.name, isDirectory: entry.isDirectory() }));
  }

  async createFolder(folder: string): Promise<void> {
    await this.files.mkdir(folder, { recursive: true });
  }

  deleteFolder(folder: string): Promise<void> {
    return this.files.rm(folder, { force: true, recursive: true });
  }

  readText(file: string, encoding: string): Promise<string> {
    return this.files.readFile(file, encoding);
  }

  readBytes(file: string): Promise<Uint8Array<ArrayBuffer>> {
    return this.files.readFile(file);
  }

  write(file: string, data: FileData): Promise<void> {
    return this.writeChunks(file, typeof data === 'string' ? [data] : readChunks(data));
  }

  writeChunks(
    file: string,
    chunks: (string | Uint8Array)[] | AsyncIterable<Uint8Array>,
  ): Promise<void> {
    return this.use(file, 'w', async (handle) => {
      for await (const chunk of chunks) {
        await handle.writeFile(chunk);
      }
      await handle.sync();
    });
  }

  async copy(source: string, target: string): Promise<void> {
    await this.files.copyFile(source, target);
    await this.use(target, 'r+', (handle) => handle.sync());
  }

  async rename(source: string, target: string): Promise<void> {
    try {
      await this.files.rename(source, target);
    } catch (failure) {
      // A copy can break off: never let a file appear in that way.
      const { code } = failure as { code?: unknown };
      if (!inUseCodes.includes(code) || !(await exists(this, target))) {
        throw failure;
      }
      await this.copy(source, target);
      await this.deleteFile(source);
    }
  }

  deleteFile(file: string): Promise<void> {
    return this.files.rm(file, { force: true });
  }

  protected async use(
    file: string,
    mode: 'r' | 'r+' | 'w',
    work: (handle: HostFile) => Promise<void>,
  ): Promise<void> {
    const handle = await this.files.open(file, mode);
    try {
      await work(handle);
    } finally {
      await handle.close();
    }
  }
}

/** A signage player's card, on which the host's own copying can't be relied on. */
export class CardVolume extends DiskVolume {
  override copy(source: string, target: string): Promise<void> {
    return this.use(source, 'r', (handle) => this.writeChunks(target, readInChunks(handle)));
  }
}

/** Each chunk is valid until the next one is asked for. */
async function* readInChunks(handle: HostFile): AsyncGenerator<Uint8Array> {
  const buffer = new Uint8Array(chunkLength);
  for (let position = 0; ;) {
    const { bytesRead } = await handle.read(buffer, 0, buffer.length, position);
    if (bytesRead === 0) {
      return;
    }
    position += bytesRead;
    yield buffer.subarray(0, bytesRead);
  }
}

import { Directory, Encoding, Filesystem } from '@capacitor/filesystem';
import writeBlob from 'capacitor-blob-writer';
import { LogLevel } from '../../../core/logging/log-level';
import { LoggerService } from '../../../core/logging/logger-service';
import type { FileStatus } from '../../../core/platform/file-system-service';
import { fromBase64, toBase64 } from '../../../core/utils/base64';
import { SanitizerUtils } from '../../../core/utils/sanitizer-utils';
import { decodeBase64, type FileData, readChunks } from '../shared/file-contents';
import { encodePath } from '../shared/file-paths';
import { exists, type FolderEntry, renameOver, type Volume } from '../shared/volume';

/** Locations begin with this name, which stands for the application's data directory. */
export const dataRoot = '.';

/** Below this length, one call of the file plug-in is cheaper than a request to the blob writer. */
const shortLength = 100_000;
/** From this length on, a body is not held in memory. */
const hugeLength = 500_000_000;

export class PhoneVolume implements Volume {
  /** Empty until the shell has told it, and when it can't. */
  rootUri = '';
  readonly rootKnown = Filesystem.getUri(inData(dataRoot)).then(
    ({ uri }) => void (this.rootUri = SanitizerUtils.sanitizePath(uri)),
    (failure: unknown) => {
      LoggerService.debug(LogLevel.Warning, 'platform', 'Fail to find the data folder.', failure);
    },
  );

  async toUri(location: string): Promise<string> {
    await this.rootKnown;
    return this.rootUri + encodePath(location.slice(dataRoot.length));
  }

  stat(location: string): Promise<FileStatus> {
    return Filesystem.stat(inData(location));
  }

  async list(folder: string): Promise<FolderEntry[]> {
    const { files } = await Filesystem.readdir(inData(folder));
    return files.map(({ name, type }) => ({ name, isDirectory: type === 'directory' }));
  }

  async createFolder(folder: string): Promise<void> {
    try {
      await Filesystem.mkdir({ ...inData(folder), recursive: true });
    } catch (failure) {
      if (!(await exists(this, folder))) {
        throw failure;
      }
    }
  }

  deleteFolder(folder: string): Promise<void> {
    return Filesystem.rmdir({ ...inData(folder), recursive: true });
  }

  async readText(file: string, encoding: string): Promise<string> {
    return decodeBase64(await readBase64(file), encoding);
  }

  async readBytes(file: string): Promise<Uint8Array<ArrayBuffer>> {
    return fromBase64(await readBase64(file));
  }

  async write(file: string, data: FileData): Promise<void> {
    const target = { ...inData(file), recursive: true };
    if (typeof data === 'string') {
      await Filesystem.writeFile({ ...target, data, encoding: Encoding.UTF8 });
    } else if (data instanceof Blob) {
      await writeBlob({ ...target, blob: data, on_fallback: (error) => console.error(error) });
    } else if (data instanceof ReadableStream || getLength(data) >= hugeLength) {
      await Filesystem.writeFile({ ...target, data: '' });
      for await (const chunk of readChunks(data)) {
        await Filesystem.appendFile({ ...inData(file), data: toBase64(chunk) });
      }
    } else if (getLength(data) < shortLength) {
      const base64 = toBase64(new Uint8Array(await data.arrayBuffer()));
      await Filesystem.writeFile({ ...target, data: base64 && `data:;base64,${base64}` });
    } else {
      await this.write(file, await data.blob());
    }
  }

  async copy(source: string, target: string): Promise<void> {
    await Filesystem.copy({ from: await this.toUri(source), to: await this.toUri(target) });
  }

  rename(source: string, target: string): Promise<void> {
    const { directory, path: from } = inData(source);
    return renameOver(this, target, () =>
      Filesystem.rename({ directory, from, to: inData(target).path }),
    );
  }

  deleteFile(file: string): Promise<void> {
    return Filesystem.deleteFile(inData(file));
  }
}

function inData(location: string): { directory: Directory; path: string } {
  return { directory: Directory.Data, path: location.slice(dataRoot.length + 1) || '.' };
}

async function readBase64(file: string): Promise<string> {
  return (await Filesystem.readFile(inData(file))).data as string;
}

/** Not a number when the response doesn't tell. */
function getLength(response: Response): number {
  return parseInt(response.headers.get('content-length') ?? '', 10);
}

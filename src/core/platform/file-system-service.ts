import { LoggerService } from '../logging/logger-service';
import { toBase64 } from '../utils/base64';

/** What the platforms tell of a file; each gives the part that it knows. */
export interface FileStatus {
  size?: number;
  mtime?: Date | number;
  mtimeMs?: number;
}

export type FileWatcher = (current: FileStatus, previous: FileStatus) => void;

/** A platform without file system. Paths are relative to the data folder of the platform. */
export class CommonFileSystemService {
  /** With its parents. */
  async createDirectory(_path: string): Promise<boolean> {
    throw new Error('Method not implemented.');
  }

  /** With its content. */
  async deleteDirectory(_path: string): Promise<boolean> {
    throw new Error('Method not implemented.');
  }

  /** The paths of the files in the directory, of those in its sub-directories too when recursive. */
  async lsFilesFromDirectory(_path: string, _recursive = false): Promise<string[]> {
    throw new Error('Method not implemented.');
  }

  async copyDirectory(_source: string, _target: string): Promise<unknown> {
    throw new Error('Method not implemented.');
  }

  /** The address under which the page loads the file. */
  async convertFileSource(_path: string): Promise<string> {
    throw new Error('Method not implemented.');
  }

  async statFile(_path: string): Promise<FileStatus> {
    throw new Error('Method not implemented.');
  }

  /** Whether there is a file or a directory. */
  async existsFile(_path: string): Promise<boolean> {
    throw new Error('Method not implemented.');
  }

  /** A blob has the media type of the file's extension. */
  readFile(path: string, encoding: 'blob'): Promise<Blob>;
  readFile(path: string, encoding?: string): Promise<string>;
  async readFile(_path: string, _encoding = 'utf-8'): Promise<Blob | string> {
    throw new Error('Method not implemented.');
  }

  /**
   * Creates the missing directories; gives the address under which the page loads the file. A file that
   * exists counts as cached, so this and `copyFile` write beside the path and then rename: a write that
   * breaks leaves the earlier file, or none.
   */
  async writeFile(
    _path: string,
    _data: string | Blob | Response | ReadableStream,
  ): Promise<string> {
    throw new Error('Method not implemented.');
  }

  async copyFile(_source: string, _target: string): Promise<boolean> {
    throw new Error('Method not implemented.');
  }

  /** Takes the place of a file that is there. At every moment the moved one is at one of the two paths. */
  async moveFile(_source: string, _target: string): Promise<boolean> {
    throw new Error('Method not implemented.');
  }

  async deleteFile(_path: string, _deleteEmptyParent = false): Promise<boolean> {
    throw new Error('Method not implemented.');
  }

  /** Where an earlier generation of the player kept these data; nothing for a name that it can't have used. */
  getOldDataPath(path: string): string | undefined {
    return path;
  }

  watchFile(path: string, _watcher: FileWatcher): void {
    LoggerService.warn('player', `Can't watch file on this platform ${path}`);
  }

  unwatchFile(path: string): void {
    LoggerService.warn('player', `Can't unwatch file on this platform ${path}`);
  }

  _uint8ArrayToBase64(bytes: Uint8Array): string {
    return toBase64(bytes);
  }
}

export class FileSystemService {
  /** Installed by the start-up. */
  static instance: CommonFileSystemService | undefined;

  static getInstance(): CommonFileSystemService {
    FileSystemService.instance ??= new CommonFileSystemService();
    return FileSystemService.instance;
  }
}

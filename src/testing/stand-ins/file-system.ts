/*
 * Keeps the files of a packaged player in one map from path to `Blob`. Folders have no entries:
 * one exists as long as a path begins with its name and a slash, and the folder methods work by
 * filtering the paths. Reading, copying, moving or deleting an absent file throws, whereas an
 * absent folder is treated as an empty one. `useFileSystem` makes a new instance the shared
 * service and restores the former one after the test.
 */
import { onTestFinished } from 'vitest';
import {
  CommonFileSystemService,
  FileSystemService,
  type FileStatus,
} from '../../core/platform/file-system-service';
import { Platform } from '../../core/platform/platform';
import { useDevice } from './device';

/** The data folder of a packaged player, in memory. A file appears only when all of it is written. */
export class MemoryFileSystem extends CommonFileSystemService {
  readonly files = new Map<string, Blob>();

  /** The texts of all files, by their paths. */
  async readAll(): Promise<Record<string, string>> {
    const entries = [...this.files].map(async ([path, blob]) => [path, await blob.text()] as const);
    return Object.fromEntries(await Promise.all(entries));
  }

  override async convertFileSource(path: string): Promise<string> {
    return `file:///data/${path}`;
  }

  override async statFile(path: string): Promise<FileStatus> {
    return { size: this.getFile(path).size };
  }

  /**
   * Holds for folders too: with only `a/b.txt` stored, `a` exists and `a/b` doesn't.
   */
  override async existsFile(path: string): Promise<boolean> {
    return this.files.has(path) || this.listBelow(path).length > 0;
  }

  override readFile(path: string, encoding: 'blob'): Promise<Blob>;
  override readFile(path: string, encoding?: string): Promise<string>;
  override async readFile(path: string, encoding = 'utf-8'): Promise<Blob | string> {
    const file = this.getFile(path);
    if (encoding === 'base64') {
      return this._uint8ArrayToBase64(new Uint8Array(await file.arrayBuffer()));
    }
    // Every encoding other than `base64` and `blob` ends in `text()`, which decodes as UTF-8.
    return encoding === 'blob' ? file : file.text();
  }

  override async writeFile(
    path: string,
    data: string | Blob | Response | ReadableStream,
  ): Promise<string> {
    // `Response` makes one blob of a text, a blob or a stream. The map changes only after the
    // whole body has come, so a stream that fails leaves the former file in place.
    this.files.set(path, await (data instanceof Response ? data : new Response(data)).blob());
    return this.convertFileSource(path);
  }

  override async copyFile(source: string, target: string): Promise<boolean> {
    // Both paths share the blob, which is harmless because blobs can't change; a later write
    // replaces the entry of its own path.
    this.files.set(target, this.getFile(source));
    return true;
  }

  override async moveFile(source: string, target: string): Promise<boolean> {
    this.files.set(target, this.getFile(source));
    return this.files.delete(source);
  }

  override async deleteFile(path: string): Promise<boolean> {
    // Called for its error alone: the map would merely answer false for an absent path.
    this.getFile(path);
    return this.files.delete(path);
  }

  override async lsFilesFromDirectory(path: string, recursive = false): Promise<string[]> {
    // The search for a slash begins behind the folder's own. For `a` that is position 2, so
    // `a/b.txt` is listed, and `a/c/d.txt` only if `recursive` is set.
    return this.listBelow(path).filter((file) => recursive || !file.includes('/', path.length + 1));
  }

  override async copyDirectory(source: string, target: string): Promise<void> {
    for (const file of this.listBelow(source)) {
      // From `a` to `x`, `a/c/d.txt` keeps its `/c/d.txt` and becomes `x/c/d.txt`.
      await this.copyFile(file, target + file.slice(source.length));
    }
  }

  override async deleteDirectory(path: string): Promise<boolean> {
    this.listBelow(path).forEach((file) => this.files.delete(file));
    return true;
  }

  private listBelow(folder: string): string[] {
    // A new array, so callers can add and delete files while they go through it. The slash keeps
    // `ab/c.txt` out of the folder `a`.
    return [...this.files.keys()].filter((file) => file.startsWith(`${folder}/`));
  }

  private getFile(path: string): Blob {
    const file = this.files.get(path);
    if (!file) {
      throw new Error(`No such file: ${path}`);
    }
    return file;
  }
}

/** The test runs as a packaged player, with an empty data folder. */
export function useFileSystem(platform = Platform.Desktop): MemoryFileSystem {
  useDevice(platform);
  const { instance } = FileSystemService;
  onTestFinished(() => {
    FileSystemService.instance = instance;
  });
  const fileSystem = new MemoryFileSystem();
  FileSystemService.instance = fileSystem;
  return fileSystem;
}

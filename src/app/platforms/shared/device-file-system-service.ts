import {
  CommonFileSystemService,
  type FileStatus,
} from '../../../core/platform/file-system-service';
import { SanitizerUtils } from '../../../core/utils/sanitizer-utils';
import { CACHE_FOLDER_BY_TYPE } from '../../../loading/fetch/cache-paths';
import { getFileMediaType } from '../local-files/media-types';
import type { FileData } from './file-contents';
import { getParent, isInside } from './file-paths';
import { exists, replaceFile, type Volume } from './volume';

/** What is to be done with a path. Failures name it. */
type Access = 'read file at' | 'write file at' | 'create directory at' | 'delete';

/**
 * What the file services of all devices do alike. Paths are made of names from experiences and servers,
 * so none leads out of the data folders; and what exists counts as cached, so no file appears in part.
 */
export abstract class DeviceFileSystemService extends CommonFileSystemService {
  /** Whether a listing that doesn't descend names the folders too. */
  protected readonly listsFolders: boolean = true;
  /** Folders outside the roots that an earlier generation of the player has left: they only shrink. */
  protected readonly oldFolders = new Set<string>();
  private readonly lastWrites = new Map<string, Promise<void>>();

  /** @param roots the locations of the data folders */
  protected constructor(
    protected readonly volume: Volume,
    protected readonly roots: readonly string[],
  ) {
    super();
  }

  /** Where the path lies on the volume, sanitised. That may be outside the roots. */
  protected abstract toLocation(path: string): string;
  /** The way back, to the form in which the caches write their paths. */
  protected abstract toPath(location: string): string;
  protected abstract toAddress(location: string): Promise<string>;

  override async createDirectory(path: string): Promise<boolean> {
    await this.volume.createFolder(this.locate(path, 'create directory at'));
    return true;
  }

  override async deleteDirectory(path: string): Promise<boolean> {
    const folder = this.locate(path, 'delete');
    if (await exists(this.volume, folder)) {
      await this.volume.deleteFolder(folder);
    }
    return true;
  }

  override async lsFilesFromDirectory(path: string, recursive = false): Promise<string[]> {
    const folder = this.locate(path, 'read file at');
    const locations = (await exists(this.volume, folder)) ? await this.list(folder, recursive) : [];
    return locations.map((location) => this.toPath(location));
  }

  override async copyDirectory(source: string, target: string): Promise<void> {
    const from = this.locate(source, 'read file at');
    const to = this.locate(target, 'create directory at');
    const files = await this.list(from, true);
    await this.volume.createFolder(to);
    for (const file of files) {
      await this.replace(to + file.slice(from.length), (part) => this.volume.copy(file, part));
    }
  }

  override async convertFileSource(path: string): Promise<string> {
    const location = this.toLocation(path);
    if (!this.isInRoots(location)) {
      throw new Error(`Failed to convert file source for path ${location}`);
    }
    return this.toAddress(location);
  }

  override async statFile(path: string): Promise<FileStatus> {
    return this.volume.stat(this.locate(path, 'read file at'));
  }

  override async existsFile(path: string): Promise<boolean> {
    const location = this.toLocation(path);
    return this.allows('read file at', location) && exists(this.volume, location);
  }

  override readFile(path: string, encoding: 'blob'): Promise<Blob>;
  override readFile(path: string, encoding?: string): Promise<string>;
  override async readFile(path: string, encoding = 'utf-8'): Promise<Blob | string> {
    const file = this.locate(path, 'read file at');
    return encoding === 'blob'
      ? new Blob([await this.volume.readBytes(file)], { type: getFileMediaType(file) })
      : this.volume.readText(file, encoding);
  }

  override async writeFile(path: string, data: FileData): Promise<string> {
    const file = this.locate(path, 'write file at');
    if (typeof data === 'object' && 'body' in data && !data.body) {
      throw new Error('Empty body');
    }
    await this.replace(file, (part) => this.volume.write(part, data));
    return this.toAddress(file);
  }

  override async copyFile(source: string, target: string): Promise<boolean> {
    const from = this.locate(source, 'read file at');
    await this.replace(this.locate(target, 'write file at'), (part) =>
      this.volume.copy(from, part),
    );
    return true;
  }

  override async moveFile(source: string, target: string): Promise<boolean> {
    const from = this.locate(source, 'delete');
    const to = this.locate(target, 'write file at');
    await this.writeInTurn(to, () => this.volume.rename(from, to));
    return true;
  }

  override async deleteFile(path: string, deleteEmptyParent = false): Promise<boolean> {
    const file = this.locate(path, 'delete');
    await this.volume.deleteFile(file);
    const folder = getParent(file);
    if (deleteEmptyParent && this.allows('delete', folder)) {
      if ((await this.volume.list(folder)).length === 0) {
        await this.volume.deleteFolder(folder);
      }
    }
    return true;
  }

  /** The folder is deleted once it is taken over, so its name must not lead to anything else. */
  override getOldDataPath(name: string): string | undefined {
    // Some volumes ignore the letter case, and dots at the end.
    const isOneSegment = /^[^/:]*[^/:.]$/.test(name) && SanitizerUtils.sanitizePath(name) === name;
    const isInUse = Object.values(CACHE_FOLDER_BY_TYPE).includes(name.toLowerCase());
    return isOneSegment && !isInUse ? name : undefined;
  }

  protected locate(path: string, access: Access): string {
    const location = this.toLocation(path);
    if (!this.allows(access, location)) {
      throw new Error(`Failed to ${access} path ${location}`);
    }
    return location;
  }

  protected holdsRoot(location: string): boolean {
    return this.roots.some((root) => isInside(root.toLowerCase(), location.toLowerCase()));
  }

  private allows(access: Access, location: string): boolean {
    const isOld = () => [...this.oldFolders].some((folder) => isInside(location, folder));
    switch (access) {
      case 'read file at':
        return this.isInRoots(location) || isOld();
      case 'create directory at':
        return this.isInRoots(location);
      case 'write file at':
        return this.isInRoots(location) && !this.holdsRoot(location);
      case 'delete':
        return (this.isInRoots(location) || isOld()) && !this.holdsRoot(location);
    }
  }

  private isInRoots(location: string): boolean {
    return this.roots.some((root) => isInside(location, root));
  }

  private async list(folder: string, recursive: boolean): Promise<string[]> {
    const entries = await this.volume.list(folder);
    const lists = entries.map(async ({ name, isDirectory }) => {
      const location = `${folder}/${name}`;
      if (isDirectory && recursive) {
        return this.list(location, true);
      }
      return !isDirectory || this.listsFolders ? [location] : [];
    });
    return (await Promise.all(lists)).flat();
  }

  private replace(file: string, write: (partFile: string) => Promise<void>): Promise<void> {
    return this.writeInTurn(file, () => replaceFile(this.volume, file, write));
  }

  /** Two writes of one file would share what lies beside it, so the second waits. */
  private async writeInTurn(file: string, write: () => Promise<void>): Promise<void> {
    const run = async () => {
      await this.volume.createFolder(getParent(file));
      await write();
    };
    const writing = this.lastWrites.get(file)?.then(run, run) ?? run();
    this.lastWrites.set(file, writing);
    try {
      await writing;
    } finally {
      if (this.lastWrites.get(file) === writing) {
        this.lastWrites.delete(file);
      }
    }
  }
}

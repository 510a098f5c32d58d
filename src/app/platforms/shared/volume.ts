import { LoggerService } from '../../../core/logging/logger-service';
import type { FileStatus } from '../../../core/platform/file-system-service';
import type { FileData } from './file-contents';

export interface FolderEntry {
  name: string;
  isDirectory: boolean;
}

/** The bare file operations of a device. They check nothing: a location is a path that has been checked. */
export interface Volume {
  /** Fails when there is nothing. */
  stat(location: string): Promise<FileStatus>;
  list(folder: string): Promise<FolderEntry[]>;
  /** With its parents. It may exist already. */
  createFolder(folder: string): Promise<void>;
  deleteFolder(folder: string): Promise<void>;
  readText(file: string, encoding: string): Promise<string>;
  readBytes(file: string): Promise<Uint8Array<ArrayBuffer>>;
  /** The file is closed afterwards, also after a failure. */
  write(file: string, data: FileData): Promise<void>;
  copy(source: string, target: string): Promise<void>;
  /** Takes the place of a file that has the name. */
  rename(source: string, target: string): Promise<void>;
  deleteFile(file: string): Promise<void>;
}

export function exists(volume: Volume, location: string): Promise<boolean> {
  return volume.stat(location).then(
    () => true,
    () => false,
  );
}

/** Lets the file appear whole or not at all: it is written beside its place, and then renamed. */
export async function replaceFile(
  volume: Volume,
  file: string,
  write: (partFile: string) => Promise<void>,
): Promise<void> {
  const partFile = `${file}.part`;
  try {
    await write(partFile);
    await volume.rename(partFile, file);
  } catch (failure) {
    if (await exists(volume, partFile)) {
      await volume.deleteFile(partFile).catch((reason: unknown) => {
        LoggerService.warn('platform', `Fail to delete '${partFile}'.`, reason);
      });
    }
    throw failure;
  }
}

/** For devices of which some refuse to rename over a file. */
export async function renameOver(
  volume: Volume,
  target: string,
  rename: () => Promise<unknown>,
): Promise<void> {
  try {
    await rename();
  } catch (failure) {
    if (!(await exists(volume, target))) {
      throw failure;
    }
    await volume.deleteFile(target);
    await rename();
  }
}

import type { FileStatus, FileWatcher } from '../../../core/platform/file-system-service';
import { loadHostModule } from '../host-modules';

export interface HostFile {
  read(
    buffer: Uint8Array,
    offset: number,
    length: number,
    position: number,
  ): Promise<{ bytesRead: number }>;
  /** Goes on where the last write has ended. */
  writeFile(data: string | Uint8Array): Promise<void>;
  sync(): Promise<void>;
  close(): Promise<void>;
}

export interface HostFiles {
  stat(path: string): Promise<FileStatus>;
  readdir(
    path: string,
    options: { withFileTypes: true },
  ): Promise<{ name: string; isDirectory(): boolean }[]>;
  mkdir(path: string, options: { recursive: true }): Promise<unknown>;
  rm(path: string, options: { force: true; recursive?: true }): Promise<void>;
  readFile(path: string): Promise<Uint8Array<ArrayBuffer>>;
  readFile(path: string, encoding: string): Promise<string>;
  open(path: string, mode: 'r' | 'r+' | 'w'): Promise<HostFile>;
  copyFile(source: string, target: string): Promise<void>;
  rename(source: string, target: string): Promise<void>;
}

export interface HostFileWatching {
  watchFile(path: string, options: { interval: number }, watcher: FileWatcher): void;
  unwatchFile(path: string): void;
}

export const loadFiles = () => loadHostModule<HostFiles>('fs/promises');
export const loadFileWatching = () => loadHostModule<HostFileWatching>('fs');

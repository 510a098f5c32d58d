import * as files from 'node:fs';
import { join, posix } from 'node:path';

/** A device's whole disk, in a folder that no path leads out of. Drives are folders in it. */
export class Disk {
  /** Writes fail as on a full card once this is used up. */
  freeBytes = Infinity;

  constructor(readonly folder: string) {}

  /** Where a path of the device lies on this machine. */
  locate(path: string): string {
    return join(this.folder, posix.normalize(`/${path.replaceAll('\\', '/').replaceAll(':', '')}`));
  }

  stat(path: string) {
    const status = files.statSync(this.locate(path));
    return { size: status.size, mtimeMs: status.mtimeMs, isDirectory: status.isDirectory() };
  }

  list(path: string) {
    const entries = files.readdirSync(this.locate(path), { withFileTypes: true });
    return entries.map((entry) => ({ name: entry.name, isDirectory: entry.isDirectory() }));
  }

  createFolder(path: string): void {
    files.mkdirSync(this.locate(path), { recursive: true });
  }

  remove(path: string, options: { force?: boolean; recursive?: boolean } = {}): void {
    files.rmSync(this.locate(path), options);
  }

  /** As base64. */
  read(path: string, start = 0, length = this.stat(path).size): string {
    const bytes = Buffer.alloc(length);
    const file = files.openSync(this.locate(path), 'r');
    try {
      return bytes.toString('base64', 0, files.readSync(file, bytes, 0, length, start));
    } finally {
      files.closeSync(file);
    }
  }

  /** Leaves an empty file, whatever was there. */
  create(path: string): void {
    files.writeFileSync(this.locate(path), '');
  }

  append(path: string, bytes: Uint8Array): void {
    const fitting = bytes.subarray(0, this.freeBytes);
    files.appendFileSync(this.locate(path), fitting);
    this.freeBytes -= fitting.length;
    if (fitting.length < bytes.length) {
      throw Object.assign(new Error('ENOSPC: no space left on device'), { code: 'ENOSPC' });
    }
  }

  copy(source: string, target: string): void {
    const bytes = files.readFileSync(this.locate(source));
    this.create(target);
    this.append(target, bytes);
  }

  rename(source: string, target: string): void {
    files.renameSync(this.locate(source), this.locate(target));
  }
}

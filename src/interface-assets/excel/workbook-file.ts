import { CrashReportService } from '../../core/diagnostics/crash-report-service';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ExperienceService } from '../../core/experience/experience-service';
import { LoggerService } from '../../core/logging/logger-service';
import { FileSystemService } from '../../core/platform/file-system-service';
import { findModificationDate, ResourceService } from '../../core/resources/resource-service';
import { CachedDataType } from '../../core/storage/cached-data-type';
import { SanitizerUtils } from '../../core/utils/sanitizer-utils';
import { completeOptions } from '../../loading/fetch/fetch-options';
import { FetchService } from '../../loading/fetch/fetch-service';
import { readFileBytes } from '../../loading/fetch/stored-copies';

export type Bytes = Uint8Array<ArrayBuffer>;

/** Where a workbook is kept: in the experience's cache, and its edits there or in the database. */
export class WorkbookFile {
  /** Whether edits go into the cached file itself, which other programs may change too. */
  readonly isOpen = !EnvironmentService.isClosedFileSystem();

  /** Kept, because the last edit may be saved when the experience has ended. */
  private readonly experienceId = ExperienceService.getInstance().experienceId ?? '';
  private readonly path: string;
  private readonly options = completeOptions({
    strategy: 'CacheFirst',
    cachedDataType: CachedDataType.Experience,
    cacheName: this.experienceId,
    encoding: 'blob',
  });

  constructor(readonly address: string) {
    this.path = FetchService.getCachePath(address, CachedDataType.Experience, this.experienceId);
  }

  /** Of the workbook's folder, with a final "/". */
  async findBasePath(): Promise<string> {
    const folder = this.address.slice(0, this.address.lastIndexOf('/') + 1);
    return EnvironmentService.isCachingOnFileSystem()
      ? `${await FetchService.getCacheURI(folder, CachedDataType.Experience, this.experienceId)}/`
      : folder;
  }

  /** The edited copy, unless the workbook was published after it. */
  async read(): Promise<Bytes> {
    const updated = await ResourceService.getUpdatedResource(this.address);
    const published = updated?.lastModificationDate;
    if (updated?.fileContent) {
      logRead('loaded from IndexedDB. Last update date', published);
      return new Uint8Array(await updated.fileContent.arrayBuffer());
    }
    const address = SanitizerUtils.sanitizeUrl(this.address);
    const response = await FetchService.fetch(address, undefined, {
      ...this.options,
      strategy: 'CacheFirst',
    });
    if (!response.ok) {
      throw new Error(`The server answered with the status ${response.status}.`);
    }
    if (EnvironmentService.isCachingOnFileSystem()) {
      const date = published ?? (await findFileTime(this.path));
      logRead('loaded from file system. Last modification date', date);
    } else {
      logRead('loaded from native browser cache. Last modification date', published);
    }
    return new Uint8Array(await response.arrayBuffer());
  }

  /** Nothing while the file holds the known bytes: file systems report one write several times. */
  async readChange(known: Bytes | undefined): Promise<Bytes | undefined> {
    const content = new Response(await readFileBytes(this.address, this.options));
    const bytes = new Uint8Array(await content.arrayBuffer());
    if (known?.length === bytes.length && known.every((byte, index) => byte === bytes[index])) {
      return undefined;
    }
    logRead('updated from file system. Last modification date', await findFileTime(this.path));
    return bytes;
  }

  /** Gives what was written; nothing after a failure, which is reported. */
  async write(makeBytes: () => Bytes): Promise<Bytes | undefined> {
    try {
      const bytes = makeBytes();
      const blob = new Blob([bytes], { type: 'application/octet-stream' });
      await (this.isOpen
        ? FileSystemService.getInstance().writeFile(this.path, blob)
        : ResourceService.saveUpdatedResourceToIndexedDB(this.address, blob, this.experienceId));
      return bytes;
    } catch (failure) {
      const message = this.isOpen
        ? `Fail to write in Excel file ${this.path}`
        : `Fail to write Excel update in IndexedDB ${this.address}`;
      LoggerService.error('player', message, failure);
      CrashReportService.notify(failure);
      return undefined;
    }
  }

  /** Keeps the workbook as it was published beside the one that is edited. */
  async storeOriginalExcelBackup(): Promise<void> {
    const fileSystem = FileSystemService.getInstance();
    const backup = this.path.replace(/(\.[^./]*)?$/, '_originalBackup$1');
    try {
      // On a device the resources are registered under the addresses of their copies.
      const copy = await fileSystem.convertFileSource(this.path);
      const published = new Date(findModificationDate(copy) ?? 0).getTime();
      if (!(await fileSystem.existsFile(backup)) || published > (await findFileTime(backup))) {
        await fileSystem.copyFile(this.path, backup);
      }
    } catch (failure) {
      LoggerService.error('player', `Fail to create backup for Excel file ${this.path}`, failure);
    }
  }

  /** Gives the function that ends the watch. */
  watch(onChange: () => void): () => void {
    const fileSystem = FileSystemService.getInstance();
    fileSystem.watchFile(this.path, onChange);
    return () => {
      fileSystem.unwatchFile(this.path);
    };
  }
}

/** Not-a-number where the platform doesn't tell. */
function findFileTime(path: string): Promise<number> {
  return FileSystemService.getInstance()
    .statFile(path)
    .then(
      ({ mtime, mtimeMs }) => mtimeMs ?? Number(mtime),
      () => NaN,
    );
}

function logRead(text: string, time: string | number | undefined): void {
  const date = time ? new Date(time).toUTCString() : 'unknown';
  LoggerService.info('player', `Excel file ${text}: ${date}.`);
}

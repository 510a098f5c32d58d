import type { ExcelConfiguration } from '../../core/element-json/records';
import { LoggerService } from '../../core/logging/logger-service';
import { type DataProtocol, Protocol } from '../../runtime/interface-assets/protocol-registry';
import { workbookSavers } from '../shared/workbook-saves';
import type { ExcelRowsSource } from './excel-rows-source';
import { ExcelWorksheetWrapper } from './excel-worksheet-wrapper';
import type { Calculator } from './formulas/calculator';
import {
  countsFrom1904,
  findSheet,
  readWorkbook,
  type Sheet,
  type Workbook,
  writeWorkbook,
} from './spreadsheet-library';
import { type Bytes, WorkbookFile } from './workbook-file';

/** Milliseconds that an edit waits for further ones while the workbook is being written. */
const busyWriteDelay = 1000;

/** By the workbook's address. */
const protocols = new Map<string, ExcelProtocol>();

/** One at a time, for all protocols: an experience that starts again reads what it saved last. */
const lastFileWork = new Map<string, Promise<void>>();

/** One workbook, shared by the assets on its sheets. */
@Protocol({ name: 1, managerDelegate: (configuration) => ExcelProtocol.getProtocol(configuration) })
export class ExcelProtocol implements DataProtocol {
  private readonly worksheets = new Map<string, ExcelWorksheetWrapper>();
  private readonly stopWatching: (() => void) | undefined;
  private assetCount = 0;
  private isDisposed = false;
  private basePath = '';
  private workbook: Workbook | undefined;
  private calculator: Calculator | undefined;
  /** What the file holds, as far as the player knows. */
  private knownBytes: Bytes | undefined;
  private isWritingUpdate = false;
  private writeTimer: ReturnType<typeof setTimeout> | undefined;

  private readonly saveNow = async () => {
    if (this.writeTimer !== undefined) {
      this.writeExcelFile();
    }
    await lastFileWork.get(this.file.address);
  };

  private constructor(private readonly file: WorkbookFile) {
    workbookSavers.add(this.saveNow);
    this.enqueue(() => this.readExcelFile());
    if (file.isOpen) {
      this.stopWatching = file.watch(() => {
        this.enqueue(() => this.load());
      });
    }
  }

  static getProtocol({ excelFile = '' }: ExcelConfiguration): ExcelProtocol {
    const protocol = protocols.get(excelFile) ?? new ExcelProtocol(new WorkbookFile(excelFile));
    protocols.set(excelFile, protocol);
    protocol.assetCount++;
    return protocol;
  }

  get isDateRelativeTo1904(): boolean {
    return this.workbook !== undefined && countsFrom1904(this.workbook);
  }

  getBasePath(): string {
    return this.basePath;
  }

  getSheets(): Sheet[] {
    return Object.values(this.workbook?.Sheets ?? {});
  }

  /** Each asset has that of its sheet. */
  getRootWrapper(): undefined {
    return undefined;
  }

  getWorksheetWrapper(sheetName: string): ExcelWorksheetWrapper {
    let wrapper = this.worksheets.get(sheetName);
    if (!wrapper) {
      wrapper = new ExcelWorksheetWrapper(sheetName, this);
      this.worksheets.set(sheetName, wrapper);
      this.handOverSheet(wrapper);
    }
    return wrapper;
  }

  /** Recalculates, lists the edited rows again, and saves. */
  excelUpdated(edited: ExcelRowsSource): void {
    for (const { sheetName, row, column } of this.calculator?.recalculate() ?? []) {
      this.worksheets.get(sheetName)?.rows?.refreshCell(row, column);
    }
    edited.update();
    // Making the bytes takes long: the edits of one trigger share that, after their frame.
    this.cancelWrite();
    this.writeTimer = setTimeout(
      () => {
        this.writeExcelFile();
      },
      this.isWritingUpdate ? busyWriteDelay : 0,
    );
  }

  /** The last asset releases the workbook. An edit that waits is still written. */
  dispose(): void {
    if (--this.assetCount > 0) {
      return;
    }
    this.isDisposed = true;
    protocols.delete(this.file.address);
    this.stopWatching?.();
    workbookSavers.delete(this.saveNow);
    void this.saveNow();
    this.worksheets.forEach((wrapper) => {
      wrapper.dispose();
    });
    this.worksheets.clear();
  }

  private async readExcelFile(): Promise<void> {
    this.basePath = await this.file.findBasePath();
    const isShown = await this.show(await this.file.read());
    if (isShown && this.file.isOpen) {
      await this.file.storeOriginalExcelBackup();
    }
  }

  /** A file that another program has half written fails here, and is read again at the next report. */
  private async load(): Promise<void> {
    const bytes = this.isDisposed ? undefined : await this.file.readChange(this.knownBytes);
    if (bytes) {
      await this.show(bytes);
    }
  }

  /** Whether anybody was still there to see it. */
  private async show(bytes: Bytes): Promise<boolean> {
    const workbook = this.isDisposed ? undefined : this.parse(bytes);
    const formulas =
      workbook && hasFormulas(workbook) ? await import('./formulas/calculator') : undefined;
    if (!workbook || this.isDisposed) {
      return false;
    }
    this.cancelWrite();
    this.workbook = workbook;
    this.knownBytes = bytes;
    this.calculator = formulas && new formulas.Calculator(workbook);
    this.calculator?.recalculate();
    this.worksheets.forEach((wrapper) => {
      this.handOverSheet(wrapper);
    });
    return true;
  }

  /** The library takes any text, also none, for a table on a sheet "Sheet1". */
  private parse(bytes: Bytes): Workbook {
    const isArchive = String.fromCharCode(...bytes.subarray(0, 2)) === 'PK';
    if (bytes.length === 0 || (/\.xls[xm]$/i.test(this.file.address) && !isArchive)) {
      throw new Error('The file is no workbook.');
    }
    const workbook = readWorkbook(bytes);
    const inUse = [...this.worksheets.values()].filter(({ rows }) => rows);
    if (inUse.length > 0 && !inUse.some(({ sheetName }) => findSheet(workbook, sheetName))) {
      throw new Error('The file has none of the sheets in use.');
    }
    return workbook;
  }

  private handOverSheet(wrapper: ExcelWorksheetWrapper): void {
    const sheet = this.workbook && findSheet(this.workbook, wrapper.sheetName);
    if (sheet) {
      wrapper.update(sheet);
    }
  }

  private writeExcelFile(): void {
    this.cancelWrite();
    const { workbook } = this;
    this.enqueue(async () => {
      // Another program's workbook may have replaced it meanwhile.
      if (workbook && workbook === this.workbook) {
        this.isWritingUpdate = true;
        this.knownBytes = (await this.file.write(() => writeWorkbook(workbook))) ?? this.knownBytes;
        this.isWritingUpdate = false;
      }
    });
  }

  private cancelWrite(): void {
    clearTimeout(this.writeTimer);
    this.writeTimer = undefined;
  }

  private enqueue(work: () => Promise<void>): void {
    const { address } = this.file;
    const done = (lastFileWork.get(address) ?? Promise.resolve())
      .then(work)
      .catch((failure: unknown) => {
        LoggerService.error('player', `Fail to read Excel file ${address}`, failure);
      })
      .finally(() => {
        if (lastFileWork.get(address) === done) {
          lastFileWork.delete(address);
        }
      });
    lastFileWork.set(address, done);
  }
}

function hasFormulas({ Sheets }: Workbook): boolean {
  return Object.values(Sheets).some((sheet) =>
    sheet['!data'].some((row) => row?.some((cell) => cell?.f)),
  );
}

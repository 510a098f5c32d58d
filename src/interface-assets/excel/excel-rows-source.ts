import { Wrapper } from '../../core/binding/wrapper';
import { Inject } from '../../core/declaration/behavior-injection';
import { ExcelRowWrapper } from '../../runtime/interface-assets/excel-row-wrapper';
import { FilterableDataSource } from '../filtering/filterable-data-source';
import { ExcelCellWrapper } from './excel-cell-wrapper';
import type { ExcelProtocol } from './excel-protocol';
import type { Cell, Sheet } from './spreadsheet-library';

/** So many blank rows end the table: what stands below them is not part of it. */
const endingBlankRows = 10;

export interface ExcelRowsSource extends FilterableDataSource {}

/** The rows of a sheet. Row index 0 is the header row. */
@Inject({ behaviors: [FilterableDataSource] })
export class ExcelRowsSource extends Wrapper {
  static readonly className: string = 'ExcelRowsSource';

  readonly headers: readonly string[];

  /** By header. Of columns with the same header, the first counts. */
  readonly #columns = new Map<string, number>();
  /** By row index; kept when the list shrinks, since collections may still show them. */
  readonly #rows = new Map<number, ExcelRowWrapper>();

  constructor(
    public worksheet: Sheet,
    private readonly sheetName: string,
    private readonly protocol: ExcelProtocol,
    private readonly onCountChanged: (count: number) => void,
  ) {
    super();
    worksheet['!data'][0]?.forEach((cell, column) => {
      const header = String(
        typeof cell?.v === 'string' ? cell.v : (cell?.w ?? cell?.v ?? ''),
      ).trim();
      if (header !== '' && !this.#columns.has(header)) {
        this.#columns.set(header, column);
      }
    });
    this.headers = [...this.#columns.keys()];
    this.update();
  }

  /** The number of visible rows. */
  getRowCount(): number {
    return this.filteredWrappers.length;
  }

  updateItemsCount(): void {
    this.onCountChanged(this.getRowCount());
  }

  /** Puts the cells that the row lacks into the sheet, so that nothing written to them is lost. */
  getRow(rowIndex: number): ExcelRowWrapper {
    let row = this.#rows.get(rowIndex);
    if (!row) {
      row = new ExcelRowWrapper(this.headers, rowIndex, this.sheetName, {
        getWrapper: (_sheetName, _isRows, _rowIndex, header) =>
          new ExcelCellWrapper(this.#getCell(rowIndex, header), this.protocol),
      });
      row.getCells();
      this.#rows.set(rowIndex, row);
    }
    return row;
  }

  getCellWrapper(rowIndex: number, header: string): ExcelCellWrapper {
    if (!this.#columns.has(header)) {
      throw new Error(`The sheet '${this.sheetName}' has no column '${header}'.`);
    }
    return this.getRow(rowIndex).getMember(header) as ExcelCellWrapper;
  }

  /** A blank row below the table is not, unless it has been added or emptied, or the table is empty. */
  isWritable(rowIndex: number): boolean {
    return this.wrappers.length === 0 || this.#rows.has(rowIndex) || !this.isBlank(rowIndex);
  }

  isBlank(rowIndex: number): boolean {
    const cells = this.worksheet['!data'][rowIndex];
    for (const column of this.#columns.values()) {
      if (cells?.[column]?.v !== undefined) {
        return false;
      }
    }
    return true;
  }

  /** The index after the last row of the table, also if a filter hides that one. */
  findFreeRow(): number {
    return this.wrappers.length + 1;
  }

  /** Lists the rows again, of another sheet if one is given. */
  update(sheet?: Sheet): void {
    if (sheet) {
      this.worksheet = sheet;
      this.updateCells();
    }
    let last = 0;
    for (let index = 1; index <= last + endingBlankRows; index++) {
      if (!this.isBlank(index)) {
        last = index;
      }
    }
    this.wrappers = Array.from({ length: last }, (_, position) => this.getRow(position + 1));
  }

  /** Gives the wrappers the cells that stand at their places now. */
  updateCells(): void {
    for (const rowIndex of this.#rows.keys()) {
      for (const header of this.headers) {
        this.#attach(rowIndex, header);
      }
    }
  }

  /**
   * Follows a deletion in the sheet: the rows below keep their wrappers. The blank rows left at the end get new
   * ones, without which they could not be written any more.
   */
  deleteRows(start: number, count: number): void {
    const rows = [...this.#rows];
    this.#rows.clear();
    for (const [rowIndex, row] of rows) {
      if (rowIndex < start) {
        this.#rows.set(rowIndex, row);
      } else if (rowIndex < start + count) {
        // What still shows the row must not act on another one.
        row.rowIndex = 0;
        row.release();
      } else {
        row.rowIndex = rowIndex - count;
        row.notifyPropertyChanged('rowIndex', row.rowIndex);
        this.#rows.set(row.rowIndex, row);
      }
    }
    for (const [rowIndex] of rows) {
      this.getRow(rowIndex);
    }
    // The list that follows has the same rows, so that lists know them by their wrappers alone.
    this.reading--;
  }

  /** Shows a cell's new result, if a wrapper stands for it. */
  refreshCell(rowIndex: number, column: number): void {
    const header = this.headers.find((name) => this.#columns.get(name) === column);
    if (header !== undefined && this.#rows.has(rowIndex)) {
      this.#attach(rowIndex, header);
    }
  }

  override dispose(): void {
    this.releaseRows();
    this.#rows.forEach((row) => {
      row.dispose();
    });
    this.#rows.clear();
    super.dispose();
  }

  #attach(rowIndex: number, header: string): void {
    this.getCellWrapper(rowIndex, header).updateCell(this.#getCell(rowIndex, header));
  }

  #getCell(rowIndex: number, header: string): Cell {
    const cells = (this.worksheet['!data'][rowIndex] ??= []);
    return (cells[this.#columns.get(header) as number] ??= { t: 'z' });
  }
}

/*
 * Exposes the rows of one worksheet for binding, with actions that edit, sort and filter them.
 * Until the first `update` there are no rows: the deletions then throw, while the other actions do
 * nothing. That first update creates the rows source and declares `addRow` and `updateRow` from
 * its headers; later updates refresh the same source. Each edit changes the rows first and then
 * tells the protocol through `excelUpdated`.
 */
import { Wrapper } from '../../core/binding/wrapper';
import { Action } from '../../core/declaration/action';
import { Parameter, type ParameterOptions } from '../../core/declaration/parameters';
import { InternalProperty } from '../../core/declaration/property';
import { PTAInjector } from '../../core/declaration/pta-injector';
import { LoggerService } from '../../core/logging/logger-service';
import type { ValueType } from '../../core/values/value-type';
import { plainValue } from '../shared/plain-value';
import type { ExcelProtocol } from './excel-protocol';
import { ExcelRowsSource } from './excel-rows-source';
import { deleteRows } from './row-deletion';
import { findLastRow, type Sheet } from './spreadsheet-library';

/**
 * Rows count from 0 here, so the last of the 1,048,576 rows of a sheet has the index 1048575.
 */
const lastRowIndex = 2 ** 20 - 1;

const named = (displayName: string) => ({ displayName, description: displayName });

function parameter(name: string, displayName: string, description?: string, type?: ValueType) {
  return Parameter({ name, displayName, description, type });
}

/**
 * One decorator serves both filter actions, so that the parameter has the same name and type in
 * each.
 */
const Reset = parameter('reset', 'reset', 'Reset all filters', Boolean);
const Filtered = parameter('property', 'Property', 'Property to filter', String);

/** What an Excel asset offers: the rows of its sheet, and the actions on them. */
export class ExcelWorksheetWrapper extends Wrapper {
  static readonly className: string = 'ExcelWorksheetWrapper';

  /** None until the workbook has arrived. */
  @InternalProperty() rows: ExcelRowsSource | undefined;
  /** Of the visible rows. */
  @InternalProperty() rowCount: number | undefined;

  readonly #protocol: ExcelProtocol;

  constructor(
    readonly sheetName: string,
    protocol: ExcelProtocol,
  ) {
    super();
    this.#protocol = protocol;
  }

  /** Takes the sheet of a workbook that was read. The headers stay those of the first. */
  update(sheet: Sheet): void {
    // The source is kept and refreshed, not replaced, because the injected row actions hold on to
    // the very object they were declared with. As nothing is assigned to `rows` here, the change
    // has to be announced by hand.
    if (this.rows) {
      this.rows.update(sheet);
      this.notifyPropertyChanged('rows', this.rows);
    } else {
      this.rows = new ExcelRowsSource(sheet, this.sheetName, this.#protocol, (count) => {
        this.rowCount = count;
      });
      // Happens once, with the first sheet, which is why a later sheet can't alter the parameters
      // of these actions.
      this.#declareRowActions(this.rows);
    }
  }

  @Action(named('Update Cell'))
  updateCell(
    @parameter('rowIndex', 'rowIndex', undefined, Number) rowIndex: number,
    @parameter('property', 'Property', 'Property to update', String) property: string,
    @parameter('value', 'Value', 'Value to update') value: unknown,
  ): void {
    const { rows } = this;
    // Without rows the index isn't looked at, so a call that comes too early gives no warning
    // either.
    if (rows && checkIndex('Update Cell', rowIndex, rows)) {
      rows.getCellWrapper(rowIndex, property).update(plainValue(value));
      this.#protocol.excelUpdated(rows);
    }
  }

  @Action(named('Delete Row'))
  deleteRow(
    @parameter('rowIndex', 'rowIndex', 'Row index to delete', Number) rowIndex: number,
  ): void {
    const rows = this.#expectRows();
    // Two limits with different outcomes: 0 or 1.5 is refused with a warning, but a valid index
    // below the last row of the sheet is passed over silently.
    if (checkIndex('Delete Row', rowIndex) && rowIndex <= findLastRow(rows.worksheet)) {
      this.#delete(rows, rowIndex, 1);
    }
  }

  /** Those that a filter hides too. */
  @Action(named('delete all rows'))
  deleteAllRows(): void {
    const rows = this.#expectRows();
    if (rows.wrappers.length > 0) {
      // Starts at 1 to spare the header row: with three wrappers, rows 1 to 3 go and row 0 stays.
      this.#delete(rows, 1, rows.wrappers.length);
    }
  }

  @Action(named('sort excel'))
  sort(
    @parameter('orderAscending', 'orderAscending', 'Order of the sort', Boolean)
    orderAscending: boolean,
    @parameter('property', 'property', 'Property to sort', String) property: string,
  ): void {
    this.rows?.sort(property, orderAscending);
  }

  @Action(named('Filter excel'))
  addFilter(
    @Reset reset: boolean,
    @Filtered property: string,
    @parameter('filter', 'Filter', 'Type of filter to apply', String) filter: string,
    @parameter('value', 'Value', 'Value to filter', String) value: string,
  ): void {
    this.rows?.addFilter(property, filter, value, reset);
  }

  @Action(named('add range filter'))
  addRangeFilter(
    @Reset reset: boolean,
    @Filtered property: string,
    @parameter('minValue', 'minValue', 'The minimum value of the property to filter')
    minValue: unknown,
    @parameter('maxValue', 'maxValue', 'The maximum value of the property to filter')
    maxValue: unknown,
  ): void {
    // The limits are declared without a type, so they are made plain first, as the value of
    // `updateCell` is.
    this.rows?.addRangeFilter(property, plainValue(minValue), plainValue(maxValue), reset);
  }

  @Action(named('clear filter'))
  clearFilter(@Filtered property: string): void {
    this.rows?.clearPropertyFilters(property);
  }

  @Action(named('Clear Excel Filters'))
  clearFilters(): void {
    this.rows?.clearAllFilters();
  }

  override dispose(): void {
    this.rows?.dispose();
    super.dispose();
  }

  /** Their parameters are the headers. */
  #declareRowActions(rows: ExcelRowsSource): void {
    // Their order is the contract between the two actions and `write`: the value at position n
    // belongs to header n.
    const { headers } = rows;
    const write = (rowIndex: number, values: unknown[]) => {
      // All are read before any is written: they may be bound to cells of this very row.
      const entries = headers.map((header, at) => [header, plainValue(values[at])] as const);
      // Where two headers are equal, the later value wins, since an object keeps one entry for
      // each key.
      rows.getRow(rowIndex).update(Object.fromEntries(entries));
      this.#protocol.excelUpdated(rows);
    };
    const columns = headers.map((name): ParameterOptions => ({ name, displayName: name }));
    PTAInjector.injectAction(
      this,
      'addRow',
      (...values: unknown[]) => {
        // The free row is looked up at each call, so that consecutive calls don't write to the
        // same row.
        write(rows.findFreeRow(), values);
      },
      named('Add Row'),
      columns.map((column) => ({ ...column, type: String })),
    );
    PTAInjector.injectAction(
      this,
      'updateRow',
      (...values: unknown[]) => {
        // The index is the last parameter, after those of the columns. Taking it off leaves the
        // values in line with the headers: for columns A and B, a call with (x, y, 4) writes x and
        // y to row 4.
        const rowIndex = values.pop() as number;
        if (checkIndex('Update Row', rowIndex, rows)) {
          write(rowIndex, values);
        }
      },
      named('Update Row'),
      [...columns, { name: 'rowIndex', displayName: 'Row Index', type: Number }],
    );
  }

  #delete(rows: ExcelRowsSource, start: number, count: number): void {
    // The sheet and the rows source get the same start and count, one after the other, so that
    // both still agree on which row is which when the protocol hears of it.
    deleteRows(rows.worksheet, this.sheetName, start, count, this.#protocol.getSheets());
    rows.deleteRows(start, count);
    this.#protocol.excelUpdated(rows);
  }

  #expectRows(): ExcelRowsSource {
    if (!this.rows) {
      throw new Error('operation expects a worksheet');
    }
    return this.rows;
  }
}

/** With `written`, a row that it cannot take values in is refused too. */
function checkIndex(action: string, rowIndex: number, written?: ExcelRowsSource): boolean {
  // Refuses 0, which is the header row, as well as 1.5, NaN and a number given as text.
  // `isWritable` comes last and so is only asked about an index within the sheet.
  const isValid =
    Number.isInteger(rowIndex) &&
    rowIndex >= 1 &&
    rowIndex <= lastRowIndex &&
    (!written || written.isWritable(rowIndex));
  if (!isValid) {
    LoggerService.warn('player', `${action}, invalid rowIndex : ${rowIndex} is not a valid index`);
  }
  return isValid;
}

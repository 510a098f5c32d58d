import { type Range, read, type RowInfo, SSF, utils, type WorkBook, write } from '@e965/xlsx';
import { isPresent } from '../../core/utils/is-present';

export interface Cell {
  /** Boolean, number, text, error or empty. Dates are numbers with a date format. */
  t: 'b' | 'n' | 's' | 'e' | 'z';
  /** The value; of an error, its code. */
  v?: number | string | boolean;
  /** The formatted text. */
  w?: string;
  /** The number format. */
  z?: string;
  /** The formula, without "=". */
  f?: string;
  /** The area that an array formula fills. */
  F?: string;
}

export interface Sheet {
  /** By row and column, from 0, with holes. */
  '!data': ((Cell | undefined)[] | undefined)[];
  '!ref'?: string;
  '!merges'?: Range[];
  '!rows'?: RowInfo[];
}

export interface Workbook extends Pick<WorkBook, 'SheetNames' | 'Workbook'> {
  Sheets: Record<string, Sheet>;
}

interface DateCode {
  y: number;
  m: number;
  d: number;
  H: number;
  M: number;
  S: number;
  /** The fraction of a second. */
  u: number;
}

const formats = SSF as {
  is_date(format: string): boolean;
  format(format: string, value: unknown, options: { date1904: boolean }): string;
  parse_date_code(serial: number, options: { date1904: boolean }): DateCode | null;
};

export function readWorkbook(bytes: Uint8Array): Workbook {
  const workbook = read(bytes, {
    cellNF: true,
    sheetStubs: true,
    nodim: true,
    cellDates: false,
    cellHTML: false,
    dense: true,
  }) as Workbook;
  for (const sheet of Object.values(workbook.Sheets) as Partial<Sheet>[]) {
    // Sheets that hold only a chart.
    sheet['!data'] ??= [];
    sheet['!data'].forEach((row) => {
      row?.forEach((cell) => {
        // A formula without a stored result arrives as an empty cell with the value 0.
        if (cell?.t === 'z') {
          cell.v = undefined;
        }
      });
    });
  }
  return workbook;
}

export function writeWorkbook(workbook: Workbook): Uint8Array<ArrayBuffer> {
  for (const sheet of Object.values(workbook.Sheets)) {
    const rows = sheet['!data'];
    const end = { r: Math.max(findLastRow(sheet), 0), c: findWidth(rows) - 1 };
    // The library leaves out whatever lies outside a sheet's extent, and fails at a row that is none.
    sheet['!ref'] = utils.encode_range({ r: 0, c: 0 }, end);
    for (let row = 0; row <= end.r; row++) {
      rows[row] ??= [];
    }
  }
  const options = { type: 'array', bookType: 'xlsx', compression: true } as const;
  return new Uint8Array(write(workbook as WorkBook, options) as ArrayBuffer);
}

export function findSheet(workbook: Workbook, name: string): Sheet | undefined {
  return Object.hasOwn(workbook.Sheets, name) ? workbook.Sheets[name] : undefined;
}

/** The index of the last row with a value or a formula; -1 in an empty sheet. */
export function findLastRow({ '!data': rows }: Sheet): number {
  let index = rows.length - 1;
  while (index >= 0 && !rows[index]?.some((cell) => isPresent(cell?.v ?? cell?.f))) {
    index--;
  }
  return index;
}

/** Of the widest row; at least 1. */
export function findWidth(rows: Sheet['!data']): number {
  return rows.reduce((widest, row) => Math.max(widest, row?.length ?? 0), 1);
}

export function countsFrom1904(workbook: Workbook): boolean {
  return Boolean(workbook.Workbook?.WBProps?.date1904);
}

export function isDateFormat(format: string | undefined): boolean {
  return format !== undefined && format !== 'General' && formats.is_date(format);
}

/** Fails for a format that the library doesn't know. */
export function formatValue(value: unknown, format: string, date1904: boolean): string {
  return formats.format(format, value, { date1904 });
}

export function parseDateCode(serial: number, date1904: boolean): DateCode | null {
  return formats.parse_date_code(serial, { date1904 });
}

import { Wrapper } from '../../core/binding/wrapper';
import { runQuietly } from '../../core/declaration/member-storage';
import { Resource } from '../../core/resources/resource';
import { ResourceService } from '../../core/resources/resource-service';
import { isPresent } from '../../core/utils/is-present';
import { isSameRecord } from '../../core/utils/same-record';
import { SanitizerUtils } from '../../core/utils/sanitizer-utils';
import { TypeConversionService } from '../../core/values/type-conversion-service';
import type { ValueType } from '../../core/values/value-type';
import { toNumber } from '../filtering/row-value';
import { getCellType, readCell, writeCell } from './cell-content';
import type { ExcelProtocol } from './excel-protocol';
import type { Cell } from './spreadsheet-library';

const completeAddress = /^(https?|file|ftps?|media|capacitor):\/\/|\/sd:\/KorvelData\//;

/** The value at one place of a sheet. */
export class ExcelCellWrapper extends Wrapper {
  static readonly className: string = 'ExcelCellWrapper';

  #cell: Cell;
  readonly #protocol: ExcelProtocol;

  constructor(cell: Cell, protocol: ExcelProtocol) {
    super();
    this.#cell = cell;
    this.#protocol = protocol;
    // Nobody listens yet, and a sheet makes these by the hundred thousand.
    runQuietly(() => {
      this.updateCell(cell);
    });
  }

  get includeTimeField(): boolean {
    return !Number.isInteger(this.#cell.v);
  }

  /** Takes the cell that stands at its place now, and reads it. */
  updateCell(cell: Cell): void {
    this.#cell = cell;
    const data = readCell(cell, this.#protocol.isDateRelativeTo1904);
    if (!isSameRecord(data, this.wrappedData)) {
      this.wrappedData = data;
    }
  }

  /** What the cell gives now, handed back, changes nothing: a formula stays, and so does a time of day. */
  update(value: unknown): void {
    if (!this.#gives(value)) {
      writeCell(this.#cell, value, this.#protocol.isDateRelativeTo1904);
      this.updateCell(this.#cell);
    }
  }

  getType(): ValueType {
    return getCellType(this.#cell);
  }

  override toString(): string {
    const data = this.wrappedData;
    if (data instanceof Date) {
      return data.toISOString().slice(0, this.includeTimeField ? undefined : 10);
    }
    return isPresent(data) ? String(data) : '';
  }

  canConvertTo(): boolean {
    return true;
  }

  convertTo(type: ValueType): unknown {
    const { t, w } = this.#cell;
    const data = this.wrappedData;
    if (t === 'e' && w) {
      return w;
    }
    if (!isPresent(data)) {
      return null;
    }
    if (type === Resource) {
      return this.#locate(this.toString());
    }
    if (type === String) {
      return data instanceof Date || typeof data === 'boolean' || !w ? this.toString() : w;
    }
    return TypeConversionService.convert(data, type);
  }

  #gives(value: unknown): boolean {
    const data = this.wrappedData;
    if (value instanceof Date) {
      return data instanceof Date && value.getTime() === data.getTime();
    }
    if (typeof value !== 'string') {
      return value === data;
    }
    // "$5.00" is the cell itself; "5" may be meant to replace a 5.4 that is shown so.
    return (
      (isPresent(data) && value === this.toString()) ||
      (value === this.convertTo(String) && Number.isNaN(toNumber(value)))
    );
  }

  /** A text that is no address names a file beside the workbook. */
  #locate(text: string): string {
    if (text === '' || completeAddress.test(text)) {
      return text;
    }
    const path = encodeURI(SanitizerUtils.sanitizePath(text)).replaceAll('#', '%23');
    return ResourceService.signUrl(this.#protocol.getBasePath() + path);
  }
}

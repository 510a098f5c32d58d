import { Wrapper } from '../../core/binding/wrapper';

export interface CellWrapper {
  update(value: unknown): void;
  dispose(): void;
}

/** What a row asks of the spreadsheet protocol. */
export interface CellProvider {
  getWrapper(sheetName: string, isRows: false, rowIndex: number, header: string): CellWrapper;
}

/** One row of a sheet, with the wrapper of each cell as a member named after its column's header. */
export class ExcelRowWrapper extends Wrapper {
  static readonly className: string = 'ExcelRowWrapper';

  #protocol: CellProvider | undefined;

  constructor(
    public headers: readonly string[],
    public rowIndex: number,
    public sheetName: string,
    protocol: CellProvider,
  ) {
    super();
    this.#protocol = protocol;
  }

  getCells(): void {
    for (const header of this.headers) {
      this.#installCell(
        header,
        this.#protocol?.getWrapper(this.sheetName, false, this.rowIndex, header),
      );
    }
  }

  getHeaders(): readonly string[] {
    return this.headers;
  }

  /** Cells that the record lacks are emptied. */
  update(record: Readonly<Record<string, unknown>>): void {
    for (const header of this.headers) {
      this.#getCell(header)?.update(Object.hasOwn(record, header) ? record[header] : undefined);
    }
  }

  override dispose(): void {
    super.dispose();
    for (const header of this.headers) {
      this.#getCell(header)?.dispose();
      this.storeMember(header, undefined);
    }
    // The list itself is the sheet's.
    this.headers = [];
    this.#protocol = undefined;
  }

  #getCell(header: string): CellWrapper | undefined {
    return this.hasDataMember(header) ? (this.getMember(header) as CellWrapper) : undefined;
  }

  /**
   * Cells are updated in place, so the members are plain ones that tell nobody of a change. A column
   * named like a member of the row itself is found through `getMember` only.
   */
  #installCell(header: string, cell: CellWrapper | undefined): void {
    this.storeMember(header, cell);
    if (!(header in this)) {
      // No arrow functions, which would hold the row: see `PTAInjector.injectProperty`.
      Object.defineProperty(this, header, {
        get(this: ExcelRowWrapper) {
          return this.getMember(header);
        },
        set(this: ExcelRowWrapper, value: unknown) {
          this.storeMember(header, value);
        },
        enumerable: true,
        configurable: true,
      });
    }
  }
}

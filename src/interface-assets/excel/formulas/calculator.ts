import { LogLevel } from '../../../core/logging/log-level';
import { LoggerService } from '../../../core/logging/logger-service';
import { storeValue } from '../cell-content';
import { type Cell, countsFrom1904, findWidth, type Workbook } from '../spreadsheet-library';
import {
  type Area,
  type CellReader,
  type CompiledFormula,
  compileFormula,
  isOneCell,
  type Place,
} from './compile-formula';
import { errors } from './formula-libraries';
import { asMatrix, errorsByCode, type Matrix, roundToStored, type Scalar } from './values';

/** Enough for the tables that a column of look-ups shares; running totals have an area for each row. */
const keptAreaCount = 32;

/** Authors write "A2:A65536" or "A2:A1048576" for a column from its second row on. */
const openEndedRow = 2 ** 16 - 1;

interface Formula extends Place {
  cell: Cell;
  /** None for one that keeps its stored result. */
  compiled: CompiledFormula | undefined;
  state: 'waiting' | 'started' | 'circular' | 'done';
  /** With all its digits, which the cell doesn't keep. */
  result?: Scalar;
}

/** Recalculates the formulas of a workbook, each after those that it reads. */
export class Calculator implements CellReader {
  private readonly compiled = new WeakMap<Cell, { text: string; formula?: CompiledFormula }>();
  private readonly formulas = new Map<Cell | undefined, Formula>();
  private readonly areas = new Map<string, Matrix>();

  constructor(private readonly workbook: Workbook) {}

  /** Gives the places whose results have changed. */
  recalculate(): Place[] {
    this.collectFormulas();
    const changed: Place[] = [];
    for (const formula of this.formulas.values()) {
      if (formula.state === 'waiting') {
        this.calculateWithInputs(formula, changed);
      }
    }
    this.formulas.clear();
    this.areas.clear();
    return changed;
  }

  readCell({ sheetName, row, column }: Place): Scalar {
    return this.read(this.workbook.Sheets[sheetName]['!data'][row]?.[column]);
  }

  readArea(area: Area): Matrix {
    const key = keyOf(area);
    const matrix =
      this.areas.get(key) ?? this.getCells(area).map((row) => row.map((cell) => this.read(cell)));
    this.areas.delete(key);
    this.areas.set(key, matrix);
    if (this.areas.size > keptAreaCount) {
      const [oldest] = this.areas.keys();
      this.areas.delete(oldest);
    }
    return matrix;
  }

  private read(cell: Cell | undefined): Scalar {
    const stored = cell?.t === 'e' ? (errorsByCode.get(cell.v) ?? errors.na) : cell?.v;
    return (cell?.f ? this.formulas.get(cell)?.result : undefined) ?? stored ?? null;
  }

  /** Whole columns and rows end where the sheet does. */
  private getCells({ sheetName, row, column, lastRow, lastColumn }: Area): (Cell | undefined)[][] {
    const rows = this.workbook.Sheets[sheetName]['!data'];
    const end = lastRow >= openEndedRow ? Math.min(rows.length, lastRow + 1) : lastRow + 1;
    const height = end - row;
    const width =
      (lastColumn === Infinity ? findWidth(rows.slice(row, end)) : lastColumn + 1) - column;
    const cells: (Cell | undefined)[][] = [];
    for (let down = 0; down < Math.max(height, 1); down++) {
      const line: (Cell | undefined)[] = [];
      for (let across = 0; across < Math.max(width, 1); across++) {
        line.push(rows[row + down]?.[column + across]);
      }
      cells.push(line);
    }
    return cells;
  }

  private collectFormulas(): void {
    for (const [sheetName, sheet] of Object.entries(this.workbook.Sheets)) {
      sheet['!data'].forEach((cells, row) => {
        cells?.forEach((cell, column) => {
          if (cell?.f) {
            const compiled = this.compile(cell, cell.f, sheetName);
            this.formulas.set(cell, { sheetName, row, column, cell, compiled, state: 'waiting' });
          }
        });
      });
    }
  }

  private compile(cell: Cell, text: string, sheetName: string): CompiledFormula | undefined {
    let known = this.compiled.get(cell);
    if (known?.text !== text) {
      known = {
        text,
        formula: orStoredResult(text, () => compileFormula(text, sheetName, this.workbook)),
      };
      this.compiled.set(cell, known);
    }
    return known.formula;
  }

  /** With a stack of its own: a running total is a chain as long as the sheet. */
  private calculateWithInputs(first: Formula, changed: Place[]): void {
    const start = (formula: Formula) => {
      formula.state = 'started';
      return { formula, inputs: this.findOpenInputs(formula) };
    };
    const stack = [start(first)];
    while (stack.length > 0) {
      const { formula, inputs } = stack[stack.length - 1];
      const input = inputs.pop();
      if (!input) {
        if (formula.state === 'started' && this.calculate(formula)) {
          changed.push(formula);
        }
        formula.state = 'done';
        stack.pop();
      } else if (input.state === 'waiting') {
        stack.push(start(input));
      } else if (input.state !== 'done') {
        for (const step of stack.slice(stack.findIndex((step) => step.formula === input))) {
          step.formula.state = 'circular';
        }
      }
    }
  }

  private findOpenInputs({ compiled }: Formula): Formula[] {
    const open: Formula[] = [];
    for (const area of compiled?.inputs ?? []) {
      // An area that has been read holds nothing left to calculate.
      const isRead = !isOneCell(area) && this.areas.has(keyOf(area));
      for (const cells of isRead ? [] : this.getCells(area)) {
        for (const cell of cells) {
          const input = cell?.f ? this.formulas.get(cell) : undefined;
          if (input && input.state !== 'done') {
            open.push(input);
          }
        }
      }
    }
    return open;
  }

  /** Whether the cell has changed. A result of several values is left to the office program. */
  private calculate(formula: Formula): boolean {
    const { cell, compiled } = formula;
    const value = compiled && orStoredResult(cell.f, () => compiled.evaluate(this, formula));
    const results = value === undefined ? [] : asMatrix(value).flat();
    if (results.length !== 1) {
      return false;
    }
    const result = (formula.result = results[0] ?? 0);
    if (result instanceof Error) {
      return storeError(cell, result);
    }
    if (cell.t !== 'e' && isSameResult(result, cell.v)) {
      return false;
    }
    const stored = typeof result === 'number' ? roundToStored(result) : result;
    storeValue(cell, stored, countsFrom1904(this.workbook));
    return true;
  }
}

function keyOf({ sheetName, row, column, lastRow, lastColumn }: Area): string {
  return `${row} ${column} ${lastRow} ${lastColumn} ${sheetName}`;
}

/** Two programs seldom agree on the last digits of a fraction. */
function isSameResult(result: Cell['v'], stored: Cell['v']): boolean {
  return typeof result === 'number' && typeof stored === 'number' && !Number.isInteger(result)
    ? Math.abs(result - stored) < Math.abs(result) * 2e-14
    : result === stored;
}

/** The library has errors of its own, for what it cannot do: those keep the stored result. */
function storeError(cell: Cell, error: Error): boolean {
  const code = [...errorsByCode].find(([, known]) => known === error)?.[0];
  const isNew = code !== undefined && (cell.t !== 'e' || cell.v !== code);
  if (isNew) {
    Object.assign(cell, { t: 'e', v: code, w: error.message });
  }
  return isNew;
}

function orStoredResult<Result>(text: string | undefined, work: () => Result): Result | undefined {
  try {
    return work();
  } catch (failure) {
    const message = `Excel: The formula '${text}' keeps its stored result.`;
    LoggerService.debug(LogLevel.Verbose, 'player', message, failure);
    return undefined;
  }
}

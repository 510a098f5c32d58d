/*
 * Turns the text of a formula into a function that computes its value, and lists the areas it
 * reads. The compiler walks the parsed expression once, nesting one closure for each part and
 * collecting `inputs` on the way; the closures later need only a reader and the formula's place.
 * Whoever evaluates must have calculated the inputs first, as nothing here orders the cells. An
 * unknown name, sheet, operator or function fails while compiling, not during evaluation.
 */
import { countsFrom1904, type Workbook } from '../spreadsheet-library';
import { errors, type Expression, parseFormula, parseReference } from './formula-libraries';
import { findFunction } from './functions';
import { binaryOperators, unaryOperators } from './operators';
import { attempt, broadcast, type Matrix, type Scalar, type Value } from './values';

export interface Place {
  sheetName: string;
  /**
   * Counts from 0, as does the column: A8 is row 7, column 0.
   */
  row: number;
  column: number;
}

/** From its place to the last row and column, which are infinite for whole columns and rows. */
export interface Area extends Place {
  /**
   * Included in the area: A2:A3 has row 1 and last row 2.
   */
  lastRow: number;
  lastColumn: number;
}

export interface CellReader {
  readCell(place: Place): Scalar;
  /**
   * The calculator hands the same matrix to several formulas, so a caller must not change it.
   */
  readArea(area: Area): Matrix;
}

/** The place is the formula's own, which changes when rows above it are deleted. */
type Evaluate = (reader: CellReader, place: Place) => Value;

export interface CompiledFormula {
  /** What must be calculated before it. */
  inputs: Area[];
  evaluate: Evaluate;
}

/** They ask where an area is, not what it holds. */
const measures = new Map<string, (area: Area) => number>([
  ['ROW', ({ row }) => row + 1],
  ['COLUMN', ({ column }) => column + 1],
  ['ROWS', ({ row, lastRow }) => Math.min(lastRow + 1, 2 ** 20) - row],
  ['COLUMNS', ({ column, lastColumn }) => Math.min(lastColumn + 1, 2 ** 14) - column],
]);

/** They treat a referenced text otherwise than one written into the formula. */
const takesAreas = /^(SUM|PRODUCT|AVERAGE|MIN|MAX|MEDIAN|COUNT|SUMPRODUCT|INDEX)$/;

/** Fails for a formula with anything that we cannot evaluate. */
export function compileFormula(
  text: string,
  sheetName: string,
  workbook: Workbook,
): CompiledFormula {
  const compiler = new Compiler(sheetName, workbook);
  return { evaluate: compiler.compile(parseFormula(text)), inputs: compiler.inputs };
}

export function isOneCell({ row, column, lastRow, lastColumn }: Area): boolean {
  return row === lastRow && column === lastColumn;
}

class Compiler {
  readonly inputs: Area[] = [];

  constructor(
    private readonly sheetName: string,
    private readonly workbook: Workbook,
  ) {}

  /** An argument that is left out is null. */
  compile(expression: Expression | null, asArea = false): Evaluate {
    // A missing argument has no type at all, which leads to the first case.
    switch (expression?.type) {
      case undefined:
        return () => null;
      case 'Literal': {
        const { value } = expression;
        return () => value;
      }
      case 'ErrorLiteral': {
        // The literal must become the library's own error object, because errors are told apart by
        // identity, as IFNA does.
        const error = need(
          Object.values(errors).find(({ message }) => message === expression.value),
        );
        return () => error;
      }
      case 'ReferenceIdentifier':
        return this.compileReference(expression.value, asArea);
      case 'ArrayExpression': {
        const rows = expression.elements.map((row) => row.map((item) => this.compile(item)));
        return (reader, place) =>
          rows.map((row) => row.map((item) => item(reader, place) as Scalar));
      }
      case 'UnaryExpression':
      case 'BinaryExpression': {
        const operators = expression.type === 'UnaryExpression' ? unaryOperators : binaryOperators;
        const operate = need(operators.get(expression.operator));
        const operands = expression.arguments.map((operand) => this.compile(operand));
        const is1904 = countsFrom1904(this.workbook);
        // Operands may be areas, so the operator is applied to single values item by item. A unary
        // one gets no `right`.
        return (reader, place) =>
          broadcast(
            operands.map((operand) => operand(reader, place)),
            (left, right) => operate(left, right, is1904),
          );
      }
      case 'CallExpression': {
        // Newer functions are stored with prefixes: "_xlfn.STDEV.S" becomes "STDEV.S". Upper case
        // comes first, since the pattern expects it.
        const name = expression.callee.name.toUpperCase().replace(/^(_XL\w+\.)+/, '');
        return (
          this.compileMeasure(name, expression.arguments) ??
          this.compileCall(name, expression.arguments)
        );
      }
      default:
        // Fails for each kind of expression without a case above.
        return need<Evaluate>(undefined);
    }
  }

  private compileCall(name: string, given: Expression[]): Evaluate {
    const compute = need(findFunction(name));
    const is1904 = countsFrom1904(this.workbook);
    // As an area, even a single cell arrives as a matrix. So SUM(A1) can pass over a text in A1,
    // while SUM("5") still gets its text as a plain value. For INDEX this holds for the first
    // argument only; the others are positions.
    const parts = given.map((argument) =>
      this.compile(argument, takesAreas.test(name) && (name !== 'INDEX' || argument === given[0])),
    );
    return (reader, place) => {
      const values = parts.map((part) => part(reader, place));
      return attempt(() => compute(values, is1904));
    };
  }

  private compileMeasure(name: string, given: Expression[]): Evaluate | undefined {
    const measure = measures.get(name);
    if (!measure) {
      return undefined;
    }
    // Without an argument the formula's own place is measured, and at each evaluation, as deleted
    // rows may have moved it.
    if (given.length === 0) {
      return (_reader, place) =>
        measure({ ...place, lastRow: place.row, lastColumn: place.column });
    }
    // Resolved without being added to `inputs`: ROW(A8) doesn't wait for A8, and makes no circle
    // when it stands in A8 itself.
    const area = given[0].type === 'ReferenceIdentifier' ? this.resolve(given[0].value) : undefined;
    // Of several cells, ROW and COLUMN give a list.
    const isPlain = area && 'row' in area && (name.endsWith('S') || isOneCell(area));
    // Settled while compiling, as it depends on no cell: ROW(A8) is 7 + 1, and ROWS(B:B), whose
    // last row is infinite, is capped at 1,048,576.
    const result = measure(need(isPlain ? area : undefined));
    return () => result;
  }

  private compileReference(text: string, asArea: boolean): Evaluate {
    const target = this.resolve(text);
    // A name is compiled in place of its reference, so the areas behind it join the inputs as
    // well.
    if (!('row' in target)) {
      return this.compile(target, asArea);
    }
    this.inputs.push(target);
    return isOneCell(target) && !asArea
      ? (reader) => reader.readCell(target)
      : (reader) => reader.readArea(target);
  }

  /** A name gives the expression that it stands for. */
  private resolve(text: string): Area | Expression {
    const reference = need(parseReference(text));
    // A reference without a qualifier means the sheet of the formula.
    const [given = this.sheetName, ...others] = reference.context ?? [];
    const { SheetNames, Workbook: settings } = this.workbook;
    // More than one qualifier names another workbook.
    const sheetName = need(SheetNames.find((name) => others.length === 0 && isSame(name, given)));
    if ('name' in reference) {
      const names = settings?.Names?.filter(({ Name }) => isSame(Name, reference.name));
      // A name defined for this sheet goes before one of the same spelling for the whole workbook,
      // which has no `Sheet`.
      const local = names?.find(({ Sheet }) => Sheet === SheetNames.indexOf(sheetName));
      return parseFormula(need(local ?? names?.find(({ Sheet }) => Sheet === undefined)).Ref);
    }
    const { top, left, bottom, right } = reference.range;
    // B:C has neither top nor bottom, so it runs from row 0 to Infinity, in columns 1 to 2.
    const [lastRow, lastColumn] = [bottom ?? Infinity, right ?? Infinity];
    return { sheetName, row: top ?? 0, column: left ?? 0, lastRow, lastColumn };
  }
}

function isSame(first: string, second: string): boolean {
  return first.toLowerCase() === second.toLowerCase();
}

/**
 * Only undefined counts as missing; the failure ends the compiling, and the calculator then leaves
 * the stored result alone.
 */
function need<Found>(found: Found | undefined): Found {
  if (found === undefined) {
    throw new Error('The formula uses something unknown.');
  }
  return found;
}

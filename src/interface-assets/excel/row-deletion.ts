import type { Sheet } from './spreadsheet-library';

const place = String.raw`\$?[A-Z]{1,3}\$?\d+`;
const quoted = `'(?:[^']|'')*'`;
const word = String.raw`[\p{L}\d._]`;

/** A text, a quoted name, or an area with the sheet that it names. "[1]" names another workbook. */
const formulaPiece = new RegExp(
  String.raw`"[^"]*"|(?<!${word}|[\]!])(?:(${quoted}|${word}+)!)?(${place}(?::${place})?)(?!${word}|[(!])|${quoted}`,
  'gu',
);

/**
 * Takes rows out of the sheet. Those below move up, with the merges that follow them, and with the
 * references in this sheet and in the others of its workbook.
 */
export function deleteRows(
  sheet: Sheet,
  sheetName: string,
  start: number,
  count: number,
  workbookSheets: Iterable<Sheet> = [],
): void {
  sheet['!data'].splice(start, count);
  sheet['!rows']?.splice(start, count);
  for (const holder of new Set([sheet, ...workbookSheets])) {
    const unnamedSheet = holder === sheet ? sheetName : undefined;
    const rewrite = (formula: string) =>
      moveReferences(formula, sheetName, unnamedSheet, start + count, count);
    for (const cell of holder['!data'].flat()) {
      if (cell?.f) {
        cell.f = rewrite(cell.f);
      }
      if (cell?.F) {
        cell.F = rewrite(cell.F);
      }
    }
  }
  sheet['!merges'] &&= sheet['!merges'].filter(({ s, e }) => s.r < start || e.r >= start + count);
  for (const corner of sheet['!merges']?.flatMap(({ s, e }) => [s, e]) ?? []) {
    if (corner.r >= start) {
      corner.r = Math.max(corner.r - count, start);
    }
  }
}

/** Absolute rows keep their number, and so do references into the deleted rows. */
function moveReferences(
  formula: string,
  sheetName: string,
  unnamedSheet: string | undefined,
  firstMoved: number,
  count: number,
): string {
  return formula.replace(formulaPiece, (piece, qualifier?: string, area?: string) => {
    const name = qualifier?.replace(/^'|'$/g, '').replaceAll("''", "'") ?? unnamedSheet;
    if (area === undefined || name?.toLowerCase() !== sheetName.toLowerCase()) {
      return piece;
    }
    const moved = area.replace(/(?<=[A-Z])\d+/g, (row) =>
      Number(row) > firstMoved ? String(Number(row) - count) : row,
    );
    return piece.slice(0, -area.length) + moved;
  });
}

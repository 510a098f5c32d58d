import type { Sheet } from './spreadsheet-library';

const place = String.raw`\$?[A-Z]{1,3}\$?\d+`;
const quoted = `'(?:[^']|'')*'`;
const word = String.raw`[\p{L}\d._]`;

/** A text, a quoted name, or an area with the sheet that it names. */
const formulaPiece = new RegExp(
  String.raw`"[^"]*"|(?<!${word})(?:(${quoted}|${word}+)!)?(${place}(?::${place})?)(?!${word}|[(!])|${quoted}`,
  'gu',
);

/** Takes rows out of the sheet. Those below move up, with the references and merges that follow them. */
export function deleteRows(sheet: Sheet, sheetName: string, start: number, count: number): void {
  sheet['!data'].splice(start, count);
  sheet['!rows']?.splice(start, count);
  const rewrite = (formula: string) => moveReferences(formula, sheetName, start + count, count);
  for (const cell of sheet['!data'].flat()) {
    if (cell?.f) {
      cell.f = rewrite(cell.f);
    }
    if (cell?.F) {
      cell.F = rewrite(cell.F);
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
function moveReferences(formula: string, sheetName: string, firstMoved: number, count: number) {
  return formula.replace(formulaPiece, (piece, qualifier?: string, area?: string) => {
    const name = qualifier?.replace(/^'|'$/g, '').replaceAll("''", "'") ?? sheetName;
    if (area === undefined || name.toLowerCase() !== sheetName.toLowerCase()) {
      return piece;
    }
    const moved = area.replace(/(?<=[A-Z])\d+/g, (row) =>
      Number(row) > firstMoved ? String(Number(row) - count) : row,
    );
    return piece.slice(0, -area.length) + moved;
  });
}

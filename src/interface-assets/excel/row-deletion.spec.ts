/*
 * Checks that deleting rows keeps formulas and merges pointing at the right cells. Each case
 * builds bare sheets and inspects them afterwards, because deleteRows changes them in place.
 */
import { deleteRows } from './row-deletion';
import type { Cell, Sheet } from './spreadsheet-library';

describe('deleteRows', () => {
  it.each([
    ['A4*2+A3+A2', 'A3*2+A3+A2'],
    ['$A$4+$A4+SUM(B2:B10)', '$A$4+$A3+SUM(B2:B9)'],
    [`Sheet2!A5:B9&'Q4 A5'!A5&"A5"&Äpfel!A5`, `Sheet2!A5:B9&'Q4 A5'!A5&"A5"&Äpfel!A5`],
    [`'Tom''s'!A5:B9+LOG10(A5)+Tax_A5+[1]Tom!A5`, `'Tom''s'!A4:B8+LOG10(A4)+Tax_A5+[1]Tom!A5`],
  ])('makes of %s, when the third row goes, %s', (f, expected) => {
    const cell: Cell = { t: 'n', f };
    // The formula sits at row index 4 and is read back from index 3, since the splice moves it up.
    const sheet: Sheet = { '!data': [[], [], [], undefined, [undefined, cell]] };
    deleteRows(sheet, "Tom's", 2, 1);
    expect(sheet['!data'][3]?.[1]?.f).toBe(expected);
  });

  it.each([
    ['Goods!B4*10', 'Goods!B3*10'],
    ["SUM('goods'!B2:C9)+B4", "SUM('goods'!B2:C8)+B4"],
    ['Goods!$B$4+Goods!$B4+Goods!B2', 'Goods!$B$4+Goods!$B3+Goods!B2'],
    ['[1]Goods!B4+Stock!B4', '[1]Goods!B4+Stock!B4'],
  ])('makes of %s on another sheet %s', (f, expected) => {
    // On another sheet an area without a sheet name means that sheet itself, so F must stay.
    const cell: Cell = { t: 'n', f, F: 'D4:D5' };
    const goods: Sheet = { '!data': [] };
    deleteRows(goods, 'Goods', 2, 1, [goods, { '!data': [[cell]] }]);
    expect(cell).toMatchObject({ f: expected, F: 'D4:D5' });
  });

  it('moves, shortens and removes merges', () => {
    const merge = (first: number, last: number) => ({
      s: { r: first, c: 0 },
      e: { r: last, c: 1 },
    });
    // With index 1 deleted, rows 4 to 5 become 3 to 4, the merge inside the deleted row goes, 0 to
    // 3 shrinks to 0 to 2, and 1 to 3 keeps its start.
    const sheet: Sheet = {
      '!data': [],
      '!merges': [merge(4, 5), merge(1, 1), merge(0, 3), merge(1, 3)],
    };
    deleteRows(sheet, 'Sheet', 1, 1);
    expect(sheet['!merges']).toEqual([merge(3, 4), merge(0, 2), merge(1, 2)]);
  });
});

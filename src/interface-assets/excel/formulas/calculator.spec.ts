/*
 * Checks the calculator against the results stored in an office workbook, against single formulas
 * with known results, and on small sheets made for circles, long chains, open-ended areas and the
 * 1904 date system. Most tests go through `calculate`, which puts its entries into column A from
 * A1 down. A 99 that comes back there means that the formula kept its stored result.
 */
import { readOfficeWorkbook } from '../../../testing/workbooks';
import { type Cell, readWorkbook, type Workbook } from '../spreadsheet-library';
import { Calculator } from './calculator';

/** One column; every formula has the stored result 99. */
function calculate(entries: (string | number)[], date1904 = false): unknown[] {
  const cells = entries.map((entry): Cell =>
    typeof entry === 'string' ? { t: 'n', v: 99, f: entry } : { t: 'n', v: entry },
  );
  const workbook: Workbook = {
    SheetNames: ['Sheet'],
    Sheets: { Sheet: { '!data': cells.map((cell) => [cell]) } },
    Workbook: { WBProps: { date1904 } },
  };
  new Calculator(workbook).recalculate();
  return cells.map(({ v }) => v);
}

describe('Calculator', () => {
  it('changes none of the results that an office program stored, and finds them all by itself', async () => {
    const workbook = readWorkbook(await readOfficeWorkbook());
    const cells = Object.values(workbook.Sheets)
      .flatMap((sheet) => sheet['!data'].flat())
      .filter((cell): cell is Cell => cell?.f !== undefined);
    // Thirteen digits leave out the last ones, on which two programs may differ.
    const list = () =>
      cells.map(({ f, t, v }) => `${f}: ${t} ${typeof v === 'number' ? v.toPrecision(13) : v}`);
    const stored = list();
    const calculator = new Calculator(workbook);
    const changed = calculator.recalculate();
    expect([list(), changed]).toEqual([stored, []]);

    // With types and values wiped, nothing stored can pass for a result. The calculator is the
    // same one as before, so this run also goes through the formulas it has already compiled.
    cells.forEach((cell) => Object.assign(cell, { t: 'z', v: undefined }));
    expect(calculator.recalculate()).toHaveLength(cells.length);
    expect(list()).toEqual(stored);
  });

  it('keeps the stored result of circles and of what it does not know, and calculates on from there', () => {
    const formulas = [
      'A2+1',
      'SUM(A1:A1)',
      'A1+1',
      'WEBSERVICE(1)',
      '[1]Sheet!A1',
      'A1:A2',
      '1+',
      'ROW(A8)',
    ];
    // A1 and A2 read each other and keep 99, from which A3 makes 100. An unknown function, another
    // workbook, an area of two values and a broken formula keep 99 too, while ROW(A8) is 8.
    expect(calculate(formulas)).toEqual([99, 99, 100, 99, 99, 99, 99, 8]);
  });

  // The results are an office program's.
  it.each([
    ['TRUNC(4.35,2)', 4.35],
    ['ROUNDUP(0.1+0.2,1)', 0.3],
    ['ROUNDDOWN(-4.35*100,0)', -435],
    ['INDEX({1,2,3},2)', 2],
    ['SUM(INDEX({1,2;3,4},0,2))', 6],
    ['MAXIFS({1,2,3},{"pear","Plum","fig"},"P*")', 2],
    ['SWITCH("pear","fig",1,"PEAR",2,3)', 2],
    ['TEXTJOIN("-",TRUE,1,"",0)', '1-0'],
    ['SEARCH("P*r","a pear",2)', 3],
    ['PROPER("crème éCLAIR")', 'Crème Éclair'],
    ['MID("pear",2,0)', ''],
    ['RANK(2,{1,"",2},1)', 2],
    ['"2024-05-01"+1', 45_414],
    ['VALUE("$1,234.50")', 1234.5],
    ['HOUR("14:30")', 14],
    ['TIME(30,0,0)', 0.25],
    ['COUNTIF({45412,45413},">=2024-05-01")', 1],
  ])('finds that %s is %j', (formula, result) => {
    expect(calculate([formula])).toEqual([result]);
  });

  it('follows a chain as long as a sheet', () => {
    // A1 needs A2, and so on down to the 0 in A10001, so that A1 ends at 10,000. A call nested for
    // each cell would risk overflowing the call stack.
    const chain = Array.from({ length: 10_000 }, (_, row) => `A${row + 2}+1`);
    expect(calculate([...chain, 0])[0]).toBe(10_000);
  });

  it('reads whole rows to the widest, and long columns only as far as the sheet goes', () => {
    const number = (v: number): Cell => ({ t: 'n', v });
    // The rows hold 1 and then 2 and 4, so whole rows give 7 only if the width comes from the
    // wider second row. From A2 on, the sum is 6.
    const sums = ['SUM(Data!1:2)', 'SUM(Data!A2:ZZ1048576)'].map((f): Cell => ({ t: 'z', f }));
    new Calculator({
      SheetNames: ['Sums', 'Data'],
      Sheets: {
        Sums: { '!data': [sums] },
        Data: { '!data': [[number(1)], [number(2), number(4)]] },
      },
    }).recalculate();
    expect(sums.map(({ v }) => v)).toEqual([7, 6]);
  });

  it('counts dates from 1904 where the workbook does', () => {
    const formulas = ['DATE(1904,1,2)', 'YEAR(A1)', 'TEXT(EDATE(A1,1),"yyyy-mm-dd")'];
    // 1 January 1904 is day 0 in this system, so the 2nd is 1, and one more makes 2.
    expect(calculate(['"1904-01-02"+1'], true)).toEqual([2]);
    expect(calculate(formulas, true)).toEqual([1, 1904, '1904-02-02']);
  });
});

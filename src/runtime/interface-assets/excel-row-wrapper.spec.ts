/*
 * Takes one row through its life with headers that clash with members of the row or of
 * `Object.prototype`.
 */
import { ExcelRowWrapper } from './excel-row-wrapper';

class Cell {
  isDisposed = false;

  constructor(public value: unknown) {}

  update(value: unknown): void {
    this.value = value;
  }

  dispose(): void {
    this.isDisposed = true;
  }
}

describe('ExcelRowWrapper', () => {
  it('holds, updates and disposes its cells, whatever their columns are called', () => {
    const headers = ['Title', 'update', 'headers', 'constructor'];
    const row = new ExcelRowWrapper(headers, 3, 'Books', {
      getWrapper: (sheet, _isRows, index, header) => new Cell(`${sheet} ${index} ${header}`),
    });
    row.getCells();
    // Fetched before the disposal, because the row forgets its cells then.
    const cells = headers.map((header) => row.getMember(header) as Cell);
    expect(row).toHaveProperty('Title.value', 'Books 3 Title');

    row.update({ Title: 'Emma', update: 'May', headers: 2 });
    // The record has no 'constructor' of its own, so that cell gets `undefined` and not the
    // inherited function.
    expect(cells.map(({ value }) => value)).toEqual(['Emma', 'May', 2, undefined]);

    row.dispose();
    expect(cells.map(({ isDisposed }) => isDisposed)).toEqual([true, true, true, true]);
    // The row lets go of the list without emptying it: the caller's array still has its four
    // headers.
    expect([row.getMember('Title'), row.getHeaders(), headers.length]).toEqual([undefined, [], 4]);
  });
});

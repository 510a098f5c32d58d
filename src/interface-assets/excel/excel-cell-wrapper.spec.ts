/*
 * Checks that a cell wrapper raises a change of its data only when the cell's value really
 * differs, not whenever it is given a new cell object.
 */
import { finishTasks } from '../../testing/test-clock';
import { TestStage } from '../../testing/test-stage';
import { ExcelCellWrapper } from './excel-cell-wrapper';
import type { ExcelProtocol } from './excel-protocol';
import type { Cell } from './spreadsheet-library';

it('tells of a date, a time or a colour only when it is another one', async () => {
  const { clock } = TestStage.open();
  const told: unknown[] = [];
  const dates = { t: 'n', z: 'yyyy-mm-dd' } as const;
  const cells: [Cell, Cell][] = [
    [
      { ...dates, v: 45_000 },
      { ...dates, v: 45_001 },
    ],
    [
      { ...dates, v: 0.5 },
      { ...dates, v: 0.75 },
    ],
    [
      { t: 's', v: '#FF0000' },
      { t: 's', v: '#FF0001' },
    ],
  ];
  for (const [cell, other] of cells) {
    const wrapper = new ExcelCellWrapper(cell, { isDateRelativeTo1904: false } as ExcelProtocol);
    wrapper.subscribeToPropertyChanged('wrappedData', () => told.push(other));
    // The equal copy comes first and must stay silent. A change raised for it would enter the same
    // cell twice in the list, and the comparison at the end would fail.
    for (const next of [{ ...cell }, other]) {
      wrapper.updateCell(next);
      await clock.settle();
      await finishTasks();
    }
    wrapper.dispose();
  }
  expect(told).toEqual(cells.map(([, other]) => other));
});

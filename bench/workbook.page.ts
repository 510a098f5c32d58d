/*
 * Times how long the player takes to show the first rows of a large workbook, next to the library
 * that merely parses it, and then how long a filter, a sort and ten edits take on a sheet that
 * stays open. The workbook is built in memory, and replaced methods of the services hand it out
 * and count the writes. They have to be in place before the first `open()`. The later measurements
 * share one sheet and the counter `turn`.
 */
import { utils, write } from '@e965/xlsx';
import { ExperienceService } from '../src/core/experience/experience-service';
import { ResourceService } from '../src/core/resources/resource-service';
import { PromiseUtils } from '../src/core/utils/promise-utils';
import { ExcelProtocol } from '../src/interface-assets/excel/excel-protocol';
import { readWorkbook } from '../src/interface-assets/excel/spreadsheet-library';
import { FetchService } from '../src/loading/fetch/fetch-service';
import { checkCount, compare, time } from './support/compare';
import { settle } from './support/pipeline.page';

const rowCount = 10_000;

const rows = Array.from({ length: rowCount }, (_, index) => {
  // Sheet rows count from 1 and the headers take the first, so index 0 lies in row 2. Index 1
  // gives the price 2919 / 100 = 29.19, the stock 1 and the formula C3*D3. As 31 and 10,000 share
  // no factor, each article name occurs once, out of order.
  const [price, stock, row] = [((index * 7919) % 5000) / 100, index % 40, index + 2];
  return [
    `Article ${(index * 31) % rowCount}`,
    `Shelf ${index % 25}`,
    { t: 'n', v: price, z: '$#,##0.00' },
    stock,
    { t: 'n', v: 45_000 + (index % 365), z: 'yyyy-mm-dd' },
    index % 2 === 0,
    `Photos/${index}.jpg`,
    `Maker ${index % 300}`,
    { t: 'n', v: price * stock, f: `C${row}*D${row}`, z: '$#,##0.00' },
    { t: 's', v: stock > 5 ? 'in stock' : 'low', f: `IF(D${row}>5,"in stock","low")` },
  ];
});
const headers = 'Name Shelf Price Stock Since Fresh Picture Maker Value State'.split(' ');
const book = utils.book_new(utils.aoa_to_sheet([headers, ...rows]), 'Goods');
const options = { type: 'array', bookType: 'xlsx', compression: true, bookSST: true } as const;
const bytes = new Uint8Array(write(book, options) as ArrayBuffer);

// Neither the network nor the database is measured.
let writes = 0;
ExperienceService.getInstance().experienceId = 'bench';
// A response's body can be read just once, so each fetch gets a new one.
Object.assign(FetchService, { fetch: () => Promise.resolve(new Response(bytes)) });
Object.assign(ResourceService, {
  getUpdatedResource: () => Promise.resolve(),
  saveUpdatedResourceToIndexedDB: () => Promise.resolve(writes++),
});

async function open() {
  const excelFile = 'https://files.test/bench/Goods.xlsx';
  const protocol = ExcelProtocol.getProtocol({
    type: 'Excel',
    korvelId: 1,
    protocol: 1,
    excelFile,
  });
  const sheet = protocol.getWorksheetWrapper('Goods');
  // The rows appear some time after the wrapper does; each timeout gives the loading a chance to
  // go on.
  while (!sheet.rows) {
    await PromiseUtils.timeout(0);
  }
  await settle();
  // Asks for 20 rows, but the total has to count all 10,000.
  checkCount('rows', (await sheet.rows.requestItems(0, 20)).totalItems, rowCount);
  return { protocol, sheet };
}

await compare({
  title: 'The first rows of a workbook with 10,000 rows of 10 columns and 20,000 formulas',
  aim: 'at most 3 × the library alone',
  runs: 5,
  warmUps: 0,
  contenders: {
    async player() {
      let protocol: ExcelProtocol | undefined;
      // The protocol is handed out of the timed function so that disposing of it doesn't count.
      const figure = await time(async () => ({ protocol } = await open()));
      protocol?.dispose();
      return figure;
    },
    'library alone': () => time(() => readWorkbook(bytes)),
  },
});

const { sheet } = await open();
let turn = 0;

async function measure(act: () => void): Promise<number> {
  sheet.clearFilters();
  // Counted up before the action runs, so the direction of a sort follows the parity: turn 2
  // passes true, turn 3 false.
  turn++;
  return time(() => {
    act();
    return settle();
  });
}

await compare({
  title: 'Its rows after an action',
  aim: 'a filter or a sort in under 100 ms',
  runs: 7,
  warmUps: 0,
  contenders: {
    filter: () => measure(() => sheet.addFilter(true, 'Name', 'ContainsIgnoreCase', 'article 1')),
    'sort of texts': () => measure(() => sheet.sort(turn % 2 === 0, 'Name')),
    'sort of numbers': () => measure(() => sheet.sort(turn % 2 === 0, 'Value')),
  },
});

const edits = await measure(() => {
  for (let row = 1; row <= 10; row++) {
    // The stock was built as 0 to 39, so 100 is a change for any row.
    sheet.updateCell(row, 'Stock', 100);
  }
});
// Writes may come well after the pipeline rests, so the count is read after a pause.
await PromiseUtils.timeout(3000);
console.log(`  Ten edits: ${Math.round(edits)} ms, written ${writes} × (aim: at most twice)`);

import { onTestFinished, vi } from 'vitest';
import { Factory } from '../../core/declaration/factory';
import type {
  ExcelConfiguration,
  ExperienceConfiguration,
  ResourceConfiguration,
} from '../../core/element-json/records';
import { EnvironmentService } from '../../core/environment/environment-service';
import { ExperienceService } from '../../core/experience/experience-service';
import { DisposableQueue } from '../../core/pipeline/disposable-queue';
import { Platform } from '../../core/platform/platform';
import { Resource } from '../../core/resources/resource';
import { ResourceService } from '../../core/resources/resource-service';
import { DatabaseService } from '../../core/storage/database-service';
import { DataFeed } from '../../runtime/collections/data-feed';
import { noteUse } from '../../runtime/collections/item-use';
import type { ExcelRowWrapper } from '../../runtime/interface-assets/excel-row-wrapper';
import { recordLog } from '../../testing/recorded-log';
import { useFileSystem } from '../../testing/stand-ins/file-system';
import { useWebServer } from '../../testing/stand-ins/web-server';
import { TestStage } from '../../testing/test-stage';
import type { TestActor } from '../../testing/types/test-actor';
import '../../testing/types/test-actor';
import { readOfficeWorkbook } from '../../testing/workbooks';
import { useCachedAddresses } from '../../views/experience/cached-addresses';
import { finishWorkbookSaves } from '../shared/workbook-saves';
import { ExcelAsset } from './excel-asset';
import type { ExcelCellWrapper } from './excel-cell-wrapper';
import type { ExcelWorksheetWrapper } from './excel-worksheet-wrapper';
import './formulas/calculator';
import { type Cell, readWorkbook, type Workbook, writeWorkbook } from './spreadsheet-library';

const excelFile = 'https://files.test/xp/Files/Goods.xlsx';
const path = 'experiences/xp/Files/Goods.xlsx';
const backupPath = 'experiences/xp/Files/Goods_originalBackup.xlsx';

type Sheet = ExcelWorksheetWrapper & Record<'addRow' | 'updateRow', (...values: unknown[]) => void>;

/** A packaged player that has the office program's workbook in its cache. */
async function setUp(platform = Platform.Desktop, change?: (workbook: Workbook) => void) {
  // Tests compare this very Blob with what the disk holds: while the same object stands at the
  // path, no write has replaced it.
  const published = await makeFile(change);
  const stage = TestStage.open();
  const log = recordLog();
  useWebServer();
  const disk = useFileSystem(platform);
  disk.files.set(path, published);
  // The watcher never fires by itself. A change reaches the player only when a test calls report,
  // which runs the listener registered last.
  const watch = vi.spyOn(disk, 'watchFile').mockReturnValue();
  const unwatch = vi.spyOn(disk, 'unwatchFile').mockReturnValue();
  const writes = vi.spyOn(disk, 'writeFile');
  const experience = ExperienceService.getInstance();
  experience.experienceId = 'xp';
  onTestFinished(() => {
    experience.reset();
  });
  let korvelId = 1;
  const add = (sheetName = 'Goods') => {
    // The address is the same for each asset, so the assets of one test share one protocol and one
    // workbook, whatever sheets they name.
    const properties = { sheetName, source: excelFile };
    const record = { type: 'Excel', protocol: 1, korvelId: korvelId++, excelFile, properties };
    return stage.build<ExcelAsset>(record as ExcelConfiguration);
  };
  const until = (condition: () => boolean) => stage.clock.until(condition, 20);
  const open = async (sheetName?: string) => {
    const asset = add(sheetName);
    expect(asset).toBeInstanceOf(ExcelAsset);
    const sheet = asset.getRootWrapper() as Sheet;
    // The wrapper exists before the workbook has been read, but its rows do not. A file that
    // cannot be read would keep this waiting, so tests of such files call add instead.
    await until(() => sheet.rows !== undefined);
    await stage.clock.settle();
    return { asset, sheet };
  };
  const report = () => watch.mock.lastCall?.[1]({}, {});
  const logged = (text: string) => log.filter(({ args }) => String(args[0]).includes(text)).length;
  return { stage, disk, published, writes, unwatch, add, open, until, report, logged };
}

async function makeFile(change?: (workbook: Workbook) => void): Promise<Blob> {
  const bytes = await readOfficeWorkbook();
  const workbook = readWorkbook(bytes);
  change?.(workbook);
  // Without a change, the office program's own bytes are passed on, not a copy that the library
  // has written.
  return new Blob([change ? writeWorkbook(workbook) : bytes]);
}

function column(sheet: Sheet, header: string, type: typeof Resource | StringConstructor = String) {
  // Reads the filtered list, so hidden rows are missing and a sort decides the order. A cell
  // without a value gives null.
  return sheet.rows?.filteredWrappers.map((row) =>
    (row.getMember(header) as ExcelCellWrapper).convertTo(type),
  );
}

describe('ExcelAsset', () => {
  it('shows what the office program shows', async () => {
    const { sheet } = await (await setUp()).open();
    const shown = (headers: string) => headers.split(' ').map((header) => column(sheet, header));
    expect(shown('Name Postcode Price Since Opens Fresh Value')).toEqual([
      ['Crème brûlée', 'Éclair', 'Apple pie', 'apple tart'],
      ['01200', '75001', null, '10115'],
      ['$4.50', '$1,234.50', '$0.10', '$7.00'],
      ['2024-05-01', '2023-03-15', '2024-02-29', null],
      ['14:30', '12:00', '09:00', null],
      ['true', 'false', 'true', 'false'],
      ['$13.50', '$0.00', '$1.20', '$35.00'],
    ]);
    // A text that is no complete address names a file beside the workbook. There encodeURI turns a
    // space into %20 but leaves "#", which is replaced by %23 separately; the https address comes
    // back as it is.
    expect(column(sheet, 'Picture', Resource)).toEqual([
      'file:///data/experiences/xp/Files/Photo%20%233.png',
      null,
      'https://pictures.test/a.jpg',
      null,
    ]);
  });

  // The search for rows goes ten indexes past the last filled one. With 9 blanks the second row
  // stands at index 11, which is 1 + 10, and is found; with 10 blanks it stands at 12, so the
  // table ends after row 1.
  it.each([
    [9, 11],
    [10, 1],
  ])('lists, with %i blank rows after the first, %i rows', async (blanks, count) => {
    const { open } = await setUp(Platform.Desktop, ({ Sheets }) => {
      const [headers, first, second] = Sheets['Goods']['!data'];
      // The blank rows are all the same array. That does no harm, because the workbook is turned
      // into bytes and read again before anything is put into its cells.
      const rows = [first?.slice(0, 3), ...Array<Cell[]>(blanks).fill([]), second?.slice(0, 3)];
      Sheets['Goods']['!data'] = [headers, ...rows];
    });
    expect((await open()).sheet.rowCount).toBe(count);
  });

  // The bounds are texts, yet prices and postcodes compare as numbers: 10115 lies between 2000 and
  // 20000, though as text it would come before "2000". Names compare with case, so "apple tart" is
  // not between A and D. The row dated 2024-05-01 is left out, as that is the upper bound itself.
  it.each([
    ['Since', '2024-01-01', '2024-05-01', ['Apple pie']],
    ['Price', '4', '10', ['Crème brûlée', 'apple tart']],
    ['Postcode', '2000', '20000', ['apple tart']],
    ['Name', 'A', 'D', ['Crème brûlée', 'Apple pie']],
  ])('keeps the rows whose %s lies between the texts %s and %s', async (...filter) => {
    const [property, minValue, maxValue, names] = filter;
    const { stage, open } = await setUp();
    const { sheet } = await open();
    const parameters = { reset: true, property, minValue, maxValue };
    // The 1 is the korvelId that setUp gives to the first asset it adds.
    const target = 'player://experience/1/';
    const actions = [{ name: 'addRangeFilter', target, parameters }];
    const button = await stage.add<TestActor>({
      type: 'TestActor',
      triggers: [{ trigger: 'Tapped', actions }],
    });
    button.raiseTapped();
    await stage.clock.settle();
    expect(column(sheet, 'Name')).toEqual(names);
  });

  it('recalculates other sheets, writes a burst once, and keeps the published file beside it', async () => {
    const { stage, disk, published, writes, open, until } = await setUp();
    const goods = await open();
    const results = await open('Everyday formulas');
    for (let stock = 1; stock <= 10; stock++) {
      goods.sheet.updateCell(1, 'Stock', String(stock));
      // Lets promises run between the edits, but no timer. Each edit cancels the waiting write and
      // sets it again, so all ten end up in one.
      await Promise.resolve();
    }
    // A value other than the one shown replaces the formula, so the later stock of 2 leaves $1.00.
    // In row 2, "$0.00" is what the cell shows already, so its formula stays and gives 2 ×
    // 1,234.50 = $2,469.00.
    goods.sheet.updateCell(4, 'Value', 1);
    goods.sheet.updateCell(4, 'Stock', 2);
    goods.sheet.updateCell(2, 'Value', '$0.00');
    goods.sheet.updateCell(2, 'Stock', 2);
    expect(column(goods.sheet, 'Value')).toEqual(['$45.00', '$2,469.00', '$1.20', '$1.00']);
    // The other asset still holds the workbook, so this releases nothing. Its result is the sum 45
    // + 2469 + 1.2 + 1 = 2516.2.
    await stage.remove(goods.asset);
    expect(column(results.sheet, 'Result')?.[0]).toBe('2516.2');

    await stage.clock.advance(5000);
    await until(() => disk.files.get(path) !== published);
    expect(writes).toHaveBeenCalledOnce();
    expect(disk.files.get(backupPath)).toBe(published);
  });

  it('leaves other sheets the price that they read when a row above it goes', async () => {
    const { open } = await setUp(Platform.Desktop, ({ Sheets }) => {
      // C4 is the price at row index 3, since the header takes the first row: 0.10 × 10 = 1. When
      // row 2 goes, the reference has to move up with that price; left at C4 it would read 7.00
      // and give 70.
      Sheets['Everyday formulas']['!data'][1] = [undefined, { t: 'n', v: 1, f: 'Goods!C4*10' }];
    });
    const goods = await open();
    const results = await open('Everyday formulas');
    goods.sheet.deleteRow(2);
    expect(column(results.sheet, 'Result')?.[0]).toBe('1');
  });

  it('adds and saves rows below the last of the table, not below a note further down', async () => {
    const { stage, open } = await setUp(Platform.Desktop, ({ Sheets }) => {
      // The table ends at index 4 and the search at 14, so a note at index 20 is not part of it.
      Sheets['Goods']['!data'][20] = [{ t: 's', v: 'Prices without tax' }];
    });
    const { asset, sheet } = await open();
    // Only one row is visible now. The free row is counted from the unfiltered list, 4 + 1 = 5;
    // counted from the visible rows it would be 2, and Pear would overwrite a row.
    sheet.addFilter(true, 'Name', 'Equals', 'Apple pie');
    sheet.addRow('Pear');
    await stage.remove(asset);
    expect(column((await open()).sheet, 'Name')?.slice(3)).toEqual(['apple tart', 'Pear']);
  });

  it('takes a deleted row out of a sorted list with what was done to it, and no other row', async () => {
    const { stage, open, logged } = await setUp(Platform.Desktop, ({ Sheets }) => {
      const orders = ['Tea', 'Jam', 'Tea', 'Tea'].map((v): Cell[] => [{ t: 's', v }]);
      Sheets['Goods']['!data'].splice(1, Infinity, ...orders);
    });
    const { sheet } = await open();
    sheet.sort(false, 'Name');
    const properties = { name: 'player://data/70/Name', mood: 'player://data/70/rowIndex' };
    const feed = Factory.createFromConstructor(DataFeed);
    feed.initialize({ type: 'TestActor', korvelId: 70, properties }, sheet.rows);
    const show = async () => {
      await feed.requestItems(0, 2);
      await stage.clock.settle();
      return (feed.elements as TestActor[]).map(({ name, mood }) => `${name} ${mood}`);
    };
    expect(await show()).toEqual(['Tea 1', 'Tea 3']);
    const [ticked, noted] = feed.elements;
    [ticked, noted].forEach(noteUse);
    // Keeps the wrapper itself, because its rowIndex changes with the deletion.
    const first = ticked.bindingContext?.data as ExcelRowWrapper;

    sheet.deleteRow(first.rowIndex);
    // The first call set the wrapper's rowIndex to 0, the header's index. So this one is refused
    // and logged, where the old index 1 would have deleted the row that moved up.
    sheet.deleteRow(first.rowIndex);
    expect(await show()).toEqual(['Tea 2', 'Tea 3']);
    // The element that showed row 3 now shows the same row as row 2, while the second place gets
    // an element that is neither of the two.
    expect(feed.elements.map((element) => [ticked, noted].indexOf(element))).toEqual([1, -1]);
    expect([sheet.rowCount, logged('invalid rowIndex')]).toEqual([3, 1]);
    DisposableQueue.registerDisposable(feed);
  });

  it('fills the rows that were there before all were deleted', async () => {
    const { sheet } = await (await setUp()).open();
    sheet.deleteAllRows();
    // Row 1 may be written because the table is empty. Rows 2 and 3 are then blank rows below the
    // table, writable only because the deletion left a wrapper for their indexes.
    [1, 2, 3].forEach((index) => sheet.updateRow(`Row ${index}`, index));
    expect(column(sheet, 'Name')).toEqual(['Row 1', 'Row 2', 'Row 3']);
  });

  it('changes and saves nothing for an index that is none', async () => {
    const { stage, writes, open, logged } = await setUp();
    const { sheet } = await open();
    // Index 0 is the header row, and 7 lies beyond 5, the first free row after the four of the
    // table.
    for (const index of [0, -1, 1.5, undefined, 7] as number[]) {
      sheet.deleteRow(index);
      sheet.updateCell(index, 'Name', 'x');
      sheet.updateRow('x', index);
    }
    // Longer than either delay of a write, so a save set off by mistake would show up here.
    await stage.clock.advance(5000);
    expect([sheet.rowCount, writes.mock.calls, logged('invalid rowIndex')]).toEqual([4, [], 14]);
  });

  it('fills a row that was added empty, and swaps two cells that are bound to each other', async () => {
    const { sheet } = await (await setUp()).open();
    // The new row 5 is blank and so not listed yet, but it has a wrapper, which makes it writable.
    sheet.addRow();
    sheet.updateCell(5, 'Name', 'Pear');
    sheet.updateCell(5, 'Postcode', '01200');
    const cells = ['Postcode', 'Name'].map((header) => sheet.rows?.getCellWrapper(5, header));
    // The arguments are live cells, not values. Both must be read before one is written: otherwise
    // Name would take "01200" first, and Postcode would then read that back instead of "Pear".
    sheet.updateRow(...cells, 5);
    expect(cells.map(String)).toEqual(['Pear', '01200']);
  });

  it('reports a write that fails, and writes its edit with the next', async () => {
    const { stage, writes, open, until, logged } = await setUp();
    const { asset, sheet } = await open();
    // Only the next write fails. Each write takes the whole workbook, so the later one carries the
    // first edit too.
    writes.mockRejectedValueOnce(new Error('The card is full.'));
    sheet.updateCell(1, 'Name', 'First');
    await stage.clock.advance(10);
    await until(() => logged(`Fail to write in Excel file ${path}`) === 1);
    sheet.updateCell(2, 'Name', 'Second');
    await stage.remove(asset);
    expect(column((await open()).sheet, 'Name')?.slice(0, 2)).toEqual(['First', 'Second']);
  });

  it.each([
    ['2024-01-01', false],
    ['2024-03-01', true],
  ])('with a workbook of %s, renews a backup of February: %s', async (date, isRenewed) => {
    const { disk, published, open } = await setUp();
    disk.files.set(backupPath, new Blob(['former']));
    // Months count from 0, so this is the first of February 2024. A workbook dated later than that
    // replaces the backup, an earlier one leaves it.
    vi.spyOn(disk, 'statFile').mockResolvedValue({ mtimeMs: Date.UTC(2024, 1, 1) } as never);
    const resource = { korvelId: 99, uri: excelFile, lastModificationDate: date };
    const resources = [resource as ResourceConfiguration];
    await useCachedAddresses({ experienceId: 'xp', resources } as ExperienceConfiguration);
    ResourceService.register(resources[0]);
    onTestFinished(() => ResourceService.unregister(resource));
    await open();
    // Rows appear before the backup is stored, so open can return while that work is still going
    // on.
    await finishWorkbookSaves();
    expect(disk.files.get(backupPath) === published).toBe(isRenewed);
  });

  it('deletes hidden rows too, and loses no edit that is made just before the end', async () => {
    const { stage, unwatch, open } = await setUp();
    const { asset, sheet } = await open();
    sheet.addFilter(true, 'Name', 'ContainsIgnoreCase', 'apple');
    expect(sheet.rowCount).toBe(2);
    sheet.deleteAllRows();
    // The filter still asks for "apple" and hides this row, yet the edit below reaches it, since
    // row indexes do not depend on the filter.
    sheet.addRow('Pear');
    sheet.updateCell(1, 'Postcode', '01200');
    await stage.remove(asset);
    expect(unwatch).toHaveBeenCalledOnce();

    const again = (await open()).sheet;
    expect([column(again, 'Name'), column(again, 'Postcode')]).toEqual([['Pear'], ['01200']]);
  });

  it('keeps edits in the database of a closed device, also when the experience has ended', async () => {
    const { stage, open } = await setUp(Platform.Android);
    const { resources } = DatabaseService.experiencesDB(EnvironmentService.environment);
    await resources.put({ [excelFile]: { lastModificationDate: '2020-01-01' } }, 'xp');
    onTestFinished(() => resources.delete('xp'));
    const { asset, sheet } = await open();
    sheet.deleteRow(1);
    // The deletion is still waiting to be written, so its save has to succeed after the experience
    // has ended.
    ExperienceService.getInstance().reset();
    await stage.remove(asset);

    ExperienceService.getInstance().experienceId = 'xp';
    expect(column((await open()).sheet, 'Value')).toEqual(['$0.00', '$1.20', '$35.00']);
  });

  it('follows another program, but not its own write or a half-written file', async () => {
    const { stage, disk, published, open, until, report, logged } = await setUp();
    const { sheet } = await open();
    sheet.updateCell(1, 'Name', 'Saved');
    await stage.clock.advance(10);
    await until(() => disk.files.get(path) !== published);
    const reads = vi.spyOn(disk, 'readFile');
    sheet.updateCell(2, 'Name', 'Waiting');
    // The file holds the player's own last write. Both reports lead to a read that finds no
    // change, so the workbook is not replaced and the waiting edit is not cancelled.
    report();
    report();
    await until(() => reads.mock.calls.length === 2);
    expect(column(sheet, 'Name')?.slice(0, 2)).toEqual(['Saved', 'Waiting']);
    await stage.clock.advance(5000);
    // The result at index 1 is that of the second write, the one with "Waiting". It must be
    // finished before the file is replaced below.
    await until(() => vi.mocked(disk.writeFile).mock.settledResults.at(1)?.type === 'fulfilled');

    // Reading the first 500 bytes fails, and the sheet keeps its four rows until a later report
    // brings a complete file.
    disk.files.set(path, published.slice(0, 500));
    report();
    await until(() => logged('Fail to read Excel file') === 1);
    expect(sheet.rowCount).toBe(4);
    disk.files.set(path, await makeFile(({ Sheets }) => Sheets['Goods']['!data'].pop()));
    report();
    await until(() => sheet.rowCount === 3);
    // The other program's workbook wins as a whole, so the name "Saved" is gone.
    expect(column(sheet, 'Name')?.[0]).toBe('Crème brûlée');
  });

  it.each(['', 'Please sign in'])('publishes no rows of a file that reads "%s"', async (text) => {
    const { disk, add, until, logged } = await setUp();
    disk.files.set(path, new Blob([text]));
    // The library reads plain text as a table on a sheet of this name. With another name the rows
    // would be missing even if the file were accepted.
    const asset = add('Sheet1');
    await until(() => logged('Fail to read Excel file') === 1);
    expect(asset.getRootWrapper()?.rows).toBeUndefined();
  });

  it('leaves nothing when it goes during the first load', async () => {
    const { stage, disk, published, add, until, logged } = await setUp();
    // The content arrives when the asset is already gone. The protocol then finds itself disposed
    // and stops before it parses the bytes, hands over a sheet or stores a backup.
    const content = new Promise<Blob>((resolve) => setTimeout(() => resolve(published), 5000));
    vi.spyOn(disk, 'readFile').mockReturnValue(content as never);
    await stage.remove(add());
    await stage.clock.advance(5000);
    await until(() => logged('Excel file loaded') === 1);
  });
});

/*
 * Binds a scene to two sheets of one Excel workbook, edits it through actions and compares all
 * texts on the screen, line by line. The texts cover formats, formulas, the row count and a grid
 * fed with the rows. After the edits the page is reloaded, and the same lines must come back from
 * what was saved. Sorting and filtering follow on the restored data.
 */
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import {
  dataFeed,
  excelAsset,
  external,
  externalAction,
  interfaceAssets,
  itemData,
} from '../dev/stored-interface-assets';
import type { StoredAction } from '../src/loading/conversion/stored-experience';
import { it } from './support/player';
import { findSavedSize } from './support/saved-workbook';
import { asset, experience, on, scene, text } from './support/stored';

const { parts, files } = interfaceAssets(
  excelAsset('Goods', 'Goods.xlsx', 'Goods'),
  excelAsset('Results', 'Goods.xlsx', 'Everyday formulas'),
);
const workbook = readFileSync(new URL('../src/testing/experiences/office.xlsx', import.meta.url));

/**
 * This order gives the columns on the screen, and so the order of the values in each expected
 * line.
 */
const headers = 'Name Postcode Price Stock Since Opens Delivered Fresh Value No.'.split(' ');
const goods = (name: string, values?: Record<string, unknown>) =>
  externalAction(name, 'Goods', values);
const cell = (row: number, header: string) => external('Goods', `Rows/[${row}]/${header}`);

function label(name: string, value: string, x: number, y: number, width = 125) {
  return text(name, {
    width,
    height: 50,
    box: { x, y },
    properties: { text: value, fontSize: 14 },
  });
}

/**
 * The actions of a button rely on their order. "UpdateRow" writes row 1 back with its own
 * displayed values and changes only the stock, so formats such as the postcode's leading zero must
 * survive. "UpdateCell" means the apple pie, which is row 3 only until "DeleteRow" has removed the
 * éclair above it.
 */
const buttons: Record<string, StoredAction[]> = {
  Edit: [
    goods('AddRow', { Name: 'Tarte à l’orange', Postcode: '01300', Stock: 2, 'No.': 9 }),
    goods('UpdateRow', {
      ...Object.fromEntries(headers.map((header) => [header, cell(1, header)])),
      Stock: 10,
      RowIndex: 1,
    }),
    goods('UpdateCell', { RowIndex: 3, Property: 'Since', Value: '2025-01-31' }),
    goods('DeleteRow', { RowIndex: 2 }),
  ],
  Search: [
    goods('Sort', { OrderAscending: false, Property: 'Value' }),
    goods('AddFilter', {
      Reset: true,
      Property: 'Name',
      Filter: 'ContainsIgnoreCase',
      Value: 'APPLE',
    }),
  ],
};

const shop = experience(
  [
    scene('Home', [
      ...[1, 2, 3, 4].flatMap((row) =>
        headers.map((header, column) =>
          label(`${header} ${row}`, cell(row, header), 75 + column * 125, row * 55),
        ),
      ),
      label('Count', external('Goods', 'RowCount'), 75, 300),
      label('Total', external('Results', 'Rows/[1]/Result'), 200, 300),
      ...Object.entries(buttons).map(([name, actions], index) => ({
        ...label(name, name, 500 + index * 200, 300),
        attachments: [on('Tapped', ...actions)],
      })),
      asset('AssetGrid', 'List', {
        width: 1200,
        height: 300,
        box: { y: 540 },
        ...dataFeed(external('Goods', 'Rows'), label('Item', itemData('Name'), 0, 0)),
      }),
    ]),
  ],
  parts,
);

/** The texts of the scene, line by line. The last line is the grid's items, in the order of the alphabet. */
function readScreen(page: Page): Promise<string[]> {
  return page.locator('korvel-text').evaluateAll((nodes) => {
    const lines = new Map<number, string[]>();
    for (const node of nodes) {
      // Texts at the same rounded height form a line. Whatever lies below 380 counts as 380, which
      // joins the grid's items into one line however they are arranged.
      const line = Math.min(Math.round(node.getBoundingClientRect().y), 380);
      lines.set(line, [...(lines.get(line) ?? []), node.textContent.trim()]);
    }
    // The default sort goes by character codes: capitals come before small letters, and "É" comes
    // last.
    lines.get(380)?.sort();
    return [...lines].sort(([a], [b]) => a - b).map(([, texts]) => texts.join('|'));
  });
}

// Both zones expect the same local time, 14:30, from the same workbook: that is 21:30 UTC in Los
// Angeles and 05:30 UTC in Tokyo. The later date is 21:36 on 4 November in both, by when Los
// Angeles has left summer time and is eight hours behind UTC instead of seven.
it.for([
  ['America/Los_Angeles', '2024-05-01T21:30:00.000Z', '2024-11-05T05:36:00.000Z'],
  ['Asia/Tokyo', '2024-05-01T05:30:00.000Z', '2024-11-04T12:36:00.000Z'],
])(
  'shows an edited workbook the same after a restart, in %s',
  async ([timezoneId, delivered, deliveredLater], { page, play, touch }) => {
    const session = await page.context().newCDPSession(page);
    // Has to come before the experience plays, as the workbook's dates are read in the zone of the
    // page.
    await session.send('Emulation.setTimezoneOverride', { timezoneId });
    await play(shop, { ...files, 'Goods.xlsx': workbook });
    await expect
      .poll(async () => (await readScreen(page)).filter((_, line) => line === 0 || line > 3))
      .toEqual([
        `Crème brûlée|01200|$4.50|3|2024-05-01|14:30|${delivered}|true|$13.50|1`,
        '4|49.7|Edit|Search',
        'Apple pie|Crème brûlée|apple tart|Éclair',
      ]);

    await touch.tap(page.getByText('Edit'));
    // The formulas have to follow the edit: a stock of 10 at $4.50 gives $45.00 instead of $13.50,
    // and the total rises by the same 31.5, from 49.7 to 81.2.
    const edited = [
      `Crème brûlée|01200|$4.50|10|2024-05-01|14:30|${delivered}|true|$45.00|1`,
      `Apple pie||$0.10|12|2025-01-31|09:00|${deliveredLater}|true|$1.20|2`,
      'apple tart|10115|$7.00|5||||false|$35.00|3',
      'Tarte à l’orange|01300||2||||||9',
      '4|81.2|Edit|Search',
      'Apple pie|Crème brûlée|Tarte à l’orange|apple tart',
    ];
    await expect.poll(() => readScreen(page)).toEqual(edited);
    // The screen changes before the edits are stored, so the reload waits until something has been
    // saved.
    await expect.poll(() => findSavedSize(page, 'xp')).toBeGreaterThan(0);
    await page.reload();
    await expect.poll(() => readScreen(page)).toEqual(edited);

    await touch.tap(page.getByText('Search'));
    await expect
      .poll(async () => (await readScreen(page)).filter((_, line) => line < 2 || line > 3))
      .toEqual([edited[2], edited[1], '2|81.2|Edit|Search', 'Apple pie|apple tart']);
  },
);

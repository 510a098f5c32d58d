/*
 * Turns a price list into a workbook and saves it beside the text files that data supplies. The
 * sheets' headings are the property names by which the scenes read the rows.
 */
import { utils, write } from '@e965/xlsx';
import { mkdirSync, writeFileSync } from 'node:fs';
import { data } from './data';

// Writes the workbook and the descriptors into "Files".

const goods: [name: string, unit: string, price: number][] = [
  ['Apples', 'a bag of six', 2.4],
  ['Aubergines', 'each', 1.35],
  ['Avocados', 'each', 1.45],
  ['Carrots', 'a bunch', 1.2],
  ['Cherries', 'a punnet', 4.6],
  ['Grapes', 'a bunch', 3.2],
  ['Lemons', 'a net of four', 1.8],
  ['Oranges', 'a net of six', 2.95],
  ['Pears', 'a bag of six', 2.75],
  ['Strawberries', 'a punnet', 3.9],
  ['Tomatoes', 'on the vine', 2.1],
  ['Watermelon', 'a half', 3.5],
];

const workbook = utils.book_new();
const addSheet = (name: string, rows: unknown[][]) =>
  utils.book_append_sheet(workbook, utils.aoa_to_sheet(rows), name);
// Prices are numeric cells with a display format, so they sort as numbers. The picture follows
// from the name: 'Apples' gives goods/apples.svg.
addSheet('Goods', [
  ['Name', 'Unit', 'Price', 'Picture'],
  ...goods.map(([name, unit, price]) => [
    name,
    unit,
    { t: 'n', v: price, z: '"$"0.00' },
    `goods/${name.toLowerCase()}.svg`,
  ]),
]);
// Headings without rows, so the shop starts with no orders.
addSheet('Orders', [['Number', 'Time', 'Items', 'Total', 'Basket']]);

/**
 * The closing slash matters: without it, a relative path would replace 'Files' instead of going
 * inside it.
 */
const folder = new URL('Files/', import.meta.url);
// Comes first because writeFileSync makes no folders; recursive also creates 'Files' and accepts
// folders that exist.
mkdirSync(new URL('InterfaceAssets', folder), { recursive: true });
writeFileSync(new URL('Shop.xlsx', folder), write(workbook, { type: 'buffer', compression: true }));
for (const [path, text] of Object.entries(data.files)) {
  writeFileSync(new URL(path, folder), `${text}\n`);
}

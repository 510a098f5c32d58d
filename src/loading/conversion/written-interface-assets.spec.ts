/*
 * Feeds the output of the example builders to the conversion and checks that both understand the
 * stored form alike. The files that the builders return must be served before the conversion
 * starts.
 */
import { asset } from '../../../dev/stored';
import {
  dataFeed,
  excelAsset,
  external,
  interfaceAssets,
  itemData,
  restAsset,
} from '../../../dev/stored-interface-assets';
import { useWebServer } from '../../testing/stand-ins/web-server';
import { convertElements, filesFolder } from '../../testing/stored-experience';

it('reads the interface assets of the examples as their builders mean them', async () => {
  const { parts, files } = interfaceAssets(
    restAsset('Trains', { baseUrl: 'https://rail.test/', path: 'next', response: [{ to: '' }] }),
    excelAsset('Goods', 'shop/Shop.xlsx', 'Goods'),
    excelAsset('Orders', 'shop/Shop.xlsx', 'Sheet 2'),
  );
  // The builders name files relative to the folder, but the server needs full addresses.
  const served = Object.entries(files).map(([path, text]) => [`${filesFolder}/${path}`, text]);
  useWebServer(Object.fromEntries(served));
  const row = asset('Text', 'Row', { properties: { text: itemData('Price') } });
  const list = asset('AssetGrid', 'List', dataFeed(external('Goods', 'Rows'), row));

  const converted = await convertElements([list], parts);

  const excelFile = `${filesFolder}/shop/Shop.xlsx`;
  expect(converted.interfaceAssets).toMatchObject([
    {
      type: 'Rest',
      response: { type: 'array', items: { properties: { to: { type: 'string' } } } },
    },
    { type: 'Excel', excelFile, properties: { sheetName: 'Goods' } },
    { type: 'Excel', excelFile, properties: { sheetName: 'Sheet 2' } },
  ]);
  // Two assets read the same workbook, yet it may be listed only once: toMatchObject also compares
  // the length of arrays.
  expect(converted.resources).toMatchObject([
    { uri: excelFile, properties: { lastModificationDate: expect.any(String) } },
  ]);
  // The list must be bound to Goods, number 2 here, and its row to Price through a number that the
  // test leaves open.
  expect(JSON.stringify(converted)).toMatch(/experience\/2\/rows.*player:\/\/data\/\d+\/Price/);
});

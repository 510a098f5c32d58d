/*
 * Plays a published experience whose stored copy has been made to look outdated, and checks that
 * it is converted again once and still finds its data, references and actions. The experience
 * combines an Excel table, a text inside a group, a text that refers to it, and an external asset
 * whose output fills another text. `age` has to run after the first play, which leaves the records
 * it changes.
 */
import { utils, write } from '@e965/xlsx';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { reference } from '../dev/stored';
import {
  dataFeed,
  excelAsset,
  external,
  externalAction,
  interfaceAsset,
  interfaceAssets,
  itemData,
} from '../dev/stored-interface-assets';
import { readLog } from './support/log';
import { it } from './support/player';
import { playPublished } from './support/published';
import { action, asset, experience, on, scene, text } from './support/stored';

/**
 * The header holds a slash, which `itemData('km%2Fh')` below names in its encoded form; the grid's
 * single item therefore shows 200.
 */
const rows = [
  ['Train', 'km/h'],
  ['Express', 200],
];
const workbook = { SheetNames: ['Trains'], Sheets: { Trains: utils.aoa_to_sheet(rows) } };

/**
 * The later members override those that `action` gives. From "Start" the last scene is "End", so
 * "Middle" is skipped.
 */
const goToLast = { ...action('Navigate'), actionType: 'navigate', type: 'last' };
const shout = externalAction('ToUpperCase', 'Voice', { applyTo: 'all' });
/**
 * When the output of "Voice" changes, it becomes the text of "Call": "all aboard" turns into "ALL
 * ABOARD".
 */
const showOutput = {
  ...action('SetText', 'End/Layer/Call'),
  serviceArgumentParameter: [{ paramName: 'Value', argumentName: 'Output' }],
};

const { parts, files } = interfaceAssets(
  excelAsset('Trains', 'Trains.xlsx', 'Trains'),
  interfaceAsset('TextManipulation', 'Voice', {
    properties: { text: 'all aboard' },
    attachments: [on('outputChanged', showOutput)],
  }),
);
const speed = text('Speed', { properties: { text: itemData('km%2Fh') } });
const station = experience(
  [
    scene('Start', [
      asset('AssetGrid', 'Trains', dataFeed(external('Trains', 'Rows'), speed)),
      asset('Group', 'View', { box: { y: 100 }, itemList: [text('Leave')] }),
      text('Echo', {
        box: { y: 600 },
        properties: { text: reference('Start/Layer/View/Leave', 'View/Text') },
        attachments: [on('Tapped', goToLast)],
      }),
    ]),
    scene('Middle', []),
    scene('End', [text('Call', { attachments: [on('Tapped', shout)] })]),
  ],
  parts,
);

/** Leaves what an earlier version of the player would have kept, as far as the next one reads it. */
async function age(page: Page): Promise<void> {
  await page.evaluate(async () => {
    const complete = <Result>(request: IDBRequest<Result>) =>
      new Promise<Result>((resolve, reject) => {
        request.onsuccess = () => resolve(request.result);
        request.onerror = () => reject(request.error!);
      });
    for (const { name } of await indexedDB.databases()) {
      const database = await complete(indexedDB.open(name!));
      if (database.objectStoreNames.contains('convertedKVX')) {
        const table = database.transaction('convertedKVX', 'readwrite').objectStore('convertedKVX');
        // A transaction ends once it has no requests left, so nothing but its own requests may be
        // awaited in this loop.
        for (const record of (await complete(table.getAll())) as object[]) {
          // Without scenes the old record can't be played as it is, so the texts expected later
          // prove a new conversion.
          await complete(table.put({ ...record, convertedVersion: 11, scenes: [] }));
        }
      }
      // A connection left open could block a later upgrade of the database.
      database.close();
    }
  });
}

it('plays what is on the device from before after one conversion, by its own names', async ({
  signedInPage: page,
  cloud,
  touch,
}) => {
  const content = { ...files, 'Trains.xlsx': write(workbook, { type: 'buffer' }) as Buffer };
  const address = await playPublished(page, cloud, station, content);
  await age(page);
  const shown = async () => (await page.locator('korvel-text').allInnerTexts()).join();
  // The first visit converts; the second must find the result stored, which is why one log entry
  // is expected after both.
  for (let visit = 0; visit < 2; visit++) {
    await page.goto(address);
    await expect.poll(shown).toBe('200,Leave,Leave');
  }
  const conversions = (await readLog(page)).filter(({ args }) => /re-converted/.test(args.join()));
  expect(conversions).toHaveLength(1);

  // Both "Leave" and its echo show this text, but only the echo, the last of them, has the action.
  await touch.tap(page.getByText('Leave').last());
  await touch.tap(page.getByText('Call'));
  await expect.poll(shown).toBe('ALL ABOARD');
});

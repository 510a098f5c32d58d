/*
 * Each kind of device downloads an experience from the emulated cloud, plays it, loses the
 * connection during an update, and must still play the first version from its disk; once the
 * server is back, the update has to succeed. createVersion builds what is published, readScene
 * reads what the page shows, and showing states what it should be. The title and the width of the
 * drawing, 32 or 64, tell the two versions apart.
 */
import { readdirSync, readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import { signIn } from '../../dev/cloud/node/sign-in';
import { dataFolders } from '../../dev/devices/device';
import { excelAsset, external, interfaceAssets } from '../../dev/stored-interface-assets';
import { findButton, findCards } from '../support/dashboard';
import { useDevice } from '../support/device';
import { it } from '../support/player';
import { asset, experience, scene, text } from '../support/stored';

const read = (path: string) => readFileSync(new URL(`../../${path}`, import.meta.url));
const drawSquare = (size: number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><circle r="99"/></svg>`;

// The descriptor names the workbook, which is found only when its accents are read right.
const weather = interfaceAssets(excelAsset('Weather', 'Météo.xlsx', 'Goods'));
/**
 * The names hold accents, spaces, # and %, which get lost in an address unless they are encoded
 * exactly once. No item shows film.mp4; it gives the update something that is still downloading
 * when the line is cut.
 */
const files = {
  ...weather.files,
  'Météo.xlsx': read('src/testing/experiences/office.xlsx'),
  'Photo #3.png': read('public/assets/defaultAssets/DefaultImage.png'),
  '100% é.svg': drawSquare(32),
  'film.mp4': 'short',
};

/**
 * Both versions have the id forecast, so publishing the second makes it an update of the first.
 */
function createVersion(title: string) {
  const picture = (name: string, y: number) =>
    asset('Image', `Picture ${y}`, { box: { y }, properties: { source: `player://data/${name}` } });
  const rows = { text: external('Weather', 'RowCount') };
  const items = [
    text(title, { box: { y: 100 } }),
    text('Rows', { box: { y: 200 }, properties: rows }),
    picture('Photo #3.png', 350),
    picture('100% é.svg', 500),
  ];
  const home = scene('Home', items, { backgroundColor: '#88aacc' });
  return experience([home], { ...weather.parts, id: 'forecast' });
}

/** The pictures are their widths, by the names of their files. */
function readScene(page: Page) {
  // The address of a picture is decoded and cut down to its last part, so the keys are plain file
  // names wherever the device loads them from.
  return page.evaluate(() => ({
    texts: [...document.querySelectorAll('korvel-text')].map((node) => node.textContent.trim()),
    pictures: Object.fromEntries(
      [...document.querySelectorAll<HTMLImageElement>('korvel-image img')].map(
        ({ src, naturalWidth }) => [decodeURIComponent(src).split('/').at(-1), naturalWidth],
      ),
    ),
  }));
}

/**
 * A PNG stores its width as a big-endian 32-bit number at byte 16, behind the 8-byte signature and
 * the length and type of the first chunk. The 4 is the row count expected from the workbook.
 */
const showing = (title: string, size: number) => ({
  texts: [title, '4'],
  pictures: { 'Photo #3.png': files['Photo #3.png'].readUInt32BE(16), '100% é.svg': size },
});

it.for(['brightsign', 'phone', 'tizen'] as const)(
  'plays from the disk of %s while the server is gone, also after an update was cut off',
  async (kind, { page, address, cloud, expectedErrors }) => {
    await signIn(page, cloud);
    const { disk } = await useDevice(page, kind);
    const listFiles = () => readdirSync(disk.locate(dataFolders[kind]), { recursive: true }).join();
    const card = findCards(page);
    const restartAnd = async (action: string) => {
      await page.goto(`${address}dashboard?splashscreen=false`);
      await card.tap();
      await findButton(card, action).tap();
    };

    cloud.storage.publish(createVersion('First'), files);
    await restartAnd('Download');
    await findButton(card, 'Play').tap();
    await expect.poll(() => readScene(page)).toEqual(showing('First', 32));
    expect(listFiles()).toContain('Photo #3.png');
    if (kind === 'brightsign') {
      await expect.poll(listFiles).toMatch(/Météo_originalBackup\.xlsx(,|$)/);
    }

    // The drawing has arrived when the line is cut, and the film has not.
    expectedErrors.push(/net::ERR_|Failed to fetch|network error|Fail to /);
    const changes = { '100% é.svg': drawSquare(64), 'film.mp4': new Uint8Array(1_000_000) };
    cloud.storage.publish(createVersion('Second'), { ...files, ...changes });
    cloud.storage.secondsPerDownload = 100;
    await restartAnd('Update');
    await card.getByText(/Downloading [1-9]/).waitFor();
    // The update is gathered in forecast-tmp, apart from the files of the first version, which
    // therefore stay playable.
    expect(listFiles()).toContain('forecast-tmp/Files/100% é.svg');
    cloud.fail('refuse');
    cloud.http.closeAllConnections();
    await findButton(page.getByRole('alertdialog'), 'OK').tap();
    // Finished files may stay in forecast-tmp, but no half of the film, under its own name or as a
    // .part file.
    expect(listFiles()).not.toMatch(/-tmp\/Files\/film|\.part/);
    await restartAnd('Play');
    await expect.poll(() => readScene(page)).toEqual(showing('First', 32));

    cloud.recover();
    cloud.storage.secondsPerDownload = 0;
    await restartAnd('Update');
    await expect.poll(() => card.locator('.actions').innerText()).toMatch(/^\S+\sPlay/);
    await findButton(card, 'Play').tap();
    await expect.poll(() => readScene(page)).toEqual(showing('Second', 64));
  },
);

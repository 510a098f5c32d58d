import { readdirSync, readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { ServedCloud } from '../../dev/cloud/node/served-cloud';
import { dataFolders } from '../../dev/devices/device';
import { excelAsset, external, interfaceAssets } from '../../dev/stored-interface-assets';
import { deploymentSettings } from '../../src/core/environment/deployment-settings';
import { useDevice } from '../support/device';
import { asset, experience, scene, text } from '../support/stored';
import { it } from './services';

const { scenarioStorage } = deploymentSettings;
// The player encodes the names of files only for a secure server.
it.override({ keptAddresses: async ({}, use) => use([scenarioStorage]) });

const longFile = 500_000;
const read = (path: string) => readFileSync(new URL(`../../${path}`, import.meta.url));
const drawSquare = (size: number) =>
  `<svg xmlns="http://www.w3.org/2000/svg" width="${size}" height="${size}"><circle r="99"/></svg>`;

// The descriptor names the workbook, which is found only when its accents are read right.
const weather = interfaceAssets(excelAsset('Weather', 'Météo.xlsx', 'Goods'));
const files = {
  ...weather.files,
  'Météo.xlsx': read('src/testing/experiences/office.xlsx'),
  'Photo #3.png': read('public/assets/defaultAssets/DefaultImage.png'),
  '100% é.svg': drawSquare(32),
};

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
  return experience([scene('Home', items, { backgroundColor: '#88aacc' })], weather.parts);
}

/** As the storage of recorded scenarios, whose mode downloads what it plays. Long files never end. */
async function serveAsScenario(page: Page, cloud: ServedCloud): Promise<void> {
  await page.route(`${scenarioStorage}/**`, (route) => {
    const location = route
      .request()
      .url()
      .replace(scenarioStorage, cloud.addressOf(scenarioStorage));
    return route.fulfill({
      status: 302,
      headers: { location, 'access-control-allow-origin': '*' },
    });
  });
  cloud.routes('scenarioStorage').get('/vrk/xp/*', ({ req }) => {
    const { storedFile, files } = cloud.storage.find('xp');
    const bytes = files.get(
      decodeURIComponent(new URL(req.url).pathname).split('/Files/')[1],
    )?.bytes;
    if (!bytes || bytes.length < longFile) return new Response(bytes ?? storedFile);
    const body = new ReadableStream({ start: (stream) => stream.enqueue(bytes) });
    // Too long for a phone to hold in its memory.
    return new Response(body, { headers: { 'content-length': '600000000' } });
  });
}

function readScene(page: Page) {
  return page.evaluate(() => ({
    texts: [...document.querySelectorAll('korvel-text')].map((node) => node.textContent.trim()),
    pictures: [...document.querySelectorAll<HTMLImageElement>('korvel-image img')].map(
      ({ src, naturalWidth }) => naturalWidth > 0 && decodeURIComponent(src).split('/').at(-1),
    ),
  }));
}

it.for(['brightsign', 'phone', 'tizen'] as const)(
  'plays from the disk of %s while the server is gone, also after an update was cut off',
  async (kind, { signedInPage: page, address, servicesAddress, cloud, expectedErrors }) => {
    const { disk } = await useDevice(page, kind);
    const listFiles = () => readdirSync(disk.locate(dataFolders[kind]), { recursive: true }).join();
    const open = (query = '') => page.goto(`${address}player?id=xp&splashscreen=false${query}`);
    const firstVersion = { texts: ['First', '4'], pictures: ['Photo #3.png', '100% é.svg'] };

    await serveAsScenario(page, cloud);
    cloud.storage.publish(createVersion('First'), files);
    await open('&quillon=true');
    await expect.poll(() => readScene(page)).toEqual(firstVersion);
    expect(listFiles()).toContain('Photo #3.png');
    if (kind === 'brightsign') {
      await expect.poll(listFiles).toMatch(/Météo_originalBackup\.xlsx(,|$)/);
    }

    expectedErrors.push(/net::ERR_|Failed to fetch|network error/);
    cloud.storage.publish(createVersion('Second'), {
      ...files,
      '100% é.svg': drawSquare(64).padEnd(longFile),
    });
    await page.route('**/services.js', (route) =>
      route.continue({ url: `${servicesAddress}main.js` }),
    );
    const hasUpdated = page.evaluate(
      `import('/services.js').then(({ update }) => update('${scenarioStorage}/vrk/xp'))`,
    );
    await expect.poll(listFiles).toContain('100% é.svg.part');
    cloud.fail('refuse');
    cloud.http.closeAllConnections();
    expect(await hasUpdated).toBe(false);
    expect(listFiles()).not.toContain('.part');

    await open();
    await expect.poll(() => readScene(page)).toEqual(firstVersion);
  },
);

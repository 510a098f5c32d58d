/*
 * Shows content of a published base in texts, pictures and a grid, and checks that it follows
 * language and filter, outlasts the loss of the servers, and recovers files that a synchronisation
 * missed. The first two tests share one base and one stored experience, and compare the whole
 * screen through readScreen. The last one builds a base of media files with its own scene. All of
 * them publish under the id B1, which the shared contract names, before anything is played.
 */
import { readFileSync } from 'node:fs';
import type { Page } from 'playwright-core';
import { expect } from 'vitest';
import type { BaseContent } from '../dev/cloud/base-publication';
import { createPdf } from '../dev/create-pdf';
import { writeGem } from '../dev/gem-model';
import {
  dataFeed,
  external,
  externalAction,
  itemData,
  sharedContract,
} from '../dev/stored-interface-assets';
import type { StoredAction } from '../src/loading/conversion/stored-experience';
import { useDevice } from './support/device';
import { readLog } from './support/log';
import { it } from './support/player';
import { playPublished } from './support/published';
import { asset, experience, on, scene, text } from './support/stored';

/**
 * The width tells the variants apart: the picture on screen measures 200 for the red flag and 150
 * for the blue one.
 */
const flag = (color: string, width: number) => ({
  fileName: `${color} flag.svg`,
  content: `<svg xmlns="http://www.w3.org/2000/svg" width="${width}" height="100"><rect width="100%" height="100%" fill="${color}"/></svg>`,
});
const film = readFileSync(new URL('../src/testing/media/colours.mp4', import.meta.url));
/**
 * The keys must be the values of the language variant below. A value that is not wrapped, such as
 * a price or the story, holds for both languages.
 */
const translated = <Value>(en: Value, fr: Value) => ({ byVariation: { en, fr } });

/**
 * The languages stand in lower case here, while the contract, the action and the text on screen
 * have EN and FR.
 */
const cafe: BaseContent = {
  variants: { language: ['en', 'fr'] },
  components: {
    home: {
      properties: { title: 'text', story: 'longText', flag: 'image' },
      values: {
        title: translated('Welcome', 'Bienvenue'),
        story: { fileName: 'story.txt', content: 'Open since 1921' },
        flag: translated(flag('red', 200), flag('blue', 150)),
      },
    },
    menu: {
      properties: { dish: 'text', price: 'number' },
      items: {
        a: { dish: translated('Tea', 'Thé'), price: 3 },
        b: { dish: translated('Cake', 'Gâteau'), price: 12 },
      },
    },
  },
};

const label = (name: string, value: string, y: number) =>
  text(name, { height: 50, box: { x: 300, y }, properties: { text: value, fontSize: 24 } });
const button = (name: string, y: number, action: StoredAction) =>
  text(name, { height: 50, box: { x: 900, y }, attachments: [on('Tapped', action)] });
/**
 * Below 10 leaves Tea at 3 and drops Cake at 12, so the count falls from 2 to 1. The property is
 * written PRICE although the base declares it as price.
 */
const cheap = { property: 'PRICE', filter: 'LessThan', value: '10', 'clear all filters': true };

const sharedContracts = [
  sharedContract('HCMSBase', 'Cafe', { properties: { HCMSBaseId: 'B1', language: 'EN' } }),
];

/**
 * Home reads the base in four ways: single values, the current language, the number of items, and
 * the items themselves, for which the grid repeats the Dish label.
 */
const stored = experience(
  [
    scene('Home', [
      label('Title', external('Cafe', 'home/title'), 40),
      label('Story', external('Cafe', 'home/story'), 100),
      label('Language', external('Cafe', 'language'), 160),
      label('Count', external('Cafe', 'numberItems_menu'), 220),
      button('French', 40, externalAction('set_variant language', 'Cafe', { variation: 'FR' })),
      button('Cheap', 100, externalAction('add_filter menu', 'Cafe', cheap)),
      asset('Image', 'Flag', { properties: { source: external('Cafe', 'home/flag') } }),
      asset('AssetGrid', 'Menu', {
        width: 1200,
        height: 250,
        box: { y: 570 },
        ...dataFeed(external('Cafe', 'menu'), label('Dish', itemData('dish'), 0)),
      }),
    ]),
  ],
  { sharedContracts },
);

/** The texts but for the buttons', and the width of the picture. */
function readScreen(page: Page): Promise<unknown[]> {
  // Runs in the page. Sorting makes the result independent of the order in the document, so
  // expected lists must be sorted by character code too, with the width last. The width is 0 until
  // the picture has loaded and undefined without one, so callers poll.
  return page.evaluate(() => [
    ...[...document.querySelectorAll('korvel-text')]
      .map((node) => node.textContent.trim())
      .filter((shown) => !['French', 'Cheap'].includes(shown))
      .sort(),
    document.querySelector<HTMLImageElement>('korvel-image img')?.naturalWidth,
  ]);
}

const english = ['2', 'Cake', 'EN', 'Open since 1921', 'Tea', 'Welcome', 200];

it('shows a base to the author, on a player that nobody signed in', async ({
  page,
  play,
  cloud,
}) => {
  cloud.contentBases.publish('B1', cafe);
  await play(stored);
  await expect.poll(() => readScreen(page)).toEqual(english);
});

it.for(['browser', 'brightsign'] as const)(
  'shows a base that was synchronised once while its servers are gone, on a %s',
  async (platform, { signedInPage: page, cloud, touch, expectedErrors }) => {
    if (platform !== 'browser') await useDevice(page, platform);
    cloud.contentBases.publish('B1', cafe);
    // The story has no variants and stays as it is, while title, dishes, language and flag change.
    const french = ['2', 'Bienvenue', 'FR', 'Gâteau', 'Open since 1921', 'Thé', 150];
    const address = await playPublished(page, cloud, stored);
    await expect.poll(() => readScreen(page)).toEqual(english);
    // A complete screen does not yet mean that everything is stored, so the test waits for the log
    // to report the end of the synchronisation before it takes the servers away.
    await expect
      .poll(async () =>
        (await readLog(page)).some(({ args }) => /Sync completed/.test(args.join())),
      )
      .toBe(true);

    // Added only now, so that the first play, with its servers present, is not excused from these
    // errors.
    expectedErrors.push(
      /Failed to load resource|Failed to fetch|HCMS token|license\/refresh|settings/,
    );
    cloud.fail('refuse');
    // Loads the page anew, so what it shows from here on has to come from what the device kept.
    await page.goto(address);
    await expect.poll(() => readScreen(page)).toEqual(english);
    await touch.tap(page.getByText('French'));
    await expect.poll(() => readScreen(page)).toEqual(french);
    await touch.tap(page.getByText('Cheap'));
    await expect
      .poll(() => readScreen(page))
      .toEqual(['1', 'Bienvenue', 'FR', 'Open since 1921', 'Thé', 150]);
  },
);

it('shows each kind of file that one synchronisation has missed once the next has brought it', async ({
  signedInPage: page,
  cloud,
  touch,
  expectedErrors,
}) => {
  expectedErrors.push(
    /Failed to load resource|download|Media error|responded with 503|source not correct/,
  );
  // A key serves as property of the component, as name of the asset and as end of its source path,
  // so these must agree.
  const media = {
    picture: flag('red', 200),
    film: { fileName: 'colours.mp4', content: film },
    leaflet: { fileName: 'leaflet.pdf', content: createPdf(2) },
    gem: { fileName: 'gem.glb', content: await writeGem() },
  };
  const properties = { picture: 'image', film: 'video', leaflet: 'document', gem: 'model' };
  cloud.contentBases.publish('B1', { components: { home: { properties, values: media } } });
  cloud.contentBases.refreshSeconds = 1;
  // Only addresses with this part fail, so the base itself arrives while its four files do not.
  const endTrouble = cloud.fail({ status: 503 }, { only: '/media/files/' });
  const show = (type: string, name: string, x: number) =>
    asset(type, name, { box: { x }, properties: { source: external('Cafe', `home/${name}`) } });
  const sync = button('Sync', 160, externalAction('refresh', 'Cafe'));
  const items = [
    show('Image', 'picture', 150),
    show('Video', 'film', 500),
    show('Document', 'leaflet', 850),
    show('Html3DModel', 'gem', 1200),
    sync,
  ];
  await playPublished(page, cloud, experience([scene('Home', items)], { sharedContracts }));
  const signs = page.getByText("Can't find");
  // One sign for each of the four assets. Without this wait, the count of 0 at the end could be
  // met before anything had failed.
  await expect.poll(() => signs.count()).toBe(4);
  endTrouble();
  // Lets the second set in refreshSeconds pass before the button asks for the next
  // synchronisation.
  await page.waitForTimeout(1000);
  await touch.tap(page.getByText('Sync'));
  await expect.poll(() => signs.count()).toBe(0);
});

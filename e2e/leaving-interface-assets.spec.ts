/*
 * Leaves an experience while its interface assets are at work, three times over, and checks that
 * nothing stays open and no edit is lost. Each visit holds back answers, waits until timers,
 * serial port, relay and workbook are in use, exits, and only then lets the answers through. The
 * first visit publishes the experience and the others start it from the dashboard. Counts after
 * the third visit are compared with those after the second.
 */
import { readFileSync } from 'node:fs';
import { expect, onTestFinished } from 'vitest';
import { startRestService } from '../dev/rest-service/rest-service';
import {
  excelAsset,
  external,
  externalAction,
  interfaceAsset,
  interfaceAssets,
  restAsset,
  sharedContract,
} from '../dev/stored-interface-assets';
import { Census } from './support/census';
import { findButton, findCard } from './support/dashboard';
import { useDevice } from './support/device';
import { it } from './support/player';
import { playPublished } from './support/published';
import { action, experience, on, scene, text } from './support/stored';

const workbook = readFileSync(new URL('../src/testing/experiences/office.xlsx', import.meta.url));
/**
 * Split at white space, line break included. Each type also serves as the name of its asset, which
 * is how the actions below find "Chronometer" and "Countdown".
 */
const plainTypes = `Chronometer Clock Comparison Comparison3 Countdown MailService RandomFromList
  RandomNumeric ShoppingList SimpleCounter TextConcat TextManipulation Variable WhoAmI Zorvanet`;

function withEveryType(baseUrl: string) {
  // With an hour between refreshes, a timer is pending during each visit but does not come due
  // within the test's limit of three minutes.
  const properties = { automaticRefresh: true, refreshTime: '01:00:00' };
  const { parts, files } = interfaceAssets(
    ...plainTypes.split(/\s+/).map((type) => interfaceAsset(type, type)),
    interfaceAsset('Nexmosphere', 'Hub', { properties: { PortNameOtherPlatforms: 'USB0' } }),
    interfaceAsset('TwitterFeed', 'Feed', { properties: { tag: '#moon' } }),
    restAsset('Prices', { baseUrl, path: 'prices', response: { items: [''] } }, { properties }),
    excelAsset('Goods', 'Goods.xlsx', 'Goods'),
  );
  const sharedContracts = [
    sharedContract('HCMSBase', 'Cafe', { properties: { HCMSBaseId: 'B1' } }),
    sharedContract('Dravik', 'Data Tracking'),
  ];
  const start = on(
    'Entered',
    externalAction('openSerialPort', 'Hub'),
    externalAction('Start', 'Chronometer'),
    // From a full hour, so that the first second changes the minutes.
    externalAction('sethours', 'Countdown', { value: 1 }),
    externalAction('setseconds', 'Countdown', { value: 0 }),
    externalAction('Start', 'Countdown'),
  );
  // The row is added immediately before the exit, so the edit is still fresh when the experience
  // goes.
  const leave = on('Tapped', externalAction('AddRow', 'Goods', { Name: 'Pear' }), action('Exit'));
  const items = [
    text('Rows', { box: { y: 100 }, properties: { text: external('Goods', 'RowCount') } }),
    text('Minutes', { box: { y: 200 }, properties: { text: external('Countdown', 'minutes') } }),
    text('Leave', { attachments: [leave] }),
  ];
  const home = scene('Home', items, { attachments: [start] });
  return {
    stored: experience([home], { ...parts, sharedContracts, id: 'shop-1' }),
    files: { ...files, 'Goods.xlsx': workbook },
  };
}

it(
  'leaves nothing and loses no edit when assets of every type are left in the middle of their work',
  { timeout: 180_000 },
  async ({ signedInPage: page, cloud, touch }) => {
    const device = await useDevice(page, 'brightsign');
    const census = await Census.of(page);
    const service = await startRestService();
    onTestFinished(service.close);
    const { stored, files } = withEveryType(service.address);
    // Counts over the whole test, not per visit, which is why the expected numbers below equal the
    // number of visits.
    const countCalls = (name: string) => device.calls.filter(([call]) => call === name).length;
    let visits = 0;

    const visit = async (enter: () => Promise<unknown>) => {
      // Raises the number of visits before anything else, and the checks further down depend on
      // the new value. The changed title makes the published content differ each time.
      const home = { properties: { title: 'text' }, values: { title: `Visit ${++visits}` } };
      cloud.contentBases.publish('B1', { components: { home } });
      cloud.fail('hold', { only: /-Element|whoami|tweets/ });
      // Has to be set before the experience starts, or its first request would be answered at
      // once. The promise gives the function that sends the answer.
      const request = service.holdNext();
      await enter();
      const answer = await request;
      // The workbook shows 4 rows at the first visit and one more at each later one. A 5 at the
      // second visit proves that the row added on leaving was kept.
      await page.getByText(String(3 + visits), { exact: true }).waitFor();
      // The countdown starts at one full hour, so after the first second its minutes read 59.
      await page.getByText('59').waitFor();
      await expect
        .poll(() => [countCalls('serial.open'), cloud.relay.devices.length])
        .toEqual([visits, 1]);
      await expect.poll(() => cloud.requestsTo('-Element.json')).toHaveLength(visits);

      // A trial click only waits until the text can be clicked and does not click it. The real
      // touch follows.
      await page.getByText('Leave').click({ trial: true });
      await touch.tap(page.getByText('Leave'));
      await findCard(page, 'XP').waitFor();
      await expect
        .poll(() => [countCalls('serial.close'), cloud.relay.devices.length])
        .toEqual([visits, 0]);
      // The answer arrives when the assets that asked for it have been left, so late answers are
      // part of what is tested.
      answer();
      cloud.recover();
    };
    const playAgain = async () => {
      await findCard(page, 'XP').tap();
      await findButton(page, 'Play').tap();
    };

    await visit(() => playPublished(page, cloud, stored, files));
    await visit(playAgain);
    // Two visits come first, so that both ways of entering have been used and whatever is loaded
    // only once is already in the count.
    const before = await census.count();
    await visit(playAgain);
    // Takes a new census at each poll, since some things may go a little later. It lists names
    // with both numbers, to make a failure readable.
    const listGrowth = async () =>
      Object.entries(await census.count())
        .filter(([name, count]) => count > before[name])
        .map(([name, count]) => `${name}: ${before[name]} to ${count}`);
    await expect.poll(listGrowth).toEqual([]);
  },
);

/*
 * Plays published experiences on a signed-in page against a test cloud and checks what their
 * interface assets exchange with it: relay messages, mail with attachments, and usage records. The
 * small builders at the top make stored actions that write into the one text Status, so that an
 * event inside the player becomes text on screen that a test can wait for. A test arranges the
 * cloud, publishes and plays, acts by touch or through the cloud's handles, and then compares what
 * the cloud received or the page recorded.
 */
import { readFileSync } from 'node:fs';
import { read, utils } from '@e965/xlsx';
import { expect } from 'vitest';
import { demoAccount } from '../dev/cloud/services/accounts';
import { dataFolders } from '../dev/devices/device';
import { reference } from '../dev/stored';
import {
  excelAsset,
  external,
  externalAction,
  interfaceAsset,
  interfaceAssets,
  sharedContract,
} from '../dev/stored-interface-assets';
import type { StoredAction } from '../src/loading/conversion/stored-experience';
import { useDevice } from './support/device';
import { readTable } from './support/log';
import { it } from './support/player';
import { playPublished } from './support/published';
import { action, asset, experience, on, scene, text } from './support/stored';

const status = text('Status', { box: { y: 100 } });
/**
 * The target path is fixed, so an experience that uses this action needs a scene named Home that
 * holds the status text.
 */
const show = (value: string) => action('SetText', 'Home/Layer/Status', { Text: value });
/**
 * The two keys after the spread win over those of show(''), so no fixed value competes with the
 * trigger argument that is bound to Text.
 */
const showArgument = (argumentName: string): StoredAction => ({
  ...show(''),
  serviceValueParameter: [],
  serviceArgumentParameter: [{ paramName: 'Text', argumentName }],
});
/**
 * The actions run from one Tapped trigger in the order given, which matters where a later action
 * depends on an earlier one.
 */
const button = (name: string, y: number, ...actions: StoredAction[]) =>
  text(name, { box: { y }, attachments: [on('Tapped', ...actions)] });

/**
 * Three triggers share one text, so an event replaces what the last one wrote. The tests read the
 * state of the connection from this: found, lost, or the message that came in last.
 */
const relay = interfaceAssets(
  interfaceAsset('Zorvanet', 'Relay', {
    attachments: [
      on('connected', show('found')),
      on('disconnected', show('lost')),
      on('externalMsgReceived', showArgument('parameter1')),
    ],
  }),
);
const listener = experience(
  [scene('Home', [status, button('Leave', 300, action('Exit'))])],
  relay.parts,
);

it.for(['websocket', 'polling'])(
  'takes messages from the relay by %s, also after a restart of the server',
  async (transport, { signedInPage: page, cloud, expectedErrors }) => {
    expectedErrors.push(/socket\.io/);
    // Set before the experience plays, so that the first connection already has to use the
    // transport under test.
    cloud.sockets.offersPollingOnly = transport === 'polling';
    await playPublished(page, cloud, listener);
    await page.getByText('found').waitFor();
    // An array must match in length too, so this also proves that exactly one device has
    // registered.
    expect(cloud.relay.devices).toMatchObject([
      { applicationName: 'Player', experienceId: 'xp', customerEmail: demoAccount.email },
    ]);
    await cloud.relay.ping();
    cloud.relay.send('show', 'Gate 7');
    await page.getByText('Gate 7').waitFor();

    // The call returns the function that ends the failure. The test has to see 'lost' before
    // calling it, or a 'found' left from the first connection would satisfy the wait that follows.
    const start = cloud.fail('refuse', { only: 'relay' });
    await page.getByText('lost').waitFor();
    start();
    await page.getByText('found').waitFor();
    cloud.relay.send('show', 'Gate 9');
    await page.getByText('Gate 9').waitFor();
  },
);

it('renews its relay credentials, drops what is no message, and hangs up at the end', async ({
  signedInPage: page,
  cloud,
  touch,
}) => {
  // Set before playing, so that the first credentials already have the short lifetime and are
  // renewed within the test.
  cloud.tokens.lifetimes.relay = 11;
  await playPublished(page, cloud, listener);
  await page.getByText('found').waitFor();
  const readKeys = () => cloud.relay.devices[0]['encryptedCredentialKeys'];
  const first = readKeys();
  cloud.relay.send('show', 'Gate 7');
  // Nothing at all, an empty text, broken JSON, and valid JSON that is null, a string or an array.
  // One that reached externalMsgReceived would write over Gate 7 in the status.
  for (const payload of [undefined, '', '{', 'null', '"text"', '[]'])
    cloud.relay.sendPayload(payload);
  // Waiting for new keys also gives the payloads above time to arrive, so the look at Gate 7 does
  // not come too early.
  await expect.poll(readKeys).not.toBe(first);
  expect(await page.getByText('Gate 7').isVisible()).toBe(true);

  await touch.tap(page.getByText('Leave'));
  await expect.poll(() => cloud.relay.devices).toEqual([]);
});

it.for(['browser', 'brightsign'] as const)(
  'mails a picture, and a workbook that the same touch has edited, from a %s',
  async (platform, { signedInPage: page, cloud, touch }) => {
    // Stays undefined for the browser, which skips the comparison with the disk at the end.
    const device = platform === 'browser' ? undefined : await useDevice(page, platform);
    const picture = readFileSync(new URL('../public/assets/logo-white.png', import.meta.url));
    const workbook = readFileSync(
      new URL('../src/testing/experiences/office.xlsx', import.meta.url),
    );
    // The count shows 2 once both files are queued. A failure writes its message where 'sent' is
    // awaited, so the reason can be read on screen.
    const attachments = [
      on('ItemIsAdded', show(external('Mail', 'itemsCount'))),
      on('MailSent', show('sent')),
      on('MailFailure', showArgument('errorMessage')),
    ];
    const { parts, files } = interfaceAssets(
      excelAsset('Goods', 'Goods.xlsx', 'Goods'),
      interfaceAsset('MailService', 'Mail', { attachments }),
    );
    const attach = (data: string) => externalAction('AddItemToSharingQueue', 'Mail', { data });
    // The workbook is queued by Attach, before Order adds the row. The mail can therefore hold the
    // new row only if the file is read after the edit, and AddRow has to stand before Send within
    // the same touch.
    const home = scene('Home', [
      status,
      asset('Image', 'Logo', { box: { x: 200 }, properties: { source: 'player://data/logo.png' } }),
      text('Rows', { box: { x: 1100 }, properties: { text: external('Goods', 'Rows/[1]/Name') } }),
      button('Attach', 300, attach('player://data/logo.png'), attach(external('Goods', 'source'))),
      button(
        'Order',
        500,
        externalAction('AddRow', 'Goods', { Name: 'Tarte à l’orange' }),
        externalAction('Send', 'Mail', {
          To: 'ann@shop.example',
          Subject: 'Order',
          Body: 'Thanks',
        }),
      ),
    ]);
    const allFiles = { ...files, 'logo.png': picture, 'Goods.xlsx': workbook };
    // Paths on a disk are cut after the identifier, and "xp" is found in "experiences" too.
    await playPublished(page, cloud, experience([home], { ...parts, id: 'shop-1' }), allFiles);
    // This name comes out of the workbook through the text Rows, so seeing it means that the
    // workbook is loaded before it is attached and edited.
    await page.getByText('Crème brûlée').waitFor();
    await touch.tap(page.getByText('Attach'));
    await page.getByText('2', { exact: true }).waitFor();
    await touch.tap(page.getByText('Order'));
    await page.getByText('sent').waitFor();

    const [{ fields, body, attachments: received }] = cloud.mail.sent;
    // The names are expected in the order of queueing, and the indices 0 and 1 below rely on that.
    expect([fields['to'], body, ...received.map(({ name }) => name)]).toEqual([
      'ann@shop.example',
      'Thanks',
      'logo.png',
      'Goods.xlsx',
    ]);
    expect(Buffer.from(await received[0].arrayBuffer()).equals(picture)).toBe(true);
    const edited = Buffer.from(await received[1].arrayBuffer());
    // A device has the edited workbook on its disk, and the mailed bytes must equal that very
    // file.
    if (device) {
      const path = `${dataFolders.brightsign}/experiences/shop-1/Files/Goods.xlsx`;
      expect(edited.equals(readFileSync(device.disk.locate(path)))).toBe(true);
    }
    const { Goods } = read(edited).Sheets;
    expect(utils.sheet_to_json(Goods).at(-1)).toMatchObject({ Name: 'Tarte à l’orange' });
  },
);

it('keeps usage records for the next upload', async ({ signedInPage: page, cloud, touch }) => {
  const like = externalAction('Send', 'Data Tracking', {
    EventName: 'Liked',
    What: reference('Home/Layer/Status', 'View/Text'),
  });
  const sharedContracts = [sharedContract('Dravik', 'Data Tracking')];
  const home = scene('Home', [status, button('Like', 300, like)]);
  await playPublished(page, cloud, experience([home], { sharedContracts }));
  await touch.tap(page.getByText('Like'));
  // Length and order count here: the start is recorded without an action of the experience, and
  // the tap adds the second row, with the text that the reference to Status yields.
  await expect
    .poll(() => readTable(page, 'Analytics', 'datapoints'))
    .toMatchObject([
      { EventName: 'ExperienceStarted', ExperienceName: 'XP', SceneName: 'Home' },
      { EventName: 'Liked', What: 'Status', Application: 'Player' },
    ]);
});

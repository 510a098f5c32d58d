/*
 * Builds a plug-in, lets an experience use it as a ticket machine with room for three, and follows
 * the texts on the screen. One address serves both ways: as the target of the action and, with a
 * property name added, as the source of a text.
 */
import { expect } from 'vitest';
import { buildPlugin } from '../dev/plug-in/build';
import { it } from './support/player';
import { action, experience, goTo, on, scene, text } from './support/stored';

const machine = 'player://externals/Tickets/';

const take = { ...action('take', undefined, { count: '2' }), target: machine };
const counter = experience(
  [
    scene('Counter', [
      text('Number', { box: { y: 200 }, properties: { text: `${machine}lastTicket` } }),
      text('Two tickets', { attachments: [on('Tapped', take)] }),
    ]),
    scene('Closed', [text('Sold out')]),
  ],
  {
    externalAssets: [
      {
        name: 'Tickets',
        externalAssetName: 'TicketMachine',
        descriptorPath: {
          defaultValue: 'player://data/InterfaceAssets/TicketMachine/TicketMachine.kvd',
        },
        properties: [{ name: 'capacity', value: '3' }],
        attachments: [on('SoldOut', goTo('Closed'))],
      },
    ],
  },
);

it("shows a plug-in's property, calls its action and hears its trigger", async ({
  page,
  play,
  touch,
}) => {
  const shown = async () => (await page.locator('korvel-text').allInnerTexts()).join();
  await play(counter, await buildPlugin());
  await expect.poll(shown).toBe('0,Two tickets');
  await touch.tap(page.getByText('Two tickets'));
  await expect.poll(shown).toBe('2,Two tickets');
  // The first tap took two of three tickets. This one asks for two more, and the trigger for sold
  // out leads to the other scene.
  await touch.tap(page.getByText('Two tickets'));
  await expect.poll(shown).toBe('Sold out');
});

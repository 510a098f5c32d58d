/*
 * Plays interface assets that count, tell the time and join texts, and binds what they put out to
 * texts on the screen. Buttons act on them by their stored names. The second test also reads which
 * scripts the browser fetches, first for an experience without such assets and then for one with a
 * clock and a text.
 */
import { expect } from 'vitest';
import {
  external,
  externalAction,
  interfaceAsset,
  interfaceAssets,
} from '../dev/stored-interface-assets';
import { it } from './support/player';
import { watchScripts } from './support/scripts';
import { action, asset, experience, on, scene, text } from './support/stored';

it('counts the touches of a visitor, under the stored names', async ({ page, play, touch }) => {
  // Subtracting 5 from 3 would give -2, which is coerced to the minimum of 1. The change then sets
  // the note through the attachment.
  const { parts } = interfaceAssets(
    interfaceAsset('SimpleCounter', 'Tickets', {
      properties: { coerceValue: true, minValue: 1, initialValue: 3 },
      attachments: [on('CountChanged', action('setText', 'Home/Layer/Note', { text: 'Changed' }))],
    }),
  );
  const items = [
    text('Count', { box: { y: 100 }, properties: { text: external('Tickets', 'Count') } }),
    text('Note', { box: { y: 200 } }),
    asset('Button', 'Fewer', {
      attachments: [on('Released', externalAction('substract', 'Tickets', { value: '5' }))],
    }),
  ];
  await play(experience([scene('Home', items)], parts));
  // Returns the polling assertion, so each caller adds the matcher and waits for it.
  const shown = () => expect.poll(() => page.locator('korvel-text').allInnerTexts());
  await shown().toEqual(['3', 'Note']);

  await touch.tap(page.locator('korvel-button'));
  await shown().toEqual(['1', 'Changed']);
});

it('loads no interface asset without need, and for a clock and a text only their own code', async ({
  page,
  play,
  touch,
}) => {
  // Set up before the first play, so that no script is missed. Each reading gives what has come
  // since the one before, which separates the two experiences.
  const readNewScripts = await watchScripts(page);
  await play(experience([scene('Home', [text('Plain')])]));
  const plain = await readNewScripts();
  // Without any script seen, the search for the marks below would pass without proving anything.
  expect(plain.length).toBeGreaterThan(0);
  expect(plain.join().match(/Count changes|Seconds in degrees|Refresh datas/)).toBeNull();

  // The clock's year goes into the second input and the button fills the first with "Year ". UTC
  // makes the result agree with getUTCFullYear, whatever the zone of the machine.
  const { parts } = interfaceAssets(
    interfaceAsset('Clock', 'Clock', { properties: { Timezone: 'UTC' } }),
    interfaceAsset('TextConcat', 'Line', { properties: { inputB: external('Clock', 'year') } }),
  );
  const items = [
    text('Year', { box: { y: 100 }, properties: { text: external('Line', 'output') } }),
    asset('Button', 'Explain', {
      attachments: [on('Released', externalAction('setinputA', 'Line', { value: 'Year ' }))],
    }),
  ];
  await play(experience([scene('Home', items)], parts));
  await touch.tap(page.locator('korvel-button'));
  await expect
    .poll(() => page.locator('korvel-text').innerText())
    .toBe(`Year ${new Date().getUTCFullYear()}`);
  const added = await readNewScripts();
  // The button's code is among it; the XML and workbook libraries are each larger than this.
  expect(added.join().length).toBeLessThan(30_000);
});

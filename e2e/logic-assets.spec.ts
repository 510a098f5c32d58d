import { expect } from 'vitest';
import {
  external,
  externalAction,
  interfaceAsset,
  interfaceAssets,
} from '../dev/stored-interface-assets';
import { it } from './support/player';
import { action, asset, experience, on, scene, text } from './support/stored';

it('counts the touches of a visitor, under the stored names', async ({ page, play, touch }) => {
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
  const shown = () => expect.poll(() => page.locator('korvel-text').allInnerTexts());
  await shown().toEqual(['3', 'Note']);

  await touch.tap(page.locator('korvel-button'));
  await shown().toEqual(['1', 'Changed']);
});

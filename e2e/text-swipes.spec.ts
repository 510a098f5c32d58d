/*
 * Swipes with the mouse over two texts, one that listens for gestures and one that does not. The
 * first must count each swipe and let nothing be selected; the second must still let its words be
 * selected. The swipes go through the browser's own input, so that selection works as it does for
 * a person.
 */
import { expect } from 'vitest';
import {
  external,
  externalAction,
  interfaceAsset,
  interfaceAssets,
} from '../dev/stored-interface-assets';
import { it } from './support/player';
import { asset, experience, on, scene, text } from './support/stored';

it.for(['Text', 'RichText'])(
  'hears every swipe of the mouse over a %s, and leaves others selectable',
  async (type, { page, play }) => {
    const { parts } = interfaceAssets(interfaceAsset('SimpleCounter', 'Swipes'));
    // Only the height on the page is given; the rest comes from the asset's defaults, which span
    // 440 to 840 across. The swipe from 460 to 780 stays within that.
    const words = (y: number) => ({
      container: 'Static',
      box: { y },
      properties: { text: 'Words that a mouse could select '.repeat(12) },
    });
    const attachments = [on('GestureDetected', externalAction('addOne', 'Swipes'))];
    const items = [
      text('Count', { box: { y: 100 }, properties: { text: external('Swipes', 'Count') } }),
      asset(type, 'Swiped', { ...words(300), attachments }),
      asset(type, 'Plain', words(500)),
    ];
    await play(experience([scene('Home', items)], parts));
    const input = await page.context().newCDPSession(page);
    // Sent at once, so that they are as quick as a swipe on a busy machine too.
    const swipe = (y: number) =>
      Promise.all(
        (['mousePressed', 'mouseMoved', 'mouseMoved', 'mouseMoved', 'mouseReleased'] as const).map(
          (type, step) =>
            input.send('Input.dispatchMouseEvent', {
              type,
              x: 460 + step * 80,
              y,
              button: 'left',
              clickCount: 1,
            }),
        ),
      );
    const selection = () => page.evaluate(() => String(getSelection()));

    // Waits for each count before the next swipe, so a missed one cannot be made up for by
    // another.
    for (const count of ['1', '2', '3']) {
      await swipe(260);
      await expect.poll(() => page.locator('korvel-text').first().innerText()).toBe(count);
    }
    // Checked before the plain text is swiped, which does leave a selection.
    expect(await selection()).toBe('');
    await swipe(460);
    await expect.poll(selection).not.toBe('');
  },
);

/*
 * Drives items on a pinboard with real touch and mouse input and checks where they end up or
 * whether they vanish. A helper places a card of 300 by 200 around a middle point, and another
 * reads the drawn middle and size back, so the numbers in a test can be compared directly.
 */
import type { Locator } from 'playwright-core';
import { expect } from 'vitest';
import { it } from './support/player';
import { action, experience, on, scene, text } from './support/stored';

function card(name: string, x: number, y: number, container: string, parts: object = {}) {
  // The parts come last and replace whole properties: a box given there drops x and y instead of
  // being merged with them.
  return text(name, { width: 300, height: 200, box: { x, y }, container, ...parts });
}

/** The middle and the size of what is drawn, to ten pixels. */
const placeOf = (item: Locator) => async () => {
  // The box is the upright rectangle around the drawn item, so a quarter turn shows as width and
  // height changing places.
  const { x, y, width, height } = (await item.boundingBox())!;
  return [x + width / 2, y + height / 2, width, height].map((n) => Math.round(n / 10) * 10);
};

it('lets fingers and the mouse move, turn and resize an item', async ({ page, play, touch }) => {
  await play(
    experience([
      scene('Home', [card('Photo', 300, 300, 'Default'), card('Other', 800, 400, 'Default')]),
    ]),
  );
  const place = placeOf(page.locator('korvel-text', { hasText: 'Photo' }));
  await touch.drag({ x: 300, y: 300 }, { x: 600, y: 360 });
  await expect.poll(place).toEqual([600, 360, 300, 200]);

  // The fingers start 100 pixels apart on a level line and end 200 apart on an upright one, around
  // the same middle. That doubles 300 by 200 to 600 by 400 and turns it by a quarter, which leaves
  // 400 by 600 at 600, 360.
  await touch.press({ x: 550, y: 360 }, 0);
  await touch.press({ x: 650, y: 360 }, 1);
  await touch.move({ x: 600, y: 260 }, 0);
  await touch.move({ x: 600, y: 460 }, 1);
  await touch.release(0);
  await touch.release(1);
  await expect.poll(place).toEqual([600, 360, 400, 600]);

  // It has come to lie over the other one.
  await page.mouse.move(750, 400);
  // This point lies within both items, so the drag moves the photo by 300 to the left only if the
  // photo is on top.
  await page.mouse.down();
  await page.mouse.move(450, 400, { steps: 5 });
  await page.mouse.up();
  await expect.poll(place).toEqual([300, 360, 400, 600]);
});

it('acts on an item that is dropped on its target', async ({ page, play, touch }) => {
  const isBin = {
    operator: 'Equal' as never,
    leftOperand: { argumentParameter: { argumentName: 'DropTarget' } },
    rightOperand: { valueParameter: { value: 'player://visuals/XP/Home/Layer/Bin/' } },
  };
  const { eventTrigger } = on('DroppedOver', action('Hide', 'Home/Layer/Paper'));
  const attachments = [
    { eventTrigger: { ...eventTrigger, conditions: { comparisonCondition: [isBin] } } },
  ];
  const paper = card('Paper', 300, 300, 'Default', { attachments });
  await play(experience([scene('Home', [paper, card('Bin', 1000, 300, 'Static')])]));
  const item = page.locator('korvel-text', { hasText: 'Paper' });
  // A drop beside the bin comes first: it has to move the paper without hiding it, which shows
  // that the condition on the target counts.
  await touch.drag(item, { x: 500, y: 500 });
  await expect.poll(placeOf(item)).toEqual([500, 500, 300, 200]);
  await touch.drag(item, { x: 1000, y: 300 });
  await item.waitFor({ state: 'hidden' });
});

it('pins and closes an item by its bar', async ({ page, play, touch }) => {
  const box = { x: 400, y: 300, showCloseButton: true };
  await play(experience([scene('Home', [card('Note', 0, 0, 'Pin', { box })])]));
  const item = page.locator('korvel-text');
  await page.locator('korvel-display').waitFor({ state: 'attached' });
  await touch.tap(item);
  await expect.poll(placeOf(item)).toEqual([400, 300, 300, 200]);
  await touch.tap(page.getByRole('button', { name: 'Pin' }));
  // The drag has to wait until the pin has taken hold, or it could still move the item.
  await page.getByRole('button', { pressed: true }).waitFor();
  await touch.drag(item, { x: 800, y: 300 });
  expect(await placeOf(item)()).toEqual([400, 300, 300, 200]);
  await touch.tap(page.getByRole('button', { name: 'Close' }));
  await item.waitFor({ state: 'hidden' });
});

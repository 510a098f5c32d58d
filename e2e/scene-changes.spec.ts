/*
 * Changes 200 times between two rooms, one with automatic reset and one without, and expects the
 * census to be the same as after the first two changes. A round by touch comes first and last, and
 * 196 changes by key lie between them: 2 + 196 + 2. Each of these parts starts and ends in the
 * room Unloaded, on which the fixed order of the expected names relies.
 */
import { expect } from 'vitest';
import { Census } from './support/census';
import { it } from './support/player';
import { action, asset, experience, goTo, on, scene, text } from './support/stored';

const picture = 'player://data/dot.svg';
const files = { 'dot.svg': '<svg xmlns="http://www.w3.org/2000/svg" width="16" height="9"/>' };

/** Its timers are still waiting whenever it is left. */
function room(name: string, next: string, { isKept }: { isKept: boolean }) {
  // The kept room is left by a cross-fade of 0.02, the other without a transition of its own, so
  // both ways are run through.
  const leave = goTo(next, isKept ? { crossFadeTransition: { duration: 0.02 } } : undefined);
  const actions = [action('changeText', `${name}/Layer/${name}`, { text: 'Too late' })];
  const timers = [
    { timerTrigger: { interval: 600, numberOfTicks: 5, actions } },
    { inactivityTrigger: { timeoutInSeconds: 600, repeatTimer: true, actions } },
  ];
  const fixed = (y: number) => ({ container: 'Static', box: { y } });
  const echo = text('Echo', {
    properties: {
      text: `player://visuals/XP/${name}/Layer/${name}/View/Text`,
      isAdaptFontSize: true,
    },
    attachments: [on('Tapped', leave)],
  });
  const items = [
    text(name, { ...fixed(50), attachments: timers }),
    asset('Group', 'Group', { ...fixed(150), itemList: [echo] }),
    asset('ToggleButton', 'Toggle', fixed(250)),
    asset('Image', 'Movable', {
      container: 'Default',
      box: { x: 200, y: 500 },
      properties: { source: picture },
    }),
    asset('Button', 'Door', { ...fixed(650), attachments: [on('Released', leave)] }),
  ];
  return scene(name, items, {
    autoReset: !isKept,
    attachments: [on('KeyPressed', leave), ...timers],
  });
}

it('is after 200 scene changes as after two', async ({ page, play, touch }) => {
  const census = await Census.of(page);
  const rooms = [
    room('Unloaded', 'Kept', { isKept: false }),
    room('Kept', 'Unloaded', { isKept: true }),
  ];
  await play(experience(rooms, { resources: [{ type: 'uri', defaultValue: picture }] }), files);

  const visitBoth = async () => {
    for (const next of ['Kept', 'Unloaded']) {
      const movable = page.locator('korvel-image');
      const { x = 0 } = (await movable.boundingBox()) ?? {};
      await touch.drag(movable, { x: x + 300, y: 500 });
      await expect.poll(async () => (await movable.boundingBox())?.x).toBeGreaterThan(x + 50);
      await touch.tap(page.locator('korvel-button'));
      // The second text echoes the first through its reference, so seeing the name twice shows
      // that the room and its binding are in place.
      await expect.poll(() => page.locator('korvel-text').allInnerTexts()).toEqual([next, next]);
    }
  };

  await visitBoth();
  const early = await census.count();
  // A count of 0 would match itself at the end and prove nothing.
  expect(Object.values(early)).not.toContain(0);

  await page.evaluate(async () => {
    const read = () =>
      String([...document.querySelectorAll('korvel-text')].map((text) => text.textContent));
    for (let change = 0; change < 196; change++) {
      const next = change % 2 === 0 ? 'Kept' : 'Unloaded';
      window.dispatchEvent(new KeyboardEvent('keydown', { key: 'a', code: 'KeyA' }));
      // Waits frame by frame for both texts, so that the next key meets the room this one led to.
      while (read() !== String([next, next])) await new Promise(requestAnimationFrame);
    }
  });
  await visitBoth();
  expect(await census.count()).toEqual(early);
});

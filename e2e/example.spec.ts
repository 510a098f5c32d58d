import { expect } from 'vitest';
import { it } from './support/player';

const example = new URL('../dev/example/', import.meta.url);

it('plays the example: a touch leads inside, and another back home', async ({
  page,
  play,
  touch,
}) => {
  const shown = () => page.locator('korvel-scene').allInnerTexts();
  await play(example);
  await touch.tap(page.getByText('Touch here to begin'));
  await expect.poll(shown).toEqual([expect.stringContaining('This is the second scene')]);
  await touch.tap(page.getByText('Touch here to go back'));
  await expect.poll(shown).toEqual([expect.stringContaining('Welcome')]);
});

/*
 * Walks a toggle button through its states and compares the picture files shown, then clears one
 * picture.
 */
import { shownPicture } from '../../../testing/shown-picture';
import { TestScreen } from '../../../testing/test-screen';
import type { ImageToggleButton } from './image-toggle-button';
import './image-toggle-button-component';

it('has a shipped picture for each state, which can be taken away', async () => {
  const screen = TestScreen.open();
  const button = await screen.show<ImageToggleButton>({ type: 'ImageToggleButton' });
  const finger = screen.visitor.finger();
  const press = () => finger.press(screen.viewOf(button));
  const release = () => finger.release();
  const shown = [];
  // The first press shows the unchecked pressed picture and its release the checked one, which
  // survives remade views; the second press and release lead back to the start. The state
  // therefore flips on release, not on press.
  for (const step of [press, release, () => screen.remakeViews(), press, release]) {
    await step();
    shown.push(await shownPicture(screen));
  }
  expect(shown).toEqual(
    ['pressed', 'checked', 'checked', 'checked-pressed', 'released'].map(
      (state) => `toggle-button-${state}.png`,
    ),
  );
  expect(screen.find('img').getBoundingClientRect()).toMatchObject({ x: 0, y: 0, width: 300 });
  // The button is unchecked and at rest here, so this is the picture in use.
  button.releasedUncheckedImage = '';
  expect(await shownPicture(screen)).toBe('');
});

/*
 * Checks an image's size and fitting in a scaled screen, and what is shown as its source changes
 * between missing, valid and empty.
 */
import { shownPicture } from '../../../testing/shown-picture';
import { TestScreen } from '../../../testing/test-screen';
import type { Image } from './image';
import './image-component';

const source = 'assets/defaultAssets/DefaultImage.png';

it('fills its box as it is told to, in every view', async () => {
  const screen = TestScreen.open({ scale: 0.5 });
  await screen.show({ type: 'Image', properties: { source, fillBehavior: 'Fill' }, container: {} });
  expect(await shownPicture(screen)).toBe('DefaultImage.png');
  await screen.remakeViews();
  expect(await shownPicture(screen)).toBe('DefaultImage.png');
  // The default box of 300 by 300 is halved by the screen scale of 0.5.
  expect(screen.find('img').getBoundingClientRect()).toMatchObject({
    x: 0,
    y: 0,
    width: 150,
    height: 150,
  });
  // The element's 'Fill' means covering the box, which CSS calls cover and not fill.
  expect(screen.find('img').style.objectFit).toBe('cover');
});

it('says that its file is missing, and shows nothing without a source', async () => {
  const screen = TestScreen.open();
  const image = await screen.show<Image>({ type: 'Image', name: 'Logo' });
  expect(await shownPicture(screen)).toBe('');
  // The order matters: a valid source must replace the error message, and an empty one must then
  // remove the picture.
  for (const [next, shown] of [
    ['assets/gone.png', "Can't find Logo"],
    [source, 'DefaultImage.png'],
    ['', ''],
  ]) {
    image.changeSource(next);
    expect(await shownPicture(screen)).toBe(shown);
  }
});

/*
 * Covers which picture an image button shows at rest and under a finger, and what happens when its
 * released picture is set to something empty.
 */
import { Resource } from '../../../core/resources/resource';
import { shownPicture } from '../../../testing/shown-picture';
import { TestScreen } from '../../../testing/test-screen';
import type { ImageButton } from './image-button';
import './image-button-component';

const releasedImage = 'assets/defaultAssets/DefaultImage.png';

// The three cases are a picture that exists, one that cannot be loaded, where a message with the
// element's name appears, and none at all, where the released picture stays.
it.each([
  ['assets/defaultAssets/DefaultFullGauge.png', 'DefaultFullGauge.png'],
  ['assets/gone.png', "Can't find Next"],
  ['', 'DefaultImage.png'],
])('shows "%s" while it is pressed', async (pressedImage, shown) => {
  const screen = TestScreen.open();
  await screen.show({
    type: 'ImageButton',
    name: 'Next',
    properties: { releasedImage, pressedImage },
  });
  // Remaking the views first shows that the press also works on a rebuilt view.
  await screen.remakeViews();
  expect([await shownPicture(screen), screen.page.textContent]).toEqual(['DefaultImage.png', '']);
  const finger = screen.visitor.finger();
  await finger.press(screen.find('#image-button'));
  expect(await shownPicture(screen)).toBe(shown);
  await finger.release();
  expect(await shownPicture(screen)).toBe('DefaultImage.png');
});

it('keeps its picture when it is given an empty one', async () => {
  const screen = TestScreen.open();
  const button = await screen.show<ImageButton>({
    type: 'ImageButton',
    properties: { releasedImage },
  });
  // An empty string, other falsy values and a resource with an empty address all count as empty,
  // and each leaves the earlier picture in place.
  for (const empty of ['', null, false, 0, new Resource('')]) {
    Object.assign(button, { releasedImage: empty });
    expect(button.releasedImage).toBe(releasedImage);
  }
});

/*
 * Sets one style property at a time and reads back the text that the root element received. The
 * cases cover flags, a number, plain text and colours, and the built-in style that replaces the
 * checked colour.
 */
import { BUTTON_BOX_SHADOW, BUTTON_BUMPY } from './button-style';
import { StyleService } from './style-service';

afterEach(() => {
  // `setStyle` leaves its properties on the root element, which all cases share.
  document.documentElement.removeAttribute('style');
});

function apply(styleName: string, name: string, value: string | number | boolean): string {
  // The fill colour has its alpha first: 80 is 128 of 255, about 0.5, and 10, 20, 30 are 16, 32,
  // 48. That gives the last case its `rgba(16, 32, 48, 0.5)`.
  const properties = { '--display-buttons-fill-color': '#80102030', [name]: value };
  new StyleService().setStyle({ name: styleName, properties });
  return document.documentElement.style.getPropertyValue(name);
}

it.each([
  ['own-style', '--display-buttons-flat', true, 'none'],
  ['own-style', '--display-buttons-flat', false, BUTTON_BUMPY],
  ['own-style', '--display-buttons-shadow', true, BUTTON_BOX_SHADOW],
  ['own-style', '--display-buttons-shadow', false, 'none'],
  ['own-style', '--display-buttons-radius', 0, '0'],
  ['own-style', '--close-icon', 'url(close.svg)', 'url(close.svg)'],
  ['own-style', '--display-buttons-checked-color', '#FF0000', 'rgba(255, 0, 0, 1)'],
  ['korvel-white-style', '--display-buttons-checked-color', '#FF0000', 'rgba(16, 32, 48, 0.5)'],
])('%s gives %s %s as %s', (styleName, name, value, text) => {
  expect(apply(styleName, name, value)).toBe(text);
});

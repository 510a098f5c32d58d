/*
 * Shows a button at twice the normal size, in a view made anew from the existing model, then
 * presses and releases it.
 */
import { TestScreen } from '../../../testing/test-screen';
import './button-component';

it('has round corners, its text in the middle, and a veil while it is pressed', async () => {
  const screen = TestScreen.open({ scale: 2 });
  await screen.show({ type: 'Button', properties: { textMargin: 10 }, container: { height: 100 } });
  await screen.remakeViews();
  const { borderRadius, borderWidth } = getComputedStyle(screen.find('button'));
  // The default radius of 10 is doubled by the scale.
  expect([borderRadius, borderWidth, screen.page.textContent]).toEqual(['20px', '2px', 'Text']);
  const { x, y, width, height } = screen.find('.textContainer > .text').getBoundingClientRect();
  // The container's height of 100 takes 200 pixels, so its middle is at 100.
  expect([x + width / 2, y + height / 2].map(Math.round)).toEqual([300, 100]);

  const veils = () => screen.findAll('button > .mask').map((veil) => veil.style.background);
  const finger = screen.visitor.finger();
  await finger.press(screen.find('button'));
  expect(veils()).toEqual(['rgba(0, 0, 0, 0.5)']);
  await finger.release();
  expect(veils()).toEqual([]);
});

/*
 * Shows rectangles on a test screen and reads the computed style of their box, first unstyled,
 * then after changes to the model. One test covers lengths at a display scale, the other the
 * colour of the outline.
 */
import { GradientPoint, LinearGradient, SolidColor } from '../../../core/values/color';
import { TestScreen } from '../../../testing/test-screen';
import type { Rectangle } from './rectangle';
import './rectangle-component';

it('is a plain black box until it is styled, at the display scale and in every view', async () => {
  const screen = TestScreen.open({ scale: 2 });
  const rectangle = await screen.show<Rectangle>({ type: 'Rectangle' });
  const look = () => {
    const { width, background, borderWidth, borderRadius, boxShadow } = getComputedStyle(
      screen.find('.rectangle'),
    );
    return [width, background, borderWidth, borderRadius, boxShadow];
  };
  expect(look()).toEqual([
    '600px',
    expect.stringMatching(/^rgb\(0, 0, 0\) none/),
    '0px',
    '0px',
    'none',
  ]);

  const points = [new GradientPoint(0, SolidColor.Black), new GradientPoint(1, SolidColor.SkyBlue)];
  const backgroundColor = new LinearGradient(90, null, null, points);
  Object.assign(rectangle, { backgroundColor, outlineThickness: 3, displayShadow: true });
  rectangle.changeRadius(20);
  await screen.clock.settle();
  // At scale 2 the thickness of 3 becomes 6px, the radius of 20 becomes 40px, and the shadow's 1px
  // 1px 12px doubles too. The width stays 600px because the border is drawn inside it.
  const styled = [
    '600px',
    expect.stringContaining('linear-gradient'),
    '6px',
    '40px',
    'rgb(85, 85, 85) 2px 2px 24px 0px',
  ];
  expect(look()).toEqual(styled);
  // No property changes here, so the new views must take the whole look from the model.
  await screen.remakeViews();
  expect(look()).toEqual(styled);
});

it('is outlined in the first colour of a gradient', async () => {
  const screen = TestScreen.open();
  const points = [new GradientPoint(0, SolidColor.SkyBlue), new GradientPoint(1, SolidColor.Black)];
  await screen.show({
    type: 'Rectangle',
    properties: { outlineColor: new LinearGradient(90, null, null, points), outlineThickness: 3 },
  });
  expect(getComputedStyle(screen.find('.rectangle')).borderColor).toBe('rgb(131, 211, 246)');
});

/*
 * Checks the drawn shape by asking the browser which element lies under chosen points, before and
 * after the views are remade.
 */
import { TestScreen } from '../../../testing/test-screen';
import './ellipse-component';

it('is round whatever its radius, in every view', async () => {
  const screen = TestScreen.open();
  await screen.show({ type: 'Ellipse', properties: { radius: 5 }, container: { height: 100 } });
  const covers = (x: number, y: number) => document.elementFromPoint(x, y)?.className === 'ellipse';
  // In a box of 300 by 100, (30, 10) gives 0.64 + 0.64 = 1.28 in the ellipse equation, so it lies
  // outside; a box with radius 5 would cover it.
  expect([covers(2, 50), covers(150, 2), covers(30, 10)]).toEqual([true, true, false]);
  await screen.remakeViews();
  expect([covers(2, 50), covers(150, 2), covers(30, 10)]).toEqual([true, true, false]);
});

/*
 * Checks the clip that the view derives from direction, value and range, and which values the
 * gauge's action accepts.
 */
import { TestScreen } from '../../../testing/test-screen';
import type { LinearGauge } from './linear-gauge';
import './linear-gauge-component';

let screen: TestScreen;
let gauge: LinearGauge;
/**
 * Browsers write a zero inset as 0px, so the unit is dropped before comparing.
 */
const clip = () => screen.find('.gauge-full').style.clipPath.replaceAll('px', '');

beforeEach(async () => {
  screen = TestScreen.open();
  gauge = await screen.show<LinearGauge>({ type: 'Linear Gauge' });
});

// Each change is laid over the defaults of 30 in 0 to 100. The shorter results leave out a left
// inset equal to the right one.
it.each([
  [{}, 'inset(0 70% 0 0)'],
  [{ direction: 'RightToLeft' }, 'inset(0 0 0 70%)'],
  [{ direction: 'TopToBottom', value: 120 }, 'inset(0 0 -20%)'],
  [{ direction: 'BottomToTop', value: 75 }, 'inset(25% 0 0)'],
  [{ emptyValue: 100, fullValue: 0 }, 'inset(0 30% 0 0)'],
  [{ fullValue: 0 }, ''],
])('cuts the full picture after %j, in every view', async (change, cut) => {
  Object.assign(gauge, change);
  await screen.clock.settle();
  expect(clip()).toBe(cut);
  await screen.remakeViews();
  expect(clip()).toBe(cut);
});

it('is set to numbers only', () => {
  // The leading 0 is accepted and the rest are ignored, so 0 remains.
  for (const value of [0, NaN, null, undefined]) {
    gauge.setValue(value as number);
  }
  expect(gauge.value).toBe(0);
});

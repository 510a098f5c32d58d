/*
 * Checks that two members of one toggle set swap their colours on a tap, and that a view made anew
 * still shows the state of the model.
 */
import { TestScreen } from '../../../testing/test-screen';
import type { ToggleButton } from './toggle-button';
import './toggle-button-component';

it('takes the colour from the checked member of its set, and keeps it in a new view', async () => {
  const screen = TestScreen.open();
  const set = { logicGroupName: 'size', isMemberOfToggleSet: true, allowToUncheck: false };
  const show = (name: string, x: number, isChecked: boolean) =>
    screen.show<ToggleButton>({
      type: 'ToggleButton',
      name,
      properties: { ...set, isChecked },
      container: { x },
    });
  await show('Small', 150, true);
  const large = await show('Large', 450, false);
  const colors = () => screen.findAll('button').map((button) => button.style.background);
  const [checked, unchecked] = ['rgb(131, 211, 246)', 'rgb(0, 0, 0)'];
  expect(colors()).toEqual([checked, unchecked]);

  // Drops what was raised while the buttons were being shown, so that the list below holds just
  // the effects of the two taps.
  screen.triggers.length = 0;
  await screen.visitor.tap(screen.viewOf(large));
  expect(colors()).toEqual([unchecked, checked]);
  await screen.remakeViews();
  // Large is checked already and allowToUncheck is false, so this tap raises a release but no
  // change: hence the second 'Large: Released'.
  await screen.visitor.tap(screen.viewOf(large));
  expect(colors()).toEqual([unchecked, checked]);
  expect(screen.triggers.filter((raised) => /Released|checked/i.test(raised))).toEqual([
    'Small: Unchecked',
    'Large: Checked',
    'Large: Released',
    'Large: Released',
  ]);
});

/*
 * Tests single toggles and toggle sets on elements created in a test stage. Most tests add toggles
 * by configuration, change them through actions or setters, then compare their states and the list
 * of raised triggers. The order in that list matters too. Members of a set share the name "sizes"
 * and meet in the static registry.
 */
import { Asset } from '../../core/declaration/asset';
import type { ConfigurationValues } from '../../core/element-json/records';
import { KorvelElement } from '../../runtime/element/korvel-element';
import { TestStage } from '../../testing/test-stage';
import { ButtonBehavior } from './button-behavior';
import { ToggleButtonBehavior } from './toggle-button-behavior';
import { ToggleSetRegistry } from './toggle-set-registry';

/**
 * Merges with the class below, so that the members which the decorator adds from the behaviors are
 * known to the type checker.
 */
interface Toggle extends ButtonBehavior, ToggleButtonBehavior {}
@Asset({ name: 'TestToggle', behaviors: [ButtonBehavior, ToggleButtonBehavior] })
class Toggle extends KorvelElement {
  static override readonly className: string = 'Toggle';
}

let stage: TestStage;

beforeEach(() => {
  stage = TestStage.open();
  onTestFinished(() => {
    // The map is static and outlives a test. A member left in it would be taken for the checked
    // one by the next test that uses "sizes".
    ToggleSetRegistry.toggleCheckedByGroup.clear();
  });
});

function add(name: string, properties?: ConfigurationValues): Promise<Toggle> {
  return stage.add<Toggle>({ type: 'TestToggle', name, properties });
}

/** A member of the set "sizes". */
function join(name: string, properties?: ConfigurationValues): Promise<Toggle> {
  // The given properties are spread last, so a test can override the name or the membership.
  return add(name, { logicGroupName: 'sizes', isMemberOfToggleSet: true, ...properties });
}

it('can be pressed by an action, even while it is disabled', async () => {
  const button = await add('button', { enable: false });
  button.simulateTap();
  expect(button.isPressed).toBe(false);
  expect(stage.triggers).toEqual(['button: Pressed', 'button: Released']);
});

it('tells when it is checked and unchecked, once each', async () => {
  const button = await add('button');
  // The setter converts the text to true. check() then changes nothing and raises no second
  // Checked.
  (button as { isChecked: unknown }).isChecked = 'true';
  button.check();
  button.toggleCheckUncheck();
  expect(stage.triggers).toEqual(['button: Checked', 'button: Unchecked']);
});

it('is alone checked in its set', async () => {
  const small = await join('small', { isChecked: true, allowToUncheck: false });
  const large = await join('large');
  // Has the name of the set without being a member, so its state is neither refused nor changed by
  // the others.
  const other = await add('other', { logicGroupName: 'sizes', isChecked: true });
  large.check();
  expect([small.isChecked, large.isChecked, other.isChecked]).toEqual([false, true, true]);
  // small may not be unchecked by itself, yet gives way to large, and tells so before large tells
  // that it is checked.
  expect(stage.triggers).toEqual(['small: Unchecked', 'large: Checked']);
});

it('takes over from a checked member that is gone', async () => {
  await stage.remove(await join('gone', { isChecked: true }));
  const button = await join('button');
  button.check();
  expect(button.isChecked).toBe(true);
  // The removed member adds no Unchecked to the list.
  expect(stage.triggers).toEqual(['button: Checked']);
});

it('stays checked where the set must keep a checked member', async () => {
  const button = await join('button', { isChecked: true, allowToUncheck: false });
  // Both attempts are refused, since the button is the recorded one and must stay. Only the two
  // changes after allowToUncheck is set leave a trigger.
  button.uncheck();
  button.toggleCheckUncheck();
  expect(button.isChecked).toBe(true);
  button.allowToUncheck = true;
  button.uncheck();
  button.check();
  expect(stage.triggers).toEqual(['button: Unchecked', 'button: Checked']);
});

it('takes the place of the checked member when it joins a set', async () => {
  const first = await join('first', { isChecked: true });
  const second = await join('second', { isChecked: true });
  // Joining while checked is enough to uncheck the former member; no call to check() is needed.
  expect([first.isChecked, second.isChecked]).toEqual([false, true]);
  // As at each entry into the scene.
  first.applyConfiguration(undefined, true);
  // second comes last here as well, so the outcome has to be the same as before.
  second.applyConfiguration(undefined, true);
  expect([first.isChecked, second.isChecked]).toEqual([false, true]);
});

it.each([
  ['takes another name', { logicGroupName: 'colors' }],
  ['is no longer a member', { isMemberOfToggleSet: false }],
])('leaves its set alone once it %s', async (_, change) => {
  const leaving = await join('leaving', { isChecked: true });
  Object.assign(leaving, change);
  const first = await join('first', { isChecked: true });
  // Sets the same values once more, now that first is the recorded member. Leaving again must not
  // remove first from the registry, or second could not uncheck it below.
  Object.assign(leaving, { ...change });
  const second = await join('second');
  second.check();
  expect([leaving.isChecked, first.isChecked, second.isChecked]).toEqual([true, false, true]);
});

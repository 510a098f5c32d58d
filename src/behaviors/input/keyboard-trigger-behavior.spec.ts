/*
 * Checks how key presses become the text that the KeyPressed trigger carries, and whether a parent
 * hears of them. Both tests raise the trigger on a test actor that has the keyboard behavior mixed
 * in, and read what actor 1 says.
 */
import { Asset } from '../../core/declaration/asset';
import { TestActor, say } from '../../testing/types/test-actor';
import { TestStage } from '../../testing/test-stage';
import { type KeyPress, KeyboardTriggerBehavior } from './keyboard-trigger-behavior';

/**
 * Tells the compiler of the methods that `behaviors` mixes in; the class itself extends only
 * TestActor.
 */
interface Typist extends KeyboardTriggerBehavior {}
@Asset({ name: 'TestTypist', behaviors: [KeyboardTriggerBehavior] })
class Typist extends TestActor {
  static override readonly className = 'Typist';
}

const triggers = [{ trigger: 'KeyPressed', actions: [say(1, 'player://trigger/keys')] }];

// Modifiers come first, then the mapped name or the upper-case key: "s" with Ctrl and Shift gives
// "Ctrl+Shift+S". The letter é is mapped to itself and so stays lower case. Shift alone and a
// press without a key raise nothing.
it.each<[KeyPress, string[]]>([
  [{ key: 's', ctrlKey: true, shiftKey: true }, ['typist: Ctrl+Shift+S']],
  [{ key: 'ArrowLeft', altKey: true }, ['typist: Alt+Left']],
  [{ key: ' ' }, ['typist: Space']],
  [{ key: 'PageDown' }, ['typist: Next']],
  [{ key: 'Escape' }, ['typist: Escape']],
  [{ key: 'é' }, ['typist: é']],
  [{ key: 'Dead' }, ['typist: ^']],
  [{ key: '{numpadenter}' }, ['typist: Return']],
  [{ key: 'Shift', shiftKey: true }, []],
  [{}, []],
])('a press of %o', async (keyPress, expected) => {
  const stage = TestStage.open();
  const story = TestActor.listen();
  const typist = await stage.add<Typist>({
    type: 'TestTypist',
    korvelId: 1,
    name: 'typist',
    triggers,
  });
  typist.raiseKeyboardTrigger(keyPress);
  await stage.clock.settle();
  expect(story).toEqual(expected);
});

it('lets the parents hear of keys only when asked to', async () => {
  const stage = TestStage.open();
  const story = TestActor.listen();
  const typist = await stage.add<Typist>({ type: 'TestTypist' });
  // Here actor 1 is the parent, and the typist has no triggers of its own to use up the key.
  typist.parent = await stage.add({ type: 'TestActor', name: 'boss', korvelId: 1, triggers });
  typist.raiseKeyboardTrigger({ key: 'a' });
  typist.raiseKeyboardTrigger({ key: 'b' }, true);
  await stage.clock.settle();
  expect(story).toEqual(['boss: B']);
});

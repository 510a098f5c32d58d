import { TestStage } from '../testing/test-stage';
import './virtual-keyboard';
import type { VirtualKeyboard } from './virtual-keyboard';

it('begins hidden, and tells its view when it is wanted', async () => {
  const stage = TestStage.open();
  const keyboard = await stage.add<VirtualKeyboard>({ type: 'VirtualKeyboard' });
  const changes: unknown[] = [];
  keyboard.subscribeToPropertiesChanges((name) => changes.push(name));
  Object.assign(keyboard, { isShown: true, isManipulated: false, containerScale: 1 });
  await stage.clock.settle();
  expect(changes).toEqual(['isShown']);
});

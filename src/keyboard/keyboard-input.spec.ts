/*
 * Checks that Enter sends a page's field its "keyup" first and takes the focus away after that.
 */
import { toKeyboardInput } from './keyboard-input';

it("ends with Enter in a page's field, which hears of that", () => {
  const field = document.body.appendChild(document.createElement('input'));
  onTestFinished(() => field.remove());
  const heard: string[] = [];
  field.addEventListener('keyup', ({ key }) => heard.push(key));
  field.addEventListener('blur', () => heard.push('blur'));
  field.focus();
  toKeyboardInput(field).press('{enter}');
  expect(heard).toEqual(['Enter', 'blur']);
});

/*
 * Drives the keyboard through its drawn keys and checks what the host hears after each change of
 * the text and on Enter.
 */
import { TestBed } from '@angular/core/testing';
import { DefaultVirtualKeyboardComponent as Keyboard } from './default-virtual-keyboard-component';

it.each([
  ['email', 'nextLogInStep'],
  ['password', 'logIn'],
])('types into a field of type %s, where Enter calls %s', (type, step) => {
  const heard: string[] = [];
  const host = {
    updateExperiencesByName: () => heard.push(field.value),
    nextLogInStep: () => heard.push('nextLogInStep'),
    logIn: () => heard.push('logIn'),
  };
  const field = document.body.appendChild(Object.assign(document.createElement('input'), { type }));
  onTestFinished(() => field.remove());
  Keyboard.initHost(host);
  Keyboard.displayVirtualKeyboard(field);
  const fixture = TestBed.createComponent(Keyboard);
  fixture.detectChanges();
  for (const token of ['a', '{shift}', '@', '{shift}', 'b', '{bksp}', '{enter}']) {
    // Looked up at each turn, since Shift changes the keys that are drawn: "@" needs it on, and
    // "b" needs it off again.
    const key = document.querySelector(`[data-skbtn="${token}"]`)!;
    key.dispatchEvent(new PointerEvent('pointerdown'));
    // Enter calls the host on the release of the key, while characters are typed on the press.
    key.dispatchEvent(new PointerEvent('pointerup'));
  }
  expect(heard).toEqual(['a', 'a@', 'a@b', 'a@', step]);
  expect(document.activeElement).not.toBe(field);
  fixture.destroy();
  Keyboard.releaseHost(host);
  expect(document.onpointerup).toBeNull();
});

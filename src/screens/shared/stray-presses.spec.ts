import { TestBed } from '@angular/core/testing';
import { onTestFinished } from 'vitest';
import { ignoreStrayPresses } from './stray-presses';

/** Each press is the place, and how many came before it in a row. */
it.each([
  ['what a press has uncovered does nothing', ['picture 1', 'delete 2', 'delete 3'], ['picture']],
  ['nor does it at the fourth tap, which counts as a first', ['picture 3', 'delete 1'], []],
  ['a button that says something else is another', ['card 1', 'card 2', 'card 3'], ['Download']],
  ['a single press counts', ['picture 1', 'delete 1'], ['picture', 'delete']],
  ['so do keys', ['picture 1', 'delete 0'], ['picture', 'delete']],
  ['and what stays in its place', ['sort 1', 'arrow 2', 'sort 3'], ['sort', 'arrow', 'sort']],
  ['a label and its box are one', ['label 1', 'label 2'], ['label', 'box', 'label', 'box']],
  ['the on-screen keyboard hears all', ['picture 1', 'key 2', 'key 3'], ['picture', 'key', 'key']],
  ['a series that began on another screen does nothing', ['delete 2'], []],
])('%s', (_, presses, heard) => {
  document.body.innerHTML = `
    <div id="picture"></div><button id="delete"></button>
    <button id="card" aria-label="Download"></button>
    <button id="sort"><i id="arrow"></i></button>
    <label id="label" for="box"></label><input id="box" type="checkbox">
    <korvel-default-virtual-keyboard><b id="key"></b></korvel-default-virtual-keyboard>`;
  onTestFinished(() => document.body.replaceChildren());
  TestBed.runInInjectionContext(ignoreStrayPresses);
  const pressed: string[] = [];
  const onClick = ({ target }: Event) => {
    const node = target as HTMLElement;
    pressed.push(node.ariaLabel ?? node.id);
    node.ariaLabel &&= node.ariaLabel === 'Download' ? 'Cancel' : 'Download';
  };
  document.body.addEventListener('click', onClick);
  onTestFinished(() => document.body.removeEventListener('click', onClick));

  for (const [id, detail] of presses.map((press) => press.split(' '))) {
    for (const type of ['mousedown', 'click']) {
      const event = new MouseEvent(type, {
        detail: Number(detail),
        bubbles: true,
        cancelable: true,
      });
      document.getElementById(id)!.dispatchEvent(event);
    }
  }
  expect(pressed).toEqual(heard);
});

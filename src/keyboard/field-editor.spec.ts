/*
 * Presses key tokens on a field inside a frame and checks its value and the events its page hears,
 * up to the release.
 */
import { FieldEditor } from './field-editor';

it.each([
  ['type="text" value="ab"', ['क्ष', '{', '{bksp}', '{empty}'], 'क्षab', 3],
  ['type="email" value="a"', ['@', 'b', 'c', '{bksp}'], 'a@b', 4],
  ['type="number" value="-2"', ['{backspace}', '{numpad1}', ',', '{numpad5}'], '-1.5', 4],
  ['type="number"', ['{numpad1}', '{numpaddecimal}'], '1', 2],
  ['type="email" maxlength="1"', ['a', 'b'], 'a', 1],
])('types into a framed field with %s', (attributes, keys, value, inputCount) => {
  const frame = document.body.appendChild(document.createElement('iframe'));
  onTestFinished(() => frame.remove());
  const { body } = frame.contentDocument!;
  body.innerHTML = `<input ${attributes}>`;
  const field = body.querySelector('input')!;
  // Read before the first key, since a number field turns into a text field while it holds
  // something like "-".
  const { type } = field;
  const heard: string[] = [];
  body.oninput = body.onchange = (event) => heard.push(event.type);
  field.focus();
  const editor = new FieldEditor(field);
  keys.forEach((key) => editor.press(key));
  expect(frame.contentDocument!.activeElement).toBe(field);
  editor.release();
  expect(field).toMatchObject({ type, value });
  // "{empty}" and a letter beyond maxlength send no "input", so a count can be lower than that of
  // the keys.
  expect(heard).toEqual([...Array<string>(inputCount).fill('input'), 'change']);
});

/*
 * Scrolls fields whose text is far larger than their box to a caret inside the text and back to
 * the start.
 */
import { revealCaret } from './reveal-caret';

/** 10 letters across and 5 lines down, whatever fonts the machine has. */
function show(html: string, text: string): HTMLInputElement | HTMLTextAreaElement {
  document.body.insertAdjacentHTML('beforeend', html);
  const field = document.body.lastElementChild as HTMLInputElement;
  field.style.cssText =
    'font: 20px/20px monospace; width: 10ch; height: 100px; padding: 3px; border: none';
  field.value = text;
  onTestFinished(() => field.remove());
  return field;
}

it.each([
  ['<input>', 'x'.repeat(100), [50, 0]],
  ['<textarea wrap="off" style="white-space: pre"></textarea>', 'x'.repeat(100), [50, 0]],
  ['<textarea></textarea>', 'xxx\n'.repeat(40), [0, 20]],
])('keeps the caret of %s in view wherever it is', (html, text, [letters, lines]) => {
  const field = show(html, text);
  const caret = lines ? lines * 4 : letters;
  field.setSelectionRange(caret, caret);
  revealCaret(field);
  // The 6 is the padding of both sides. In the one-line cases indexOf gives -1, which leaves the
  // 100 letters as divisor.
  const letter = (field.scrollWidth - 6) / Math.max(text.indexOf('\n'), 100);
  const seen = lines ? field.scrollTop / 20 : field.scrollLeft / letter;
  const size = lines ? 5 : 10;
  // With 10 letters in view and the caret at 50, the first one seen must lie above 39 and at most
  // at 50.
  expect(seen).toBeGreaterThan((lines || letters) - size - 1);
  expect(seen).toBeLessThanOrEqual(lines || letters);

  field.setSelectionRange(0, 0);
  revealCaret(field);
  expect([field.scrollLeft, field.scrollTop]).toEqual([0, 0]);
});

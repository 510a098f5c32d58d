import { clamp } from '../core/utils/numbers';
import type { TextField } from './field-editor';

/** What decides where the letters of a field stand. */
const textStyles = [
  'direction',
  'font-family',
  'font-size',
  'font-stretch',
  'font-style',
  'font-variant',
  'font-weight',
  'letter-spacing',
  'line-height',
  'overflow-wrap',
  'padding-bottom',
  'padding-left',
  'padding-right',
  'padding-top',
  'tab-size',
  'text-align',
  'text-indent',
  'text-transform',
  'word-break',
  'word-spacing',
  '-webkit-text-security',
];

/** Scrolls a field to its caret, as the browser does only for real keys. */
export function revealCaret(field: TextField): void {
  const { clientWidth, clientHeight, scrollLeft, scrollTop } = field;
  const caret = locateCaret(field);
  const padding = getComputedStyle(field);
  const inner = (side: string) => parseFloat(padding.getPropertyValue(`padding-${side}`)) || 0;
  field.scrollTo(
    clamp(
      scrollLeft,
      caret.right - clientWidth + inner('right'),
      Math.max(caret.left - inner('left'), caret.right - clientWidth + inner('right')),
    ),
    clamp(
      scrollTop,
      caret.bottom - clientHeight + inner('bottom'),
      Math.max(caret.top - inner('top'), caret.bottom - clientHeight + inner('bottom')),
    ),
  );
}

/** In the field's own pixels. A field tells only the caret's place in the text, so a copy is measured. */
function locateCaret(field: TextField) {
  const page = field.ownerDocument;
  const copy = page.createElement('div');
  const marker = page.createElement('span');
  const style = getComputedStyle(field);
  for (const name of textStyles) {
    copy.style.setProperty(name, style.getPropertyValue(name));
  }
  const isOneLine = field.localName === 'input';
  Object.assign(copy.style, {
    position: 'absolute',
    visibility: 'hidden',
    boxSizing: 'border-box',
    width: `${field.clientWidth}px`,
    whiteSpace: isOneLine ? 'pre' : style.whiteSpace,
  });
  const end = field.selectionEnd ?? field.value.length;
  marker.textContent = '\u200b';
  copy.append(field.value.slice(0, end), marker, field.value.slice(end));
  field.after(copy);
  const { offsetLeft: left, offsetTop: top, offsetHeight: height } = marker;
  copy.remove();
  // The caret itself takes a pixel.
  return { left, top, right: left + 1, bottom: top + height };
}

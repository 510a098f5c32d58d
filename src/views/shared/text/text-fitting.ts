import { ETextOverflow, type TextBehavior } from '../../../behaviors/text/text-behavior';
import { ExperienceService } from '../../../core/experience/experience-service';
import type { KorvelElement } from '../../../runtime/element/korvel-element';
import { type LayoutTask, measure } from '../layout-tasks';
import { scaleLength } from '../scale-pipe';

export type TextElement = KorvelElement & TextBehavior;

interface FittedText {
  /** Pixels of the experience. */
  fontSize: number;
  text: string;
  /** Page pixels; 0 while the box is hidden. */
  height: number;
}

const ellipsis = '...';

/** Finds out, on a hidden copy of the block, how the element's text fits into the box around it. */
export function* fitText(
  element: TextElement,
  block: HTMLElement,
  box: HTMLElement,
): LayoutTask<FittedText> {
  const { fontSize, minFontSize, isLineWrap } = element;
  const isField = block instanceof HTMLTextAreaElement;
  const copy = createCopy(block, isLineWrap ? box.style.width : '');
  const neededHeight = () => (isField ? copy.scrollHeight : copy.clientHeight);
  const fitsInHeight = () => neededHeight() <= box.clientHeight;
  const fits = () => fitsInHeight() && copy.clientWidth <= box.clientWidth;
  const setText = (text: string) =>
    Object.assign(copy, { [isField ? 'value' : 'textContent']: text });
  const setFontSize = (size: number) => {
    copy.style.fontSize = scaleLength(size, 'px', ExperienceService.getInstance().scale);
  };

  const fitted = { fontSize, text: element.text ?? '', height: 0 };
  setText(fitted.text);
  box.append(copy);
  try {
    let fittingSize = -1;
    if (element.isAdaptFontSize) {
      fittingSize = yield* findLargest(
        minFontSize,
        fontSize,
        setFontSize,
        isLineWrap ? fitsInHeight : fits,
      );
      fitted.fontSize = fittingSize < 0 ? minFontSize : fittingSize;
    }
    setFontSize(fitted.fontSize);
    // What a visitor types is never cut.
    if (element.overflow === ETextOverflow.ELLIPSIS && fittingSize < 0 && !isField) {
      const { text } = fitted;
      const length = yield* findLargest(0, text.length, (end) => setText(text.slice(0, end)), fits);
      fitted.text = length < text.length ? cut(text, length) : text;
      setText(fitted.text);
    }
    fitted.height = yield* measure(() =>
      isField ? Math.min(neededHeight(), box.clientHeight) : neededHeight(),
    );
    return fitted;
  } finally {
    copy.remove();
  }
}

function createCopy(block: HTMLElement, width: string): HTMLElement {
  const copy = block.cloneNode() as HTMLElement;
  Object.assign(copy.style, {
    width: width || block.style.width,
    // A field tells the height of its content only when it is lower than that.
    height: block instanceof HTMLTextAreaElement ? '1px' : 'auto',
    position: 'absolute',
    opacity: '0',
    pointerEvents: 'none',
  });
  return copy;
}

/** The largest whole number between the bounds with which it fits, or -1. */
function* findLargest(
  lowest: number,
  highest: number,
  tryOut: (value: number) => void,
  fits: () => boolean,
): LayoutTask<number> {
  let best = -1;
  let [lower, upper] = [lowest, highest];
  while (lower <= upper) {
    const middle = Math.trunc((lower + upper) / 2);
    tryOut(middle);
    if (yield* measure(fits)) {
      best = middle;
      lower = middle + 1;
    } else {
      upper = middle - 1;
    }
  }
  return best;
}

/** To that length with the dots, and never through the middle of a character. */
function cut(text: string, length: number): string {
  const kept = text.slice(0, Math.max(length - ellipsis.length, 0));
  return kept.replace(/[\uD800-\uDBFF]$/, '') + ellipsis;
}

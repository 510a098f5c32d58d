import type { PageSize } from '../shared/pdf/pdf-pages';
import { type Side, foldPage, leftEdgeOf } from './page-fold';

/** Two facing pages, of which the first and the last spread can lack one. */
export type Spread = Record<Side, HTMLElement | undefined>;

export function createBox(className: string, ...content: (Node | string)[]): HTMLElement {
  const box = document.createElement('div');
  box.className = className;
  box.append(...content);
  return box;
}

/** The picture of a book: a spread at rest, or a sheet on its way. `drawn-book.css` has its style. */
export class DrawnBook {
  readonly #castShadow = createBox('flip-shade');
  readonly #sheen = createBox('flip-shade');
  /** Holds the back of the turning sheet, so that its shadow follows the clipped outline. */
  readonly #flap = createBox('flip-flap', this.#sheen);
  readonly #halves = [createBox('flip-half'), createBox('flip-half')];
  readonly box = createBox('flip-spread', ...this.#halves, this.#castShadow, this.#flap);
  #shownPages: HTMLElement[] = [];

  constructor(
    private readonly size: PageSize,
    pages: readonly HTMLElement[],
  ) {
    this.box.style.setProperty('--page-width', `${size.width}px`);
    this.box.style.setProperty('--page-height', `${size.height}px`);
    pages.forEach((page) => this.#putAway(page));
  }

  /** A point of the screen as seen from the middle of the book, however that is turned. */
  locate({ clientX, clientY }: PointerEvent): { x: number; y: number } {
    const [left, right] = this.#halves.map((half) => {
      const { x, y, width, height } = half.getBoundingClientRect();
      return { x: x + width / 2, y: y + height / 2 };
    });
    const angle = Math.atan2(right.y - left.y, right.x - left.x);
    const [x, y] = [clientX - (left.x + right.x) / 2, clientY - (left.y + right.y) / 2];
    const [cos, sin] = [Math.cos(angle), Math.sin(angle)];
    return { x: x * cos + y * sin, y: y * cos - x * sin };
  }

  showSpread(spread: Spread): void {
    this.#shownPages.forEach((page) => this.#putAway(page));
    this.#shownPages = [];
    this.box.classList.remove('turning');
    this.#lay(spread[-1], -1);
    this.#lay(spread[1], 1);
  }

  /** Lifts the sheet on that side. Gives the function that draws it at a progress above 0, up to 1. */
  beginTurn(from: Spread, to: Spread, side: Side): (progress: number) => void {
    const otherSide = -side as Side;
    const [front, back] = [from[side], to[otherSide]];
    const { width } = this.size;
    this.showSpread(from);
    this.#lay(to[side], side);
    front?.style.setProperty('z-index', '1');
    this.#castShadow.style.transform = `translateX(${leftEdgeOf(side, width)}px)`;

    return (progress) => {
      if (back && back.parentNode !== this.#flap) {
        this.#lay(back, otherSide);
        this.#flap.prepend(back);
      }
      this.box.classList.add('turning');
      const fold = foldPage(this.size, side, progress);
      const strength = Math.sqrt(Math.sin(Math.PI * progress));
      const black = (opacity: number) => `rgb(0 0 0 / ${opacity * strength})`;
      front?.style.setProperty('clip-path', fold.frontClip);
      back?.style.setProperty('clip-path', fold.backClip);
      back?.style.setProperty('transform', fold.backTransform);
      this.#flap.style.filter = `drop-shadow(0 0 ${width / 50}px ${black(0.45)})`;
      Object.assign(this.#castShadow.style, {
        clipPath: fold.liftedClip,
        background: fold.shade([
          [black(0.45), 0],
          [black(0), width * 0.35],
        ]),
      });
      Object.assign(this.#sheen.style, {
        clipPath: fold.liftedClip,
        transform: fold.liftedTransform,
        background: fold.shade([
          [black(0.25), 0],
          [black(0), width * 0.08],
          [black(0.08), width * 0.4],
        ]),
      });
    };
  }

  #lay(page: HTMLElement | undefined, side: Side): void {
    if (page) {
      page.dataset['side'] = side < 0 ? 'left' : 'right';
      page.style.transform = `translateX(${leftEdgeOf(side, this.size.width)}px)`;
      this.#shownPages.push(page);
    }
  }

  #putAway(page: HTMLElement): void {
    page.classList.add('flip-page');
    delete page.dataset['side'];
    Object.assign(page.style, { transform: '', clipPath: '', zIndex: '' });
    if (page.parentNode !== this.box) {
      this.#castShadow.before(page);
    }
  }
}

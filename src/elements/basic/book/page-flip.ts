import { clamp } from '../../../core/utils/numbers';
import { PressedPointers } from '../../../views/gestures/pressed-pointers';
import type { PageSize } from '../shared/pdf/pdf-pages';
import { DrawnBook, type Spread } from './drawn-book';

export interface PageFlipSettings {
  pageSize: PageSize;
  /** Whether the first page stands alone. */
  hasCover: boolean;
  /** The book is going to show the spread that begins with this page. */
  onFlipRequested(index: number): void;
  /** It has come to rest there. Flips that were overtaken are not reported. */
  onFlipped(index: number): void;
}

/** In milliseconds. */
const flipDuration = 700;
/** How much faster a sheet goes while the next one is waiting. */
const haste = 3;
/** Page pixels that a pointer may travel and still tap. */
const tapTolerance = 10;

/** Shows page elements as a book, and turns them. It asks for frames only while a sheet is on its way. */
export class PageFlip {
  /** Whether the end of a press turns the pressed page. */
  isClickToFlipOn = false;

  readonly #book: DrawnBook;
  readonly #pointers = new PressedPointers(
    () => {},
    (end) => this.#onPressEnded(end),
  );
  #press: PointerEvent | undefined;
  /** Spreads count from 0. */
  #openSpread = 0;
  #wantedSpread = 0;
  #frame: number | undefined;

  constructor(
    private readonly root: HTMLElement,
    private readonly pages: readonly HTMLElement[],
    private readonly settings: PageFlipSettings,
  ) {
    this.#book = new DrawnBook(settings.pageSize, pages);
    root.prepend(this.#book.box);
    root.addEventListener('pointerdown', this.#onPress);
    this.turnToPage(0);
  }

  /** Without animation, and without a report. */
  turnToPage(index: number): void {
    this.#stop();
    this.#openSpread = this.#wantedSpread = this.#spreadOf(index);
    this.#book.showSpread(this.#pagesOf(this.#openSpread));
  }

  flip(index: number): void {
    this.#flipTo(this.#spreadOf(index));
  }

  /** The root stays, for the next book. */
  destroy(): void {
    this.#stop();
    this.#pointers.clear();
    this.root.removeEventListener('pointerdown', this.#onPress);
    this.#book.box.remove();
  }

  #spreadOf(index: number): number {
    return Math.floor(
      (clamp(index, 0, this.pages.length - 1) + Number(this.settings.hasCover)) / 2,
    );
  }

  /** -1 for a cover. */
  #leftIndexOf(spread: number): number {
    return 2 * spread - Number(this.settings.hasCover);
  }

  #pagesOf(spread: number): Spread {
    const left = this.#leftIndexOf(spread);
    return { [-1]: this.pages[left], 1: this.pages[left + 1] };
  }

  #flipTo(spread: number): void {
    if (spread !== this.#wantedSpread) {
      this.#wantedSpread = spread;
      this.settings.onFlipRequested(Math.max(this.#leftIndexOf(spread), 0));
      if (this.#frame === undefined) {
        this.#turnSheet();
      }
    }
  }

  /** One sheet leads to the wanted spread, however far that is. */
  #turnSheet(): void {
    const [from, to] = [this.#openSpread, this.#wantedSpread];
    const draw = this.#book.beginTurn(this.#pagesOf(from), this.#pagesOf(to), to > from ? 1 : -1);
    let progress = 0;
    let lastTime: number | undefined;
    const step = (time: number) => {
      const speed = to === this.#wantedSpread ? 1 : haste;
      progress += (speed * (time - (lastTime ?? time))) / flipDuration;
      lastTime = time;
      if (progress >= 1) {
        this.#arriveAt(to);
        return;
      }
      if (progress > 0) {
        draw((1 - Math.cos(Math.PI * progress)) / 2);
      }
      this.#frame = requestAnimationFrame(step);
    };
    this.#frame = requestAnimationFrame(step);
  }

  #arriveAt(spread: number): void {
    this.#frame = undefined;
    this.#openSpread = spread;
    if (spread === this.#wantedSpread) {
      this.#book.showSpread(this.#pagesOf(spread));
      this.settings.onFlipped(Math.max(this.#leftIndexOf(spread), 0));
    } else {
      this.#turnSheet();
    }
  }

  #stop(): void {
    if (this.#frame !== undefined) {
      cancelAnimationFrame(this.#frame);
      this.#frame = undefined;
    }
  }

  readonly #onPress = (press: PointerEvent): void => {
    if (press.button === 0) {
      this.#press = press;
      this.#pointers.add(press);
    }
  };

  /** A page is turned by a tap, or by a stroke towards the spine; others are meant for what lies around. */
  #onPressEnded(end: PointerEvent): void {
    const press = this.#press;
    if (!this.isClickToFlipOn || end.type !== 'pointerup' || end.pointerId !== press?.pointerId) {
      return;
    }
    const [from, to] = [this.#book.locate(press), this.#book.locate(end)];
    const side = Math.sign(from.x);
    const [inwards, across] = [side * (from.x - to.x), Math.abs(to.y - from.y)];
    if (Math.hypot(inwards, across) < tapTolerance || inwards > across) {
      this.#flipTo(clamp(this.#wantedSpread + side, 0, this.#spreadOf(Infinity)));
    }
  }
}

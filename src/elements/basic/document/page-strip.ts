import type { AnimationConfiguration } from '../../../core/animation/animation-configuration';
import { AnimationService } from '../../../core/animation/animation-service';
import { ERepeatBehavior, ETweeningTypes } from '../../../core/animation/enumerations';
import type { PageSize } from '../shared/pdf/pdf-pages';

/** Page pixels between two pages of a vertical strip. */
const VIEWPORT_VERTICAL_OFFSET = 4;
/** In seconds. */
const SCROLL_TO_DURATION = 0.5;

const scrollAnimation: AnimationConfiguration = {
  duration: SCROLL_TO_DURATION,
  tweeningTypes: ETweeningTypes.EaseInOut,
  runningCount: 1,
  repeatBehavior: ERepeatBehavior.AutoReverse,
  delayBeforeRepeat: 0,
  resetAtEnd: false,
};

/** The row or column of pages in a viewport: where each lies, and how far it is scrolled. In page pixels. */
export class PageStrip {
  /** Of the viewport, along the strip. */
  length = 0;

  readonly #gap: number;
  #scrolls = 0;

  constructor(
    private readonly viewport: HTMLElement,
    private readonly strip: HTMLElement,
    readonly isVertical: boolean,
  ) {
    this.#gap = isVertical ? VIEWPORT_VERTICAL_OFFSET : 0;
    strip.style.flexDirection = isVertical ? 'column' : 'row';
    strip.style.gap = `${this.#gap}px`;
  }

  get position(): number {
    return this.isVertical ? this.viewport.scrollTop : this.viewport.scrollLeft;
  }

  set position(position: number) {
    this.viewport[this.isVertical ? 'scrollTop' : 'scrollLeft'] = position;
  }

  /** The page that fills most of the viewport. */
  get nearestPage(): number {
    const step = this.length + this.#gap;
    return Math.floor(this.position / step) + (this.position % step >= this.length / 2 ? 2 : 1);
  }

  positionOf(page: number): number {
    return (this.length + this.#gap) * (page - 1);
  }

  /** Gives each page the size of the viewport, in whole pixels: fractions would add up along the strip. */
  fit(): PageSize {
    const { clientWidth: width, clientHeight: height } = this.viewport;
    this.length = this.isVertical ? height : width;
    this.strip.style.setProperty('--page-width', `${width}px`);
    this.strip.style.setProperty('--page-height', `${height}px`);
    return { width, height };
  }

  /** Tells whether it arrived, and was neither stopped nor replaced. */
  async scrollTo(page: number): Promise<boolean> {
    this.stop();
    const scroll = this.#scrolls;
    const position = this.positionOf(page);
    if (position !== this.position) {
      await AnimationService.animate(this, scrollAnimation, { position });
    }
    return scroll === this.#scrolls;
  }

  stop(): void {
    this.#scrolls++;
    AnimationService.stopAnimationsForElement(this);
  }
}

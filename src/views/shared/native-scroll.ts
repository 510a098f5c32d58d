import type { Subscriptions } from '../base/subscriptions';

/** In page pixels. */
export interface ScrollPosition {
  left: number;
  top: number;
}

/**
 * Keeps a viewport that the browser scrolls in step with a model. Both sides tell of their changes late,
 * so each would overwrite the other with what it had a frame ago.
 */
export class NativeScroll {
  /** Where each side stood when they last agreed. */
  #agreed: { model: ScrollPosition; native: ScrollPosition } | undefined;

  constructor(
    private readonly viewport: HTMLElement,
    private readonly readModel: () => ScrollPosition,
    private readonly writeModel: (position: ScrollPosition) => void,
  ) {}

  /** After a change of the model. What came from the browser is not written back: that would stop a wheel. */
  followModel(): void {
    if (!this.#agreed || !isSame(this.readModel(), this.#agreed.model)) {
      this.restore();
    }
  }

  /** After a change of the layout, which may have moved the viewport. */
  restore(): void {
    const model = this.readModel();
    if (Number.isFinite(model.left + model.top)) {
      this.viewport.scrollTo(Math.round(model.left), Math.round(model.top));
      this.#agreed = { model, native: this.#native };
    }
  }

  /**
   * Lays out in the frame after the viewport has got another size, or was hidden and has lost its position: a
   * view that redraws itself at once can change the size again, which browsers report as an error.
   */
  followSize(subscriptions: Subscriptions, layOut: () => void): void {
    let frame = 0;
    const observer = new ResizeObserver(() => {
      // Before it is painted.
      this.restore();
      cancelAnimationFrame(frame);
      frame = requestAnimationFrame(layOut);
    });
    observer.observe(this.viewport);
    subscriptions.add(() => {
      observer.disconnect();
      cancelAnimationFrame(frame);
    });
  }

  /** For the viewport's scroll events. Echoes don't count, nor anything while a newer value waits. */
  followViewport(): void {
    const [agreed, native] = [this.#agreed, this.#native];
    if (agreed && !isSame(native, agreed.native) && isSame(this.readModel(), agreed.model)) {
      this.writeModel(native);
      this.#agreed = { model: this.readModel(), native };
    }
  }

  get #native(): ScrollPosition {
    return { left: this.viewport.scrollLeft, top: this.viewport.scrollTop };
  }
}

function isSame(first: ScrollPosition, second: ScrollPosition): boolean {
  return first.left === second.left && first.top === second.top;
}

/**
 * Follows pointers from their press to their release or cancellation, wherever on the page they go and
 * whoever stops their events. It listens to the page only while one is down.
 */
export class PressedPointers {
  /** The type of each pointer, by its identifier. */
  readonly #pointers = new Map<number, string>();
  readonly #onMove: (event: PointerEvent) => void;
  readonly #onEnd: (event: PointerEvent) => void;

  constructor(onMove: (event: PointerEvent) => void, onEnd: (event: PointerEvent) => void) {
    this.#onMove = onMove;
    this.#onEnd = onEnd;
  }

  get count(): number {
    return this.#pointers.size;
  }

  add({ pointerId, pointerType }: PointerEvent): void {
    if (this.count === 0) {
      followedEvents.forEach((type) => window.addEventListener(type, this, true));
    }
    this.#pointers.set(pointerId, pointerType);
  }

  clear(): void {
    this.#pointers.clear();
    followedEvents.forEach((type) => window.removeEventListener(type, this, true));
  }

  handleEvent(event: PointerEvent): void {
    if (event.type === 'pointerdown') {
      this.#cancelLostPointers(event);
      return;
    }
    if (!this.#pointers.has(event.pointerId)) {
      return;
    }
    if (event.type === 'pointermove') {
      // On some systems the menu of the right button takes its release.
      if (event.pointerType === 'mouse' && event.buttons === 0) {
        this.#cancel(event);
      } else {
        this.#onMove(event);
      }
      return;
    }
    this.#pointers.delete(event.pointerId);
    if (this.count === 0) {
      this.clear();
    }
    this.#onEnd(event);
  }

  /**
   * Some web views send no release for a finger on a button that was disabled meanwhile. It would count
   * as down for ever, and make a pinch of every later touch. A primary pointer is the only one of its type.
   */
  #cancelLostPointers(press: PointerEvent): void {
    for (const [pointerId, pointerType] of this.#pointers) {
      if (press.isPrimary && pointerType === press.pointerType) {
        this.#cancel({ pointerId, pointerType });
      }
    }
  }

  #cancel({ pointerId, pointerType }: Pick<PointerEvent, 'pointerId' | 'pointerType'>): void {
    this.handleEvent(new PointerEvent('pointercancel', { pointerId, pointerType }));
  }
}

const followedEvents = ['pointerdown', 'pointermove', 'pointerup', 'pointercancel'];

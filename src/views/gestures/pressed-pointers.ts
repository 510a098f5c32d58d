/**
 * Follows pointers from their press to their release or cancellation, wherever on the page they go and
 * whoever stops their events. It listens to the page only while one is down.
 */
export class PressedPointers {
  readonly #identifiers = new Set<number>();
  readonly #onMove: (event: PointerEvent) => void;
  readonly #onEnd: (event: PointerEvent) => void;

  constructor(onMove: (event: PointerEvent) => void, onEnd: (event: PointerEvent) => void) {
    this.#onMove = onMove;
    this.#onEnd = onEnd;
  }

  get count(): number {
    return this.#identifiers.size;
  }

  add({ pointerId }: PointerEvent): void {
    if (this.count === 0) {
      followedEvents.forEach((type) => window.addEventListener(type, this, true));
    }
    this.#identifiers.add(pointerId);
  }

  clear(): void {
    this.#identifiers.clear();
    followedEvents.forEach((type) => window.removeEventListener(type, this, true));
  }

  handleEvent(event: PointerEvent): void {
    if (!this.#identifiers.has(event.pointerId)) {
      return;
    }
    if (event.type === 'pointermove') {
      this.#onMove(event);
      return;
    }
    this.#identifiers.delete(event.pointerId);
    if (this.count === 0) {
      this.clear();
    }
    this.#onEnd(event);
  }
}

const followedEvents = ['pointermove', 'pointerup', 'pointercancel'];

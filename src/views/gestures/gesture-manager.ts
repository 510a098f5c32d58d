import { ETranslateDirection } from '../../core/element-json/enumerations';
import type {
  EGestureEvent,
  Gesture,
  GestureEvent,
  GestureListener,
  Movement,
} from './gesture-event';
import { GestureRecognizer, type PanOptions, doubleTapInterval } from './gesture-recognizer';
import { PressedPointers } from './pressed-pointers';

const managersOfHosts = new WeakMap<Node, GestureManager[]>();
const eventsOfGestures: Record<Gesture, string[]> = {
  singletap: ['singletap'],
  doubletap: ['doubletap'],
  swipe: ['swipe'],
  pan: ['panstart', 'panmove', 'panend'],
  pinch: ['pinchstart', 'pinchmove', 'pinchend'],
  rotate: ['rotatestart', 'rotatemove', 'rotateend'],
};
const tapCounts: Partial<Record<Gesture, number>> = { singletap: 1, doubletap: 2 };

/**
 * The gestures of one page element. Listening for an event is all it takes to have its gesture
 * recognised; until the element is first pressed, that costs one listener.
 *
 * Of nested managers the innermost that listens for a gesture reports it. Its events then travel
 * outwards through the others until a listener stops them. A cancelled gesture arrives as its end.
 */
export class GestureManager {
  readonly #host: HTMLElement;
  readonly #listeners = new Map<string, GestureListener[]>();
  /** The gestures whose start was reported and whose end is still to come. */
  readonly #running = new Set<Gesture>();
  #panOptions: PanOptions = {};
  #recognizer: GestureRecognizer | undefined;
  #pointers: PressedPointers | undefined;
  #firstTarget: Node;
  /** A tap that may still become a double tap. */
  #heldTap: { report(): void; timer: ReturnType<typeof setTimeout> } | undefined;
  #lastDoubleTap: PointerEvent | undefined;
  #touchAction = '';

  constructor(host: HTMLElement) {
    this.#host = host;
    this.#firstTarget = host;
    managersOfHosts.set(host, [...(managersOfHosts.get(host) ?? []), this]);
    host.addEventListener('pointerdown', this);
  }

  /** For the next pan. */
  setPanOptions(options: PanOptions): void {
    this.#panOptions = options;
    this.#updateTouchAction();
  }

  /** For taps, "swipe", and the start, move and end of pans, pinches and rotations. */
  on(type: EGestureEvent, listener: GestureListener): void {
    this.#listeners.set(type, [...(this.#listeners.get(type) ?? []), listener]);
    this.#updateTouchAction();
  }

  /** Removes all listeners of these events. */
  off(...types: EGestureEvent[]): void {
    types.forEach((type) => this.#listeners.delete(type));
    this.#updateTouchAction();
  }

  hasListeners(type: EGestureEvent): boolean {
    return this.#listeners.has(type);
  }

  destroy(): void {
    const others = managersOfHosts.get(this.#host)?.filter((manager) => manager !== this);
    managersOfHosts.set(this.#host, others ?? []);
    this.#host.removeEventListener('pointerdown', this);
    this.#listeners.clear();
    this.#updateTouchAction();
    this.#pointers?.clear();
    this.#recognizer?.destroy();
    this.#dropHeldTap();
  }

  handleEvent(press: PointerEvent): void {
    if (this.#listeners.size === 0 || press.button !== 0) {
      return;
    }
    const recognizer = (this.#recognizer ??= new GestureRecognizer({
      wants: (gesture) => this.#wants(gesture),
      onRecognized: (...recognition) => this.#onRecognized(...recognition),
    }));
    const feed = (event: PointerEvent) => recognizer.feed(event);
    this.#pointers ??= new PressedPointers(feed, feed);
    if (this.#pointers.count === 0) {
      this.#firstTarget = press.target as Node;
      this.#running.clear();
      recognizer.prepare(this.#panOptions);
    }
    this.#pointers.add(press);
    feed(press);
  }

  #wants(gesture: Gesture): boolean {
    return eventsOfGestures[gesture].some((type) => this.#listeners.has(type));
  }

  /** Whether it would take this gesture; one that pans along one axis leaves the other to those outside. */
  #claims(gesture: Gesture, { deltaX, deltaY }: Movement): boolean {
    const across =
      Math.abs(deltaX) >= Math.abs(deltaY)
        ? ETranslateDirection.Vertical
        : ETranslateDirection.Horizontal;
    return (
      this.#running.has(gesture) ||
      (this.#wants(gesture) && (gesture !== 'pan' || this.#panOptions.direction !== across))
    );
  }

  #onRecognized(gesture: Gesture, movement: Movement, hasEnded: boolean): void {
    if (this.#running.has(gesture)) {
      if (hasEnded) {
        this.#running.delete(gesture);
      }
      this.#report(gesture, hasEnded ? 'end' : 'move', movement);
    } else if (this.#belongsToAnother(gesture, movement)) {
      return;
    } else if (!hasEnded) {
      this.#running.add(gesture);
      this.#report(gesture, 'start', movement);
    } else if (gesture === 'singletap') {
      this.#onTap(movement);
    } else if (gesture === 'doubletap') {
      this.#dropHeldTap();
      this.#lastDoubleTap = movement.srcEvent;
      this.#report(gesture, '', movement);
    } else if (gesture === 'swipe') {
      this.#report(gesture, '', movement);
    }
  }

  #belongsToAnother(gesture: Gesture, movement: Movement): boolean {
    const managers = managersAround(this.#firstTarget);
    const position = managers.indexOf(this);
    return managers.some((other, index) =>
      index < position
        ? other.#claims(gesture, movement)
        : other.#running.has(gesture) && other.#firstTarget === this.#firstTarget,
    );
  }

  #onTap(movement: Movement): void {
    if (movement.srcEvent === this.#lastDoubleTap) {
      return;
    }
    this.#heldTap?.report();
    const firstTarget = this.#firstTarget;
    const report = () => {
      this.#dropHeldTap();
      this.#report('singletap', '', movement, firstTarget);
    };
    if (this.#wants('doubletap')) {
      this.#heldTap = { report, timer: setTimeout(report, doubleTapInterval) };
    } else {
      report();
    }
  }

  #dropHeldTap(): void {
    clearTimeout(this.#heldTap?.timer);
    this.#heldTap = undefined;
  }

  #report(gesture: Gesture, phase: string, movement: Movement, firstTarget = this.#firstTarget) {
    let isStopped = false;
    const type = gesture + phase;
    const event: GestureEvent = {
      ...movement,
      type,
      firstTarget,
      tapCount: tapCounts[gesture] ?? 0,
      stopPropagation: () => (isStopped = true),
    };
    for (const manager of managersAround(this.#host)) {
      for (const listener of manager.#listeners.get(type) ?? []) {
        listener(event);
        if (isStopped) {
          return;
        }
      }
    }
  }

  /**
   * The browser cancels a touch that it could scroll with. Texts and grids inside still scroll: what
   * scrolls by itself does not inherit the restriction. Taps need none.
   */
  #updateTouchAction(): void {
    const { direction, touchAction } = this.#panOptions;
    let action = '';
    if (this.#wants('swipe') || this.#wants('pinch') || this.#wants('rotate')) {
      action = 'none';
    } else if (this.#wants('pan')) {
      action = touchAction ?? panTouchActions[direction ?? ETranslateDirection.Both];
    }
    if (action !== this.#touchAction) {
      this.#touchAction = action;
      // Several managers may share the host; the browser keeps only what all of them leave to it.
      const managers = managersOfHosts.get(this.#host) ?? [];
      const actions = new Set(managers.map((manager) => manager.#touchAction).filter(Boolean));
      this.#host.style.touchAction = actions.size > 1 ? 'none' : [...actions].join('');
    }
  }
}

const panTouchActions = {
  [ETranslateDirection.Both]: 'none',
  [ETranslateDirection.Horizontal]: 'pan-y',
  [ETranslateDirection.Vertical]: 'pan-x',
};

/** Innermost first. */
function managersAround(node: Node): GestureManager[] {
  const managers: GestureManager[] = [];
  for (let current: Node | null = node; current; current = current.parentNode) {
    managers.push(...(managersOfHosts.get(current) ?? []));
  }
  return managers;
}

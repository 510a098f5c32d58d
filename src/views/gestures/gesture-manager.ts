import { ETranslateDirection } from '../../core/element-json/enumerations';
import type {
  EGestureEvent,
  Gesture,
  GestureEvent,
  GestureListener,
  Movement,
} from './gesture-event';
import { FingerStrokes, type Stroke, distanceBetween } from './finger-strokes';
import { GestureRecognizer, type PanOptions, isSideways } from './gesture-recognizer';
import { PressedPointers } from './pressed-pointers';
import { preventClickOfMoved } from './presses';
import { longestTap, tapTolerance } from './tap-limits';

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
/** Milliseconds from the release of one tap to that of the next. */
const doubleTapInterval = 375;
/** Page pixels, both of a finger's travel and between the two taps. */
const doubleTapTolerance = 20;
/** Page pixels per millisecond. */
const slowestSwipe = 0.3;
/** The cosine of the angle between two swipes that go the same way. */
const sameWay = 0.7;

/**
 * The gestures of one page element. Listening for an event is all it takes to have its gesture
 * recognised; until the element is first pressed, that costs one listener. Every finger taps and swipes
 * by itself; pans, pinches and rotations are those of all fingers on the element.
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
  readonly #strokes = new FingerStrokes();
  /** The taps that may still become double taps. */
  readonly #heldTaps = new Map<Stroke, ReturnType<typeof setTimeout>>();
  #lastSwipe: { end: number; movement: Movement } | undefined;
  #touchAction = '';

  /** One that is only for fingers leaves the mouse to the browser, and to those outside. */
  constructor(
    host: HTMLElement,
    private readonly isOnlyForFingers = false,
  ) {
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
    this.#heldTaps.forEach((timer) => clearTimeout(timer));
    this.#heldTaps.clear();
  }

  handleEvent(press: PointerEvent): void {
    if (this.#listeners.size === 0 || press.button !== 0 || this.#ignores(press)) {
      return;
    }
    const recognizer = (this.#recognizer ??= new GestureRecognizer({
      wants: (gesture) => this.#wants(gesture),
      onRecognized: (...recognition) => this.#onRecognized(...recognition),
    }));
    const feed = (event: PointerEvent) => {
      const stroke = this.#strokes.follow(event);
      if (stroke) {
        this.#onStroke(stroke);
      }
      recognizer.feed(event);
    };
    this.#pointers ??= new PressedPointers(feed, feed);
    if (this.#pointers.count === 0) {
      this.#firstTarget = press.target as Node;
      this.#running.clear();
      recognizer.prepare(this.#panOptions);
    }
    this.#pointers.add(press);
    this.#strokes.begin(press);
    recognizer.feed(press);
  }

  #ignores({ pointerType }: PointerEvent): boolean {
    return this.isOnlyForFingers && pointerType === 'mouse';
  }

  #wants(gesture: Gesture): boolean {
    return eventsOfGestures[gesture].some((type) => this.#listeners.has(type));
  }

  /** Whether it would take this gesture; one that pans along one axis leaves the other to those outside. */
  #claims(gesture: Gesture, movement: Movement): boolean {
    if (this.#ignores(movement.srcEvent)) {
      return false;
    }
    const { direction, turn } = this.#panOptions;
    const across = isSideways(movement, turn)
      ? ETranslateDirection.Vertical
      : ETranslateDirection.Horizontal;
    return (
      this.#running.has(gesture) ||
      (this.#wants(gesture) && (gesture !== 'pan' || direction !== across))
    );
  }

  #onRecognized(gesture: Gesture, movement: Movement, hasEnded: boolean): void {
    if (this.#running.has(gesture)) {
      if (hasEnded) {
        this.#running.delete(gesture);
      }
      this.#report(gesture, hasEnded ? 'end' : 'move', movement);
    } else if (
      !hasEnded &&
      // Of a movement across its axis, a pan would start with the drift.
      this.#claims(gesture, movement) &&
      !this.#belongsToAnother(gesture, movement)
    ) {
      this.#running.add(gesture);
      this.#report(gesture, 'start', movement);
    }
    if (this.#running.has(gesture)) {
      preventClickOfMoved(movement.srcEvent);
      if (gesture !== 'pan') {
        this.#strokes.takeMoving();
      }
    }
  }

  #belongsToAnother(gesture: Gesture, movement: Movement, target = this.#firstTarget): boolean {
    const managers = managersAround(target);
    const position = managers.indexOf(this);
    return managers.some((other, index) =>
      index < position
        ? other.#claims(gesture, movement)
        : other.#running.has(gesture) && other.#firstTarget === target,
    );
  }

  #onStroke(stroke: Stroke): void {
    const { deltaX, deltaY, velocityX, velocityY } = stroke.movement;
    if (stroke.end - stroke.start < longestTap && stroke.reach < doubleTapTolerance) {
      this.#onTap(stroke);
    }
    if (
      Math.hypot(deltaX, deltaY) >= tapTolerance &&
      Math.max(Math.abs(velocityX), Math.abs(velocityY)) > slowestSwipe &&
      this.#mayReport('swipe', stroke) &&
      !this.#isOfSameHand(stroke)
    ) {
      this.#lastSwipe = { end: stroke.end, movement: stroke.movement };
      this.#report('swipe', '', stroke.movement, stroke.target);
    }
  }

  #mayReport(gesture: Gesture, { movement, target }: Stroke): boolean {
    return this.#wants(gesture) && !this.#belongsToAnother(gesture, movement, target);
  }

  #onTap(tap: Stroke): void {
    const isSingleTap = tap.reach < tapTolerance && this.#mayReport('singletap', tap);
    const reportSingleTap = () => {
      this.#heldTaps.delete(tap);
      if (isSingleTap) {
        this.#report('singletap', '', tap.movement, tap.target);
      }
    };
    if (!this.#wants('doubletap')) {
      reportSingleTap();
      return;
    }
    const first = [...this.#heldTaps.keys()].find(
      ({ movement }) =>
        distanceBetween(movement.srcEvent, tap.movement.srcEvent) < doubleTapTolerance,
    );
    if (first && this.#mayReport('doubletap', tap)) {
      clearTimeout(this.#heldTaps.get(first));
      this.#heldTaps.delete(first);
      this.#report('doubletap', '', tap.movement, tap.target);
    } else {
      this.#heldTaps.set(tap, setTimeout(reportSingleTap, doubleTapInterval));
    }
  }

  /** Two fingers that swipe the same way at the same time. */
  #isOfSameHand({ start, movement }: Stroke): boolean {
    const last = this.#lastSwipe;
    if (!last || start >= last.end) {
      return false;
    }
    const { deltaX, deltaY } = last.movement;
    const lengths = Math.hypot(deltaX, deltaY) * Math.hypot(movement.deltaX, movement.deltaY);
    return deltaX * movement.deltaX + deltaY * movement.deltaY > sameWay * lengths;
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

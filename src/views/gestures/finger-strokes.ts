import type { Movement } from './gesture-event';
import { momentOf, tapTolerance } from './tap-limits';

/** What one finger has done, from its press to its release. */
export interface Stroke {
  /** The node on which it came down. */
  target: Node;
  /** Milliseconds. */
  start: number;
  end: number;
  /** Page pixels to the farthest point that it has come to. */
  reach: number;
  movement: Movement;
}

interface Finger {
  press: PointerEvent;
  target: Node;
  start: number;
  reach: number;
  last: PointerEvent;
  /** Where it was when the latest finger came down. */
  anchor: PointerEvent;
}

/** The presses that have pinched or turned something: for nobody are they taps or swipes. */
const takenPresses = new WeakSet<PointerEvent>();

/** Follows each finger by itself, whatever the others do. */
export class FingerStrokes {
  readonly #fingers = new Map<number, Finger>();

  begin(press: PointerEvent): void {
    this.#fingers.forEach((finger) => (finger.anchor = finger.last));
    this.#fingers.set(press.pointerId, {
      press,
      target: press.target as Node,
      start: momentOf(press),
      reach: 0,
      last: press,
      anchor: press,
    });
  }

  /** Gives the stroke when the finger is lifted. */
  follow(event: PointerEvent): Stroke | undefined {
    const finger = this.#fingers.get(event.pointerId);
    if (!finger) {
      return undefined;
    }
    if (event.type === 'pointermove') {
      finger.last = event;
      finger.reach = Math.max(finger.reach, distanceBetween(finger.press, event));
      return undefined;
    }
    this.#fingers.delete(event.pointerId);
    return event.type === 'pointerup' && !takenPresses.has(finger.press)
      ? toStroke(finger, event)
      : undefined;
  }

  /** While they pinch or turn something. A finger that only trembles does neither. */
  takeMoving(): void {
    const fingers = [...this.#fingers.values()];
    if (fingers.some(({ anchor, last }) => distanceBetween(anchor, last) >= tapTolerance)) {
      fingers.forEach(({ press }) => takenPresses.add(press));
    }
  }
}

export function distanceBetween(first: PointerEvent, second: PointerEvent): number {
  return Math.hypot(second.clientX - first.clientX, second.clientY - first.clientY);
}

function toStroke({ press, target, start, reach }: Finger, release: PointerEvent): Stroke {
  const end = momentOf(release);
  const duration = Math.max(end - start, 1);
  const deltaX = release.clientX - press.clientX;
  const deltaY = release.clientY - press.clientY;
  return {
    target,
    start,
    end,
    reach: Math.max(reach, Math.hypot(deltaX, deltaY)),
    movement: {
      srcEvent: release,
      center: { x: release.clientX, y: release.clientY },
      deltaX,
      deltaY,
      velocityX: deltaX / duration,
      velocityY: deltaY / duration,
      scale: 1,
      rotation: 0,
    },
  };
}

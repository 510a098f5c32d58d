import type { Subscriptions } from '../base/subscriptions';
import { PressedPointers } from './pressed-pointers';
import { momentOf, tapTolerance } from './tap-limits';

interface Press {
  pointerType: string;
  /** It may leave the page with its scene, and must not be kept. */
  node: WeakRef<Element>;
  x: number;
  y: number;
  start: number;
  /** The time stamp of its release or cancellation. */
  end?: number;
  /** Whether a click may still come of it. */
  isAlive: boolean;
  isCancelled?: boolean;
}

/** Page pixels and milliseconds of a finger's press of which browsers still make a click. */
const clickTolerance = 15;
const longestClick = 650;
/** Milliseconds from the release of a finger to the latest click that the browser makes of it. */
const longestClickDelay = 1000;
/** Their buttons are out of the page's reach. */
const mediaWithOwnControls = 'video[controls], audio[controls]';

/** By the pointer's identifier. One that has ended is kept until the next begins. */
const presses = new Map<number, Press>();

/**
 * Ends what a finger or the mouse is pressing, also while its release is being handled: it clicks
 * nothing, and the node that it came down on gets a bubbling "presscancel", to be taken as a
 * "pointercancel". The gestures that it takes part in go on, and so do the presses of others.
 */
export function cancelPress(pointerId: number): void {
  const press = presses.get(pointerId);
  if (press && !press.isCancelled) {
    press.isAlive = false;
    press.isCancelled = true;
    const { pointerType } = press;
    const init = { bubbles: true, composed: true, pointerId, pointerType };
    press.node.deref()?.dispatchEvent(new PointerEvent('presscancel', init));
  }
}

/** For what a pointer moves around the node that it has pressed. Below the tolerance it still presses. */
export function cancelMovedPress(move: PointerEvent): void {
  const press = presses.get(move.pointerId);
  if (press && distanceOf(press, move) >= tapTolerance) {
    cancelPress(move.pointerId);
  }
}

/** For whatever follows a finger: what has moved under it is not clicked, but may still be held. */
export function preventClickOfMoved(move: PointerEvent, tolerance = tapTolerance): void {
  const press = presses.get(move.pointerId);
  if (press && isFinger(press)) {
    press.isAlive &&= distanceOf(press, move) < tolerance;
  }
}

/**
 * Whatever can be pressed in an experience waits for "click". Browsers send one for the mouse, keys and
 * assistive software. Of a finger they make one only while it is alone on the screen, and late: on
 * whatever lies there by then. So here each finger's tap becomes a click, within its release and on what
 * it has touched, and the browser's own clicks of fingers go no further.
 */
export function clickWithEachFinger(subscriptions: Subscriptions): void {
  let latest: Press | undefined;
  let isClicking = false;

  const onMove = (move: PointerEvent) => preventClickOfMoved(move, clickTolerance);
  const onEnd = (end: PointerEvent) => {
    latest = presses.get(end.pointerId);
    if (latest) {
      latest.end = end.timeStamp;
      latest.isAlive &&= end.type === 'pointerup';
      if (isFinger(latest)) {
        latest.isAlive &&= momentOf(end) - latest.start < longestClick;
      }
    }
  };
  const pointers = new PressedPointers(onMove, onEnd);
  subscriptions.add(() => {
    pointers.clear();
    presses.clear();
  });

  // On the document, and so after those that the page has lost are cancelled.
  const listen = <Type extends Event>(type: string, listener: (event: Type) => void) =>
    subscriptions.listen(document, type, listener, { capture: true });
  listen<PointerEvent>('pointerdown', (event) => {
    for (const [pointerId, { end }] of presses) {
      if (end !== undefined) {
        presses.delete(pointerId);
      }
    }
    const [node] = event.composedPath() as Element[];
    presses.set(event.pointerId, {
      pointerType: event.pointerType,
      node: new WeakRef(node),
      x: event.clientX,
      y: event.clientY,
      start: momentOf(event),
      isAlive: true,
    });
    pointers.add(event);
  });
  // A lifted finger leaves the page once everybody has heard of its release.
  listen<PointerEvent>('pointerout', (event) => {
    const press = presses.get(event.pointerId);
    if (press?.end !== undefined && isFinger(press) && press.isAlive) {
      press.isAlive = false;
      const node = press.node.deref();
      if (node?.isConnected && !node.closest(`:disabled, ${mediaWithOwnControls}`)) {
        // Phones open their keyboard only for a focus that is given within the release.
        node.closest<HTMLElement>('input, textarea')?.focus({ preventScroll: true });
        isClicking = true;
        node.dispatchEvent(toClick(event));
        isClicking = false;
      }
    }
  });
  listen<MouseEvent>('click', (click) => {
    const [node] = click.composedPath() as Element[];
    const isOfPointer = !isClicking && click.detail > 0;
    if (isOfPointer && latest?.end !== undefined && !node.matches(mediaWithOwnControls)) {
      const isSpent = isFinger(latest) || !latest.isAlive;
      if (isSpent && click.timeStamp - latest.end < longestClickDelay) {
        click.preventDefault();
        click.stopImmediatePropagation();
      }
    }
  });
}

function distanceOf({ x, y }: Press, { clientX, clientY }: PointerEvent): number {
  return Math.hypot(clientX - x, clientY - y);
}

function isFinger({ pointerType }: Press): boolean {
  return pointerType === 'touch';
}

/** A mouse event: for a pointer event, older engines follow no link and open no panel. */
function toClick(event: PointerEvent): MouseEvent {
  const { clientX, clientY, screenX, screenY, pointerId, pointerType } = event;
  const click = new MouseEvent('click', {
    ...{ bubbles: true, cancelable: true, composed: true, detail: 1, view: window },
    ...{ clientX, clientY, screenX, screenY },
  });
  return Object.assign(click, { pointerId, pointerType });
}

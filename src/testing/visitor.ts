/*
 * Turns gestures and key strokes into the DOM events that a browser would send, and moves the
 * test's clock along. `Visitor` composes whole gestures out of `Pointer`, on which `press` comes
 * first, then any moves, then `release` or `cancel`. Each phase goes through `send`, which first
 * tells the nodes that were left, then sends the pointer event, then its touch or mouse companion.
 * Focus, text and clicks do not follow from scripted events, so they are brought about by hand.
 * Whole gestures end by letting the clock settle, while single pointer steps wait for a frame.
 */
import type { TestClock } from './test-clock';

interface Point {
  x: number;
  y: number;
}

/** A point of the page, or the middle of a node. */
type Place = Point | Element;

/** Someone at the screen. What she does reaches whatever lies on top at that place, and takes time. */
export class Visitor {
  /**
   * Shared by all touch pointers of this visitor: it decides which finger is primary, what a touch
   * event lists and whether a lifted finger clicks.
   */
  private readonly fingersDown = new Set<Pointer>();

  constructor(private readonly clock: TestClock) {}

  /** One more finger; it does nothing until it is told to. */
  finger(): Pointer {
    return new Pointer(this.clock, 'touch', this.fingersDown);
  }

  mouse(): Pointer {
    // The mouse has a set of its own, so a held button never counts as a finger on the screen.
    return new Pointer(this.clock, 'mouse', new Set());
  }

  async tap(place: Place): Promise<void> {
    const finger = this.finger();
    await finger.press(place);
    await finger.release();
    await this.clock.settle();
  }

  /** A short duration makes it a swipe. */
  async drag(from: Place, by: Point, milliseconds = 1000): Promise<void> {
    const finger = this.finger();
    await finger.press(from);
    await finger.moveBy(by, milliseconds);
    await finger.release();
    await this.clock.settle();
  }

  swipe(from: Place, by: Point): Promise<void> {
    return this.drag(from, by, 80);
  }

  /** Into whatever has the focus. */
  async type(text: string): Promise<void> {
    // Goes by code points, so a character made of two UTF-16 units is typed as one key.
    for (const character of text) {
      await this.pressKey(character);
    }
  }

  /** A character, or a name such as "Enter". */
  async pressKey(key: string): Promise<void> {
    const target = document.activeElement ?? document.body;
    const init = { key, bubbles: true, cancelable: true };
    // A cancelled keydown types nothing and gets no keypress, but the keyup still comes. A name
    // such as "Tab" has more than one character, so it only goes down and up.
    if (target.dispatchEvent(new KeyboardEvent('keydown', init))) {
      if (key === 'Backspace') {
        document.execCommand('delete');
      } else if (key === 'Enter' || [...key].length === 1) {
        const isAllowed = target.dispatchEvent(new KeyboardEvent('keypress', init));
        if (isAllowed && key !== 'Enter') {
          // Scripted key events change no text by themselves, so a command does the edit at the
          // place that has the focus.
          document.execCommand('insertText', false, key);
        }
      }
    }
    target.dispatchEvent(new KeyboardEvent('keyup', init));
    await this.clock.settle();
  }
}

const companions = {
  touch: { down: 'touchstart', move: 'touchmove', up: 'touchend', cancel: 'touchcancel' },
  mouse: { down: 'mousedown', move: 'mousemove', up: 'mouseup', cancel: undefined },
};
/** Page pixels that a pointer may travel and still click. */
const clickTolerance = 10;
const focusable = 'a[href], button:enabled, input:enabled, textarea:enabled';
let lastIdentifier = 1;

/** A finger or the mouse, with the events that a browser sends for it. */
class Pointer {
  private readonly identifier = ++lastIdentifier;
  private position: Point = { x: 0, y: 0 };
  private pressed: { node: Element; at: Point; isPrimary: boolean } | undefined;
  private lastTarget: Element | null = null;
  private areMouseEventsPrevented = false;

  constructor(
    private readonly clock: TestClock,
    private readonly kind: 'touch' | 'mouse',
    private readonly down: Set<Pointer>,
  ) {}

  async press(place: Place): Promise<void> {
    this.position = pointOf(place);
    // The size is read before this pointer joins the set, so the first finger down finds 0 and is
    // primary. Both steps precede `send`, which reads their results.
    this.pressed = { node: this.nodeBelow, at: this.position, isPrimary: this.down.size === 0 };
    this.down.add(this);
    this.send('down');
    await this.clock.frame();
  }

  /** Of few steps, it is as a slow display tells of it. */
  moveBy({ x, y }: Point, milliseconds?: number, steps?: number): Promise<void> {
    return this.moveTo({ x: this.position.x + x, y: this.position.y + y }, milliseconds, steps);
  }

  async moveTo(place: Place, milliseconds = 1000, steps = 10): Promise<void> {
    const [from, to] = [this.position, pointOf(place)];
    for (let step = 1; step <= steps; step++) {
      await this.clock.advance(milliseconds / steps);
      // Reckoned from the start each time, so rounding errors do not add up: from 0 to 100 in 10
      // steps, step 3 is at 30.
      this.position = {
        x: from.x + ((to.x - from.x) * step) / steps,
        y: from.y + ((to.y - from.y) * step) / steps,
      };
      this.send('move');
    }
    await this.clock.frame();
  }

  async release(): Promise<void> {
    // Taken out first, because `lift` clears `pressed`.
    const { pressed, position } = this;
    this.lift('up');
    // Only the distance between press and release counts, not the way between them: 6 by 7 pixels
    // is about 9.2 and clicks, 6 by 8 is 10 and does not.
    const isStill =
      pressed && Math.hypot(position.x - pressed.at.x, position.y - pressed.at.y) < clickTolerance;
    if (isStill && this.kind === 'mouse') {
      this.click(pressed.node);
    } else if (isStill && pressed.isPrimary && this.down.size === 0) {
      // Of a finger that is alone, and on whatever lies there by then.
      this.pressMouse();
      this.nodeBelow.dispatchEvent(new MouseEvent('mouseup', this.eventInit));
      this.click(this.nodeBelow);
    }
    await this.clock.frame();
  }

  /** As when the browser takes the touch to scroll with it. */
  async cancel(): Promise<void> {
    // Set before `lift`, so that the cancel events carry these coordinates. No click follows.
    this.position = { x: 0, y: 0 };
    this.lift('cancel');
    await this.clock.frame();
  }

  private click(node: Element): void {
    if (!node.closest(':disabled')) {
      node.dispatchEvent(new MouseEvent('click', { ...this.eventInit, detail: 1 }));
    }
  }

  /** The focus goes to what is pressed, or to nothing. */
  private pressMouse(): void {
    const node = this.nodeBelow;
    // A scripted mousedown moves no focus, so it is moved here, unless a listener cancelled the
    // event.
    if (node.dispatchEvent(new MouseEvent('mousedown', this.eventInit))) {
      const next = node.closest<HTMLElement>(focusable);
      next?.focus();
      if (next instanceof HTMLTextAreaElement) {
        next.setSelectionRange(next.textLength, next.textLength);
      }
      if (!next && document.activeElement instanceof HTMLElement) {
        document.activeElement.blur();
      }
    }
  }

  private lift(phase: 'up' | 'cancel'): void {
    // Leaves the set before sending, so that `touchend` lists only the fingers that remain.
    // `pressed` is cleared afterwards, because `send` still needs its node.
    this.down.delete(this);
    this.send(phase);
    this.pressed = undefined;
    this.areMouseEventsPrevented = false;
  }

  private get nodeBelow(): Element {
    const { x, y } = this.position;
    // A point outside the viewport has no element, and then the root element takes the event.
    return document.elementFromPoint(x, y) ?? document.documentElement;
  }

  private get eventInit(): MouseEventInit {
    const { x, y } = this.position;
    return { bubbles: true, cancelable: true, clientX: x, clientY: y, screenX: x, screenY: y };
  }

  private send(phase: 'down' | 'move' | 'up' | 'cancel'): void {
    // A finger's events stay with the node that it came down on.
    const held = this.kind === 'touch' ? this.pressed?.node : undefined;
    const target = held?.isConnected ? held : this.nodeBelow;
    const init = { ...this.eventInit, buttons: this.down.has(this) ? 1 : 0 };
    this.leaveFor(target);
    const isAllowed = target.dispatchEvent(
      new PointerEvent(`pointer${phase}`, {
        ...init,
        pointerId: this.identifier,
        pointerType: this.kind,
        isPrimary: this.pressed?.isPrimary ?? true,
        button: phase === 'move' ? -1 : 0,
      }),
    );
    // Cancelling pointerdown silences the mouse's mousedown, mousemove and mouseup until it is
    // lifted; a click still comes.
    this.areMouseEventsPrevented ||= phase === 'down' && !isAllowed;
    if (phase === 'up' && this.kind === 'touch') {
      const { identifier: pointerId, kind: pointerType } = this;
      target.dispatchEvent(new PointerEvent('pointerout', { ...init, pointerId, pointerType }));
    }
    const companion = companions[this.kind][phase];
    if (companion && this.kind === 'touch') {
      const touches = [...this.down].map((finger) => finger.touch);
      const targetTouches = touches.filter((touch) => touch.target === target);
      const lists = { touches, targetTouches, changedTouches: [this.touch] };
      target.dispatchEvent(new TouchEvent(companion, { ...init, ...lists }));
    } else if (companion === 'mousedown' && !this.areMouseEventsPrevented) {
      this.pressMouse();
    } else if (companion && !this.areMouseEventsPrevented) {
      target.dispatchEvent(new MouseEvent(companion, init));
    }
  }

  private leaveFor(target: Element): void {
    const init = {
      ...this.eventInit,
      bubbles: false,
      pointerId: this.identifier,
      pointerType: this.kind,
    };
    // This event does not bubble, so it is sent to each node that was left, going upwards until
    // one also contains the new target. From one list item to its neighbour, the item hears it and
    // the list does not.
    for (let node = this.lastTarget; node && !node.contains(target); node = node.parentElement) {
      node.dispatchEvent(new PointerEvent('pointerleave', init));
    }
    this.lastTarget = target;
  }

  private get touch(): Touch {
    const { x, y } = this.position;
    const target = this.pressed?.node ?? this.nodeBelow;
    const { identifier } = this;
    return new Touch({ identifier, target, clientX: x, clientY: y, pageX: x, pageY: y });
  }
}

function pointOf(place: Place): Point {
  if (!(place instanceof Element)) {
    return place;
  }
  // Viewport coordinates, as `elementFromPoint` takes them: left 10 and width 40 give x 30.
  const { left, top, width, height } = place.getBoundingClientRect();
  return { x: left + width / 2, y: top + height / 2 };
}

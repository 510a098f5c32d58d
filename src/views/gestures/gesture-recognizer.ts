import Hammer from '@egjs/hammerjs';
import { ETranslateDirection } from '../../core/element-json/enumerations';
import { turnVector } from '../../core/utils/turn-vector';
import type { Gesture, Movement } from './gesture-event';

export interface PanOptions {
  /** Page pixels that the fingers travel before it is a pan; 10 unless given. */
  threshold?: number;
  direction?: ETranslateDirection;
  /** The degrees, 45 at most, by which that direction is off the page's. */
  turn?: number;
  /** The CSS touch action of the host, in place of the one that follows from the direction. */
  touchAction?: string;
}

export interface RecognitionListener {
  /** Only what somebody waits for is looked for. */
  wants(gesture: Gesture): boolean;
  /** With every move, and a last time as ended. */
  onRecognized(gesture: Gesture, movement: Movement, hasEnded: boolean): void;
}

const panDirections = {
  [ETranslateDirection.Both]: Hammer.DIRECTION_ALL,
  [ETranslateDirection.Horizontal]: Hammer.DIRECTION_HORIZONTAL,
  [ETranslateDirection.Vertical]: Hammer.DIRECTION_VERTICAL,
};

/** The library's types lack these members. */
type Manager = HammerManager & {
  input: { handler(event: PointerEvent): void; destroy(): void };
  recognizers: { reset(): void }[];
};

/** Tells pans, pinches and rotations from the pointer events that it is fed. The only place that knows the library. */
export class GestureRecognizer {
  // The library styles the element that it is given and listens to the whole window for each of them.
  readonly #manager = new Hammer.Manager(document.createElement('div')) as Manager;
  readonly #listener: RecognitionListener;
  #turn = 0;
  /** Where the gestures that go on began, and how far they have come. */
  readonly #running = new Map<Gesture, { origin: Origin; last: Movement }>();
  /** Whether a gesture has ended while other fingers stayed down. */
  #isFollowUp = false;

  constructor(listener: RecognitionListener) {
    this.#listener = listener;
    this.#manager.input.destroy();
    const settings = (event: Gesture) => ({ event, enable: () => listener.wants(event) });
    const recognizers = [
      new Hammer.Pinch({ ...settings('pinch'), pointers: 0 }),
      new Hammer.Rotate({ ...settings('rotate'), pointers: 0 }),
      new Hammer.Pan({ ...settings('pan'), pointers: 0 }),
    ];
    for (const recognizer of recognizers) {
      this.#manager.add(recognizer);
      recognizer.recognizeWith(recognizers.filter((other) => other !== recognizer));
    }
    this.#manager.on('hammer.input', (input) => {
      // The library's own is that of the last 25 ms. A busy page has none yet: it hears of a drag all at once.
      if (input.eventType === Hammer.INPUT_MOVE) {
        input.direction = directionOf(input, this.#turn);
      }
    });
    this.#manager.on('pan pinch rotate', (input) => {
      this.#continue(input.type as Gesture, input);
    });
  }

  /** Before the first finger comes down. */
  prepare({ threshold = 10, direction = ETranslateDirection.Both, turn = 0 }: PanOptions): void {
    this.#turn = turn;
    this.#manager.get('pan').set({ threshold, direction: panDirections[direction] });
    this.#running.clear();
    this.#isFollowUp = false;
  }

  feed(event: PointerEvent): void {
    this.#manager.input.handler(event);
  }

  destroy(): void {
    for (const recognizer of this.#manager.recognizers) {
      recognizer.reset();
    }
    this.#manager.off('hammer.input pan pinch rotate');
  }

  #continue(gesture: Gesture, input: HammerInput): void {
    const running = this.#running.get(gesture);
    const origin = running?.origin ?? this.#originOf(input);
    const isCancelled = input.eventType === Hammer.INPUT_CANCEL;
    const hasEnded = isCancelled || input.eventType === Hammer.INPUT_END;
    // A cancelled pointer has no position any more.
    const last =
      isCancelled && running
        ? { ...running.last, velocityX: 0, velocityY: 0 }
        : movementOf(input, origin);
    if (hasEnded) {
      this.#running.delete(gesture);
      this.#isFollowUp = true;
    } else {
      this.#running.set(gesture, { origin, last });
    }
    this.#listener.onRecognized(gesture, last, hasEnded);
  }

  /**
   * The library's rotation does not begin at 0, and its distances and scale count from the first
   * fingers even where a new gesture begins because one of several was lifted.
   */
  #originOf(input: HammerInput): Origin {
    return this.#isFollowUp ? input : { ...noOrigin, rotation: input.rotation };
  }
}

/** Whether a movement goes along the horizontal axis, of what is turned by as many degrees. */
export function isSideways({ deltaX, deltaY }: Distance, turn = 0): boolean {
  const { x, y } = turnVector(deltaX, deltaY, -turn);
  return Math.abs(x) >= Math.abs(y);
}

function directionOf(movement: Distance, turn: number): number {
  if (movement.deltaX === 0 && movement.deltaY === 0) {
    return Hammer.DIRECTION_NONE;
  }
  return isSideways(movement, turn) ? Hammer.DIRECTION_HORIZONTAL : Hammer.DIRECTION_VERTICAL;
}

type Distance = Pick<Movement, 'deltaX' | 'deltaY'>;
type Origin = Pick<Movement, 'deltaX' | 'deltaY' | 'rotation' | 'scale'>;
const noOrigin: Origin = { deltaX: 0, deltaY: 0, rotation: 0, scale: 1 };

function movementOf(input: HammerInput, origin = noOrigin): Movement {
  return {
    srcEvent: input.srcEvent as PointerEvent,
    center: input.center,
    deltaX: input.deltaX - origin.deltaX,
    deltaY: input.deltaY - origin.deltaY,
    velocityX: input.velocityX,
    velocityY: input.velocityY,
    scale: input.scale / origin.scale,
    rotation: input.rotation - origin.rotation,
  };
}

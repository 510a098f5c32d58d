import { ETranslateDirection } from '../../../core/element-json/enumerations';
import { ExperienceService } from '../../../core/experience/experience-service';
import { Watchable } from '../../../core/observation/watchable';
import { ElementViews } from '../../../runtime/element/element-views';
import { Subscriptions } from '../../base/subscriptions';
import { EGestureEvent, type GestureEvent } from '../../gestures/gesture-event';
import { GestureManager } from '../../gestures/gesture-manager';
import { isSideways } from '../../gestures/gesture-recognizer';
import { InertiaProcessor } from '../../gestures/inertia-processor';
import { momentOf } from '../../gestures/tap-limits';

type Offset = 'scrollLeft' | 'scrollTop';
type Position = Record<Offset, number>;

/** A finger, and the place of the text that it holds. */
interface Grip extends Position {
  pointerId: number;
  time: number;
  x: number;
  y: number;
}

const offsets = ['scrollLeft', 'scrollTop'] as const;
const { Both, Horizontal, Vertical } = ETranslateDirection;
const { PanStart, PanMove, PanEnd, Swipe } = EGestureEvent;
/** Milliseconds before the release that tell how fast the text glides on. */
const measuredTime = 100;

/** What a glide moves. */
class ScrolledText extends Watchable implements Position {
  constructor(private readonly viewport: HTMLElement) {
    super();
  }

  get scrollLeft(): number {
    return this.viewport.scrollLeft;
  }

  set scrollLeft(value: number) {
    this.#scroll('scrollLeft', value);
  }

  get scrollTop(): number {
    return this.viewport.scrollTop;
  }

  set scrollTop(value: number) {
    this.#scroll('scrollTop', value);
  }

  #scroll(offset: Offset, value: number): void {
    this.viewport[offset] = value;
    this.notifyPropertyChanged(offset, value, true);
  }
}

/**
 * Lets a finger scroll a text whatever others do, since browsers scroll for one finger only. Selecting
 * with the mouse and its wheel are left to them.
 */
export class FingerScroll {
  readonly #viewport: HTMLElement;
  readonly #manager: GestureManager;
  readonly #text: ScrolledText;
  readonly #glides: InertiaProcessor[];
  readonly #subscriptions = new Subscriptions();
  #axes: readonly Offset[] = [];
  #direction = Both;
  /** The degrees by which the text is off the page's axes. */
  #turn = 0;
  /** Of the latest finger, where it came down. A flick may be over after one movement. */
  #firstGrip: Grip | undefined;
  /** Of the finger that scrolls. */
  #grip: Grip | undefined;
  #course: ({ time: number } & Position)[] = [];

  constructor(viewport: HTMLElement) {
    this.#viewport = viewport;
    // Before the manager hears of the press, since the direction counts from there.
    this.#subscriptions.listen<PointerEvent>(viewport, 'pointerdown', (press) => {
      this.#glides.forEach((glide) => glide.stop());
      this.#firstGrip = this.#gripOf(press);
      this.#updateDirection();
    });
    this.#manager = new GestureManager(viewport, true);
    this.#text = new ScrolledText(viewport);
    this.#glides = offsets.map((offset) => new InertiaProcessor(offset, this.#text, () => {}));
    this.#manager.on(PanStart, (event) => this.#onPan(event));
    this.#manager.on(PanMove, (event) => this.#onPan(event));
    this.#manager.on(PanEnd, (event) => this.#onPanEnd(event));
    // A flick of the text is no swipe on what lies around it.
    this.#manager.on(Swipe, (event) => {
      if (this.#direction !== (isSideways(event, this.#turn) ? Vertical : Horizontal)) {
        event.stopPropagation();
      }
    });
  }

  /** Movements along another axis are left to what lies around the text. */
  follow(isHorizontal: boolean, isVertical: boolean): void {
    this.#axes = offsets.filter((_, axis) => [isHorizontal, isVertical][axis]);
    this.#updateDirection();
  }

  destroy(): void {
    this.#subscriptions.end();
    this.#manager.destroy();
    this.#glides.forEach((glide) => glide.dispose());
  }

  /** A gesture's axes are the page's. The text may have been turned on it since the last press. */
  #updateDirection(): void {
    const [view] = ElementViews.around(this.#viewport);
    const turn =
      (view?.element?.container?.orientation.resultingValue ?? 0) +
      ExperienceService.getInstance().orientation;
    const quarters = Math.round(turn / 90);
    const isOnItsSide = quarters % 2 !== 0;
    const isVertical = this.#axes.includes('scrollTop') !== isOnItsSide;
    this.#direction = this.#axes.length > 1 ? Both : isVertical ? Vertical : Horizontal;
    this.#turn = turn - quarters * 90;
    this.#manager.setPanOptions({
      direction: this.#direction,
      turn: this.#turn,
      touchAction: 'none',
    });
  }

  #onPan(event: GestureEvent): void {
    event.stopPropagation();
    const { pointerId, offsetX, offsetY, target } = event.srcEvent;
    const { scrollLeft, scrollTop } = this.#viewport;
    if (!this.#grip) {
      const first = this.#firstGrip;
      this.#grip = first?.pointerId === pointerId ? first : this.#gripOf(event.srcEvent);
      this.#course = [this.#grip];
      this.#glides.forEach((glide) => glide.startRecording());
    } else if (pointerId !== this.#grip.pointerId) {
      return;
    }
    // The finger's events stay with the node that it came down on, and most of those are scrolled too.
    const from = target === this.#viewport ? this.#grip : { scrollLeft, scrollTop };
    const next: Position = {
      scrollLeft: from.scrollLeft + this.#grip.x - offsetX,
      scrollTop: from.scrollTop + this.#grip.y - offsetY,
    };
    this.#axes.forEach((offset) => (this.#text[offset] = next[offset]));
    this.#course.push({ time: momentOf(event.srcEvent), ...this.#readPosition() });
  }

  #onPanEnd(event: GestureEvent): void {
    event.stopPropagation();
    const end = momentOf(event.srcEvent);
    const course = this.#course;
    const recent = course.findIndex(({ time }) => end - time < measuredTime);
    // A slow display may tell of the latest movement alone.
    const start = recent < 0 ? course.at(-1) : course[Math.min(recent, course.length - 2)];
    const isReleased =
      event.srcEvent.type === 'pointerup' && event.srcEvent.pointerId === this.#grip?.pointerId;
    // The text has moved away from where other fingers came down.
    this.#grip = this.#firstGrip = undefined;
    this.#course = [];
    this.#glides.forEach((glide, axis) => {
      const offset = offsets[axis];
      const distance = start ? course.at(-1)![offset] - start[offset] : 0;
      glide.stopRecording();
      if (isReleased && start && distance !== 0) {
        const { scrollWidth, scrollHeight, clientWidth, clientHeight } = this.#viewport;
        glide.minPropertyValue = 0;
        glide.maxPropertyValue = [scrollWidth - clientWidth, scrollHeight - clientHeight][axis];
        glide.start(distance / Math.min(Math.max(end - start.time, 1), measuredTime));
      }
    });
  }

  #gripOf(event: PointerEvent): Grip {
    const { pointerId, offsetX: x, offsetY: y } = event;
    return { pointerId, x, y, time: momentOf(event), ...this.#readPosition() };
  }

  #readPosition(): Position {
    const { scrollLeft, scrollTop } = this.#viewport;
    return { scrollLeft, scrollTop };
  }
}

/*
 * Turns presses and finger gestures on an item's box into changes of its container's position,
 * orientation and size. A gesture's start makes a follower that remembers the values it began
 * with, its moves run that follower, and its end removes it. Being held is tracked apart from
 * this, by counting pressed pointers, and sets off the pick-up animation. bindAllowedGestures has
 * to be called before gestures are heard, and again when permissions change; destroy ends it all.
 */
import { ETranslateDirection } from '../../core/element-json/enumerations';
import {
  ExperienceService,
  type ManipulationCoordinates,
} from '../../core/experience/experience-service';
import type { PinboardContainer } from '../../runtime/containers/pinboard-container';
import type { KorvelElement } from '../../runtime/element/korvel-element';
import { Subscriptions } from '../base/subscriptions';
import { EGestureEvent, EGestureTrigger, type GestureEvent } from '../gestures/gesture-event';
import { GestureManager } from '../gestures/gesture-manager';
import { GestureRegistry } from '../gestures/gesture-registry';
import { PressedPointers } from '../gestures/pressed-pointers';
import { ItemDrag } from './item-drag';
import { PickUpAnimation } from './pick-up-animation';

/**
 * The events of a row must stand in the order start, move, end, since bindAllowedGestures takes
 * them by position. The permission and the flag are properties of the container.
 */
const gestures = [
  {
    permission: 'allowTranslate',
    flag: 'isBeingTranslated',
    events: [EGestureEvent.PanStart, EGestureEvent.PanMove, EGestureEvent.PanEnd],
  },
  {
    permission: 'allowRotate',
    flag: 'isBeingRotated',
    events: [EGestureEvent.RotateStart, EGestureEvent.RotateMove, EGestureEvent.RotateEnd],
  },
  {
    permission: 'allowResize',
    flag: 'isBeingResized',
    events: [EGestureEvent.PinchStart, EGestureEvent.PinchMove, EGestureEvent.PinchEnd],
  },
] as const;

type Flag = (typeof gestures)[number]['flag'];
/** Applies what the fingers have done since the gesture began. */
type Follower = (event: GestureEvent) => void;

const tapTriggers: readonly string[] = [EGestureTrigger.Tapped, EGestureTrigger.DoubleTapped];

/** Lets visitors move, turn and resize an item by its box. */
export class Manipulation {
  readonly #item: KorvelElement;
  readonly #container: PinboardContainer;
  readonly #box: HTMLElement;
  readonly #manager: GestureManager;
  readonly #pickUp: PickUpAnimation;
  readonly #subscriptions = new Subscriptions();
  /**
   * Presses need no answer here, as they come in through onPointerDown.
   */
  readonly #pointers = new PressedPointers(
    () => {},
    (end) => this.#onPointerUp(end),
  );
  /** Of the gestures that are under way. */
  readonly #followers = new Map<Flag, Follower>();
  #drag: ItemDrag | undefined;

  constructor(item: KorvelElement, box: HTMLElement) {
    this.#item = item;
    this.#container = item.container as PinboardContainer;
    this.#box = box;
    this.#manager = new GestureManager(box);
    this.#manager.setPanOptions({ threshold: 2 });
    this.#pickUp = new PickUpAnimation(this.#container);
    // Follows the property and not the calls that set it, so the animation runs however the item
    // came to be held.
    this.#subscriptions.watch(this.#container, '_isBeingManipulated', (isHeld: boolean) =>
      isHeld ? this.#pickUp.start() : this.#pickUp.stop(),
    );
  }

  /** A gesture that is under way goes on if it is still allowed. */
  bindAllowedGestures(): void {
    for (const { permission, flag, events } of gestures) {
      const [start, move, end] = events;
      // With its listeners gone, a running gesture would never hear of its end, so it is abandoned
      // here.
      if (!this.#container[permission]) {
        this.#manager.off(...events);
        this.#abandon(flag);
      } else if (!this.#manager.hasListeners(start)) {
        this.#listen(start, (event) => this.#start(flag, event));
        // Moves that come after the gesture was abandoned find no follower and do nothing.
        this.#listen(move, (event) => this.#followers.get(flag)?.(event));
        this.#listen(end, (event) => this.#end(flag, event));
      }
    }
  }

  onPointerDown(event: PointerEvent): void {
    this.#pointers.add(event);
    this.#container.pushToForeground();
    this.#recordContact(event);
    // With a tap trigger the press alone doesn't mark the item as held.
    if (!this.#hasTapTriggers()) {
      this.#container.isBeingManipulated = true;
    }
    event.preventDefault();
    event.stopPropagation();
  }

  /** An item that is still held is let go where it is, without a drop. */
  destroy(): void {
    // Followers go first, so that no late event moves the item. The hold is ended while its
    // subscription still stands, and the animation is cancelled after that, because the change may
    // have called stop.
    gestures.forEach(({ flag }) => this.#abandon(flag));
    if (this.#container.isBeingManipulated) {
      this.#container.isBeingManipulated = false;
    }
    this.#pickUp.cancel();
    this.#subscriptions.end();
    this.#pointers.clear();
    this.#manager.destroy();
  }

  #onPointerUp(event: PointerEvent): void {
    this.#recordContact(event);
    // Lifting one of two fingers leaves the item held. The contact is recorded first, so whoever
    // hears of the end finds the last position.
    if (this.#pointers.count === 0 && !this.#hasTapTriggers()) {
      this.#container.isBeingManipulated = false;
    }
  }

  /** Distances count along the layer's axes, which are not the screen's in a turned experience. */
  #listen(type: EGestureEvent, listener: Follower): void {
    GestureRegistry.registerPan(this.#manager, type, { element: this.#item.parent }, listener);
  }

  /**
   * Turning or resizing ends a translation and drops what was dragged, but leaves the follower of
   * the pan in place. The follower is made before the flag is set, so it starts from the values
   * that held until then.
   */
  #start(flag: Flag, event: GestureEvent): void {
    this.#recordContact(event.srcEvent);
    if (flag === 'isBeingTranslated') {
      this.#followers.set(flag, this.#beginMove());
    } else {
      this.#endTranslation();
      this.#followers.set(
        flag,
        flag === 'isBeingRotated' ? this.#beginTurn() : this.#beginResize(),
      );
    }
    this.#container[flag] = true;
  }

  #end(flag: Flag, event: GestureEvent): void {
    // False when the gesture was abandoned, in which case its end is ignored. Otherwise the
    // contact is recorded before the drop, which reports those coordinates.
    if (this.#followers.delete(flag)) {
      this.#recordContact(event.srcEvent);
      this.#endTranslation();
      this.#container[flag] = false;
    }
  }

  /**
   * Unlike an ordinary end this drops nothing: the drag only tells the target under it that the
   * item has left.
   */
  #abandon(flag: Flag): void {
    if (!this.#followers.delete(flag)) {
      return;
    }
    this.#container[flag] = false;
    if (flag === 'isBeingTranslated') {
      this.#drag?.abandon();
      this.#drag = undefined;
    }
  }

  /** The item still follows the middle of the fingers that turn or resize it. */
  #endTranslation(): void {
    // Several gestures of one hold can lead here. Forgetting the drag after its drop keeps the
    // later ones from dropping it again.
    this.#container.isBeingTranslated = false;
    this.#drag?.drop();
    this.#drag = undefined;
  }

  #beginMove(): Follower {
    const container = this.#container;
    // Moves are added to the position at the start and not to the last one, so nothing is lost at
    // an edge. From 200 at a scale of 0.5, a delta of 150 gives 500, cut to 400; back at a delta
    // of 30 the item is at 260 again.
    const { x, y } = container;
    this.#drag = container.hasDragAndDropTrigger ? new ItemDrag(container, this.#box) : undefined;
    return ({ deltaX, deltaY, srcEvent }) => {
      // Asked at each move, so a change of scale during the drag counts.
      const { scale } = ExperienceService.getInstance();
      const layer = this.#item.parent?.container;
      if (container.translateDirection !== ETranslateDirection.Vertical) {
        container.x = keepWithin(x + deltaX / scale, layer?.appliedWidth);
      }
      if (container.translateDirection !== ETranslateDirection.Horizontal) {
        container.y = keepWithin(y + deltaY / scale, layer?.appliedHeight);
      }
      this.#drag?.moveTo(srcEvent, this.#getCoordinates(srcEvent));
    };
  }

  #beginTurn(): Follower {
    const { orientation } = this.#container;
    const start = orientation.localValue;
    // The last angle without leaps. After 170, a measured -170 is one turn short, as (170 + 170) /
    // 360 rounds to 1, and becomes 190.
    let turned = 0;
    return ({ rotation }) => {
      // The measured angle leaps by a whole turn on its way round; what is bound to the orientation must not.
      turned = rotation + 360 * Math.round((turned - rotation) / 360);
      orientation.localValue = start + turned;
    };
  }

  #beginResize(): Follower {
    const container = this.#container;
    // The scale is that of the whole gesture, so it multiplies the size at its start. Multiplying
    // the current size would compound it with each move.
    const { width, height } = container;
    return ({ scale }) => {
      container.width = width * scale;
      container.height = height * scale;
    };
  }

  /** Such an item is picked up only by a movement, so that a tap is nothing but a tap. */
  #hasTapTriggers(): boolean {
    // An item without a configuration or triggers counts as having none, and is held from the
    // press on.
    const triggers = this.#item.configuration?.triggers ?? [];
    return triggers.some(({ trigger }) => tapTriggers.includes(trigger));
  }

  #recordContact(event: PointerEvent): void {
    // A cancelled pointer has no position any more.
    if (event.type !== 'pointercancel') {
      this.#container.contactCoordinates = this.#getCoordinates(event);
    }
  }

  #getCoordinates({ clientX, clientY, screenX, screenY }: PointerEvent): ManipulationCoordinates {
    const service = ExperienceService.getInstance();
    return service.getManipulationCoordinates(this.#box, clientX, clientY, screenX, screenY);
  }
}

/**
 * Without a layer the length is undefined and becomes Infinity, which leaves 0 as the only limit.
 * With 400, a position of 500 gives 400 and -100 gives 0.
 */
function keepWithin(position: number, length = Infinity): number {
  return Math.min(Math.max(position, 0), length);
}
